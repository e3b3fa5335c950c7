// How a bicycle chooses its way.
#include "game/animals/bicycles/BicycleChoreoMath.h"
#include "game/animals/bicycles/BicycleRideB.h"

namespace Doduva {

// Lays the first four points. The curve runs from the second to the third; the made-up one 2 m
// behind only shapes its start, so that it sets off roughly the way the bicycle faces.
void BicycleRideB::StartPath(const GroundFrame& frame) {
  const Vec3 here = Flat(Place());
  const bool nextIsNear = frame.Depth(here) > tuning_->nearDepth;
  const Vec3 next = PickWaypoint(frame, here, Heading(), nextIsNear);
  lastIsNear_ = NearComesAfter(nextIsNear);
  points_ = {here - Heading() * 2.0f, here, next, PickWaypoint(frame, next, next - here, lastIsNear_)};
  BuildSegment(frame);
}

// What was ridden beyond the end is kept: 7.05 m on a segment of 7 m starts the next at 0.05 m.
// The points must move up before the new last one is picked, because its direction comes from the
// two before it.
void BicycleRideB::AdvanceSegment(const GroundFrame& frame) {
  segmentS_ -= segment_.Length();
  std::shift_left(points_.begin(), points_.end(), 1);
  lastIsNear_ = NearComesAfter(lastIsNear_);
  points_[3] = PickWaypoint(frame, points_[2], points_[2] - points_[1], lastIsNear_);
  BuildSegment(frame);
}

// After a near place, a draw of 0.6 gives a far one and 0.8 another near one, with the chance at
// 0.75.
bool BicycleRideB::NearComesAfter(bool isNear) { return !isNear || random_.Value() >= tuning_->farAfterNearChance; }

void BicycleRideB::BuildSegment(const GroundFrame& frame) {
  constexpr int samples = 32;
  const auto& [before, from, to, after] = points_;
  std::vector<Vec3> way;
  // Each of the 33 samples is pulled into the allowed ground, since the curve can swing out of it
  // even when its places lie inside.
  for (int i = 0; i <= samples; ++i)
    way.push_back(tuning_->Nearest(
        frame, BicycleChoreoMath::CatmullRom(before, from, to, after, static_cast<float>(i) / samples)));
  segment_ = Polyline(std::move(way));
  cruise_ = random_.Range(tuning_->cruiseMin, tuning_->cruiseMax);
  endSpeed_ = BicycleChoreoMath::CornerSpeed(Angle(to - from, after - to), cruise_, tuning_->cornerSpeed);
  // The other bicycles read these two places in Clearance and PathCrossPenalty, and Ride starts a
  // path only while there are none.
  ahead_ = {to, after};
}

// The best of several: far from the others, from where they will be and from what is broken. When none of them is far
// enough away or lies ahead, it is the best all the same.
Vec3 BicycleRideB::PickWaypoint(const GroundFrame& frame, Vec3 from, Vec3 inDirection, bool near) {
  struct Choice {
    Vec3 place{};
    float score = -Infinity;
  } accepted, any;
  const int wanted = std::max(tuning_->waypointCandidates, 1);
  const float nearest = near ? tuning_->depthMin : tuning_->nearDepth;
  const float farthest = near ? tuning_->nearDepth : tuning_->depthMax;
  // Only places that are far enough and lie ahead count as found. The limit of four draws for each
  // one wanted, 40 for 10, ends the search where hardly any fit.
  for (int drawn = 0, found = 0; drawn < 4 * wanted && found < wanted; ++drawn) {
    const float depth = random_.Range(nearest, farthest);
    const float aside = tuning_->HalfWidth(frame, depth) * tuning_->waypointLateralFraction;
    const Vec3 place = frame.PointAt(random_.Range(-aside, aside), depth);
    // Up to 6 for clearance, less the cost of ways that run close, plus a little chance so that
    // like situations don't always end in the same choice.
    const Choice choice{place, Clearance(place) - PathCrossPenalty(from, place) + random_.Range(0, 0.5f)};
    if (choice.score > any.score) any = choice;
    const Vec3 way = place - from;
    if (Length(way) < tuning_->minSegmentLength || Angle(inDirection, way) > tuning_->maxTurnDeg) continue;
    ++found;
    if (choice.score > accepted.score) accepted = choice;
  }
  return accepted.score > -Infinity ? accepted.place : any.place;
}

float BicycleRideB::Clearance(Vec3 place) {
  float least = 6;  // m; more is no better
  for (const Ref<BicycleRide>& other : Others()) {
    if (!other) continue;
    const float distance = Distance(place, Flat(other->Owner().Position()));
    const bool isBroken = other->CurrentMode() == Mode::Broken;
    // A wreck counts as 1 m away at wreckAvoidRadius, and closer in the value can fall below zero.
    // Its planned places are skipped, as it won't reach them.
    least = std::min(least, isBroken ? distance - tuning_->wreckAvoidRadius + 1 : distance);
    if (isBroken) continue;
    for (const Vec3& next : other->Ahead()) least = std::min(least, Distance(place, next));
  }
  return least;
}

float BicycleRideB::PathCrossPenalty(Vec3 from, Vec3 to) {
  float penalty = 0;
  for (const Ref<BicycleRide>& other : Others()) {
    if (!other || !other->IsRidden() || other->Ahead().size() < 2) continue;
    const Vec3 there = other->Owner().Position(), next = other->Ahead()[0], last = other->Ahead()[1];
    // The other's way has two legs, to its next place and on to the last. Ways 0.5 m apart cost
    // (1.5 - 0.5) * 3 = 3, and the costs of several others add up.
    const float apart = std::min(BicycleChoreoMath::SegmentDistanceXZ(from, to, there, next),
                                 BicycleChoreoMath::SegmentDistanceXZ(from, to, next, last));
    penalty += std::max(tuning_->avoidPathClearance - apart, 0.0f) * tuning_->avoidPathPenalty;
  }
  return penalty;
}

}  // namespace Doduva
