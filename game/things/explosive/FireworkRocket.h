// A firework rocket that can be bound: it lights, carries off whoever is tied to it in a corkscrew that stays in the
// picture, and bursts. With a target it flies straight there.
#pragma once

#include <memory>
#include <optional>

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/fire/ignition/IDetonateOnBound.h"
#include "game/elements/fire/ignition/IExternallyIgnitable.h"
#include "game/elements/fire/ignition/IIgnitionExplosionSource.h"
#include "game/elements/fire/ignition/IInstantDetonatable.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/things/BindableProp.h"

namespace Engine {
class AudioClip;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class BindCluster;
class RagdollBindable;

class FireworkRocket : public Component,
                       public ILevelCompleteGate,
                       public IExternallyIgnitable,
                       public IInstantDetonatable,
                       public IDetonateOnBound,
                       public IIgnitionExplosionSource {
 public:
  using Companions = With<BindableProp>;
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  float igniteDelay = 0.05f;                // s from the bind
  float burnDuration = 2.5f;                // s; then it only falls
  Ref<SceneObject> jetEffectPrefab;         // at the nozzle
  Vec3 jetEffectRotationOffset{180, 0, 0};  // degrees; turns an effect that blows upward
  float jetEffectScale = 1;
  float jetEffectLingerSeconds = 2;  // that its last smoke has
  std::shared_ptr<AudioClip> igniteSe, jetSe;
  float igniteSeVolume = 1, jetSeVolume = 1;

  bool explodeEnabled = true;
  float explodeDelay = 2;  // s from ignition
  Ref<SceneObject> explosionEffectPrefab;
  float explosionEffectScale = 1;
  float explosionEffectLifetime = 0;  // s; 0: it ends by itself
  std::shared_ptr<AudioClip> explosionSe;
  float explosionSeVolume = 1;
  bool explodeReleaseBind = true;                      // those tied to it fly apart
  float explodeBlowSpeed = 9, explodeBlowUpSpeed = 5;  // m/s
  float explodeKeepsMotion = 1;   // share of speed and spin that they take along; 0: they drop from where it bursts
  bool explodeHidesModel = true;  // nothing is left of it
  bool blockLevelCompleteUntilExplode = false;  // once it is lit
  float levelCompleteGateTimeout = 5;           // s

  float igniteImpulseSpeed = 7;                                  // m/s, the kick at ignition
  float thrustAccel = 26;                                        // m/s² of the whole bundle, however heavy
  Curve thrustCurve{{0, 0}, {0.06f, 1}, {0.75f, 1}, {1, 0.2f}};  // over the burn
  float thrustJitter = 0.25f;                                    // share
  float maxSpeed = 20;                                           // m/s; 0: none
  float upAssistAccel = 4.5f;                                    // m/s² against gravity
  float centerPullAccel = 14;                                    // m/s², level, to the middle of the picture
  float centerPullRange = 4;                                     // m from there it has its full strength
  Vec3 localJetDirection{0, -1, 0}, localNozzleOffset{0, -1, 0};
  float nozzleTiltDeg = 20;  // at most; drawn at ignition
  float wobbleAmplitudeDeg = 12, wobbleFrequency = 3;
  float spinAccelDeg = 450, maxSpinDeg = 540;  // degrees/s², degrees/s
  float spinAxisRandomness = 0.75f;            // 0: turned by its nozzle alone; 1: about an axis that wanders
  float spinAxisWanderHz = 0.8f;
  float anchorDragDuringFlight = 0.05f, anchorAngularDragDuringFlight = 0.05f;  // 1/s, of the bundle

  Ref<SceneObject> guideTarget;  // none: it flies as it likes
  Vec3 guideTargetOffset{};
  float guideHitRadius = 2;                                       // m; 0: only its fuse makes it burst
  Vec3 guideImpactOffset{};                                       // its nose, where it bursts
  float guideNoseAlignAccelDeg = 900, guideNoseAlignDamping = 6;  // degrees/s², 1/s; 0: it tumbles there, too
  float guideImpactRestitution = 0.35f;
  FIELDS(igniteDelay, burnDuration, jetEffectPrefab, jetEffectRotationOffset, jetEffectScale, jetEffectLingerSeconds,
         igniteSe, jetSe, igniteSeVolume, jetSeVolume, explodeEnabled, explodeDelay, explosionEffectPrefab,
         explosionEffectScale, explosionEffectLifetime, explosionSe, explosionSeVolume, explodeReleaseBind,
         explodeBlowSpeed, explodeBlowUpSpeed, explodeKeepsMotion, explodeHidesModel, blockLevelCompleteUntilExplode,
         levelCompleteGateTimeout, igniteImpulseSpeed, thrustAccel, thrustCurve, thrustJitter, maxSpeed, upAssistAccel,
         centerPullAccel, centerPullRange, localJetDirection, localNozzleOffset, nozzleTiltDeg, wobbleAmplitudeDeg,
         wobbleFrequency, spinAccelDeg, maxSpinDeg, spinAxisRandomness, spinAxisWanderHz, anchorDragDuringFlight,
         anchorAngularDragDuringFlight, guideTarget, guideTargetOffset, guideHitRadius, guideImpactOffset,
         guideNoseAlignAccelDeg, guideNoseAlignDamping, guideImpactRestitution)

  Event<FireworkRocket&> Ignited, Burnout;
  Event<Vec3>& Exploded() override { return explodedEvent_; }

  bool IsBurning() const { return burning_; }
  bool HasExploded() const { return exploded_; }
  bool Guided() const { return static_cast<bool>(guideTarget); }
  bool DetonateOnBoundArmed() const { return waitsSince_ >= 0; }
  Vec3 ImpactPointWorld() const { return Owner().PointToWorld(guideImpactOffset); }

  bool IsGateOpen() const override { return !blockLevelCompleteUntilExplode || exploded_ || !WillGoOff(); }
  float GateTimeoutSeconds() const override { return levelCompleteGateTimeout; }
  bool CanIgnite() const override { return IsActiveAndEnabled() && !exploded_; }
  Vec3 IgnitePoint() const override { return Owner().Position(); }
  bool TryLaunchUnbound();  // alone
  bool TryIgniteExternally(const Element& element = nullptr) override { return TryDetonateNow(element); }
  bool TryDetonateNow(const Element& element = nullptr) override;  // while a rope winds round it: with the bind
  void ArmDetonateOnBound() override;

  static Vec3 RemoveComponentAlong(Vec3 v, Vec3 reference);  // only what points the same way

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnPhysicsStep() override;

 private:
  BindCluster* Bundle() const;  // that it is bound in
  void HandleBound();
  bool IsBeingWound() const;
  bool WillGoOff() const { return armed_ || explodesNow_ || DetonateOnBoundArmed() || IsBeingWound(); }
  void Ignite();
  void SpawnJet();
  void BurnStep(float dt);
  void StopJet();
  void StopJetSound();
  void Explode();  // once

  // ---- The flight (FireworkRocketFlight.cpp)
  void DrawFlight();
  void CaptureFraming();
  void Kick();
  void Thrust(float dt);
  bool IsFreezing() const;
  void CarryFrozen();
  Vec3 JetDirection() const;  // unit, in the world
  Vec3 LocalJet() const;
  Vec3 Acceleration(Vec3 jet) const;
  Vec3 CenterPull() const;
  Vec3 AngularAcceleration(Vec3 jet) const;
  Vec3 NoseAlignment(Vec3 thrust) const;
  Vec3 SpinAxis(Vec3 jet) const;
  Vec3 CenterOfMass() const;
  Vec3 GuidePoint() const;
  bool ReachesTarget() const;
  void BounceOffTarget();

  Ref<BindableProp> prop_;
  Ref<Rigidbody> body_;
  struct Frozen {
    Ref<RagdollBindable> person;
    Vec3 place;  // of his hips, as the rocket sees it
  };
  std::vector<Frozen> frozen_;  // who fly with it
  bool armed_ = false, burning_ = false, exploded_ = false;
  float ropeHitAt_ = -1;      // s of game time; −1: not yet
  float waitsSince_ = -1;     // the same, for the end of the bind, to go off then
  bool explodesNow_ = false;  // in the next step, when its rope hangs
  float igniteTimer_ = 0;     // s left
  float burnTimer_ = 0;       // s
  float fuseTimer_ = 0;       // s since ignition

  Quat nozzleTilt_;
  Vec3 fallbackSpinAxis_{1, 0, 0};
  Vec2 wobbleSeed_{};
  float jitterSeed_ = 0;
  Vec3 spinWanderSeed_{};
  std::optional<Vec3> framingAnchor_;  // the middle of the picture, as far away as it was lit

  Ref<SceneObject> jetEffect_;
  int jetLoop_ = 0;
  Event<Vec3> explodedEvent_;
};

}  // namespace Doduva::Bola
