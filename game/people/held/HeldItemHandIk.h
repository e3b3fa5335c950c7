// Brings a hand to a point on something that the other one holds, such as a rifle's foregrip. It moves the visible arm
// alone, and lets go when the thing is dropped.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class HeldItem;

class HeldItemHandIk : public Component {
 public:
  static constexpr int Order = 2500;  // after the thing lies in its hand

  Ref<HeldItem> item;                   // without one the hand never lets go
  Ref<SceneObject> target;              // where the hand belongs
  Ref<SceneObject> upper, lower, hand;  // bones of the visible skeleton
  Ref<SceneObject> poleHint;            // where the elbow of a straight arm should point; back and down unless set
  float weight = 1;                     // 0..1; 0 leaves the arm to its animation
  bool keepHandRotation = true;
  bool alignPalmCenter = true;  // the fist comes to the point, not the wrist; only with the hand's rotation kept
  FIELDS(item, target, upper, lower, hand, poleHint, weight, keepHandRotation, alignPalmCenter)

  float Weight() const { return weight; }
  void SetWeight(float value) { weight = Clamp01(value); }
  static Vec3 PalmCenter(const SceneObject& hand);  // between its fingers; the bone's own place without any

  void OnLateFrame() override;
};

}  // namespace Doduva::Bola
