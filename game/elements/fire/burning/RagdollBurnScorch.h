// Darkens a burning body bit by bit, eyelids included but not the eyes. It never becomes lighter again.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/picture/Material.h"
#include "game/Names.h"
#include "game/people/figure/RagdollColorEffectTargets.h"

namespace Doduva::Bola {

class BolaElementDefinition;

class RagdollBurnScorch : public Component {
 public:
  static constexpr bool Single = true;

  // False where the element leaves people as they are or the level's style has dressed them.
  bool Begin(std::shared_ptr<const BolaElementDefinition> definition);
  void SetBurnElapsed(float burnElapsed);                 // s since they were lit
  float AppliedFactor() const { return appliedFactor_; }  // 0..1 of their usual brightness
  int TargetCount() const { return static_cast<int>(targets_.size()); }

  static float ScorchFactor(float elapsed, float duration, float floor);
  static Color Dimmed(Color color, float factor);  // as opaque as before

  void OnDestroy() override;

 private:
  struct Target {
    ActiveRagdoll::RagdollColorEffectTargets::SlotTarget at;
    Color baseColor, emissionColor;  // unburnt
  };
  void FindTargets();
  void Capture();
  void Write(float factor) const;

  std::shared_ptr<const BolaElementDefinition> element_;
  std::vector<Target> targets_;
  bool captured_ = false;
  float appliedFactor_ = 1;
};

}  // namespace Doduva::Bola
