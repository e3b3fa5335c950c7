/*
 * Takes a rocket from its bind or launch through the burn to the explosion. HandleBound() or
 * TryLaunchUnbound() arms it, Ignite() frees the body and starts the jet, and OnPhysicsStep()
 * advances the timers until the delay is over or the target is reached. armed_ covers the wait and
 * the flight, burning_ the thrust within it, and exploded_ closes the ways back in. Explode()
 * deals with the bundle first, then with the rocket itself, and ends with a Blast.
 */
#include "game/things/explosive/FireworkRocket.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/fire/ignition/FireDetonateFeature.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/BindExplosionUtil.h"
#include "game/things/explosive/Blast.h"
#include "game/things/explosive/ConsumedPropUntargetFeature.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(FireworkRocket);

void FireworkRocket::OnCreate() {
  prop_ = Owner().Get<BindableProp>();
  body_ = Owner().Get<Rigidbody>();
}

void FireworkRocket::OnStart() {
  if (!Guided()) FireDetonateFeature::AttachIgniterIfOn(this);
}

void FireworkRocket::OnEnable() {
  if (!prop_) return;
  prop_->BindStartedEvent.Add(this, [this] { ropeHitAt_ = Time::Now(); });
  prop_->BoundEvent().Add(this, &FireworkRocket::HandleBound);
}

void FireworkRocket::OnDisable() {
  // Stands before the check of prop_, so the loop is stopped for a rocket without one, too.
  StopJetSound();
  if (!prop_) return;
  prop_->BindStartedEvent.Remove(this);
  prop_->BoundEvent().Remove(this);
}

// ---- What lights it --------------------------------------------------------------------------------

BindCluster* FireworkRocket::Bundle() const { return BindClusterRegistry::TryGetBoundCluster(prop_.get()); }

void FireworkRocket::HandleBound() {
  if (armed_ || exploded_) return;
  if (DetonateOnBoundArmed()) {
    // Leaves the explosion to the next physics step instead of running it inside the bind event.
    // armed_ stays false, which is the branch that reads this flag.
    explodesNow_ = true;
    return;
  }
  // Tied to a pillar, the bundle is fixed to the world and thrust couldn't carry it off, so the
  // delay isn't started.
  if (const BindCluster* bundle = Bundle(); bundle && bundle->HasPillar()) {
    Log::Info(
        fmt::format("[FireworkRocket] {}: 柱に縛り付けられたため噴射しません（Joint がワールド固定）", Owner().Name()),
        this);
    return;
  }
  armed_ = true;
  igniteTimer_ = igniteDelay;
  if (igniteDelay <= 0) Ignite();
}

bool FireworkRocket::TryLaunchUnbound() {
  if (!CanIgnite() || armed_ || IsBeingWound()) return false;  // the bind lights it
  armed_ = true;
  Ignite();
  return true;
}

bool FireworkRocket::TryDetonateNow(const Element&) {
  if (!CanIgnite()) return false;
  // Once armed, or with no rope winding, it goes off now; a rope in mid-bind makes it wait until
  // it is tied.
  if (!armed_ && IsBeingWound())
    ArmDetonateOnBound();
  else
    Explode();
  return true;
}

void FireworkRocket::ArmDetonateOnBound() {
  // Keeps the time of the first call, from which the wait is measured.
  if (!armed_ && !exploded_ && !DetonateOnBoundArmed()) waitsSince_ = Time::Now();
}

bool FireworkRocket::IsBeingWound() const {
  return prop_ && FireDetonateFeature::IsMidBind(ropeHitAt_, prop_->IsBound(), Time::Now());
}

// ---- The burn --------------------------------------------------------------------------------------

void FireworkRocket::Ignite() {
  if (prop_) prop_->ExcludeFromWrapTargeting();  // a rope round it would hang in the sky
  burnTimer_ = 0;
  burning_ = true;
  DrawFlight();
  if (body_) {
    // The locks and the kinematic state have to go before the thrust, or the body couldn't follow
    // it.
    body_->SetLockRotation(false);
    body_->SetLockMotion(false);
    body_->SetKinematic(false);
    // Raises the limit where it is lower than maxSpinDeg and leaves a higher one as it is.
    body_->SetMaxAngularSpeed(std::max(body_->MaxAngularSpeed(), maxSpinDeg * DegToRad));
    body_->Wake();
  }
  CaptureFraming();
  if (BindCluster* bundle = Bundle()) {
    bundle->BeginFreeMotion();
    bundle->SetAnchorDamping(anchorDragDuringFlight, anchorAngularDragDuringFlight);
  }
  Kick();
  SpawnJet();
  if (igniteSe) SeManager::Instance().Play(igniteSe, igniteSeVolume, 1);
  if (jetSe) jetLoop_ = SeManager::Instance().PlayLoop(jetSe, jetSeVolume, 1);
  if (auto* hazard = Owner().Get<Emotion::EmotionHazardSource>()) hazard->fused = true;
  Ignited(*this);
}

void FireworkRocket::SpawnJet() {
  if (!jetEffectPrefab) return;
  jetEffect_ = &Instantiate(*jetEffectPrefab, Owner().PointToWorld(localNozzleOffset),
                            Owner().Rotation() * Euler(jetEffectRotationOffset), &Owner());
  jetEffect_->SetLocalScale(jetEffect_->LocalScale() * jetEffectScale);
}

void FireworkRocket::OnPhysicsStep() {
  if (exploded_) {
    if (explodeHidesModel) BindExplosionUtil::DestroyAttachedCoils(prop_.get());  // of a throw that came too late
    return;
  }
  if (!armed_) {
    // Unarmed, it goes off either because the awaited bind has come or because the wait for it has
    // run out.
    if (explodesNow_ || FireDetonateFeature::BoundWaitExpired(waitsSince_, Time::Now())) Explode();
    return;
  }
  // While the prop is claimed, delay, burn and fuse stand still and there is no thrust.
  if (BindClusterRegistry::IsClaimed(prop_.get())) return;  // until the next rope is tied, too
  const float dt = Time::Step();
  // fuseTimer_ leaves zero in the first step of flight, so a rocket that has burnt out isn't
  // ignited again here.
  if (!burning_ && fuseTimer_ <= 0) {
    igniteTimer_ -= dt;
    // The delay keeps running while IsFreezing() holds. If it ends meanwhile, ignition follows in
    // the first step after the freeze.
    if (igniteTimer_ > 0 || IsFreezing()) return;
    Ignite();
  }
  fuseTimer_ += dt;
  if (burning_) BurnStep(dt);
  // exploded_ is asked again because a listener to Burnout may have set the rocket off during
  // BurnStep().
  if (!explodeEnabled || exploded_) return;
  const bool hits = ReachesTarget();
  // The delay counts from ignition, not from burnout: with a burnDuration of 2 s and an
  // explodeDelay of 3 s it coasts for one second.
  if (!hits && fuseTimer_ < explodeDelay) return;
  // Has to precede Explode(), which may release the bundle and make the body kinematic.
  if (Guided()) BounceOffTarget();
  Explode();
}

void FireworkRocket::BurnStep(float dt) {
  Thrust(dt);
  burnTimer_ += dt;
  if (burnTimer_ < burnDuration) return;
  burning_ = false;
  StopJet();
  // Without an explosion the flight ends here. With one, armed_ must stay set, or the fuse would
  // stop counting.
  if (!explodeEnabled) armed_ = false;
  Burnout(*this);
}

void FireworkRocket::StopJet() {
  // Runs at burnout and again in Explode(). The exchange empties the member, so the second call
  // has no jet left to end.
  LevelFx::LetDieDown(std::exchange(jetEffect_, nullptr).get(), jetEffectLingerSeconds);
  StopJetSound();
}

void FireworkRocket::StopJetSound() {
  // 0 means that no loop is playing; resetting the handle keeps OnDisable() from stopping it
  // again.
  if (jetLoop_) SeManager::Instance().StopLoop(std::exchange(jetLoop_, 0));
}

// ---- The explosion ---------------------------------------------------------------------------------

void FireworkRocket::Explode() {
  // Set first, so that a call led back here by the blast or its events does nothing.
  if (std::exchange(exploded_, true)) return;
  armed_ = burning_ = false;
  const Vec3 center = ImpactPointWorld();
  LevelFx::Spawn(explosionEffectPrefab.get(), center, explosionEffectScale, explosionEffectLifetime);
  if (explosionSe) SeManager::Instance().Play(explosionSe, explosionSeVolume, 1);
  StopJet();
  if (explodeReleaseBind) {
    BindCluster* bundle = Bundle();
    // The step is added to the present motion, hence the minus 1: at 20 m/s and an
    // explodeKeepsMotion of 0.25 it is -15, which leaves 5. It must come before the release, while
    // the members still move as one bundle.
    if (bundle)
      bundle->ApplyBundleRigidStep(bundle->BundleAverageVelocity() * (explodeKeepsMotion - 1),
                                   bundle->BundleAngularVelocity() * (explodeKeepsMotion - 1));
    BindExplosionUtil::ReleaseAndScatter(prop_.get(), bundle, center, explodeBlowSpeed, explodeBlowUpSpeed);
    // The list is emptied as it is taken, so nobody in it is scattered twice. The body's velocity
    // is read here because Vanish() sets it to zero.
    for (const Frozen& one : std::exchange(frozen_, {}))
      if (one.person)
        BindExplosionUtil::Scatter(*one.person, center, explodeBlowSpeed, explodeBlowUpSpeed, body_->Velocity());
  }
  if (explodeHidesModel) BindExplosionUtil::Vanish(Owner());
  ConsumedPropUntargetFeature::ExcludeIfOn(*this, prop_.get());
  // The radius stays 0, so this blast throws nobody; it lights, frightens and raises the events.
  Blast{.center = center, .source = &Owner()}.GoOff();
}

}  // namespace Doduva::Bola
