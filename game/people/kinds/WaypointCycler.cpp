/*
 * Moves its own object from waypoint to waypoint whenever the follower comes within a radius over
 * the ground. OnFrame measures and, if a dwell time was drawn, counts it down; Advance then
 * chooses the next index and GoTo places the object there. When the follower is bound, the
 * component switches itself off and the object stays where it is.
 */
#include "game/people/kinds/WaypointCycler.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/RoundList.h"

namespace Doduva {

COMPONENT(WaypointCycler);

namespace {
constexpr float PreferredHopFactor = 2;  // times advanceRadius
constexpr int HopPickAttempts = 4;
}  // namespace

void WaypointCycler::OnCreate() {
  if (waypoints.empty()) {
    Log::Error("[WaypointCycler] " + Owner().Name() +
                   ": waypoints が空。メニュー Doduva/Levels/Build Level_EatMan で焼き直すこと",
               this);
    return SetEnabled(false);
  }
  GoTo(startIndex);
  if (follower) {
    chaser_ = follower->Get<Bola::RagdollBindable>();
    if (chaser_) chaser_->BoundEvent().Add(this, &WaypointCycler::HandleBound);
    const auto* body = follower->InChildren<ActiveRagdoll::ActiveRagdollController>(Search::IncludeInactive);
    probe_ = body && body->TargetRoot() ? body->TargetRoot() : follower.get();
  }
  if (!probe_)
    Log::Error("[WaypointCycler] " + Owner().Name() +
                   ": follower が未配線で距離を測れない。メニュー Doduva/Levels/Build Level_EatMan で焼き直すこと",
               this);
}

void WaypointCycler::OnDestroy() {
  if (chaser_) chaser_->BoundEvent().Remove(this);
}

void WaypointCycler::GoTo(int index) {
  // Advance passes current_ + 1 without a check and relies on this to bring it back into the list.
  current_ = RoundIndex(index, static_cast<int>(waypoints.size()));
  Owner().SetLocalPosition(waypoints[static_cast<std::size_t>(current_)]);
}

float WaypointCycler::DistanceToFollower(Vec3 point) const { return FlatDistance(probe_->Position(), point); }

void WaypointCycler::OnFrame() {
  if (!probe_) return;
  if (dwelling_) {
    dwellTimer_ -= Time::Delta();
    if (dwellTimer_ <= 0) Advance();
    return;
  }
  if (DistanceToFollower(Owner().Position()) > advanceRadius) return;
  // While it dwells, the distance isn't looked at again: it leaves even if he backs off. A range
  // of 0 to 0 makes it leave in this same frame.
  dwellTimer_ = Random::Range(dwellRange.x, dwellRange.y);
  dwelling_ = dwellTimer_ > 0;
  if (!dwelling_) Advance();
}

void WaypointCycler::Advance() {
  dwelling_ = false;
  GoTo(randomOrder ? PickOther() : current_ + 1);
}

int WaypointCycler::PickOther() const {
  const int count = static_cast<int>(waypoints.size());
  if (count < 2) return 0;
  int pick = 0;
  for (int attempt = 0; attempt < HopPickAttempts; ++attempt) {
    // Draws among the others by leaving a gap at the current one: with four waypoints and current_
    // 1, the draws 0, 1, 2 become 0, 2, 3.
    pick = Random::Range(0, count - 1);
    if (pick >= current_) ++pick;
    // Without a parent the first draw stands. If every attempt is too near, the last one is taken
    // all the same.
    const SceneObject* parent = Owner().Parent();
    if (!parent || DistanceToFollower(parent->PointToWorld(waypoints[static_cast<std::size_t>(pick)])) >=
                       advanceRadius * PreferredHopFactor)
      break;
  }
  return pick;
}

}  // namespace Doduva
