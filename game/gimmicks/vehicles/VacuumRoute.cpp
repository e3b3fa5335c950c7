/*
 * Steers the vacuum while it drags people, by giving it a point to head for or none. Scan notes
 * whether the machine or a dragged body is near the edge of the picture, and Goal uses that note
 * together with the arena's bounds. Near either edge the answer is the arena's centre; otherwise,
 * on a tour, it is a goal that PickGoal chose and that is kept until reached or timed out.
 */
#include "game/gimmicks/vehicles/VacuumRoute.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/gimmicks/vehicles/RobotVacuum.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva {

// ---- The screen ----------------------------------------------------------------------------------

bool VacuumRoute::InsideNarrowScreen(Vec3 inCamera, float verticalFovDeg, float aspect, float margin) {
  if (inCamera.z <= 0.05f) return false;
  // Half the picture's height at that depth. At 60 degrees and 10 m it is 5.77 m; an aspect of
  // 0.45 makes half the width 2.6 m, and a margin of 0.06 leaves 5.08 by 2.29 m.
  const float high = std::tan(Clamp(verticalFovDeg, 1.0f, 179.0f) * 0.5f * DegToRad) * inCamera.z;
  // The margin is a share of the whole screen taken off at both sides, while the distances are
  // measured from the middle, hence the doubling.
  const float inside = 1 - 2 * Clamp(margin, 0.0f, 0.49f);
  return std::abs(inCamera.x) <= std::max(aspect, 0.01f) * high * inside && std::abs(inCamera.y) <= high * inside;
}

bool VacuumRoute::IsOnNarrowScreen(Vec3 point, float margin) {
  constexpr float narrow = 0.45f;  // 9:20
  const Camera* camera = Camera::Main();
  return !camera || InsideNarrowScreen(camera->Owner().DirectionToLocal(point - camera->Owner().Position()),
                                       camera->fieldOfView, std::min(camera->Aspect(), narrow), margin);
}

void VacuumRoute::Scan() {
  // Cleared first, so that an early return doesn't leave an old warning behind.
  isNearEdge_ = false;
  if (!vacuum_.leashes.Any() || (vacuum_.dragArenaReach <= 0 && !vacuum_.rush.IsOn())) return;
  const auto isOff = [&](Vec3 point) { return !IsOnNarrowScreen(point, vacuum_.dragScreenMargin); };
  isNearEdge_ = isOff(vacuum_.At() + vacuum_.Heading() * vacuum_.dragLookahead);
  for (const auto* person : vacuum_.leashes.People())
    for (const auto& part : person->controller->Parts())
      if (part.body && !part.body->IsKinematic()) isNearEdge_ |= isOff(part.body->Position());
}

// ---- The way -------------------------------------------------------------------------------------

Vec2 VacuumRoute::Half() const {
  return vacuum_.dragArenaReach > 0 ? vacuum_.arenaHalfExtents + Vec2(vacuum_.dragArenaReach)
                                    : RobotVacuum::ArenaHalf(vacuum_.arenaHalfExtents, vacuum_.leashArenaInset);
}

bool VacuumRoute::NeedsInwardSteer(Vec3 at, Vec3 heading, float lookahead, Vec3 center, Vec2 half) {
  return !RobotVacuum::IsInsideArena(at + heading * std::max(lookahead, 0.0f), center, half);
}

std::optional<Vec3> VacuumRoute::Goal(Vec2 arena) {
  const Vec3 at = vacuum_.At();
  const bool isTour = vacuum_.dragArenaReach > 0;
  if (NeedsInwardSteer(at, vacuum_.Heading(), vacuum_.dragLookahead, vacuum_.ArenaCenter(), arena) ||
      (isTour && isNearEdge_)) {
    // Dropping the goal makes the tour choose a new one afterwards instead of heading for the same
    // edge again.
    goal_.reset();
    return vacuum_.ArenaCenter();
  }
  if (!isTour) return std::nullopt;
  if (!vacuum_.SeekSteerAllowed()) {
    goal_.reset();
    return std::nullopt;
  }
  // PickGoal may find nothing; goal_ is then empty, the vacuum goes straight on, and the next call
  // tries again.
  if (!goal_ || FlatDistance(at, *goal_) <= vacuum_.dragGoalArrive || Time::Now() - since_ > vacuum_.dragGoalTimeout)
    PickGoal(arena);
  return goal_;
}

Vec3 VacuumRoute::GoalCandidate(Vec3 center, Vec2 half, float fill, float angleDeg) {
  const float x = std::sin(angleDeg * DegToRad), z = std::cos(angleDeg * DegToRad);
  // Stretches the circle to a rectangle. With a fill of 0.85, 45 degrees gives 0.85 / 0.707 = 1.2
  // and so 85% of both half sides, near the corner. The larger of sine and cosine is at least
  // 0.707, so the divisor can't be zero.
  const float toSquare = fill / std::max(std::abs(x), std::abs(z));
  return center + Vec3{x * toSquare * half.x, 0, z * toSquare * half.y};
}

// The one that is farthest from those whom it drags, so that they see something of the place.
void VacuumRoute::PickGoal(Vec2 arena) {
  constexpr int samples = 12;
  constexpr float apart = 360.0f / samples;
  goal_.reset();
  since_ = Time::Now();
  const Vec3 dragged = vacuum_.leashes.Middle();
  const float turned = apart * vacuum_.Chance();
  float farthest = 0;
  for (int i = 0; i < samples; ++i) {
    const Vec3 at =
        GoalCandidate(vacuum_.ArenaCenter(), arena, vacuum_.dragGoalFill, turned + apart * static_cast<float>(i));
    const float away = FlatDistance(at, dragged);
    // Goals need twice the margin that Scan uses, so that arriving at one doesn't at once count as
    // being near the edge.
    if (away <= farthest || !IsOnNarrowScreen(at, 2 * vacuum_.dragScreenMargin)) continue;
    farthest = away;
    goal_ = at;
  }
}

}  // namespace Doduva
