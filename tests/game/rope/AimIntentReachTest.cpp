/*
 * Checks the geometry that decides whom a throw can still reach and how near a drawn stroke passes
 * to a target. The first test sweeps a disk along its flight past upright posts; the second
 * measures polylines against one segment.
 */
#include "game/rope/AimIntentReach.h"

#include <gtest/gtest.h>

#include "game/rope/StrokeDistanceMath.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

// Distances run from the rim of the disk to the axis of the post, whose radius is left out: beside
// the way 3 - 1 = 2, beyond the end 8 - 4 - 1 = 3.
TEST(AimIntentReach, SweepsADiskAlongTheFlight) {
  struct Case {
    const char* name;
    Vec3 foot;
    float remaining, distance;
  };
  // A level disk of radius 1 at a height of 1, flying forward; posts 2 m high
  for (const Case& c : {Case{"in the way", {0.5f, 0, 8}, 10, 0},
                        {"beside the way", {3, 0, 5}, 10, 2},
                        {"beyond the end", {0, 0, 8}, 4, 3},
                        {"behind", {0, 0, -3}, 10, 2},
                        {"below", {0, -4, 5}, 10, 3},
                        {"at the start", {2, 0, 0}, 0, 1}}) {
    const CylinderSurface post(c.foot, Up, 0.3f, 2);
    EXPECT_NEAR(c.distance, AimIntentReach::SweptDistance({0, 1, 0}, Forward * 2.0f, Up, 1, c.remaining, post), 1e-3f)
        << c.name;
  }
  // Here the radius of the post does count: 3 - 1 - 1.9 leaves 0.1, which a margin of 0.11 covers
  // and 0.09 does not.
  const CylinderSurface post({3, 0, 5}, Up, 1.9f, 2);
  EXPECT_TRUE(AimIntentReach::CanReach({0, 1, 0}, Zero, Zero, 1, 10, post, 0.11f));  // forward and up unless told
  EXPECT_FALSE(AimIntentReach::CanReach({0, 1, 0}, Zero, Zero, 1, 10, post, 0.09f));
}

TEST(StrokeDistanceMath, MeasuresFromAStrokeToATarget) {
  const Vec2 a{0, 0}, b{0, 10};
  const auto distance = [&](std::vector<Vec2> stroke) {
    return StrokeDistanceMath::DistanceStrokeToSegment(stroke, a, b);
  };
  EXPECT_FLOAT_EQ(0, distance({{-5, 20}, {-5, 5}, {5, 5}}));  // across
  EXPECT_FLOAT_EQ(3, distance({{3, 4}, {8, 4}}));
  // A stroke of one point is measured as a point: 4 across and 3 past the end make 5.
  EXPECT_FLOAT_EQ(5, distance({{4, 13}}));
  EXPECT_FLOAT_EQ(0, distance({{0, 10}, {7, 10}}));  // a shared end
  EXPECT_EQ(std::numeric_limits<float>::max(), distance({}));
  // Segments that only share an end or lie on one line don't intersect, so the 0 for a shared end
  // above comes from the distance itself.
  EXPECT_FALSE(StrokeDistanceMath::SegmentsIntersect(a, b, b, {5, 10}));
  EXPECT_FALSE(StrokeDistanceMath::SegmentsIntersect(a, b, {0, 5}, {0, 15}));
}

}  // namespace
