/*
 * Moves a car, clears people out of its way and makes it blow up after a bola has struck it. A
 * subclass steers through Drive() once SetOff() has run; in the same physics step the horn and the
 * search for people follow, so that they come after the steering. A strike swaps driving_ for
 * launched_, and from then on both the frames and the contacts ask Burst() whether the explosion
 * is due. exploded_ is set once, and the object is destroyed right after.
 */
#include "game/gimmicks/traffic/StreetCar.h"

#include "engine/core/Time.h"
#include "game/elements/fire/ignition/FireDetonateFeature.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/gimmicks/traffic/CarBlastConfig.h"
#include "game/gimmicks/traffic/CarBlastFeature.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/sound/SeManager.h"

namespace Doduva {

using Bola::FireDetonateFeature;

PerRun<Event<StreetCar&, StreetCar::Person&>> StreetCar::Toppled;

void StreetCar::OnPhysicsStep() {
  if (!body_) return;
  if (driving_) Drive(Time::Step());
  // Honk() sets honked_ when it finds someone, so the road is searched anew every step until then.
  // Without a clip there is no search.
  if (driving_ && hornSe && !honked_) Honk();
  if (!body_->IsKinematic() && (driving_ || launched_)) RunOver();
}

void StreetCar::OnFrame() {
  if (body_ && driving_)
    GimmickVehicleKit::SpinWheels(wheels, Right, Dot(body_->Velocity(), Owner().Forward()) * Time::Delta(),
                                  wheelRadius);
  if (launched_ && !exploded_ && Burst().IsDue(Time::Now() - launchTime_, false)) Explode();
}

void StreetCar::SetOff() {
  driving_ = true;
  body_->SetDamping(0);
  PictureEdges::LetPass(*this);
  if (auto* engine = Owner().Get<AudioSource>()) engine->Play();
}

Vec3 StreetCar::DriveVelocity(Vec3 current, Vec3 heading, float speed, float acceleration, float deceleration,
                              float dt) {
  speed = std::max(speed, 0.0f);
  // The rate depends on the speed along the heading. At 7 m/s with 0 wanted and a deceleration of
  // 12, a step of 0.02 s takes off 0.24 m/s. The target lies wholly along the heading, so sideways
  // drift fades too, while current.y is put back for gravity to work on.
  const float rate = speed < Dot(heading, Flat(current)) ? deceleration : acceleration;
  return MoveTowards(Flat(current), heading * speed, std::max(rate, 0.0f) * dt) + Up * current.y;
}

void StreetCar::TurnTowards(Vec3 heading, float degrees) {
  const Quat wanted = LookRotation(heading);
  if (Angle(body_->Rotation(), wanted) > 0) body_->TurnTo(RotateTowards(body_->Rotation(), wanted, degrees));
}

// ---- Whom it runs over -------------------------------------------------------------------------------

void StreetCar::Honk() {
  constexpr float sight = 9;  // m
  CarBlastMath::Box way = CarBlastFeature::BoxOf(*body_);
  // The box begins at the front bumper and reaches 9 m on: with a half length of 2 m its middle
  // moves 6.5 m forward, and it covers 2 to 11 m from the car's centre.
  way.center += Owner().Forward() * (way.halfExtents.z + sight / 2);
  way.halfExtents.z = sight / 2;
  for (Person* person : GimmickRagdoll::WithinBox(way.center, way.halfExtents, way.rotation)) {
    if (IsOutOfReach(*person)) continue;
    honked_ = true;
    return SeManager::Instance().PlayVaried(hornSe, 0.6f, 0.85f, 1.2f);
  }
}

// Before it touches them: whoever stands is firm, and would stop it.
void StreetCar::RunOver() {
  constexpr float ahead = 0.1f;  // m
  const CarBlastMath::Box box = CarBlastFeature::BoxOf(*body_);
  // The way of one step is added, so that people are found before the physics moves the car into
  // them.
  const Vec3 way = body_->Velocity() * Time::Step();
  for (Person* person : GimmickRagdoll::WithinBox(box.center + way, box.halfExtents + Vec3(ahead), box.rotation)) {
    // The order matters. Who is already in the set is not toppled or counted again; who is out of
    // reach skips TryTopple() but is still passed through. If TryTopple() fails, nothing is
    // stored, so he stays solid and is tried again next step.
    if (drivenOver_.contains(person) || (!IsOutOfReach(*person) && !TryTopple(*person))) continue;
    drivenOver_.insert(person);
    GimmickVehicleKit::PassThrough(Owner(), person->Owner());
  }
}

// Who is bound or limp is driven over as he is. Sleepers stop it.
bool StreetCar::TryTopple(Person& person) {
  const auto* body = person.controller.get();
  // These are passed through without a launch, and so without a count or a Toppled event.
  if (body && !body->IsAnimDrivenPreBind() && body->MuscleWeight() <= relaxedMuscleWeight && !person.IsCaught())
    return true;
  constexpr float tumble = 260;  // degrees/s
  const Vec3 way = TopplePushDirection(launched_ ? CarBlastMath::FlatDir(body_->Velocity()) : Heading(),
                                       GimmickRagdoll::BodyPoint(&person).x, toppleAnchorX, toppleCenterPull);
  if (!GimmickRagdoll::Launch(&person, way * toppleSpeed + Up * toppleUpSpeed, tumble, {.sleepers = true}))
    return person.IsCaught();
  KnockDown::Terrify(&person, nullptr, 0);
  ++toppledCount_;
  (*Toppled)(*this, person);
  return true;
}

Vec3 StreetCar::TopplePushDirection(Vec3 heading, float bodyX, float anchorX, float centerPull) {
  // With the anchor at 0, a body at x = 0.6 and a pull of 0.5, this is -0.3: he flies mostly ahead
  // and a little to the left. Beyond 1 m the pull grows no more.
  const float aside = std::max(centerPull, 0.0f) * Clamp(anchorX - bodyX, -1.0f, 1.0f);
  return CarBlastMath::FlatDir(CarBlastMath::FlatDir(heading) + Right * aside);
}

// ---- Struck by a bola --------------------------------------------------------------------------------

void StreetCar::OnBolaObstacleHit(const Strike& strike) {
  if (!body_ || launched_ || exploded_) return;
  if (FireDetonateFeature::IsFireBola(strike.element) && FireDetonateFeature::ResolveOn(this)) return Explode(true);
  // Cleared before Launch(), or the next Drive() would overwrite the velocity that the strike
  // gives.
  driving_ = false;
  launched_ = true;
  launchTime_ = Time::Now();
  Launch(strike);
}

void StreetCar::Launch(const Strike& strike) {
  CarBlastFeature::Launch(*body_, strike.point, strike.direction, *CarBlastConfig::Load());
}

// Runs for lasting contacts as well, so a touch that comes too early is asked about again while it
// goes on.
void StreetCar::OnTouch() {
  if (launched_ && !exploded_ && Burst().IsDue(Time::Now() - launchTime_, true)) Explode();
}

void StreetCar::Explode(bool byFire) {
  // Set before the burst goes off: a second call that comes meanwhile, say from a contact, returns
  // here.
  if (std::exchange(exploded_, true)) return;
  driving_ = false;
  OnExplode();
  Burst().GoOff(Middle(), Owner(), byFire);
  Destroy(&Owner());
}

}  // namespace Doduva
