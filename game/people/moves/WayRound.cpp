/*
 * Looks one short step ahead of a walker and turns its direction until there is room at the end of
 * that step. Find first has FindObstacles pick what is close from a list that all walkers share,
 * then measures each candidate direction with RoomAt. People count as a line on the ground from
 * feet to head, ice as the surface of its collider. The side last used is kept between calls, so
 * each walker needs a WayRound of its own.
 */
#include "game/people/moves/WayRound.h"

#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::ActiveRagdoll {

using Bola::IceCrystalPresenter;
using Bola::RagdollBindable;

namespace {

constexpr float Step = 0.3f;                             // m ahead that he looks
constexpr float Room = 0.5f, RoomBesideStanding = 0.4f;  // m from somebody's middle line
constexpr float RoomBesideIce = 0.35f;                   // m from its surface

const Rigidbody& Body(const RagdollBindable& person, RagdollPartId part) {
  return *person.controller->Part(part)->body;
}

// Somebody caught counts as lying even while the animation still drives the body.
bool LiesAbout(const RagdollBindable& person) { return person.IsCaught() || !person.controller->IsAnimDrivenPreBind(); }

struct Surroundings {
  std::vector<Ref<RagdollBindable>> people;
  std::vector<Ref<IceCrystalPresenter>> ice;
};

// Listed once for all who walk.
const Surroundings& Around() {
  constexpr float interval = 0.1f;  // s; nobody walks as far as a step meanwhile
  static PerRun<Surroundings> around;
  static PerRun<float> listAgainAt;  // s of game time
  // Between two listings a person or crystal may vanish, so the list holds Refs and FindObstacles
  // checks each before use.
  if (Time::Now() < *listAgainAt) return *around;
  *listAgainAt = Time::Now() + interval;
  static std::vector<RagdollBindable*> everybody;
  FindAll(everybody);
  around->people.clear();
  for (RagdollBindable* person : everybody)
    if (person->IsEnabled() && person->HasParts()) around->people.emplace_back(person);
  static std::vector<IceCrystalPresenter*> crystals;
  FindAll(crystals);
  around->ice.assign(crystals.begin(), crystals.end());
  return *around;
}

bool IsNear(const RagdollBindable& person, Vec3 from) {
  constexpr float lowHips = 0.5f, overhead = 1.6f, near = 3;  // m; no step leads onto anybody further away
  const Vec3 hips = Body(person, RagdollPartId::Hips).Position() - from;
  // Somebody who stands or is caught is in the way with hips up to 1.6 m above the walker's place.
  // Somebody loose counts below 0.5 m: a body flying past at 1 m is ignored.
  const bool mayBeHigh = person.IsCaught() || !LiesAbout(person);
  return hips.y < (mayBeHigh ? overhead : lowHips) && LengthSquared(Flat(hips)) < near * near;
}

bool IsInIce(const RagdollBindable& person) {
  const IceCrystalPresenter* crystal = IceCrystalPresenter::TryGetForOwner(&person.Owner());
  return crystal && crystal->BodyCollider();
}

// At the knees and at the hips of whoever stands there.
float RoomBeside(const Collider& ice, Vec3 place) {
  // The nearer of the two heights decides: 0.5 m at the knees and 0.4 m at the hips leave 0.05 m.
  float room = Infinity;
  for (const float height : {0.4f, 0.9f})
    room = std::min(room, Distance(ice.ClosestPoint(place + Up * height), place + Up * height));
  return room - RoomBesideIce;
}

}  // namespace

Vec3 WayRound::Find(const RagdollWalker& walker, Vec3 from, Vec3 direction) {
  constexpr float turn = 20, mostTurn = 140;  // deg
  FindObstacles(walker, from);
  if (obstacles_.empty() && ice_.empty()) return direction;
  // With 0.2 m too little here, a step is allowed if it ends with at most 0.18 m too little. With
  // room to spare the limit is 0. Without this, somebody hemmed in could not walk out.
  const float enough = std::min(RoomAt(from) + 0.02f, 0.0f);  // who stands too near already may go where there is more
  const auto isFree = [&](Vec3 way) { return RoomAt(from + way * Step) >= enough; };
  if (isFree(direction)) return direction;
  // All seven turns, 20 to 140 degrees, are tried on the side used last before the other side gets
  // a chance. A smaller turn there may thus be passed over, but he doesn't sway from side to side
  // in front of the same obstacle.
  for (const float side : {side_, -side_})
    for (float yaw = turn; yaw <= mostTurn; yaw += turn)
      if (const Vec3 way = AngleAxis(side * yaw, Up) * direction; isFree(way)) {
        side_ = side;
        return way;
      }
  return Zero;
}

void WayRound::FindObstacles(const RagdollWalker& walker, Vec3 from) {
  obstacles_.clear();
  ice_.clear();
  for (const auto& crystal : Around().ice) {
    const Collider* ice = crystal ? crystal->BodyCollider() : nullptr;
    // The bounding box is a cheap first test: 0.65 m is the step and the room to keep together.
    // The crystal that holds the walker itself is left out, or it would block each way.
    if (ice && ice->IsEnabled() && Distance(ice->WorldBounds().ClosestPoint(from), from) < RoomBesideIce + Step &&
        crystal->Frozen() != &walker.Owner())
      ice_.push_back(ice);
  }
  for (const auto& person : Around().people) {
    // Left out are the walker itself, people of another level and those in ice, for whom their
    // crystal stands.
    if (!person || !person->HasParts() || &person->Owner() == &walker.Owner() || !IsNear(*person, from) ||
        !person->Owner().IsBelow(InLevel::RootOf(walker)) || IsInIce(*person))
      continue;
    const Vec3 feet =
        (Body(*person, RagdollPartId::LeftFoot).Position() + Body(*person, RagdollPartId::RightFoot).Position()) * 0.5f;
    const float room = LiesAbout(*person) ? Room : RoomBesideStanding;
    // Seen from above, somebody upright shrinks to nearly a point and somebody stretched out
    // becomes a line as long as the body, so one test serves both.
    obstacles_.push_back({Flat(feet), Flat(Body(*person, RagdollPartId::Head).Position()), room});
  }
}

// Metres to whoever is nearest; below 0 it is too near.
float WayRound::RoomAt(Vec3 place) const {
  // With nothing around, the room is infinite.
  float room = Infinity;
  for (const Collider* ice : ice_) room = std::min(room, RoomBeside(*ice, place));
  for (const Obstacle& one : obstacles_) {
    const Vec3 nearest = Emotion::EmotionMath::ClosestPointOnSegment(Flat(place), one.feet, one.head);
    room = std::min(room, Length(Flat(place) - nearest) - one.room);
  }
  return room;
}

}  // namespace Doduva::ActiveRagdoll
