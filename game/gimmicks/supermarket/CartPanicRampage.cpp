/*
 * Sends the other shoppers running from side to side through the level until they faint.
 * StartRunning gives each a goal object that his walker turns to, and sensors on his body; Run
 * moves the goal on or notices that he has tipped over or run too long, while collisions come in
 * through ReportHit. Both ways end in Collapse. A runner counts as running as long as he has a
 * goal: End clears it but leaves him in runners_. Positions are reckoned as x and z of the level
 * root.
 */
#include "game/gimmicks/supermarket/CartPanicRampage.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/gimmicks/supermarket/CartPanicHitSensor.h"
#include "game/gimmicks/supermarket/TippingOver.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

COMPONENT(CartPanicRampage);

using ActiveRagdoll::RagdollPartId;

void CartPanicRampage::Break(Person& bound, const std::vector<Person*>& others) {
  for (Person* person : others) StartRunning(*person);
  Log::Info(fmt::format("[SupermarketChaos] {} が縛られて {} 人が暴走", bound.Owner().Name(), others.size()), this);
}

// Solid from now on: he feels what he runs into.
void CartPanicRampage::StartRunning(Person& person) {
  LoseHead(person);
  auto& goal = *new SceneObject("PanicGoal_" + person.Owner().Name(), &Owner());
  // The person and his walker are held separately, so End has to let go of both.
  person.Hold(*this, {.stands = true, .struggles = true, .straightens = true});
  Walker& walker = WalkerOf(person);
  walker.SetLocomotion(runSet, ActiveRagdoll::Gait::Run);
  walker.Hold(*this, {.lock = false, .toward = &goal, .turnSpeed = turnSpeedDeg});
  // Arms and legs get no sensor here, so brushing something with a hand does not count as a hit.
  for (const RagdollPartId part : {RagdollPartId::Hips, RagdollPartId::Torso, RagdollPartId::Head})
    if (const Rigidbody* body = KnockDown::PartBodyOf(&person, part)) {
      auto& sensor = body->Owner().GetOrAdd<CartPanicHitSensor>();
      sensor.owner = this;
      sensor.body = &person;
    }
  // The first goal lies on the side he is not on, so that his first stretch already crosses the
  // shop.
  const int across = ToLocal(GimmickRagdoll::BodyPoint(&person)).x >= 0 ? -1 : 1;
  // retargetAt stays 0, which tells Retarget that the goal has no place yet.
  runners_.push_back({&person, &goal, across, Time::Now()});
  Retarget(runners_.back());
}

// ---- Where to ----------------------------------------------------------------------------------

Vec2 CartPanicRampage::ToLocal(Vec3 world) const {
  const Vec3 local = InLevel::RootOf(*this).PointToLocal(world);
  return {local.x, local.z};
}

Vec2 CartPanicRampage::NextGoal(Vec2 current, float headingZ, int side, Vec2 min, Vec2 max, Dice dice) {
  const Vec2 middle = (min + max) * 0.5f, half = (max - min) * 0.5f;
  // Close to the edge but not always on it: with x from -2.7 to 2.7 the goal lies 2.3 to 2.7 m
  // from the middle.
  const float x = middle.x + (side < 0 ? -1.0f : 1.0f) * half.x * (0.85f + 0.15f * dice.aside);
  // A step of 1 to 2.5 m. From 0.3 up, the roll keeps his direction along z; below that he turns
  // back, about three times in ten.
  const float step = (headingZ >= 0) == (dice.back >= 0.3f) ? 1 + 1.5f * dice.along : -1 - 1.5f * dice.along;
  // A step that would leave the area is turned round: from z 4 with a maximum of 4.6, +1.5 would
  // give 5.5, so he goes to 2.5.
  const bool isInside = current.y + step <= max.y && current.y + step >= min.y;
  return {Clamp(x, min.x, max.x), Clamp(current.y + (isInside ? step : -step), min.y, max.y)};
}

void CartPanicRampage::Retarget(Runner& runner) {
  const Vec3 body = GimmickRagdoll::BodyPoint(runner.person.get());
  const Vec2 at = ToLocal(body);
  // Without an earlier goal he is taken to head for z 0: at z 2 the heading is -2.
  const float headingZ = (runner.retargetAt > 0 ? ToLocal(runner.goal->Position()).y : 0) - at.y;
  const Dice dice{dice_.Value(), dice_.Value(), dice_.Value()};
  const Vec2 goal = NextGoal(at, headingZ, runner.side, areaMin, areaMax, dice);
  runner.side = -runner.side;
  const Vec3 place = InLevel::RootOf(*this).PointToWorld({goal.x, 0, goal.y});
  // At the height of his body, so the goal lies level with him.
  runner.goal->SetPosition({place.x, body.y, place.z});
  runner.stuck.Begin();
  runner.retargetAt = Time::Now() + dice_.Range(retargetSecondsMin, retargetSecondsMax);
}

// ---- Until he hits something -------------------------------------------------------------------

void CartPanicRampage::OnFrame() {
  for (Runner& runner : runners_)
    if (runner.goal) Run(runner);
}

void CartPanicRampage::Run(Runner& runner) {
  constexpr float patience = 0.4f;  // s
  if (IsOut(runner.person.get())) return End(runner);
  // Asked ahead of the branches, so the watch gets his position in each frame that he runs.
  const bool isStuck = runner.stuck.IsStuck(GimmickRagdoll::BodyPoint(runner.person.get()), blockedSpeed, patience);
  const float elapsed = Time::Now() - runner.startedAt;
  const Vec3 body = GimmickRagdoll::BodyPoint(runner.person.get()), way = Flat(runner.goal->Position() - body);
  const Rigidbody* head = KnockDown::HeadOf(runner.person.get());
  // The limit is handed over as a cosine, 0.57 for 55 degrees. Tilting comes before the time
  // limit, and both before a new goal, so a falling man is not sent on.
  if (elapsed >= armSeconds && head && KnockDown::IsTilted(body, head->Position(), std::cos(faintTiltDeg * DegToRad)))
    Collapse(runner, "転倒");
  else if (elapsed >= safetySeconds)
    Collapse(runner, "保険", DirectionOr(way, Forward) * safetyTripSpeed);
  else if (Time::Now() >= runner.retargetAt || Length(way) <= arriveRadius || isStuck)
    Retarget(runner);
}

bool CartPanicRampage::ShouldFaintOnHit(float relativeSpeed, float normalUpY, float otherMass, bool otherIsRagdoll,
                                        float minSpeed, float minMass) {
  constexpr float floor = 0.7f;
  // An upward share above 0.7 is floor and never counts. At 2 m/s against a wall-like side, a 2 kg
  // box does nothing, a 3 kg one fells him, and so does a person of any weight.
  return normalUpY <= floor && relativeSpeed >= minSpeed && (otherIsRagdoll || otherMass >= minMass);
}

void CartPanicRampage::ReportHit(const Person& person, const Contact& contact) {
  const auto runner = std::ranges::find(runners_, &person, [](const Runner& each) { return each.person.get(); });
  const Rigidbody* other = contact.otherBody;
  // One crash can report several contacts, and after the first that fells him the goal is gone.
  // His own limbs, the edges of the picture and the first moments do not count either.
  if (runner == runners_.end() || !runner->goal || Time::Now() - runner->startedAt < armSeconds || !contact.other ||
      GimmickRagdoll::OwnerOf(other) == &person || contact.other->Owner().Name() == PictureEdges::WallName)
    return;
  const float speed = Length(contact.relativeVelocity);
  // The sign of the normal does not matter here; a contact without points is treated as a wall.
  const float upness = contact.points.empty() ? 0 : std::abs(contact.points[0].normal.y);
  // What has no body or is kinematic does not give way, so it counts as infinitely heavy.
  if (ShouldFaintOnHit(speed, upness, !other || other->IsKinematic() ? Infinity : other->Mass(),
                       other && TippingOver::IsPerson(*other), faintImpactSpeed, faintMinMass))
    Collapse(*runner, fmt::format("衝突:{}:{:.1f}", (other ? other->Owner() : contact.other->Owner()).Name(), speed));
}

void CartPanicRampage::End(Runner& runner) const {
  // Cleared as well as destroyed, since OnFrame and ReportHit go by it.
  Destroy(std::exchange(runner.goal, nullptr).get());
  if (!runner.person) return;
  WalkerOf(*runner.person).LetGo(*this);
  runner.person->LetGo(*this);
}

void CartPanicRampage::Collapse(Runner& runner, std::string_view why, Vec3 push) {
  constexpr float tumble = 240;  // degrees/s
  Person& person = *runner.person;
  // If he does not faint he keeps goal and holds and runs on, so End must not come earlier.
  if (!Faint(person, why)) return;
  End(runner);
  if (push != Zero) GimmickRagdoll::Launch(&person, push, tumble);
  Log::Info(fmt::format("[SupermarketChaos] {} が気絶（{}・{:.2f}s）", person.Owner().Name(), why, Elapsed()), this);
}

}  // namespace Doduva
