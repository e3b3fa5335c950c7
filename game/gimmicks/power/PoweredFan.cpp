/*
 * Runs a fan from the stage that OnPower sets. In OnFrame the speed moves toward that of the
 * stage, the blades turn by it, particles and hum follow its share of the top speed, and Sweep
 * looks for people in the wind now and then. Run also counts the time at top speed and calls Break
 * when it is up. Breaking is final: from then on Droop takes the place of Run, and there are no
 * more sweeps.
 */
#include "game/gimmicks/power/PoweredFan.h"

#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/power/GeneratorDevice.h"
#include "game/levels/InLevel.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(PoweredFan);

void PoweredFan::OnCreate() {
  // Droop turns the head from this rest position, so it has to be kept before anything moves.
  if (head) headRest_ = head->LocalRotation();
  for (const auto& blade : bladeColliders)
    if (blade) blade->SetEnabled(false);
}

void PoweredFan::OnDisable() { StopSmoke(); }

void PoweredFan::OnPower(int stage) {
  // A stage can rise but not fall. A new one starts the count at top speed afresh.
  if (stage <= stage_) return;
  stage_ = stage;
  secondsAtMax_ = 0;
}

// ---- Turning -----------------------------------------------------------------------------------------

void PoweredFan::OnFrame() {
  if (isBroken_)
    Droop();
  else
    Run();
  // Also runs after the break, until the speed has died away.
  if (bladeRoot && speed_ > 0)
    bladeRoot->SetLocalRotation(bladeRoot->LocalRotation() * AngleAxis(speed_ * Time::Delta(), Forward));
  const float top = GeneratorDevice::ValueForStage(speeds, MaxStage(), 0);
  ShowWind(top > 0 ? Clamp01(speed_ / top) : 0);
  if (isBroken_ || Time::Now() < nextSweepTime_) return;
  nextSweepTime_ = Time::Now() + std::max(sweepInterval, 0.05f);
  Sweep();
}

void PoweredFan::Run() {
  const float target = stage_ > 0 ? GeneratorDevice::ValueForStage(speeds, stage_, 0) : 0;
  speed_ = MoveTowards(speed_, target, Time::Delta() * spinUp);
  // Without speeds the top stage would be 0, and a fan without power would count as being at its
  // top.
  if (speeds.empty() || stage_ < MaxStage()) return;
  // With the default values it takes about 1.56 s from rest to 1400 degrees/s, and the break comes
  // 1.5 s later.
  if (speed_ >= target) secondsAtMax_ += Time::Delta();
  if (secondsAtMax_ >= breakDelay) Break();
}

void PoweredFan::Droop() {
  speed_ = MoveTowards(speed_, 0, Time::Delta() * spinUp * 2);
  if (!head || droop_ >= 1) return;
  droop_ = std::min(droop_ + Time::Delta() / std::max(droopSeconds, 0.01f), 1.0f);
  // Falls fast and settles gently: halfway through the time the head has done 0.75 of its way,
  // 26.25 of 35 degrees.
  head->SetLocalRotation(headRest_ * AngleAxis(droopDeg * (1 - (1 - droop_) * (1 - droop_)), Right));
}

void PoweredFan::ShowWind(float share) {
  if (windFx) {
    // Particles stop at the break, while the hum fades with the blades.
    const bool blows = share > 0 && !isBroken_;
    windFx->emission.rate = share * windFxMaxRate;
    windFx->main.startSpeed = Lerp(windFxSpeedMin, windFxSpeedMax, share);
    if (blows && !windFx->IsPlaying()) windFx->Play(false);
    if (!blows && windFx->IsPlaying()) windFx->StopEmitting(false);
  }
  if (hum) {
    hum->pitch = Lerp(humPitchMin, humPitchMax, share);
    hum->volume = share;
    if (share > 0 && !hum->IsPlaying()) hum->Play();
    if (share <= 0 && hum->IsPlaying()) hum->Stop();
  }
}

// ---- Wind --------------------------------------------------------------------------------------------

Vec3 PoweredFan::WindForward() const { return DirectionOr(Flat(Source().Forward()), Owner().Forward()); }

// Compares the part of the distance that lies along the wind with the cosine, without dividing, so
// a point right at the origin counts as inside. At 30 degrees, somebody 4 m away must be at least
// 3.46 m ahead.
bool PoweredFan::IsInCone(Vec3 origin, Vec3 forward, Vec3 point, float range, float halfAngleDeg) {
  const Vec3 away = Flat(point - origin);
  const float distance = Length(away);
  return distance <= range &&
         Dot(away, DirectionOr(Flat(forward), Zero)) >= distance * std::cos(halfAngleDeg * DegToRad);
}

void PoweredFan::Sweep() {
  const float push = stage_ > 0 ? GeneratorDevice::ValueForStage(pushSpeeds, stage_, 0) : 0;
  // The wind pushes from 70% of the stage's speed on: at 600 degrees/s that is 420.
  const bool hasComeUp = speed_ >= 0.7f * GeneratorDevice::ValueForStage(speeds, stage_, 0);
  if (push <= 0 || !hasComeUp) return;
  for (const auto& person : InLevel::People(*this, Search::Active)) {
    // Somebody new starts at 0. A person is blown over once a stage, and again when the fan
    // reaches a higher one; a launch that fails is tried again at the next sweep.
    int& pushedAt = pushedAt_[person];
    if (pushedAt >= stage_ ||
        !IsInCone(Source().Position(), WindForward(), person->GetHitLine().Middle(), coneRange, coneHalfAngleDeg))
      continue;
    if (!GimmickRagdoll::Launch(person.get(), WindForward() * push + Up * upSpeed, 0, {.sleepers = true})) continue;
    pushedAt = stage_;
    ++pushCount_;
  }
}

// ---- Its end -----------------------------------------------------------------------------------------

void PoweredFan::Break() {
  if (std::exchange(isBroken_, true)) return;
  for (const auto& blade : bladeColliders)
    if (blade) Eject(*blade);
  const Vec3 at = Source().Position();
  LevelFx::Spawn(breakFxPrefab.get(), at, breakFxScale, 3);
  smoke_ = LevelFx::Spawn(breakSmokePrefab.get(), at, breakSmokeScale, 0);
  // Hung on the head, the smoke goes along as it droops.
  if (smoke_) smoke_->SetParent(head ? head.get() : &Owner());
  After(std::max(breakSmokeSeconds, 0.1f), [this] { StopSmoke(); });
  BrokenEvent();
}

void PoweredFan::Eject(Collider& blade) {
  SceneObject& object = blade.Owner();
  const Vec3 out = Flat(object.Position() - Source().Position());
  // Taken off the turning root first, or the blade would still be carried round with it.
  object.SetParent(&Owner());
  if (const int debris = Layers::Named("Debris"); debris >= 0) object.SetLayer(debris);
  blade.SetEnabled(true);
  auto& body = object.GetOrAdd<Rigidbody>();
  body.SetMass(bladeMass);
  body.SetDamping(0.2f);
  body.SetAngularDamping(0.1f);
  body.SetMaxAngularSpeed(12);
  // Sideways, forward and up are mixed as 0.6, 1 and 0.4; at 3.5 m/s that makes 2.1, 3.5 and 1.4.
  // A blade straight above or below the hub has no sideways part.
  GimmickVehicleKit::MakeDynamic(
      &body, bladeEjectSpeed * (Cross(Up, DirectionOr(out, Zero)) * 0.6f + WindForward() + Up * 0.4f));
  body.SetAngularVelocity(Random::OnUnitSphere() * 12.0f);
}

// Reached from the timer as well as from OnDisable; letting go of smoke_ keeps the second call
// from ending the same smoke again.
void PoweredFan::StopSmoke() {
  LevelFx::LetDieDown(smoke_.get(), 2.5f);
  smoke_ = nullptr;
}

}  // namespace Doduva
