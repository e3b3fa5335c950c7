// On somebody who hangs from a swinging bar: he follows it by his hands until a rope hits him, and then lets go.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/Passenger.h"

namespace Doduva {

class TrapezeHanger : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -10;

  Ref<SceneObject> bar;         // its parent is what it swings about
  float facingYaw = 90;         // degrees: 180 is to the player
  float wristBelowBar = 0.05f;  // m
  FIELDS(bar, facingYaw, wristBelowBar)

  bool IsHanging() { return passenger_.Rides(); }

  // As a body hangs from there below its pivot; straight down where they are one.
  static Quat HangRotation(Vec3 bar, Vec3 pivot, float facingYawDeg);

  void OnStart() override;
  void OnLateFrame() override;

 private:
  Passenger passenger_;
  bool hasLetGo_ = false;
};

}  // namespace Doduva
