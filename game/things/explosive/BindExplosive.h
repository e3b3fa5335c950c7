// Makes a thing that can be bound explosive, a barrel mostly. The bind lights its fuse, or fire does; it blinks, and
// then blows up: whoever is bound with it goes into the air, and what fire has lit throws everything round it, too.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Layers.h"
#include "game/Names.h"
#include "game/elements/fire/ignition/IDetonateOnBound.h"
#include "game/elements/fire/ignition/IExternallyIgnitable.h"
#include "game/elements/fire/ignition/IIgnitionExplosionSource.h"
#include "game/elements/fire/ignition/IInstantDetonatable.h"
#include "game/things/BindableProp.h"
#include "game/things/explosive/FuseBlink.h"
#include "game/throw/targets/IBindExplosive.h"

namespace Engine {
class AudioClip;
}

namespace Doduva::Bola {

class BindCluster;
struct Blast;

enum class BundleReaction : int { LaunchTogether, ReleaseAndScatter, None };

class BindExplosive : public Component,
                      public IBindExplosive,
                      public IExternallyIgnitable,
                      public IIgnitionExplosionSource,
                      public IInstantDetonatable,
                      public IDetonateOnBound {
 public:
  using Companions = With<BindableProp>;
  using Element = std::shared_ptr<BolaElementDefinition>;
  static constexpr bool Single = true;

  float fuseSeconds = 1.2f;           // the player's moment to see what was done
  Ref<SceneObject> fuseEffectPrefab;  // rides on it
  Vec3 fuseEffectLocalOffset{0, 1, 0};
  Vec3 fuseEffectRotationOffset{};  // degrees
  float fuseEffectScale = 1;
  float fuseEffectLingerSeconds = 1.5f;  // that its last sparks have
  std::shared_ptr<AudioClip> fuseSe;
  float fuseSeVolume = 1;

  Ref<SceneObject> explosionEffectPrefab;
  float explosionEffectScale = 1.3f;
  float explosionEffectLifetime = 0;  // s; 0: it ends by itself
  Vec3 explosionLocalCenter{0, 0.5f, 0};
  std::shared_ptr<AudioClip> explosionSe;
  float explosionSeVolume = 1;
  bool hidesModel = true;  // nothing is left of it

  BundleReaction bundleReaction = BundleReaction::LaunchTogether;
  float launchUpSpeed = 8;           // m/s of the whole bundle
  float launchOutwardSpeed = 2;      // m/s
  float launchSpinDeg = 220;         // degrees/s about any axis
  float launchReleaseSpread = 1.5f;  // m/s by which its members part in the air
  float scatterSpeed = 9;            // m/s of each one, outward
  float scatterUpSpeed = 5;

  bool blinkEnabled = true;
  Color blinkColor;
  float blinkStartHz = 4, blinkEndHz = 18;
  float blinkSharpness = 3;  // 1: soft; more: short flashes
  float blinkStartIntensity = 1.5f, blinkEndIntensity = 5;

  float blastRadius = 0;  // m, round one that a bind has lit; 0: none
  float blastSpeed = 6;   // m/s at its centre
  float blastUpSpeed = 3;
  LayerMask blastLayers{Layers::All};
  float externalBlastRadius = 4.5f;  // the same of one that fire has lit
  float externalBlastSpeed = 5;
  float externalBlastUpSpeed = 7;
  bool externalBlastBlowsBound = true;  // with their ropes on
  FIELDS(fuseSeconds, fuseEffectPrefab, fuseEffectLocalOffset, fuseEffectRotationOffset, fuseEffectScale,
         fuseEffectLingerSeconds, fuseSe, fuseSeVolume, explosionEffectPrefab, explosionEffectScale,
         explosionEffectLifetime, explosionLocalCenter, explosionSe, explosionSeVolume, hidesModel, bundleReaction,
         launchUpSpeed, launchOutwardSpeed, launchSpinDeg, launchReleaseSpread, scatterSpeed, scatterUpSpeed,
         blinkEnabled, blinkColor, blinkStartHz, blinkEndHz, blinkSharpness, blinkStartIntensity, blinkEndIntensity,
         blastRadius, blastSpeed, blastUpSpeed, blastLayers, externalBlastRadius, externalBlastSpeed,
         externalBlastUpSpeed, externalBlastBlowsBound)

  Event<> Fused;  // also when it blows up at once
  Event<Vec3>& Exploded() override { return exploded_; }

  bool HasExploded() const { return hasExploded_; }
  bool IgnitedExternally() const { return ignitedExternally_; }
  bool DetonateOnBoundArmed() const { return waitsSince_ >= 0; }
  bool WillExplodeOnBind() const override { return IsActiveAndEnabled() && !hasExploded_; }
  bool CanIgnite() const override { return WillExplodeOnBind() && !armed_; }
  Vec3 IgnitePoint() const override { return Owner().PointToWorld(explosionLocalCenter); }
  bool TryIgniteExternally(const Element& element = nullptr) override;
  bool TryDetonateNow(const Element& element = nullptr) override;  // while a rope winds round it: with the bind
  void ArmDetonateOnBound() override;

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnPhysicsStep() override;
  void OnFrame() override;

 private:
  void HandleBound();
  void LightFuse();
  void TellFused();
  void DetonateUnbound();
  void SpawnFuseEffect();

  // ---- The explosion (BindExplosiveBlast.cpp)
  void Explode();  // once
  void ReactBundle(BindCluster* bundle, Vec3 center) const;
  void LaunchBundle(BindCluster& bundle, Vec3 center) const;
  Blast BlastAt(Vec3 center) const;

  Ref<BindableProp> prop_;
  Ref<SceneObject> fuseEffect_;
  FuseBlink blink_;
  float fuseTimer_ = 0;    // s left
  float ropeHitAt_ = -1;   // s of game time; −1: not yet
  float waitsSince_ = -1;  // the same, for the end of the bind, to go off then
  bool armed_ = false;     // its fuse burns
  bool ignitedExternally_ = false;
  bool hasExploded_ = false;
  Event<Vec3> exploded_;
};

}  // namespace Doduva::Bola
