#include "game/people/moves/WayRound.h"

#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::ActiveRagdoll {

using Bola::RagdollBindable;

namespace {

constexpr float Room = 0.5f, RoomBesideIce = 0.9f, RoomBesideStanding = 0.4f;  // m from somebody's middle line

const Rigidbody& Body(const RagdollBindable& person, RagdollPartId part) {
  return *person.controller->Part(part)->body;
}

bool LiesAbout(const RagdollBindable& person) { return person.IsCaught() || !person.controller->IsAnimDrivenPreBind(); }

// From a list that serves all who walk.
const std::vector<Ref<RagdollBindable>>& Everybody() {
  constexpr float interval = 0.1f;  // s; nobody walks as far as a step meanwhile
  static PerRun<std::vector<Ref<RagdollBindable>>> people;
  static PerRun<float> listAgainAt;  // s of game time
  if (Time::Now() < *listAgainAt) return *people;
  *listAgainAt = Time::Now() + interval;
  static std::vector<RagdollBindable*> everybody;
  FindAll(everybody);
  people->clear();
  for (RagdollBindable* person : everybody)
    if (person->IsEnabled() && person->HasParts()) people->emplace_back(person);
  return *people;
}

bool IsNear(const RagdollBindable& person, Vec3 from) {
  constexpr float lowHips = 0.5f, overhead = 1.6f, near = 3;  // m; no step leads onto anybody further away
  const Vec3 hips = Body(person, RagdollPartId::Hips).Position() - from;
  const bool mayBeHigh = person.IsCaught() || !LiesAbout(person);
  return hips.y < (mayBeHigh ? overhead : lowHips) && LengthSquared(Flat(hips)) < near * near;
}

}  // namespace

Vec3 WayRound::Find(const RagdollWalker& walker, Vec3 from, Vec3 direction) {
  constexpr float step = 0.3f, turn = 20, mostTurn = 140;  // m, deg
  FindObstacles(walker, from);
  if (obstacles_.empty()) return direction;
  const float enough = std::min(RoomAt(from) + 0.02f, 0.0f);  // who stands too near already may go where there is more
  const auto isFree = [&](Vec3 way) { return RoomAt(from + way * step) >= enough; };
  if (isFree(direction)) return direction;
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
  for (const auto& person : Everybody()) {
    if (!person || !person->HasParts() || &person->Owner() == &walker.Owner() || !IsNear(*person, from) ||
        !person->Owner().IsBelow(InLevel::RootOf(walker)))
      continue;
    const Vec3 feet =
        (Body(*person, RagdollPartId::LeftFoot).Position() + Body(*person, RagdollPartId::RightFoot).Position()) * 0.5f;
    const bool isInIce = Bola::IceCrystalPresenter::TryGetForOwner(&person->Owner());
    const float room = isInIce ? RoomBesideIce : LiesAbout(*person) ? Room : RoomBesideStanding;
    obstacles_.push_back({Flat(feet), Flat(Body(*person, RagdollPartId::Head).Position()), room});
  }
}

// Metres to whoever is nearest; below 0 it is too near.
float WayRound::RoomAt(Vec3 place) const {
  float room = Infinity;
  for (const Obstacle& one : obstacles_) {
    const Vec3 nearest = Emotion::EmotionMath::ClosestPointOnSegment(Flat(place), one.feet, one.head);
    room = std::min(room, Length(Flat(place) - nearest) - one.room);
  }
  return room;
}

}  // namespace Doduva::ActiveRagdoll
