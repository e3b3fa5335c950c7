// A heavy thing that hangs and swings: a steel beam, a wrecking ball. Bolas that bounce off it set it swinging, and it
// clears a row of people as if hardly anybody had been there.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/gimmicks/PassedPeople.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Engine {
class AudioClip;
class Collider;
class Joint;
class Rigidbody;
}  // namespace Engine

namespace Doduva {

class PendulumKnock : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  using Person = Bola::RagdollBindable;

  float kickSpeed = 2, maxSwingSpeed = 4;          // m/s that a bola adds, up to that
  float hitCooldown = 0.15f;                       // s; a bola that bounces off twice counts once
  float swingDamping = 0.2f;                       // 1/s
  float knockoutSpeed = 1.2f;                      // m/s towards somebody from which on it knocks them out
  float knockLaunchSpeed = 3, knockSpeedGain = 1;  // m/s, and a share of its own speed, along its way
  float knockUpSpeed = 3.5f;                       // m/s
  float knockSpinRadPerSec = 8;
  float keepMomentum = 0.85f;      // 0..1, after each of them
  float knockProbePadding = 0.1f;  // m in which it feels them before it touches them
  std::shared_ptr<AudioClip> knockScream;
  float knockScreamVolume = 1;
  FIELDS(kickSpeed, maxSwingSpeed, hitCooldown, swingDamping, knockoutSpeed, knockLaunchSpeed, knockSpeedGain,
         knockUpSpeed, knockSpinRadPerSec, keepMomentum, knockProbePadding, knockScream, knockScreamVolume)

  int KickCount() const { return kickCount_; }
  int KnockCount() const { return static_cast<int>(knocked_.size()); }
  int ForfeitCount() const { return forfeitCount_; }            // of these, who wasn't bound
  float SwingSpeed() const;                                     // m/s
  float LastContactSpeed() const { return lastContactSpeed_; }  // m/s

  bool Kick(Vec3 direction);  // as a bola does
  bool TryKnock(Person* person, Vec3 relativeVelocity, Vec3 point);

  static Vec3 KickedVelocity(Vec3 current, Vec3 shotDirection, float kick, float maxSpeed);
  static Vec3 SwingAngularVelocity(Vec3 pivotToCenter, Vec3 velocity);
  static Vec3 TowardEnemy(Vec3 centerToEnemy, Vec3 longAxis);  // straight off its side, flat
  static bool IsKnockingHit(Vec3 relativeVelocity, Vec3 toEnemy, float threshold);
  static Vec3 LaunchVelocity(Vec3 swingVelocity, Vec3 fallback, float horizontal, float up);

  using IBolaObstacleHitReceiver::OnBolaObstacleHit;
  void OnBolaObstacleHit(Vec3, Vec3 direction) override { Kick(direction); }
  bool OwnsObstacleImpulse() const override { return true; }

  void OnCreate() override;
  void OnPhysicsStep() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  Vec3 Pivot() const;
  Vec3 LongAxis() const;
  void Probe();
  void Strike(const Collider& other, Vec3 point);
  void Swing(float share) const;  // on, as it did before the last step

  Ref<Rigidbody> body_;
  Vec3 velocity_{}, spin_{}, center_{};  // before the last step: those whom it strikes stand firm, and would stop it
  std::vector<Ref<Person>> knocked_;
  PassedPeople passed_;
  float nextHitTime_ = 0;  // s of game time
  int kickCount_ = 0, forfeitCount_ = 0;
  float lastContactSpeed_ = 0;
};

}  // namespace Doduva
