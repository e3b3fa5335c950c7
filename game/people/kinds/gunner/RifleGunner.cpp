/*
 * Takes a gunner through phases that only go forward: Waits, FiresAway, Flies, Falls, Landed. The
 * person's bind reaction opens fire and the finished bind makes him take off. From then on each
 * shot the gun reports pushes him, while the physics step takes the shaking back, keeps him in the
 * picture and looks for the landing. The frame update hands clip time to the gun and measures the
 * burst. Pushes go through Drive, which moves the bundle if there is one and the single body if
 * not.
 */
#include "game/people/kinds/gunner/RifleGunner.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/kinds/gunner/GunCameraAim.h"
#include "game/people/kinds/gunner/GunFireController.h"
#include "game/people/kinds/gunner/GunFireMath.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "game/view/aiming/TimeFxController.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollWalker;
using Guns::GunCameraAim;
using Guns::GunFireController;
using Guns::GunFireMath;

COMPONENT(RifleGunner);

const Guns::GunProfile& RifleGunner::Profile() const { return *gun->profile; }

float RifleGunner::GateTimeoutSeconds() const { return gun ? Profile().gateTimeoutSeconds : 8; }

void RifleGunner::OnCreate() {
  person_ = Owner().Get<RagdollBindable>();
  if (!gun) gun = Owner().InChildren<GunFireController>(Search::IncludeInactive);
  if (gun && gun->profile) return;
  // A gun without a profile is dropped too, so the rest of the class tests only gun before it
  // reads the profile.
  gun = nullptr;
  Log::Warning(
      fmt::format("[RifleGunner] {}: GunFireController / GunProfile が見つからない。撃てません", Owner().Name()), this);
}

void RifleGunner::OnEnable() {
  // Without a gun nothing is subscribed: he stays in Waits, and the gate stays open.
  if (!gun) return;
  person_->BindReactionEvent.Add(this, [this](IBindable&) { OpenFire(); });
  person_->BoundEvent().Add(this, [this](IBindable&) { TakeOff(); });
  gun->Shot.Add(this, [this](Vec3 muzzle, Vec3 forward) { HandleShot(muzzle, forward); });
}

void RifleGunner::OnDisable() {
  if (person_) person_->BindReactionEvent.Remove(this);
  if (person_) person_->BoundEvent().Remove(this);
  if (gun) gun->Shot.Remove(this);
}

void RifleGunner::Tell(const std::string& what) const {
  if (verboseLog) Log::Info(fmt::format("[RifleGunner] {}: {}", Owner().Name(), what), this);
}

void RifleGunner::PlayFiringClip() const {
  if (auto* walker = Owner().Get<RagdollWalker>())
    walker->ApplyIdleOverride(Profile().firingOverrideController, Profile().firingAnimSpeed);
}

// ---- Until he is bound ---------------------------------------------------------------------------

void RifleGunner::OnStart() {
  if (!gun || !Profile().fireBeforeBind) return;
  PlayFiringClip();
  if (Profile().aimAtCameraBeforeBind)
    Owner().GetOrAdd<GunCameraAim>().Begin(*gun, Owner().Get<RagdollWalker>());
  else
    gun->SetFiring(true);
}

void RifleGunner::OpenFire() {
  // Works once. TakeOff calls it as well, so he fires even if he is bound without a reaction
  // beforehand.
  if (phase_ != Phase::Waits) return;
  phase_ = Phase::FiresAway;
  auto* aim = Owner().Get<GunCameraAim>();
  if (aim) aim->End();
  person_->SuppressBindPopOnce();
  PlayFiringClip();
  gun->SetFiring(true);
  const Guns::GunProfile& p = Profile();
  // A scale of nearly 1, or no duration, means no slow motion at all.
  if (p.slowScale < 0.999f && p.slowRealSeconds > 0)
    TimeFxController::Instance().TriggerTimedSlow(p.slowScale, p.slowRealSeconds, p.slowRampIn, p.slowRampOut);
  Tell(fmt::format("巻き終わり→フルオート開始（burst={:.1f}s marks={} 待機バースト {} 回・{} 発）", p.burstDuration,
                   p.shotMarks01.size(), aim ? aim->BurstCount() : 0, gun->ShotCount()));
}

// ---- In the air ------------------------------------------------------------------------------------

BindCluster* RifleGunner::Bundle() const { return BindClusterRegistry::TryGetBoundCluster(person_.get()); }

// Asked anew each time, because the bundle may not be there yet at the moment he is bound; until
// then the answer is no.
bool RifleGunner::IsTiedToPillar() const {
  const BindCluster* bundle = Bundle();
  return bundle && bundle->HasPillar();
}

void RifleGunner::TakeOff() {
  OpenFire();
  // Another bound event in a later phase must not restart the flight or move boundAtY_.
  if (phase_ != Phase::FiresAway) return;
  phase_ = Phase::Flies;
  BodyHold may = BodyHold::Free();
  may.drifts = false;
  // This hold lasts until Land gives it back with LetGo.
  person_->Hold(*this, may);
  if (IsTiedToPillar()) Tell("柱付き束なので反動では飛ばない（撃つだけ）");
  const Vec3 hips = GimmickRagdoll::BodyPoint(person_.get());
  boundAtY_ = hips.y;
  if (const Camera* camera = Camera::Main()) {
    const SceneObject& view = camera->Owner();
    // The depth is measured along the view, so middle_ lies on the camera's axis, level with his
    // hips. With the camera at the origin looking along z and hips at (2, 1, 10), depth is 10 and
    // middle_ is (0, 0, 10). Behind the camera it stays unset, and nothing pulls him.
    if (const float depth = Dot(hips - view.Position(), view.Forward()); depth > 0)
      middle_ = view.Position() + view.Forward() * depth;
  }
}

void RifleGunner::OnFrame() {
  if (!gun || !gun->IsFiring()) return;
  // Without a walker, or with NaN for a time, the gun gets no marks in this frame.
  if (const auto* walker = Owner().Get<RagdollWalker>())
    if (const float time = walker->CurrentStateNormalizedTime(); !std::isnan(time)) gun->TickAnimationMarks(time);
  // Only time in flight uses up the burst. Tied to a pillar he stays in Flies without counting,
  // and so goes on firing.
  if (phase_ != Phase::Flies || IsTiedToPillar()) return;
  firedFor_ += Time::Delta();
  if (firedFor_ >= Profile().burstDuration) EndBurst();
}

void RifleGunner::EndBurst() {
  // Set before the gun stops: HandleShot pushes only in Flies, so a late shot can't lift him
  // again.
  phase_ = Phase::Falls;
  Tell(fmt::format("撃ち止め shots={} recoilShots={} maxRisen={:.2f}m timing={}", gun->ShotCount(), recoilShots_,
                   maxRisen_, gun->FollowsMarks() ? "anim" : "fixed"));
  gun->SetFiring(false);
  person_->controller->Relax();
}

void RifleGunner::Land() {
  phase_ = Phase::Landed;
  person_->LetGo(*this);
}

int RifleGunner::GunnersInBundle() const {
  int count = 0;
  if (const BindCluster* bundle = Bundle())
    for (const RagdollBindable* someone : bundle->People()) {
      const auto* gunner = someone->Owner().Get<RifleGunner>();
      // Those who already fall or have landed count too, so a share doesn't grow when one of them
      // stops firing.
      count += gunner && gunner->phase_ >= Phase::Flies ? 1 : 0;
    }
  // At least 1, because Drive divides by it.
  return std::max(count, 1);
}

// Kicks that are still to be taken back are subtracted, so that the speed limits judge the flight
// and not the shaking. For a single gunner moving at (0, 3, 1) with a kick of (0, 0, 1) pending,
// it gives (0, 3, 0). Without a bundle he must have hips, which both callers check first.
Vec3 RifleGunner::Velocity() const {
  const BindCluster* bundle = Bundle();
  Vec3 velocity = bundle ? bundle->BundleVelocity() : GimmickRagdoll::HipsOf(person_.get())->Velocity();
  for (const Kick& kick : kicks_) velocity -= kick.velocity;
  return velocity;
}

// Takes a change of velocity, not a target. In a bundle each gunner gives only his share: with two
// of them, 2 m/s becomes 1 m/s from each, so more guns don't multiply the push.
void RifleGunner::Drive(Vec3 velocity, Vec3 spin) const {
  if (BindCluster* bundle = Bundle()) {
    const float share = 1 / static_cast<float>(GunnersInBundle());
    return bundle->ApplyBundleRigidStep(velocity * share, spin * share);
  }
  person_->controller->Nudge(velocity);
  if (spin != Zero) GimmickRagdoll::HipsOf(person_.get())->AddTorque(spin, Push::VelocityChange);
}

void RifleGunner::HandleShot(Vec3 muzzle, Vec3 forward) {
  const Rigidbody* hips = GimmickRagdoll::HipsOf(person_.get());
  if (phase_ != Phase::Flies || !hips || hips->IsKinematic() || IsTiedToPillar()) return;
  const Guns::GunProfile& p = Profile();
  const int steps = std::max(p.shakeRecoverSteps, 1);
  // The time handed over is what passes until OnPhysicsStep reverses the kick: 3 steps of 0.02 s
  // make 0.06 s.
  const Vec3 kick = GunFireMath::ShakeKickDeltaV(forward, p.shakeDistance, Time::Step() * static_cast<float>(steps));
  // Height is counted from where he was bound, and the result scales the recoil alone; the shaking
  // goes on at the ceiling.
  const float headroom = GunFireMath::RiseHeadroom01(hips->Position().y - boundAtY_, p.riseCeiling);
  Vec3 recoil = GunFireMath::RecoilDeltaV(forward, p.recoilSpeedPerShot * headroom, p.recoilUpBias);
  // At top speed the recoil loses its part along the flight, so shots may still bend his course.
  if (const Vec3 flight = Velocity(); p.maxSpeed > 0 && Length(flight) >= p.maxSpeed)
    recoil = GunFireMath::RemoveComponentAlong(recoil, flight);
  const BindCluster* bundle = Bundle();
  const Vec3 center =
      (bundle ? bundle->TryGetBundleCenterOfMass() : std::nullopt).value_or(person_->ClusterCenterOfMass());
  // Only the recoil turns him; the kick is left out, as its reversal takes back no spin. A muzzle
  // 1 m along x from the center and a recoil of 2 m/s up give 2 about z, and a gain of 0.6 makes
  // that 1.2.
  Drive(recoil + kick, Cross(muzzle - center, recoil) * std::max(p.tumbleGain, 0.0f));
  kicks_.push_back({kick, steps});
  ++recoilShots_;
}

void RifleGunner::OnPhysicsStep() {
  const Rigidbody* hips = GimmickRagdoll::HipsOf(person_.get());
  if (phase_ < Phase::Flies || phase_ == Phase::Landed || !hips || IsTiedToPillar()) return;
  if (hips->IsKinematic() || person_->BindReleased()) {  // frozen, or blown out of his rope
    // Still firing, he must stop the gun first; Land alone would leave it on.
    if (phase_ == Phase::Flies) EndBurst();
    return Land();
  }
  ElementReactionApplier::EndFlights(*this);  // also those that later ropes bring
  if (maxRisen_ <= 0) {                       // by now his bundle is there, too
    person_->SuppressStandingSupport();
    if (BindCluster* bundle = Bundle()) bundle->BeginFreeMotion();
  }
  // The least value of 1 mm makes maxRisen_ positive after the first step, so the block above runs
  // once even if he only sinks.
  maxRisen_ = std::max({maxRisen_, hips->Position().y - boundAtY_, 1e-3f});

  for (Kick& kick : kicks_)
    if (--kick.stepsLeft == 0) Drive(-kick.velocity);
  // Must come before StayInPicture: its Velocity would otherwise subtract kicks that have just
  // been taken back.
  std::erase_if(kicks_, [](const Kick& kick) { return kick.stepsLeft <= 0; });
  StayInPicture(hips->Position());

  if (phase_ != Phase::Falls) return;
  // Once he has been down, the time runs on without asking again, so a hop doesn't start it anew.
  if (downFor_ <= 0 && !IsDown(*hips)) return;
  downFor_ += Time::Delta();
  if (downFor_ < Profile().landedHoldSeconds) return;
  Land();
  Tell(fmt::format("着地→関門開放（maxRisen={:.2f}m）", maxRisen_));
}

// At rest, or on the ground: there he may hop, burn and struggle for as long as he likes.
bool RifleGunner::IsDown(const Rigidbody& hips) const {
  constexpr float low = 0.45f;  // m of hips above the floor
  if (Length(hips.Velocity()) < Profile().landedSpeed) return true;
  const bool rises = hips.Velocity().y > Profile().landedSpeed;
  // Rising hips don't count, or he would be down right after the start. The height grows with his
  // scale: at 2 the limit is 0.9 m.
  return !rises && hips.Position().y - FloorProbe::Below(hips.Position()).y < low * person_->BindScale();
}

void RifleGunner::StayInPicture(Vec3 hips) const {
  const Guns::GunProfile& p = Profile();
  if (middle_ && p.centerPullAccel > 0) {
    const Vec3 way = Flat(*middle_ - hips);
    // Half way into the range the pull is half as strong: 1.5 m off with a range of 3 gives 0.5,
    // and 6 m/s² become 3. A range of about 0 means full pull and avoids the division.
    const float share = p.centerPullRange > 0.001f ? Clamp01(Length(way) / p.centerPullRange) : 1;
    Drive(Normalize(way) * (share * p.centerPullAccel * Time::Delta()));
  }
  const Vec3 level = Flat(Velocity());
  // Takes off just the excess and leaves the height alone: 2 m/s with a limit of 1.5 gives a push
  // of 0.5 against the way.
  if (p.maxHorizontalSpeed > 0 && Length(level) > p.maxHorizontalSpeed)
    Drive(ClampLength(level, p.maxHorizontalSpeed) - level);
}

}  // namespace Doduva::Bola
