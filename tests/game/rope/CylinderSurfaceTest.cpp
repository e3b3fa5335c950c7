/*
 * Checks a surface round an axis whose radius depends on height and, with elliptic or polar rows,
 * on direction, and then the search for the first place where a moving rope meets such a surface.
 * Rows are shared pointers of equal length, and ones that don't fit are dropped, leaving a simpler
 * surface. The hit tests sweep a three-point rope between two positions against one fixed post.
 */
#include "game/rope/coil/CylinderSurface.h"

#include <gtest/gtest.h>

#include "game/rope/CylinderHitDetector.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

// The rows stay writable through this pointer, which the sharing test relies on.
std::shared_ptr<std::vector<float>> Row(std::vector<float> values) {
  return std::make_shared<std::vector<float>>(std::move(values));
}

void ExpectNear(Vec3 expected, Vec3 actual) {
  EXPECT_LT(Distance(expected, actual), 1e-4f) << "(" << actual.x << ", " << actual.y << ", " << actual.z << ")";
}

TEST(CylinderSurface, InterpolatesBetweenBreaks) {
  // The height 1 stands twice, which makes a break: exactly there the lower value 2 counts, and
  // just above it the values start from 3. Outside the range the end values hold, and NaN gets the
  // last one.
  const std::vector<float> zs{0, 1, 1, 2}, values{1, 2, 3, 5};
  for (const auto& [z, expected] :
       {std::pair{-1.0f, 1.0f}, {0.5f, 1.5f}, {1.0f, 2.0f}, {1.5f, 4.0f}, {5.0f, 5.0f}, {NaN, 5.0f}})
    EXPECT_FLOAT_EQ(expected, CylinderSurface::Interp(zs, values, z)) << z;
}

TEST(CylinderSurface, HasARadiusInEveryDirection) {
  const Vec3 diagonal = Normalize(Vec3(1, 0, -1));
  const CylinderSurface ellipse(Zero, Up * 3.0f, 0.5f, 2, Row({0, 2}), Row({1, 3}), Row({2, 4}), Vec3(5, 7, 0));
  ExpectNear(Right, ellipse.refU);
  ExpectNear(-Forward, ellipse.refV);
  EXPECT_FLOAT_EQ(2, ellipse.RadiusAt(1, Right));
  EXPECT_FLOAT_EQ(3, ellipse.RadiusAt(1, Forward));
  // With half axes 2 and 3 the radius is 2 * 3 / sqrt((3 cos)^2 + (2 sin)^2), and at 45 degrees
  // the root holds 4.5 + 2.
  EXPECT_FLOAT_EQ(2 * 3 / std::sqrt(6.5f), ellipse.RadiusAt(1, diagonal));
  // Without a direction the first radius row answers.
  EXPECT_FLOAT_EQ(2, ellipse.RadiusAt(1, Zero));
  EXPECT_FLOAT_EQ(2.5f, ellipse.MeanRadiusAt(1));

  // Four directions: side, front, other side, back
  const CylinderSurface polar(Zero, Up, 0.5f, 2, Row({0, 2}), Row({1, 1}), Row({1, 2, 3, 4, 3, 4, 5, 6}), 4, Right);
  EXPECT_FLOAT_EQ(1, polar.RadiusAt(0, Right));
  // Height 1 is halfway between the rows, so the second direction gives (2 + 4) / 2.
  EXPECT_FLOAT_EQ(3, polar.RadiusAt(1, -Forward));
  EXPECT_FLOAT_EQ(1.5f, polar.RadiusAt(0, diagonal));
  EXPECT_FLOAT_EQ(2.5f, polar.RadiusAt(0, Normalize(Vec3(1, 0, 1))));  // from the last direction back to the first
  // The mean comes from its own row, not from the four directions, which would average 2.5.
  EXPECT_FLOAT_EQ(1, polar.MeanRadiusAt(0));
}

TEST(CylinderSurface, DropsRowsThatDoNotFit) {
  const auto z = Row({0, 1}), r = Row({1, 1});
  EXPECT_EQ(0, CylinderSurface(Zero, Up, 1, 1, z, Row({1})).ProfileCount());
  EXPECT_EQ(0, CylinderSurface(Zero, Up, 1, 1, z, nullptr).ProfileCount());
  EXPECT_EQ(0, CylinderSurface(Zero, Up, 1, 1, Row({}), Row({})).ProfileCount());
  EXPECT_FALSE(CylinderSurface(Zero, Up, 1, 1, z, r, Row({1}), Right).IsElliptic());
  // A reference along the axis leaves no direction to measure from.
  EXPECT_FALSE(CylinderSurface(Zero, Up, 1, 1, z, r, r, Up).IsElliptic());
  // Four values do fill two rows of two, but two directions are too few for an outline.
  EXPECT_FALSE(CylinderSurface(Zero, Up, 1, 1, z, r, Row({1, 1, 1, 1}), 2, Right).IsPolar());
  EXPECT_FALSE(CylinderSurface(Zero, Up, 1, 1, z, r, Row({1, 1, 1, 1, 1}), 3, Right).IsPolar());
  ExpectNear(Up, CylinderSurface(Zero, Zero, 1, 1).axis);
}

TEST(CylinderSurface, SharesItsRowsWithTheOwnerUntilASnapshot) {
  const auto radii = Row({1, 1});
  const CylinderSurface surface(Zero, Up, 1, 1, Row({0, 1}), radii);
  // A plain copy points to the same rows and sees the later write. The snapshot has rows of its
  // own.
  const CylinderSurface copy = surface, snapshot = surface.Snapshot();
  (*radii)[0] = 7;
  EXPECT_FLOAT_EQ(7, copy.RadiusAt(0));
  EXPECT_FLOAT_EQ(1, snapshot.RadiusAt(0));
}

TEST(CylinderSurface, PushesPointsToADistanceFromTheAxis) {
  const CylinderSurface surface({1, 0, 0}, Up, 1, 1);
  ExpectNear({3, 0.5f, 0}, surface.PushOutRadially({1.5f, 0.5f, 0}, 2));
  // Despite its name the method also draws in: this point is 3 from the axis and ends at 1.
  ExpectNear({2, 0.5f, 0}, surface.PushOutRadially({4, 0.5f, 0}, 1));
  ExpectNear({1, 0.5f, 0}, surface.PushOutRadially({1, 0.5f, 0}, 2));
}

// ---- Hits ------------------------------------------------------------------------------------

const CylinderSurface Post(Zero, Up, 0.5f, 2);  // round the origin, 2 m high

// A level rope of two segments, z metres in front of the post at height y.
std::vector<Vec3> RopeAt(float z, float y = 1) { return {{-1, y, z}, {0.2f, y, z}, {1, y, z}}; }

std::optional<RopeHitInfo> Sweep(const std::vector<Vec3>& from, const std::vector<Vec3>& to) {
  // Lengths along the rope that match the points of RopeAt, at x -1, 0.2 and 1.
  const float arc[] = {0, 1.2f, 2};
  return CylinderHitDetector::SweptHit(from, to, arc, Post, 0.01f);
}

TEST(CylinderHitDetector, HitsWhatTheRopeFliesThroughWithinOneStep) {
  // The rope moves 2 m, past a post 1 m thick, so neither end position touches it. Contact begins
  // at the post's radius plus the rope's, 0.51, and x 0 lies 1 m along the rope.
  const auto hit = Sweep(RopeAt(-1.1f), RopeAt(0.9f));
  ASSERT_TRUE(hit);
  ExpectNear(-Forward, hit->normal);
  ExpectNear({0, 1, -0.51f}, hit->point);
  EXPECT_EQ(0, hit->segmentIndex);
  EXPECT_NEAR(1.0f, hit->sHit, 1e-4f);
  EXPECT_FALSE(Sweep(RopeAt(0), RopeAt(20)));  // where it starts doesn't count
  // A rope at rest within 0.51 does count, because the end of the step is tested.
  EXPECT_TRUE(Sweep(RopeAt(0.5f), RopeAt(0.5f)));
}

TEST(CylinderHitDetector, CountsNoContactAtTheEnds) {
  for (const auto& [height, hits] :
       {std::pair{-0.2f, false}, {0.03f, false}, {0.05f, true}, {1.95f, true}, {1.97f, false}})
    EXPECT_EQ(hits, Sweep(RopeAt(0.3f, height), RopeAt(0.3f, height)).has_value()) << height;
}

TEST(CylinderHitDetector, ReportsTheLowerSegmentAndADirectionOnTheAxis) {
  const std::vector<Vec3> bent{{-1, 1, 0}, {0, 1, 0}, {1, 1, 0}};  // a node right on the axis
  const auto hit = Sweep(bent, bent);
  ASSERT_TRUE(hit);
  // The node is the end of segment 0 and the start of segment 1, both equally near.
  EXPECT_EQ(0, hit->segmentIndex);
  EXPECT_FLOAT_EQ(1, hit->segmentT);
  EXPECT_NEAR(1, Length(hit->normal), 1e-5f);
  EXPECT_NEAR(0, Dot(hit->normal, Up), 1e-5f);
}

TEST(CylinderHitDetector, ARopeWithoutAPlaceMeetsNothing) {
  const std::vector<Vec3> nowhere(3, Vec3(NaN));
  // NaN makes comparisons false, so a distance test that skips what is too far would let it
  // through.
  for (const auto& rope : {nowhere, {Vec3(-1, 1, 0), Vec3(NaN, 1, 0), Vec3(1, 1, NaN)}}) {
    EXPECT_FALSE(Sweep(rope, rope));
    EXPECT_FALSE(Sweep(RopeAt(-1), rope));
    EXPECT_FALSE(Sweep(rope, RopeAt(0)));
  }
}

TEST(CylinderHitDetector, FindsTheClosestPointsOfSegments) {
  const auto expect = [](Vec3 p1, Vec3 q1, Vec3 p2, Vec3 q2, float distance) {
    // The distance is compared and not s and t, since parallel segments have many closest pairs.
    const auto [s, t] = CylinderHitDetector::ClosestPointsSegmentSegment(p1, q1, p2, q2);
    EXPECT_NEAR(distance, Distance(LerpUnclamped(p1, q1, s), LerpUnclamped(p2, q2, t)), 1e-5f);
  };
  expect({-1, 0, 0}, {1, 0, 0}, {0, 1, -1}, {0, 1, 1}, 1);   // across
  expect({-1, 0, 0}, {1, 0, 0}, {0, 2, 0}, {0, 5, 0}, 2);    // at an end
  expect({0, 0, 0}, {1, 0, 0}, {0.5f, 3, 0}, {4, 3, 0}, 3);  // parallel
  expect({0, 0, 0}, {1, 0, 0}, {4, 4, 0}, {5, 4, 0}, 5);     // parallel, past each other
  // A segment without length has no direction to project on, so its squared length must not become
  // a divisor.
  expect({0, 0, 0}, {0, 0, 0}, {-1, 2, 0}, {1, 2, 0}, 2);    // a point
  expect({-1, 2, 0}, {1, 2, 0}, {0, 0, 0}, {0, 0, 0}, 2);
  expect({0, 0, 0}, {0, 0, 0}, {0, 0, 6}, {0, 0, 6}, 6);
}

}  // namespace
