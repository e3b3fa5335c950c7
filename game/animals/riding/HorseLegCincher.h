// Draws a horse's four legs together as a rope winds round them.
#pragma once

#include <vector>

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva {

class HorseLegCincher : public Component {
 public:
  static constexpr bool Single = true;

  Ref<Bola::BindableCurveRegion> legsRegion;        // the first round its legs unless set
  std::vector<Ref<SceneObject>> legRoots, legTips;  // shoulders and hips; their hooves in the same order
  Curve cinchCurve = Curve::EaseInOut(0, 0, 1, 1);  // how tight by how much of the rope is wound
  float packRadius = 0.05f;                         // m that each leg keeps from the middle
  FIELDS(legsRegion, legRoots, legTips, cinchCurve, packRadius)

  void OnEnable() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  float cinch01_ = 0;  // never loosens
};

}  // namespace Doduva
