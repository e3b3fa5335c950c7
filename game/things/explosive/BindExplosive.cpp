/*
 * Decides when a bindable prop goes off, and runs its fuse until then. A finished bind lights the
 * fuse, or arms the prop with no time left if it was already waiting for that bind. Fire can light
 * the fuse, wait for a winding rope or set the prop off at once. OnPhysicsStep() counts the time
 * down and calls Explode(), while armed_ and hasExploded_ keep a fuse from being lit twice.
 */
#include "game/things/explosive/BindExplosive.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/elements/fire/ignition/FireDetonateFeature.h"
#include "game/levels/LevelFx.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/BindExplosionUtil.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(BindExplosive);

void BindExplosive::OnCreate() { prop_ = Owner().Get<BindableProp>(); }
void BindExplosive::OnStart() { FireDetonateFeature::AttachIgniterIfOn(this); }

void BindExplosive::OnEnable() {
  if (!prop_) return;
  // TryDetonateNow() needs this time to tell whether a rope is still winding.
  prop_->BindStartedEvent.Add(this, [this] { ropeHitAt_ = Time::Now(); });
  prop_->BoundEvent().Add(this, &BindExplosive::HandleBound);
}

void BindExplosive::OnDisable() {
  if (!prop_) return;
  prop_->BindStartedEvent.Remove(this);
  prop_->BoundEvent().Remove(this);
}

// ---- What lights it --------------------------------------------------------------------------------

// Even without a fuse it blows up a physics step later, when its rope hangs and can burn with it.
void BindExplosive::HandleBound() {
  if (armed_ || hasExploded_) return;
  // If waitsSince_ is set, the bind itself is the trigger: fuse effect, blinking and sound are
  // left out.
  if (!DetonateOnBoundArmed()) return LightFuse();
  armed_ = true;
  fuseTimer_ = 0;
  TellFused();
}

bool BindExplosive::TryIgniteExternally(const Element&) {
  if (!CanIgnite()) return false;
  if (DetonateOnBoundArmed()) {  // it needs no fuse any more
    DetonateUnbound();
    return true;
  }
  // Must be set before any Explode(), because BlastAt() chooses the blast by it: by default a
  // radius of 4.5 m instead of 0.
  ignitedExternally_ = true;
  LightFuse();
  // Without a fuse, fire sets it off within this call, whereas a bind leaves that to the physics
  // step.
  if (fuseSeconds <= 0) Explode();
  return true;
}

bool BindExplosive::TryDetonateNow(const Element&) {
  if (!WillExplodeOnBind()) return false;
  // A burning fuse is cut short and keeps the kind of blast it was lit for. Otherwise a winding
  // rope postpones the explosion to its bind.
  if (armed_)
    Explode();
  else if (prop_ && FireDetonateFeature::IsMidBind(ropeHitAt_, prop_->IsBound(), Time::Now()))
    ArmDetonateOnBound();
  else
    DetonateUnbound();
  return true;
}

void BindExplosive::ArmDetonateOnBound() {
  // The first time stays, so that repeated calls don't prolong the wait.
  if (!armed_ && !hasExploded_ && !DetonateOnBoundArmed()) waitsSince_ = Time::Now();
}

void BindExplosive::DetonateUnbound() {
  armed_ = ignitedExternally_ = true;
  TellFused();
  Explode();
}

// ---- The fuse --------------------------------------------------------------------------------------

void BindExplosive::LightFuse() {
  armed_ = true;
  fuseTimer_ = fuseSeconds;
  if (fuseSeconds > 0) SpawnFuseEffect();
  if (blinkEnabled && !blink_.Begin(Owner()))
    Log::Info(
        fmt::format("[BindExplosive] {}: _EmissionColor を持つマテリアルが見つからず明滅しません", Owner().Name()),
        this);
  if (fuseSe) SeManager::Instance().Play(fuseSe, fuseSeVolume, 1);
  TellFused();
}

void BindExplosive::TellFused() {
  if (auto* hazard = Owner().Get<Emotion::EmotionHazardSource>()) hazard->fused = true;
  Fused();
}

void BindExplosive::SpawnFuseEffect() {
  if (!fuseEffectPrefab) return;
  fuseEffect_ = &Instantiate(*fuseEffectPrefab, Owner().PointToWorld(fuseEffectLocalOffset),
                             Owner().Rotation() * Euler(fuseEffectRotationOffset), &Owner());
  fuseEffect_->SetLocalScale(fuseEffect_->LocalScale() * fuseEffectScale);
}

void BindExplosive::OnPhysicsStep() {
  if (hasExploded_) {
    if (hidesModel) BindExplosionUtil::DestroyAttachedCoils(prop_.get());  // of a throw that came too late
    return;
  }
  if (armed_) {
    // At a step of 0.02 s the default 1.2 s lasts about 60 steps. The timer also runs on below
    // zero while the prop is claimed, so a spent fuse goes off in the first step after that.
    fuseTimer_ -= Time::Step();
    if (fuseTimer_ <= 0 && !BindClusterRegistry::IsClaimed(prop_.get())) Explode();  // a rope that winds comes first
  } else if (FireDetonateFeature::BoundWaitExpired(waitsSince_, Time::Now())) {
    // No bind has armed it before the wait ran out, so it goes off as if lit from outside.
    DetonateUnbound();
  }
}

void BindExplosive::OnFrame() {
  if (!armed_ || !blink_.IsOn()) return;
  // With 0.3 s left of 1.2 s, progress is 0.75. The clamp holds it at 1 once the timer is below
  // zero.
  const float progress = fuseSeconds > 0 ? Clamp01(1 - fuseTimer_ / fuseSeconds) : 1;
  blink_.Advance({blinkColor, blinkStartHz, blinkEndHz, blinkSharpness, blinkStartIntensity, blinkEndIntensity},
                 progress, Time::Delta());
}

}  // namespace Doduva::Bola
