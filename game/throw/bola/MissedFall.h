// How a bola that missed falls: as a rope, onto the floor below it. There it lies, and rides along, until that goes; or
// it vanishes.
//
// The rope doesn't know the level. It bounces off a height that is measured below it every few steps.
#pragma once

#include <functional>
#include <optional>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/rope/BolaState.h"

namespace Engine {
class Collider;
}

namespace Doduva {
class MovingFloorCarrier;
}

namespace Doduva::Bola {

namespace Sim {
class BolaSimulation;
}
struct MissTuning;

class MissedFall {
 public:
  MissedFall(Sim::BolaSimulation& rope, const MissTuning& tuning) : rope_(rope), tuning_(tuning) {}

  void Begin();                        // the rope falls
  void MeasureFloor(float endRadius);  // before each of its steps; m of the weights at its ends
  bool IsOutOfPlay() const;            // nobody sees it any more, and it won't land
  enum class End : int { None, OnFloor, Nowhere };
  End TakeEnd();  // after each step; tells it once

  bool IsLying() const { return isLying_; }  // at rest on its floor
  bool HasFloor(const Collider& floor) const { return floor_ == &floor; }
  bool HasLostFloor() const;
  // Once a physics step: where the floor on which it lies takes each of its points; null while that stands still.
  std::function<Vec3(Vec3)> TakeRide();
  bool LeaveFloor();  // falls again; false when it neither falls nor lies there

  // From the miss on the weights shrink; their size beside the usual one, none once it changes no more.
  std::optional<float> TickWeightScale();

  // ---- Rules by themselves
  static bool IsInsideStickyFloorFootprint(Vec3 point, const Bounds& floor, float margin);
  static float ResolveMissedFallFloorY(float probed, float remembered, bool sticky, bool insideFootprint = true);
  static bool ShouldCullFallenBelowFloor(float lastKnownFloorY, float weightAY, float weightBY, float depth);
  static bool ShouldCullFallingBola(bool hasFloor, Vec3 viewportA, Vec3 viewportB, float margin);
  static bool IsFallingPointOffscreen(Vec3 viewport, float margin);
  static bool ShouldBakeMissedFall(bool hasFloor, float probedFloorY, float ropeLowestY, float tolerance);

 private:
  void ForgetFloor();
  float LowestY() const;

  Sim::BolaSimulation& rope_;
  const MissTuning& tuning_;
  bool isFalling_ = false, isLying_ = false;
  bool hasRidden_ = false;  // it may be past the end of a belt, which itself stays where it is
  float shrunk_ = -1;       // 0..1; −1: the weights don't shrink at present

  Ref<Collider> floor_;
  Ref<MovingFloorCarrier> carrier_;    // of a floor that only looks as if it moved: its colliders stand still
  Pose carrierPose_;                   // at the last ride
  std::optional<Bounds> floorBounds_;  // of the last one found
  float floorY_ = -Infinity;           // in use
  float lastKnownFloorY_ = -Infinity;
  int floorAge_ = 0;  // physics steps until it is measured again
};

}  // namespace Doduva::Bola
