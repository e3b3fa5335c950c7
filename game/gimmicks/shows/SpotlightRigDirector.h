// Stage lights that sway slowly, each in its own time; the pools of light on the floor follow them.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class SpotlightRigDirector : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<SceneObject>> rigs;   // turn about their lamps
  std::vector<Ref<SceneObject>> pools;  // in the same order, beside them
  float swayAmplitudeDeg = 2.5f;
  float swayHz = 0.08f;
  float phaseStepRad = 1.3f;
  float lightHeight = 5.5f;  // m over the floor
  FIELDS(rigs, pools, swayAmplitudeDeg, swayHz, phaseStepRad, lightHeight)

  static Vec2 EvaluateSway(float time, int index, float amplitudeDeg, float hz, float phaseStepRad);  // about x and z

  void OnFrame() override;
};

}  // namespace Doduva
