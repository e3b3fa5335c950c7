/*
 * Runs a single horse at the people in the level, one physics step at a time. While it charges,
 * each step picks the nearest person still standing, sets speed and heading toward them, moves the
 * body and then deals with what it has run into. With nobody left it makes for a point beside the
 * camera and is hidden once it is behind it. Begin has to come first, since a step does nothing
 * without tuning_.
 */
#include "game/animals/ranch/RanchCharge.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

void RanchCharge::Begin(HorseRunner& horse, const Tuning& tuning) {
  TakeOver(horse, tuning);
  fence_ = LoosenFence();
  Tell(fmt::format("{} が突進を始めた speed={:.1f}m/s 柵={}区画 敵={}人", Owner().Name(), speed_, fence_.size(),
                   PeopleCount()));
}

// A horse at side -2 with an offset of 3.5 gets a point 3.5 m to the left of the camera and 1 m
// behind it; one exactly in the middle goes right.
Vec3 RanchCharge::ExitPoint(const RanchView& view, Vec3 horse, float sideOffset) {
  constexpr float behind = 1;  // m
  return view.position + view.right * (view.Side(horse) < 0 ? -sideOffset : sideOffset) - view.forward * behind;
}

void RanchCharge::OnPhysicsStep() {
  if (!tuning_ || CurrentStage() == Stage::Gone) return;
  const RanchStampedeTuning& tuning = *tuning_;
  const float dt = Time::Step();
  CountTime();

  const Ref<Person> prey = CurrentStage() == Stage::Exit ? Ref<Person>() : NearestStanding();
  if (CurrentStage() == Stage::Charge && !prey) {
    // Fixed once, so that the horse does not swerve when the camera moves later.
    exitPoint_ = ExitPoint(RanchView::Now(Place()), Place(), tuning.exitSideOffset);
    Enter(Stage::Exit);
  }
  Vec3 way{};
  if (prey || CurrentStage() == Stage::Exit)
    way = (prey ? GimmickRagdoll::BodyPoint(prey.get()) : exitPoint_) - Place();
  if (CurrentStage() == Stage::Rear) {
    speed_ = MoveTowards(speed_, 0, tuning.acceleration * 2 * dt);
    if (stageTime_ >= tuning.rearSeconds) {
      speed_ = std::max(speed_, tuning.minStartSpeed);
      Enter(Stage::Charge);
    }
  } else {
    speed_ = NextSpeed(way);
  }
  heading_ = SteerHeading(heading_, way, tuning.turnDegreesPerSecond, dt);
  Gallop();

  if (CurrentStage() != Stage::Rear) {
    BreakFence();
    for (Person* person : StandingInWay(tuning.probeHalfExtents))
      if (KnockOut(*person, ThrowVelocity(), tuning.knockSpinRadPerSec))
        Tell(fmt::format("{} が {} を跳ね飛ばした v={} speed={:.1f}m/s elapsed={:.2f}s", Owner().Name(),
                         person->Owner().Name(), ToText(ThrowVelocity()), speed_, elapsed_));
  }
  const bool isPast = CurrentStage() == Stage::Exit &&
                      RanchView::Now(Place()).Depth(Place()) < -std::max(tuning.hideBehindCamera, 0.0f);
  if (isPast || elapsed_ >= tuning.maxSeconds) Hide();
}

// At full speed it would run round and round somebody beside it.
float RanchCharge::NextSpeed(Vec3 way) const {
  constexpr float sharpTurn = 90;  // degrees
  // 0 straight ahead, 1 from 90 degrees on: at 45 degrees, between 11 and 3 m/s, it wants 7. It
  // brakes three times as hard as it speeds up.
  const float bend = Clamp01(Angle(heading_, DirectionOr(Flat(way), heading_)) / sharpTurn);
  const float wanted = Lerp(tuning_->maxSpeed, tuning_->minStartSpeed, bend);
  const float change = tuning_->acceleration * (wanted < speed_ ? 3.0f : 1.0f);
  return MoveTowards(speed_, wanted, change * Time::Step());
}

// It gives way just before the horse, whose body then pushes it aside.
void RanchCharge::BreakFence() {
  for (Rigidbody* thing : ThingsAhead()) {
    // LoosenFence leaves the sections kinematic, so one that is already loose is not counted
    // again.
    if (!thing->IsKinematic() || std::find(fence_.begin(), fence_.end(), thing) == fence_.end()) continue;
    GimmickVehicleKit::MakeDynamic(thing, Zero);
    ++fenceWoken_;
  }
}

}  // namespace Doduva
