// A big rubber ball. A bola that strikes it sends it across the picture, never straight away from the player; it rolls
// over whoever stands in its way, and bounces off the picture's edges where the level has them for things, too.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/HeavyImpactKnockOut.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class RubberBallBounce : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Companions = With<Rigidbody, HeavyImpactKnockOut>;
  static constexpr bool Single = true;

  float hitSpeed = 8, hitUpSpeed = 5;  // m/s
  float contactSteer = 0.5f;           // 0: along the way of the bola, 1: away from where it struck
  float minSideDeg = 30;               // off the way of the bola, at least
  float rollDeg = 720;                 // degrees/s
  float hitCooldown = 0.15f;           // s: both weights and the rope may strike in one frame
  FIELDS(hitSpeed, hitUpSpeed, contactSteer, minSideDeg, rollDeg, hitCooldown)

  int BounceCount() const { return bounceCount_; }

  // The way it leaves, level and a unit long. A straight hit sends it to that side, 1 to the right and −1 to the left.
  static Vec3 HitDirection(Vec3 struckToCenter, Vec3 flight, float steer, float minSideDeg, float side);

  bool OwnsObstacleImpulse() const override { return true; }
  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override;

 private:
  float nextHitTime_ = 0;  // s of game time
  int bounceCount_ = 0;
};

}  // namespace Doduva
