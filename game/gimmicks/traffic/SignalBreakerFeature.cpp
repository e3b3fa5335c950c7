/*
 * Sets the street up only if both feature keys are on, and runs on events from there. A tripped
 * breaker sends sparks along the wire and then power to the lights; each car that begins is let
 * through the fuse box; and when a car topples the policeman he is thrown, and drops out a little
 * later. OnStart has him follow the chase target.
 */
#include "game/gimmicks/traffic/SignalBreakerFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/Polyline.h"
#include "game/gimmicks/traffic/TrafficCar.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(SignalBreakerFeature);

void SignalBreakerFeature::OnCreate() {
  active_ = FeatureKeys::IsOnFor(LevelFeatureKeys::SignalBreakerA, this) &&
            FeatureKeys::IsOnFor(LevelFeatureKeys::PoliceStreetV2, this);
  if (!active_) return;
  for (const Ref<SceneObject>& other : removeOnOn)
    if (other) other->SetActive(false);
  if (breakerRoot) breakerRoot->SetActive(true);
  if (breaker) breaker->Tripped.Add(this, [this] { SendPower(); });
  TrafficCar::Began->Add(this, [this](TrafficCar& car) { LetPass(car); });
  StreetCar::Toppled->Add(this, [this](StreetCar&, Person& person) { LaunchPolice(person); });
}

// The car events belong to their classes, not to this object, and a handler left there would call
// into it after its end.
void SignalBreakerFeature::OnDestroy() {
  if (breaker) breaker->Tripped.Remove(this);
  TrafficCar::Began->Remove(this);
  StreetCar::Toppled->Remove(this);
}

void SignalBreakerFeature::OnStart() {
  if (!active_ || !police || !chaseTarget) return;
  police->SetTarget(chaseTarget.get());
  police->SetStopDistance(chaseStopDistance);
  police->arrivalPoseIndex = chasePoseIndex;
}

void SignalBreakerFeature::OnFrame() { sparks_.Leap({sparkFx.get(), sparkScale, sparkLifetime, true}); }

// The fuse box trips once: while the lights are green, for nothing.
void SignalBreakerFeature::SendPower() {
  if (!signal || !signal->CanTurnGreen()) return;
  // The power waits for as long as Send returns. The lights are asked again then, as they may have
  // changed or gone in the meantime.
  After(sparks_.Send(Polyline::Of(wire.get()), sparkSpacing, wireSpeed, electricDef), [this] {
    if (signal && signal->CanTurnGreen()) signal->Energize(electricDef);
  });
}

// No car gets caught on the fuse box, but a piece of road beside it carries them.
void SignalBreakerFeature::LetPass(const TrafficCar& car) const {
  if (!breakerRoot) return;
  // The order matters: the road is part of breakerRoot, so it is made solid again only after the
  // whole has been let through.
  GimmickVehicleKit::PassThrough(car.Owner(), *breakerRoot);
  if (const SceneObject* road = breakerRoot->Descendant("RoadFlat"))
    GimmickVehicleKit::PassThrough(car.Owner(), *road, false);
}

void SignalBreakerFeature::LaunchPolice(Person& person) {
  // The event comes for whomever a street car topples, but only the policeman flies, and once.
  if (&person != policeBody.get() || policeLaunched_) return;
  const Vec3 velocity = Forward * hitBackSpeed + Up * hitUpSpeed;
  // Set only by a launch that worked, so a later hit can try again. The spin goes in as degrees: 9
  // rad/s are about 516.
  policeLaunched_ = GimmickRagdoll::Launch(&person, velocity, hitSpinRadPerSec * RadToDeg);
  if (policeLaunched_)
    After(hitForfeitDelay, [this] {
      if (policeBody) Bola::ForfeitFaint::DropOut(*policeBody, Bola::ForfeitReasons::Car);
    });
}

}  // namespace Doduva
