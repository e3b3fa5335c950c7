// Glows brighter with every stage: small bright cores in a halo that flickers.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/particles/ParticleSystem.h"
#include "game/Names.h"

namespace Doduva {

class StageGlow : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<Renderer>> cores;  // without colliders, or strokes aim at them
  Ref<ParticleSystem> halo;
  std::vector<float> stageHaloSize{0.35f, 0.5f, 0.7f};  // m, from the first stage
  std::vector<float> stageHaloRate{30, 40, 55};         // particles/s
  float flickerMin = 0.7f;                              // the smallest, as a share of the size
  FIELDS(cores, halo, stageHaloSize, stageHaloRate, flickerMin)

  int Stage() const { return stage_; }
  void SetStage(int stage);  // 0: dark

  void OnCreate() override { SetStage(0); }

 private:
  int stage_ = 0;
};

}  // namespace Doduva
