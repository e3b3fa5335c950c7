/*
 * Checks how a body, given as a chain of points from feet to head, is reduced to a single axis,
 * cut by a plane and averaged. Two poses serve most tests: one nearly straight, and one folded so
 * far that the line from feet to head says little about it.
 */
#include <gtest/gtest.h>

#include "game/rope/coil/BodyCurveSurfaceMath.h"
#include "game/rope/coil/CoilCenterMath.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

void ExpectNear(Vec3 expected, Vec3 actual) {
  EXPECT_LT(Distance(expected, actual), 1e-5f) << actual.x << ", " << actual.y << ", " << actual.z;
}

// Feet, knees, hips, chest and head: upright, and folded at the hips with the head beside the feet
const Vec3 standing[] = {{0, 0, 0}, {0, 0.5f, 0}, {0, 1, 0}, {0.1f, 1.3f, 0}, {0, 1.6f, 0}};
const Vec3 folded[] = {{0, 0, 0}, {0, 0.5f, 0}, {0, 1, 0}, {0.2f, 0.6f, 0}, {0.2f, 0, 0}};

TEST(BodyCurveSurfaceMath, FindsTheAxisOfABody) {
  const auto straight = BodyCurveSurfaceMath::TryEstimateChord(standing, 0.6f, 0.3f, {});
  ExpectNear(Up, straight->axis);
  ExpectNear(Zero, straight->origin);
  // The chest, 0.1 beside the line from feet to head, strays farthest.
  EXPECT_NEAR(0.1f, straight->maxDeviation, 1e-5f);

  const Vec3 longest = Normalize(Vec3(0.2f, -1, 0));  // from the hips to the head, which is the way from the feet too
  const auto curled = BodyCurveSurfaceMath::TryEstimateChord(folded, 0.6f, 0.3f, {});
  ExpectNear(longest, curled->axis);
  // Halfway between hips and head, the two points that lie farthest apart.
  ExpectNear({0.1f, 0.5f, 0}, curled->origin);
  // Hips and head are about 1.02 apart, which falls short of 1.2, so there is no axis.
  EXPECT_FALSE(BodyCurveSurfaceMath::TryEstimateChord(folded, 0.6f, 1.2f, {}));

  // Head on the feet: the last axis decides, and up without one.
  const Vec3 ring[] = {{0, 1, 0}, {0.1f, 0, 0}, {0, 1, 0}};
  EXPECT_GT(BodyCurveSurfaceMath::TryEstimateChord(ring, 0.6f, 0.3f, {})->axis.y, 0);
  EXPECT_LT(BodyCurveSurfaceMath::TryEstimateChord(ring, 0.6f, 0.3f, -Up)->axis.y, 0);
  // Points that coincide give no direction, even with both limits at 0.
  const Vec3 point[] = {{}, {}};
  EXPECT_FALSE(BodyCurveSurfaceMath::TryEstimateChord(point, 0, 0, {}));
}

TEST(BodyCurveSurfaceMath, CutsTheBodyWithAPlane) {
  // The body is about 1.632 long. The margin lengthens it at both ends, so a cut at 0.25 has the
  // fraction (0.25 + 0.15) / 1.932, about 0.207.
  const float length = BodyCurveSurfaceMath::Length(standing), margin = 0.15f;
  struct Case {
    float height;
    int segment;
    float t, arc;
  };
  // A plane through the hips belongs to the segment below them. One slightly under the feet or
  // over the head is taken to the nearest end, as long as it stays within the margin.
  for (const Case& c :
       {Case{0.25f, 0, 0.5f, 0.25f}, Case{1, 1, 1, 1}, Case{-0.1f, 0, 0, 0}, Case{1.7f, 3, 1, length}}) {
    const auto crossing = BodyCurveSurfaceMath::ChainPlaneIntersect(standing, {5, c.height, 0}, Up, margin);
    ASSERT_TRUE(crossing) << c.height;
    EXPECT_EQ(c.segment, crossing->segment);
    EXPECT_NEAR(c.t, crossing->t, 1e-5f);
    EXPECT_NEAR((c.arc + margin) / (length + 2 * margin), crossing->arcFraction, 1e-5f);
  }
  // 0.2 above the head is more than the margin of 0.15.
  EXPECT_FALSE(BodyCurveSurfaceMath::ChainPlaneIntersect(standing, {0, 1.8f, 0}, Up, margin));
  EXPECT_EQ(0,
            BodyCurveSurfaceMath::ChainPlaneIntersect(folded, {0, 0.3f, 0}, Up, margin)->segment);  // the first of two
}

TEST(CoilCenterMath, TakesEveryNthPoint) {
  // 100 / 16 is rounded up to 7, so that no more than 16 points are taken; the stride never drops
  // below 1, even without points.
  EXPECT_EQ(7, CoilCenterMath::Stride(100, 16));
  EXPECT_EQ(1, CoilCenterMath::Stride(16, 16));
  EXPECT_EQ(1, CoilCenterMath::Stride(0, 16));
  ExpectNear({0.02f, 0.88f, 0}, CoilCenterMath::Average(standing));
  ExpectNear({}, CoilCenterMath::Average({}));
}

}  // namespace
