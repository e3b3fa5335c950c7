// A sign, a pole or a loose board that a joint holds until a bola strikes it, or something heavy breaks it off. It tips
// over along the shot, and a moment later bolas fly past it.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "game/Names.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class BolaHitTopple : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Companions = With<FixedJoint>;
  static constexpr bool Single = true;

  std::vector<Ref<Collider>> hitColliders;  // that bolas fly past once it is loose; empty: all of it
  float pushSpeed = 2.5f, upSpeed = 1.2f;   // m/s
  float tipSpin = 2.5f;                     // rad/s
  float debrisDelay = 0.6f;                 // s until bolas fly past it
  float cooldown = 0.3f;                    // s; a bola touches it many times in a row
  FIELDS(hitColliders, pushSpeed, upSpeed, tipSpin, debrisDelay, cooldown)

  void Release();  // comes loose without a push
  bool IsReleased() const { return released_; }
  int HitCount() const { return hitCount_; }

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3 point, Vec3 direction) override;
  bool OwnsObstacleImpulse() const override { return true; }
  void OnCreate() override;

 private:
  bool released_ = false;
  float nextHitTime_ = 0;  // s of game time
  int hitCount_ = 0;
};

}  // namespace Doduva
