// A lever that a thrown bola pulls over. It asks its device to turn round and leans as that answers, or whenever the
// device turns by itself; a lever without one just flips.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/vehicles/ILeverTarget.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class TrackLever : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  Ref<ILeverTarget> rail;    // the mine cart's
  Ref<ILeverTarget> target;  // any other device; counts before the rail
  Ref<SceneObject> arm;      // its origin is the pivot; turns about its z axis
  Ref<SceneObject> sign;     // a board that turns a quarter about the vertical
  float tiltDegrees = 38;
  float throwSeconds = 0.28f;
  float overshoot = 2.2f;        // 0: none
  int sideForPlusDirection = 1;  // where it leans in direction 1: 1 is its own +x
  float rehitCooldown = 0.35f;   // s; a bola that bounces off twice pulls once
  FIELDS(rail, target, arm, sign, tiltDegrees, throwSeconds, overshoot, sideForPlusDirection, rehitCooldown)

  ILeverTarget* Target() const { return target ? target.get() : rail.get(); }
  int Side() const { return side_; }  // to which it leans, or is about to
  int PullCount() const { return pullCount_; }

  static int SideFor(int direction, int sideForPlusDirection) {
    return (direction >= 0) == (sideForPlusDirection >= 0) ? 1 : -1;
  }
  static float EaseOutBack(float t, float overshoot);

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override;

  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  struct Lean {  // degrees
    float arm = 0, sign = 0;
  };
  Lean LeanFor(int side) const { return {-static_cast<float>(side) * tiltDegrees, side > 0 ? 0.0f : 90.0f}; }
  Lean Now() const;
  void Show() const;
  void ThrowTo(int side);
  void FollowTarget(int direction) { ThrowTo(SideFor(direction, sideForPlusDirection)); }

  Ref<ILeverTarget> followed_;
  Lean from_, to_;
  float thrown_ = 1;  // share of the way between them
  int side_ = 1;
  float nextPullTime_ = 0;  // s of game time
  int pullCount_ = 0;
};

}  // namespace Doduva
