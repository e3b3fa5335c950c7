/*
 * Makes a gun fire bursts at points around the main camera. Begin hooks into the gun and starts
 * the cadence, whose changes OnFrame hands on to the gun and the walker's animation. For each shot
 * the gun asks for a direction, then reports the shot, which adds recoil and counts the burst
 * down. End undoes the hooks; in between gun_ must be set, as Profile reads through it.
 */
#include "game/people/kinds/gunner/GunCameraAim.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/kinds/gunner/GunFireController.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola::Guns {

COMPONENT(GunCameraAim);

const GunProfile& GunCameraAim::Profile() const { return *gun_->profile; }

void GunCameraAim::Begin(GunFireController& gun, ActiveRagdoll::RagdollWalker* walker) {
  if (gun_ || !gun.profile) return;
  gun_ = &gun;
  walker_ = walker;
  kickDeg_ = {};
  const GunProfile& p = Profile();
  seed_ = Random::Range(0.0f, 100.0f);
  const float delay = Random::Range(p.preBindStartDelaySeconds.x, p.preBindStartDelaySeconds.y);
  cadence_.Start({p.preBindBurstShots, p.preBindPauseSeconds}, delay, Random::Value());
  gun.Shot.Add(this, [this](Vec3, Vec3) { HandleShot(); });
  gun.BulletDirectionSelector = [this](Vec3 muzzle) { return BulletDirection(muzzle); };
  // OnFrame acts only on changes, so the first state is set here; during the start delay this
  // makes him stand still.
  SetFiring(cadence_.Tick(0, 0));
}

void GunCameraAim::End() {
  if (!gun_) return;
  // A pause leaves the speed at 0, so it is restored here, before gun_ is cleared, because Profile
  // needs it.
  if (walker_) walker_->SetIdleAnimatorSpeed(Profile().firingAnimSpeed);
  gun_->Shot.Remove(this);
  gun_->BulletDirectionSelector = nullptr;
  gun_ = nullptr;
}

void GunCameraAim::OnFrame() {
  if (!gun_) return;
  const auto* person = Owner().Get<RagdollBindable>();
  const bool lies = person && person->StandingSupportSuppressed();
  // The cadence ticks even while he lies, so pauses run on. A burst cut short keeps its shots and
  // resumes when he is up, with a new target.
  if (const bool fires = cadence_.Tick(Time::Delta(), Random::Value()) && !lies; fires != wasFiring_) SetFiring(fires);
  kickDeg_ *= std::exp(-std::max(Profile().recoilAimRecoverPerSec, 0.0f) * Time::Delta());
}

// Each burst goes past the lens elsewhere. In the pauses he stands still.
void GunCameraAim::SetFiring(bool on) {
  wasFiring_ = on;
  burstCount_ += on ? 1 : 0;
  gun_->SetFiring(on);
  if (walker_) walker_->SetIdleAnimatorSpeed(on ? Profile().firingAnimSpeed : 0);
  const Vec3 from = gun_->Muzzle().Position();
  const Camera* camera = Camera::Main();
  if (on)
    target_ = camera ? GunFireMath::AimTargetAround(camera->Owner().Position(), from, Random::InUnitCircle(),
                                                    Profile().aimTargetRadius)
                     : from + Forward * 10.0f;
}

void GunCameraAim::HandleShot() {
  // The gun has already asked for this shot's direction, so the kick shows only from the next one
  // on.
  kickDeg_ = GunFireMath::RecoilAimKick(kickDeg_, Profile().recoilKickUpDeg, Profile().recoilKickSideDeg,
                                        Random::Range(-1.0f, 1.0f), Profile().recoilAimMaxDeg);
  cadence_.OnShot(Random::Value());
}

Vec3 GunCameraAim::BulletDirection(Vec3 muzzle) const {
  // Zero makes the gun fall back to the muzzle's own direction.
  if (!gun_ || !Camera::Main()) return Zero;
  const GunProfile& p = Profile();
  const Vec2 offset = GunFireMath::SwayOffsetDeg(Time::Now(), p.aimSwayHz, p.aimSwayDeg, seed_) + kickDeg_ +
                      Random::InUnitCircle() * std::max(p.spreadDeg, 0.0f);
  return GunFireMath::AimDirection(muzzle, target_, offset);
}

}  // namespace Doduva::Bola::Guns
