/*
 * Takes the person in the barrel through a shot, with state_ deciding what may still happen. The
 * fuse's end calls Fire, and a bola's hit calls Pop, which works while he is loaded; both blast
 * first and then take him out through Unload. Aimed well enough, he goes through BeginFlight, Fly
 * in each frame and at last Embed; otherwise Throw sends him off along the barrel. Recoil and
 * crack run on timers of their own in OnFrame, where a value below 0 means that nothing runs.
 */
#include "game/gimmicks/launchers/CannonShot.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(CannonShot);

void CannonShot::OnEnable() {
  if (fuse) fuse->Reached.Add(this, &CannonShot::Fire);
}

void CannonShot::OnDisable() {
  if (fuse) fuse->Reached.Remove(this);
}

void CannonShot::OnStart() {
  if (recoilNode) barrelRest_ = recoilNode->LocalPosition();
  if (!crackDecal) return;
  crackSize_ = crackDecal->LocalScale();
  crackDecal->SetActive(false);
}

void CannonShot::OnFrame() {
  if (recoiled_ >= 0 && recoilNode) {
    recoiled_ += Time::Delta();
    // Reckoned from the noted rest, not from the last position, so kicks don't add up. The offset
    // is 0 from recoilSeconds on, so the last step puts the barrel back exactly.
    recoilNode->SetLocalPosition(barrelRest_ - Forward * RecoilOffset(recoiled_, recoil_, recoilSeconds));
    if (recoiled_ >= recoilSeconds) recoiled_ = -1;
  }
  if (cracked_ >= 0) {
    cracked_ += Time::Delta();
    crackDecal->SetLocalScale(crackSize_ * CrackGrowScale(cracked_ / std::max(crackGrowSeconds, 0.01f)));
    if (cracked_ >= crackGrowSeconds) cracked_ = -1;
  }
  if (state_ == ShotState::Flying && shot_) Fly();
}

// ---- The blast -----------------------------------------------------------------------------------

float CannonShot::RecoilOffset(float elapsed, float distance, float seconds) {
  // The kick is quick and straight, the return slow and eased. With 0.3 m and 0.45 s the barrel is
  // 0.15 m back at 0.025 s, 0.3 m at 0.05 s and 0.15 m again at 0.25 s.
  constexpr float kick = 0.05f;  // s
  if (elapsed <= 0 || elapsed >= seconds) return 0;
  if (elapsed < kick) return distance * elapsed / kick;
  return distance * (1 - SmoothStep01((elapsed - kick) / std::max(seconds - kick, 1e-4f)));
}

void CannonShot::Blast(float fxScale, float volumeScale, float recoilScale) {
  constexpr float lifetime = 4;  // s
  SceneObject* blast =
      muzzle ? LevelFx::Spawn(muzzleFxPrefab.get(), muzzle->Position(), muzzleFxScale * fxScale, lifetime) : nullptr;
  if (blast) blast->SetRotation(LookRotation(Barrel()));
  SeManager::Instance().PlayVaried(fireSe, fireVolume * volumeScale, 0.95f, 1.05f);
  recoil_ = recoilDistance * recoilScale;
  recoiled_ = 0;
}

// He leaves the barrel for the level, and passes through the cannon from now on.
CannonShot::Person* CannonShot::Unload() {
  if (bodyHitProxy) bodyHitProxy->SetEnabled(false);
  Person* person = cannon->loaded.get();
  shot_ = person;
  if (!person) return nullptr;
  person->Owner().SetParent(&InLevel::RootOf(*this));
  // Colliders that are switched off now are paired, too, in case they come on later.
  for (Collider* part : person->Owner().AllInChildren<Collider>(Search::IncludeInactive))
    for (Collider* own : Owner().AllInChildren<Collider>(Search::IncludeInactive)) Physics::IgnorePair(*part, *own);
  return person;
}

void CannonShot::Throw(Person& person, float speed, float spinRadPerSec) {
  // Ends the hold that CannonAim put on him at the start; it goes by the holder, so the cannon is
  // named here and not the shot.
  person.LetGo(*cannon);
  KnockDown::KnockOutStanding(&person, Barrel() * speed, spinRadPerSec, nullptr, 0, this, "cannon");
  SeManager::Instance().PlayVaried(scream, screamVolume, 0.92f, 1.12f);
}

void CannonShot::Pop() {
  if (state_ != ShotState::Loaded || !cannon || !cannon->pivot) return;
  Blast(popFxScale, popVolumeScale, popRecoilScale);
  Person* person = Unload();
  state_ = person ? ShotState::Popped : ShotState::Empty;
  if (person) Throw(*person, popLaunchSpeed, popSpinRadPerSec);
}

void CannonShot::Fire() {
  // After a pop the fuse still burns down, and the cannon then fires with full blast but nobody in
  // it. In the other states nothing more happens.
  const bool isReady = state_ == ShotState::Loaded || state_ == ShotState::Popped;
  if (!isReady || !cannon || !cannon->pivot) return;
  Blast(1, 1, 1);
  Person* person = state_ == ShotState::Loaded ? Unload() : nullptr;
  if (!person) {
    state_ = ShotState::Empty;
  } else if (cannon->aimTarget && cannon->AimErrorDegrees() <= aimToleranceDeg) {
    BeginFlight(*person);
  } else {
    state_ = ShotState::Launched;
    Throw(*person, freeLaunchSpeed, freeSpinRadPerSec);
    person->Hold(*this, Bola::BodyHold::Hidden());  // he is out
  }
}

// ---- Into the target -----------------------------------------------------------------------------

void CannonShot::BeginFlight(Person& person) {
  constexpr float shortest = 0.15f;  // s
  state_ = ShotState::Flying;
  SeManager::Instance().PlayVaried(scream, screamVolume, 0.92f, 1.12f);
  KnockDown::Terrify(&person, nullptr, 0);
  const SceneObject& body = person.Owner();
  // What flies to the target is the point embedHeight above his feet, not his origin; Fly reckons
  // the pose back from it.
  const Vec3 from = body.PointToWorld({0, embedHeight, 0}), to = cannon->aimTarget->Position();
  const float seconds = std::max(shortest, Distance(from, to) / flightSpeed);
  // The start speed makes up beforehand for what gravity takes, so that he is at the target after
  // exactly these seconds. Over 7 m at 14 m/s that is 0.5 s, with gravity's pull over 0.25 s added
  // upwards; over 1 m the 0.07 s are raised to 0.15.
  flight_ = {from, to, (to - from) / seconds - Physics::Gravity() * (0.5f * seconds), body.Rotation(), seconds};
}

Quat CannonShot::FlightRotation(Quat start, Vec3 velocity, float elapsed, float alignSeconds) {
  if (LengthSquared(velocity) < 1e-8f) return start;
  const float share = alignSeconds > 1e-4f ? SmoothStep01(elapsed / alignSeconds) : 1;
  // The turn is reckoned from the launch rotation to the velocity of the moment, so once aligned
  // he follows the arc and tips over with it.
  return Slerp(start, FromToRotation(start * Up, velocity) * start, share);
}

void CannonShot::Fly() {
  flight_.elapsed = std::min(flight_.elapsed + Time::Delta(), flight_.seconds);
  const float t = flight_.elapsed;
  const bool hasArrived = t >= flight_.seconds;
  const Vec3 velocity = flight_.velocity + Physics::Gravity() * t;
  // The end is taken as it was noted, so that rounding can't leave him beside it.
  const Vec3 at = hasArrived ? flight_.to : flight_.from + flight_.velocity * t + Physics::Gravity() * (0.5f * t * t);
  const Quat rotation = FlightRotation(flight_.rotation, velocity, t, alignSeconds);
  SceneObject& body = shot_->Owner();
  // Scaled like the point in BeginFlight, or a bigger or smaller person would be off by the
  // difference.
  body.SetPose(at - rotation * Up * (embedHeight * body.Scale().y), rotation);
  if (hasArrived) Embed(velocity);
}

// Hips and all above are stuck; his legs hang down. No rope can reach him, so GimmickRagdoll would pass him over.
void CannonShot::Embed(Vec3 velocity) {
  state_ = ShotState::Embedded;
  auto& controller = *shot_->controller;
  controller.EnsureDynamicMode();
  if (auto* walker = shot_->Owner().Get<ActiveRagdoll::RagdollWalker>()) walker->Stop();
  shot_->SuppressStandingSupport();
  shot_->SuppressBoundBodyMotion(true, false);
  controller.Relax();
  for (const auto& part : controller.Parts()) {
    if (!part.body) continue;
    // This rests on the order of the ids: those from LeftUpperLeg on count as legs. With legCarry
    // 0.25 they keep 3.5 m/s of 14 and swing on, while the rest turns kinematic and holds them up.
    const bool isLeg = part.id >= ActiveRagdoll::RagdollPartId::LeftUpperLeg;
    part.body->SetVelocity(isLeg ? velocity * legCarry : Zero);
    part.body->SetAngularVelocity(Zero);
    part.body->SetKinematic(!isLeg);
  }
  ShowCrack();
  SeManager::Instance().PlayVaried(impactSe, impactVolume, 0.95f, 1.05f);
  GimmickVehicleKit::NotifyForfeitIn(shot_.get(), this, "cannon");
}

Vec3 CannonShot::PinNormal(Vec3 target, Vec3 targetForward, Vec3 from) {
  const Vec3 back = Flat(from - target);
  const Vec3 normal = DirectionOr(Flat(targetForward), DirectionOr(back, -Forward));
  // The target may face either way, and the crack has to be on the side he came from. If it faces
  // +z and he comes from 5 m towards −z, the dot product is −5 and the normal becomes −z.
  return Dot(back, normal) < 0 ? -normal : normal;
}

float CannonShot::CrackGrowScale(float share) {
  constexpr float peak = 0.7f, least = 0.3f, most = 1.08f;
  const float u = Clamp01(share);
  // It grows from 0.3 to 1.08 in the first 70% of the time, then shrinks to 1; at a share of 0.85
  // it is 1.04.
  return u < peak ? Lerp(least, most, u / peak) : Lerp(most, 1, (u - peak) / (1 - peak));
}

void CannonShot::ShowCrack() {
  if (!crackDecal) return;
  const SceneObject& target = *cannon->aimTarget;
  crackDecal->SetPosition(flight_.to + PinNormal(target.Position(), target.Forward(), flight_.from) * crackLift);
  // Made small before it is shown, or it would appear at its last size first.
  crackDecal->SetLocalScale(crackSize_ * CrackGrowScale(0));
  crackDecal->SetActive(true);
  cracked_ = 0;
}

}  // namespace Doduva
