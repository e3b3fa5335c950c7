/*
 * Steers a street car along one lane by setting its body's velocity in every driving step. Begin()
 * must run first, as it hands over the lane, the street, the car ahead and the state of the
 * lights. Drive() then turns the free way into a speed from which the car can still stop, and
 * pulls it back to the middle of the lane. Being struck or ignited goes back through StreetCar,
 * which ends the driving.
 */
#include "game/gimmicks/traffic/TrafficCar.h"

#include "game/elements/fire/ignition/FireDetonateFeature.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/gimmicks/traffic/CarBlastFeature.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(TrafficCar);

PerRun<Event<TrafficCar&>> TrafficCar::Began;

void TrafficCar::Begin(const TrafficLane& lane, SceneObject& street, TrafficCar* carAhead, bool isGreen) {
  lane_ = lane;
  street_ = &street;
  ahead_ = carAhead;
  isGreen_ = isGreen;
  body_->SetKinematic(false);
  // The lane and the street are set by now; Heading() below reads both.
  SetOff();
  body_->SetMaxAngularSpeed(20);
  body_->SetVelocity(Heading() * runSpeed);
  if (auto* metal = Owner().Get<Bola::MagneticMetal>()) metal->SetEnabled(true);
  Bola::FireDetonateFeature::AttachIgniterIfOn(this);
  (*Began)(*this);
}

Vec3 TrafficCar::Heading() const {
  const Vec3 way = Forward * (lane_.direction >= 0 ? 1.0f : -1.0f);
  return CarBlastMath::FlatDir(street_ ? street_->DirectionToWorld(way) : way);
}

// ---- Driving -----------------------------------------------------------------------------------------

float TrafficCar::AllowedSpeed(float distanceToStop, float runSpeed, float deceleration) {
  if (distanceToStop <= 0) return 0;
  // From v² = 2·a·d. At 12 m/s² and 1.5 m left, it may do 6 m/s; from about 2.04 m on, the full 7.
  // An endless way gives runSpeed.
  return std::min(std::max(runSpeed, 0.0f), std::sqrt(2 * std::max(deceleration, 0.0f) * distanceToStop));
}

float TrafficCar::FreeWay(float z) const {
  float way = Infinity;
  if (!isGreen_ && !hasPassedLine_) way = lane_.Ahead(lane_.stopLineZ, z) - stopLineMargin;
  // Both positions are middles, so one whole car length comes off: 6 m apart leaves 6 - 3.3 - 1.2
  // = 1.5 m. A car ahead that has been struck no longer counts.
  if (ahead_ && ahead_->Driving()) way = std::min(way, lane_.Ahead(ahead_->LanePosition().z, z) - carLength - minGap);
  return way;
}

void TrafficCar::Drive(float dt) {
  const Vec3 at = LanePosition(), heading = Heading(), side = Cross(Up, CarBlastMath::FlatDir(street_->Forward()));
  // Stays true, so lights that turn red later don't stop a car that is already over the line.
  if (lane_.Ahead(at.z, lane_.stopLineZ) > 0) hasPassedLine_ = true;
  const float speed = AllowedSpeed(FreeWay(at.z), runSpeed, deceleration);
  const Vec3 velocity = DriveVelocity(body_->Velocity(), heading, speed, acceleration, deceleration, dt);
  const float aside = Clamp(laneKeepGain * (lane_.x - at.x), -laneKeepMaxSpeed, laneKeepMaxSpeed);
  // Replaces the sideways part of the velocity instead of adding to it. At 0.5 m off the middle
  // that is 1 m/s back, and from 0.75 m on the cap of 1.5. The side comes from the street, so its
  // sign fits lane_.x in both directions.
  body_->SetVelocity(velocity + side * (aside - Dot(velocity, side)));
  TurnTowards(heading, turnDegreesPerSecond * dt);
}

bool TrafficCar::IsOutOfReach(const Person& person) const {
  return std::abs(InStreet(GimmickRagdoll::BodyPoint(&person)).x) >= curbX;
}

// ---- Struck ------------------------------------------------------------------------------------------

void TrafficCar::Launch(const Strike& strike) {
  if (CarBlastFeature::ResolveOn(this)) return StreetCar::Launch(strike);
  const Vec3 way = CarBlastMath::FlatDir(strike.direction);
  body_->SetKinematic(false);
  body_->SetDamping(0);
  body_->Wake();
  body_->SetVelocity(way * hitSpeed + Up * hitUpSpeed);
  // The axis lies across its way, so the car's top tips over in the direction of flight.
  body_->SetAngularVelocity(Cross(Up, way) * hitSpinRadPerSec);
}

bool TrafficCar::TryDetonateNow(const Element&) {
  if (!CanIgnite()) return false;
  Explode(true);
  return true;
}

}  // namespace Doduva
