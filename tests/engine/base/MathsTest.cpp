/*
 * Checks vectors, rotations, bounds, curves and random numbers against values worked out by hand
 * or reached in a second way. Vectors are compared by their distance, and rotations mostly by what
 * they do to a vector, since different angles can describe the same turn. Many cases sit on an
 * edge: parallel or opposite directions, crossed limits, a time past the last key.
 */
#include "engine/base/Maths.h"

#include <gtest/gtest.h>

#include "engine/base/Curve.h"
#include "engine/base/Random.h"

using namespace Engine;

namespace {

// Passes only while the distance is strictly below the tolerance, so a result that is not a number
// fails as well.
void ExpectNear(Vec3 expected, Vec3 actual, float tolerance = 1e-4f) {
  EXPECT_LT(Distance(expected, actual), tolerance)
      << "(" << actual.x << ", " << actual.y << ", " << actual.z << ") instead of (" << expected.x << ", " << expected.y
      << ", " << expected.z << ")";
}

TEST(Maths, AxesAreRightUpForward) {
  ExpectNear(Right, Cross(Up, Forward));
  ExpectNear(Right, AngleAxis(90, Up) * Forward);
  ExpectNear(Forward, Euler(90, 0, 0) * Up);  // a positive pitch looks down
  ExpectNear(-Up, Euler(90, 0, 0) * Forward);
}

TEST(Maths, EulerTurnsAboutZThenXThenY) {
  const Quat all = Euler(20, 130, 250);
  // The innermost factor acts first: 250° about Forward, then 20° about Right, then 130° about Up.
  ExpectNear(AngleAxis(130, Up) * (AngleAxis(20, Right) * (AngleAxis(250, Forward) * Vec3(1, 2, 3))),
             all * Vec3(1, 2, 3));
  ExpectNear({20, 130, 250}, EulerAngles(all), 1e-2f);
  // At a pitch of 90 or 270 the other two angles turn about the same line and cannot be told
  // apart, so the rotations are compared and not the angles.
  for (const Vec3 angles : {Vec3{90, 40, 0}, Vec3{270, 300, 0}, Vec3{350, 0, 10}, Vec3{0, 180, 0}})
    EXPECT_LT(Angle(Euler(angles), Euler(EulerAngles(Euler(angles)))), 0.1f);
}

TEST(Maths, RotationsOfDegenerateDirections) {
  ExpectNear(Up, LookRotation(Up, Up) * Forward);
  EXPECT_EQ(Quat(), LookRotation(Zero));
  // Between opposite directions there are endless axes for the half turn. Only the direction
  // reached is checked, not the axis chosen.
  for (const Vec3 from : {Right, Up, Forward, Vec3(0.3f, -0.9f, 0.2f)}) {
    ExpectNear(-from, FromToRotation(from, -from) * from);
    ExpectNear(-from, RotateTowards(from, -from, Pi, 0));
  }
  ExpectNear({0, 0, 0}, Normalize(Vec3(1e-5f, 0, 0)));
}

TEST(Maths, ComparisonsAndBounds) {
  EXPECT_TRUE(Approximately(1.0f, 1.0f + 5e-7f));
  EXPECT_FALSE(Approximately(0.0f, 1e-30f));
  EXPECT_TRUE(Approximately(0.0f, 0.0f));  // only while the smallest numbers aren't flushed to zero
  // With crossed limits the lower one wins for a value below it: 1 is under 3, so 3 comes back.
  EXPECT_EQ(3.0f, Clamp(1.0f, 3.0f, 2.0f));
  // A half goes to the even neighbour, so 2.5 becomes 2 and not 3.
  EXPECT_EQ(2, RoundToInt(2.5f));
  // A negative step lands on the target; it does not move away from it to 0.
  EXPECT_EQ(5.0f, MoveTowards(1.0f, 5.0f, -1.0f));
  // 350 - 10 is 340, and the shorter way round is 340 - 360 = -20.
  EXPECT_FLOAT_EQ(-20.0f, DeltaAngle(10, 350));
  const Bounds box{{0, 1, 0}, {1, 1, 1}};
  // The second vector holds half sizes: the near face is at z = -1, four units from -5. The box
  // ends at y = 2, so the ray at height 3 misses.
  EXPECT_FLOAT_EQ(4.0f, *box.HitBy({0, 1, -5}, Forward));
  EXPECT_FALSE(box.HitBy({0, 3, -5}, Forward));
}

TEST(Curves, HoldTheirEndsAndEaseBetween) {
  const Curve ease = Curve::EaseInOut(0, 0, 0.5f, 1);
  EXPECT_FLOAT_EQ(0.5f, ease.At(0.25f));
  EXPECT_FLOAT_EQ(1.0f, ease.At(7));
  EXPECT_FALSE(Curve().IsSet());
  EXPECT_FLOAT_EQ(0.25f, Curve::Linear(0, 0, 1, 1).At(0.25f));
}

TEST(Randoms, SameSeedSameNumbersInsideTheirRange) {
  RandomStream a(7), b(7);
  for (int i = 0; i < 1000; ++i) {
    const int value = a.Between(-3, 4);
    EXPECT_EQ(value, b.Between(-3, 4));
    EXPECT_GE(value, -3);
    EXPECT_LT(value, 4);
  }
  float low = 1, high = 0;
  for (float x = 0; x < 20; x += 0.13f) {
    low = std::min(low, Noise(x, 0));
    high = std::max(high, Noise(x, 0));
  }
  EXPECT_GE(low, 0.0f);
  EXPECT_LE(high, 1.0f);
  // Noise that hardly changed would pass the two range checks above, so a real spread is asked for
  // too.
  EXPECT_GT(high - low, 0.3f);
}

}  // namespace
