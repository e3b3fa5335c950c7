// A loose ball that flying bolas kick across the pitch: like billiard balls, or always as beautifully.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva::Bola {

class SoccerHeadKickTuning : public Asset {
 public:
  // Like billiard balls
  float restitution = 0.75f;     // 0..1, of the impact,
  float bolaEffectiveMass = 1;   // kg
  float headBounciness = 0.75f;  // and of the ball on the floor and the goal; 0: as it is
  // Always as beautifully: m/s, degrees/s
  float kickHorizSpeed = 18, kickUpSpeed = 5, kickSpinDeg = 1440;
  float keeperAimDeg = 30;  // a keeper who stands so near to its way is what it flies at
  // Both
  float kickLinearDamping = 0.15f, kickAngularDamping = 0.15f;  // 1/s, while it flies
  float kickDampingSeconds = 1.5f;                              // until it rolls as before
  float maxAngularVelocity = 50;                                // rad/s
  float hitCooldown = 0.1f;                                     // s: one bola kicks it once
  float fallbackBolaSpeed = 12;                                 // m/s of one that doesn't tell
  FIELDS(restitution, bolaEffectiveMass, headBounciness, kickHorizSpeed, kickUpSpeed, kickSpinDeg, keeperAimDeg,
         kickLinearDamping, kickAngularDamping, kickDampingSeconds, maxAngularVelocity, hitCooldown, fallbackBolaSpeed)
};

class SoccerHeadKickReceiver : public Component, public IBolaObstacleHitReceiver {
 public:
  using Companions = With<Rigidbody>;
  static constexpr bool Single = true;

  static SoccerHeadKickReceiver* MakeKickable(SceneObject* ball, FeatureArm arm);  // null: it isn't

  void OnBolaObstacleHit(const Strike& strike) override;
  bool OwnsObstacleImpulse() const override { return true; }
  bool DropsBolaAtFoot() const override { return true; }
  int KickCount() const { return kickCount_; }

  // A velocity change: along the line from the contact to the ball's centre.
  static Vec3 ComputeKickA(Vec3 headCenter, Vec3 headVelocity, Vec3 contactPoint, Vec3 bolaVelocity, float bolaMass,
                           float headMass, float restitution);
  static Vec3 ComputeKickB(Vec3 direction, float horizSpeed, float upSpeed);
  static Vec3 ComputeForwardSpin(Vec3 direction, float spinDeg);  // rad/s

 private:
  Vec3 AimAtKeeper(Vec3 direction) const;
  void Configure(FeatureArm arm, std::shared_ptr<const SoccerHeadKickTuning> tuning);

  FeatureArm arm_ = FeatureArm::None;
  std::shared_ptr<const SoccerHeadKickTuning> tuning_;
  float rollDamping_ = 0, rollAngularDamping_ = 0;  // 1/s
  float lastKickAt_ = -Infinity;                    // s
  int kickCount_ = 0;
};

}  // namespace Doduva::Bola
