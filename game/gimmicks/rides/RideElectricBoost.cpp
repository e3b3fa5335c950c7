/*
 * Leads two ways to one end. Strikes and generator power raise the stage; OnStageChanged hands it
 * on to spinners, turntables, vortices and glows, and at the last stage sets a timer for the
 * finale. BeginRunaway instead notes when the current arrives, and from then on OnFrame drives the
 * speed up a curve until the time is over. Both ways meet in RunFinale, which finaleDone_ lets
 * through once. A runaway begun before the timer ends takes the timed finale's place.
 */
#include "game/gimmicks/rides/RideElectricBoost.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/sound/Sound.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/ElementSparkFx.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/power/GeneratorDevice.h"
#include "game/levels/LevelFx.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/Blast.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(RideElectricBoost);

void RideElectricBoost::OnEnable() {
  ElementDevice::OnEnable();
  if (strikeOnFlightEntry) Bola::ElementFieldHub::RegisterFlight(this);
}

void RideElectricBoost::OnDisable() {
  ElementDevice::OnDisable();
  // Not tied to strikeOnFlightEntry as the registration is: the flag may have been switched off
  // since.
  Bola::ElementFieldHub::UnregisterFlight(this);
}

void RideElectricBoost::OnElementFlightSweep(Bola::BolaView& bola, Vec3 from, Vec3 to, const Element& element) {
  const Bounds box = StrikeBounds();
  // Counts the step that crosses from outside to inside, so a bola flying on within the box
  // doesn't strike again with every step.
  if (!box.Contains(from) && box.Contains(to)) Strike(bola.ShotId(), to, element);
}

// ---- Power -----------------------------------------------------------------------------------------------

float RideElectricBoost::SendCurrent(int stage) const {
  if (!surge) return 0;
  surge->Run(surgeCableIndex, stage);
  return surge->TravelSeconds(surgeCableIndex, stage);
}

void RideElectricBoost::OnPower(int stage) {
  const float seconds = SendCurrent(stage);
  // With no cable to travel along, the stage rises at once.
  if (seconds <= 0) return RiseTo(stage);
  After(seconds, [this, stage] { RiseTo(stage); });
}

void RideElectricBoost::RiseTo(int stage) {
  // Climbs until the stage is reached, or ends when PromoteStage refuses, without which a refused
  // stage would loop forever. Current that arrives late for a stage already passed does nothing.
  while (Stage() < stage && PromoteStage(surge ? surge->element : nullptr, Owner().Position())) {
  }
}

void RideElectricBoost::OnStageChanged(int stage, const Element& element, Vec3 point) {
  const float speed = GeneratorDevice::ValueForStage(stageSpeedMultipliers, stage, 1);
  for (const auto& spinner : spinners)
    if (spinner) spinner->SetSpeedMultiplier(speed);
  for (const auto& turntable : turntables)
    if (turntable) turntable->SetSpeedMultiplier(speed);
  for (const auto& vortex : vortices)
    if (vortex)
      vortex->SetExternalScale(GeneratorDevice::ValueForStage(vortexStageStrength, stage, 1),
                               GeneratorDevice::ValueForStage(vortexStageSize, stage, 1));
  for (const auto& glow : glows)
    if (glow) glow->SetStage(stage);
  StrewSparks(element, point);
  // The exchange is reached at the last stage alone, so the first arrival there sets the timer and
  // later ones return.
  if (stage < maxStage || std::exchange(finaleComes_, true)) return;
  After(finaleDelay, [this] {
    // A runaway begun during the delay ends by its own clock in OnFrame; bursting here would cut
    // it short.
    if (!RunawayBegun()) RunFinale();
  });
}

void RideElectricBoost::StrewSparks(const Element& element, Vec3 point) const {
  constexpr int lit = 3;
  const Bounds box = WorldBounds();
  const Vec3 low = box.Min(), high = box.Max();
  // The first spark sits where the strike was, pulled into the box; the others are strewn at
  // random. A count of 6 gives one there and five elsewhere, all at the height of the top.
  Vec3 at = box.ClosestPoint(point);
  for (int i = 0; i < strikeFxCount; ++i) {
    at.y = high.y;
    SceneObject* fx = ElementSparkFx::Spawn(strikeFxPrefab.get(), at, element.get(), strikeFxScale, i < lit);
    if (fx) Destroy(fx, std::max(strikeFxLifetime, 0.1f));
    at = {Random::Range(low.x, high.x), high.y, Random::Range(low.z, high.z)};
  }
}

// ---- Running away ----------------------------------------------------------------------------------------

bool RideElectricBoost::BeginRunaway() {
  if (RunawayBegun() || finaleDone_) return false;
  // OnFrame drives the runaway, so the component has to be on.
  SetEnabled(true);
  // May lie in the future: RunawayBegun() is true from now on, but the speed stays as it is until
  // the current is here.
  runawayAt_ = Time::Now() + SendCurrent(maxStage);
  return true;
}

float RideElectricBoost::RunawayMultiplier(float share, float maxMultiplier, float curvePower) {
  // Halfway, with a maximum of 8 and a power of 1.5, it is 1 + 7 * 0.354, about 3.5. A maximum or
  // power below 1 counts as 1, so a runaway never slows below normal speed.
  return Lerp(1, std::max(maxMultiplier, 1.0f), std::pow(Clamp01(share), std::max(curvePower, 1.0f)));
}

float RideElectricBoost::RunawayMultiplierNow() const {
  if (!RunawayBegun()) return 1;
  return RunawayMultiplier((Time::Now() - runawayAt_) / std::max(runawaySeconds, 0.05f), runawayMaxMultiplier,
                           runawayCurvePower);
}

void RideElectricBoost::OnFrame() {
  if (!RunawayBegun() || finaleDone_ || Time::Now() < runawayAt_) return;
  // Set at once, since the curve is the ramp already: a spinner's own default of 3 per second
  // would lag behind a climb of 7 in 1.2 s.
  for (const auto& spinner : spinners)
    if (spinner) spinner->SetSpeedMultiplierImmediate(RunawayMultiplierNow());
  for (const auto& turntable : turntables)
    if (turntable) turntable->SetSpeedMultiplier(RunawayMultiplierNow());
  // By default 1.2 + 1.5 = 2.7 s after the current came.
  if (Time::Now() - runawayAt_ >= runawaySeconds + runawayHoldSeconds) RunFinale();
}

// ---- Its end ---------------------------------------------------------------------------------------------

float RideElectricBoost::MainSpeed() const {
  // The first spinner speaks for the whole ride. Without one the speed is 0, and what is thrown
  // off gets no sideways push.
  return !spinners.empty() && spinners[0] ? spinners[0]->CurrentDegPerSecond() : 0;
}

void RideElectricBoost::RunFinale() {
  if (std::exchange(finaleDone_, true)) return;
  // A runaway bursts the cups whichever finale is set.
  if (RunawayBegun() || finale == Finale::ExplodeCups)
    BurstCups();
  else if (riders)
    riders->FlingAll(MainSpeed());
  for (const auto& part : liftOffOnFinale) {
    if (!part || part->Launched()) continue;
    TakeOff(*part);
    part->Launch(Owner().Position());
    // Added to the turning the part has after its launch rather than replacing it, hence after
    // Launch.
    if (part->body && !part->InheritsSpin())
      part->body->SetAngularVelocity(part->body->AngularVelocity() + Owner().Up() * (MainSpeed() * DegToRad));
  }
}

// Off what turns: from now on only physics moves it.
void RideElectricBoost::TakeOff(Component& part) { part.Owner().SetParent(&Owner()); }

// Higher than the cup, and soon so far from it that it can fall on him but no longer round him.
void RideElectricBoost::LeaveCup(int rider, Rigidbody& cup, Vec3 velocity) {
  constexpr float clearSeconds = 0.6f;
  // BurstCups calls this with riders set and the seat taken, so neither is checked here. Refs,
  // since person or cup may be gone when the timer ends.
  const Ref<SceneObject> person = &riders->mounts[rider]->Owner(), left = &cup.Owner();
  // Must come before BurstCups switches the cup's colliders on, as he starts out inside it.
  GimmickVehicleKit::PassThrough(*person, *left);
  After(clearSeconds, [person, left] {
    if (person && left) GimmickVehicleKit::PassThrough(*person, *left, false);
  });
  riders->Eject(rider, velocity + Up * cupRiderUpSpeed);
}

void RideElectricBoost::BurstCups() {
  const Vec3 center = riders ? riders->Center() : Owner().Position();
  for (std::size_t i = 0; i < cups.size(); ++i) {
    if (!cups[i]) continue;
    Rigidbody& cup = *cups[i];
    const Vec3 at = cup.WorldCenterOfMass();
    const Vec3 velocity = RideRiders::FlingVelocity(at, center, MainSpeed(), cupTangentScale, cupOutSpeed, cupUpSpeed);
    LevelFx::Spawn(explosionFxPrefab.get(), at, explosionFxScale, 0);
    for (int r = 0; riders && r < riders->Count(); ++r)
      if (riders->IsRiding(r) && riders->mounts[r]->saddleAnchor->IsBelow(cup.Owner())) LeaveCup(r, cup, velocity);
    // Its OnFrame would go on writing the cup's rotation against the physics.
    if (auto* ownSpinner = cup.Owner().Get<RideSpinner>()) ownSpinner->SetEnabled(false);
    TakeOff(cup);
    for (Collider* collider : cup.Owner().AllInChildren<Collider>()) collider->SetEnabled(true);
    const float spin = cupSpinDegPerSecond * DegToRad;
    // Raised before the spin is set, or it would be capped. The tilts below make the whole turn
    // about 1.05 times spin, which 1.1 leaves room for.
    cup.SetMaxAngularSpeed(std::max(cup.MaxAngularSpeed(), spin * 1.1f));
    GimmickVehicleKit::MakeDynamic(&cup, velocity);
    cup.SetAngularVelocity({i % 2 == 0 ? spin / 4 : -spin / 4, spin, spin / 5});
  }
  SeManager::Instance().Play(explosionSe, explosionSeVolume);
  Bola::Blast{center}.GoOff();
}

}  // namespace Doduva
