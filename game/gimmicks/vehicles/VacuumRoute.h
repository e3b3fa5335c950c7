// Where a robot vacuum drags those on its leash: round its arena, and never out of the picture, on the narrowest phone
// either.
#pragma once

#include <optional>

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva {

class RobotVacuum;

struct RouteSettings {
  float dragSpeed = 2.6f;          // m/s
  float dragLookahead = 0.6f;      // m ahead where it sees the edge coming
  float leashArenaInset = 0.4f;    // m that its arena shrinks meanwhile: bodies swing out,
  float dragArenaReach = 0;        // m; above 0 it grows by that instead, and they go on a tour
  float dragScreenMargin = 0.06f;  // 0..0.4 of the screen
  float dragGoalFill = 0.85f;      // 0.3..1 of the arena at which the tour's goals lie
  float dragGoalArrive = 0.35f;    // m
  float dragGoalTimeout = 2.5f;    // s
  FIELDS(dragSpeed, dragLookahead, leashArenaInset, dragArenaReach, dragScreenMargin, dragGoalFill, dragGoalArrive,
         dragGoalTimeout)
};

class VacuumRoute {
 public:
  explicit VacuumRoute(const RobotVacuum& vacuum) : vacuum_(vacuum) {}

  void Scan();                                     // a few times a second
  bool IsNearEdge() const { return isNearEdge_; }  // of the screen
  Vec2 Half() const;                               // of the arena meanwhile
  std::optional<Vec3> Goal(Vec2 arena);            // none: straight on

  static bool InsideNarrowScreen(Vec3 inCamera, float verticalFovDeg, float aspect, float margin);
  static bool IsOnNarrowScreen(Vec3 point, float margin);  // true without a camera
  static bool NeedsInwardSteer(Vec3 at, Vec3 heading, float lookahead, Vec3 center, Vec2 half);
  static Vec3 GoalCandidate(Vec3 center, Vec2 half, float fill, float angleDeg);

 private:
  void PickGoal(Vec2 arena);

  const RobotVacuum& vacuum_;
  bool isNearEdge_ = false;
  std::optional<Vec3> goal_;
  float since_ = 0;  // s of game time
};

}  // namespace Doduva
