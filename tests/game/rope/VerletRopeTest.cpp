/*
 * Checks the steps of a rope simulation whose speed isn't stored but lies in the difference
 * between the current and previous positions. Integrate moves the points, SolveDistanceConstraints
 * then restores their spacing, and PushOutOfCylinder clears them from bodies.
 */
#include "game/rope/VerletRope.h"

#include <gtest/gtest.h>

#include "game/rope/RopeState.h"
#include "game/rope/coil/CylinderSurface.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

RopeState Stretched(float gap) {  // at rest its points are 1 m apart
  return {std::vector<Vec3>{{0, 0, 0}, {gap, 0, 0}, {2 * gap, 0, 0}}, 2};
}

TEST(VerletRope, HangsFromItsPins) {
  RopeState rope = Stretched(1);
  rope.pinned[0] = 1;
  for (int i = 0; i < 3000; ++i) {
    VerletRope::Integrate(rope, 0.01f, -Up * 9.81f, 0.97f);
    VerletRope::SolveDistanceConstraints(rope, 8);
  }
  EXPECT_EQ(Zero, rope.cur[0]);
  EXPECT_LT(Distance({0, -2, 0}, rope.cur[2]), 0.02f);
}

TEST(VerletRope, EndsYieldByTheirMass) {
  struct Case {
    float gap, endMass, compression, first;
  };
  // The first segment is 0.5 m too long or too short, and its two points share that by inverse
  // mass. With an end mass of 4 the end takes 0.25 / 1.25, a fifth, or 0.1 m. The inverse mass
  // stops at 100, so 0.001 acts like 0.01.
  const Case cases[] = {
      {1.5f, 1, 1, 0.25f},  // shares the way
      {1.5f, 4, 1, 0.1f},   // a heavy weight moves a fifth of it
      {1.5f, 0.001f, 1, 0.5f * 100 / 101},
      {0.5f, 4, 1, -0.1f},
      {0.5f, 4, 0, 0},     // may be pushed together
      {1.5f, 4, 0, 0.1f},  // but not pulled apart
  };
  for (const Case& c : cases) {
    RopeState rope = Stretched(c.gap);
    VerletRope::SolveDistanceConstraints(rope, 1, c.endMass, c.compression);
    EXPECT_NEAR(c.first, rope.cur[0].x, 1e-5f) << c.gap << " " << c.endMass << " " << c.compression;
  }
}

TEST(VerletRope, KeepsItsSpeedWhenTheStepChanges) {
  RopeState rope = Stretched(1);
  rope.PinMove(2, {2, 1, 0});
  rope.prev[0] = {0, -0.2f, 0};
  // Half the step needs half the difference between positions: 0.2 m in 0.02 s becomes 0.1 m in
  // 0.01 s, still 10 m/s. The pinned point keeps its full 1 m.
  VerletRope::RescaleImplicitVelocity(rope, 0.5f);
  EXPECT_FLOAT_EQ(10, rope.Velocity(0, 0.01f).y);
  EXPECT_FLOAT_EQ(50, rope.Velocity(2, 0.02f).y);

  // A step twice as long damps twice, 0.96 * 0.96. A factor above 1 passes through at equal steps
  // and is otherwise held to 1.
  EXPECT_NEAR(0.9216f, VerletRope::ScaleDamping(0.96f, 0.02f, 0.01f), 1e-6f);
  EXPECT_EQ(1.2f, VerletRope::ScaleDamping(1.2f, 0.01f, 0.01f));
  EXPECT_EQ(1.0f, VerletRope::ScaleDamping(1.2f, 0.02f, 0.01f));
}

TEST(VerletRope, IsPushedOutOfBodies) {
  RopeState rope(std::vector<Vec3>{{0.1f, 0.5f, 0}, {0.1f, -0.2f, 0}, {0, 0.5f, 0}}, 2);
  VerletRope::PushOutOfCylinder(rope, CylinderSurface(Zero, Up, 0.3f, 1), 0.1f);
  EXPECT_LT(Distance({0.4f, 0.5f, 0}, rope.cur[0]), 1e-5f);
  EXPECT_EQ(Vec3(0.1f, -0.2f, 0), rope.cur[1]);  // below it
  EXPECT_EQ(Vec3(0, 0.5f, 0), rope.cur[2]);      // on its axis, with nowhere to go
}

TEST(VerletRope, LiesCloseToTheFlatSideOfABundle) {
  const auto row = [](std::vector<float> values) {
    return std::make_shared<const std::vector<float>>(std::move(values));
  };
  // The radius is 0.9 towards the sides and 0.3 at front and back. With one radius of 0.9 the
  // point 0.5 in front would be thrown out to 1.0, though it is already clear of 0.3 + 0.1.
  const CylinderSurface bundle(Zero, Up, 0.9f, 1, row({0}), row({0.6f}), row({0.9f, 0.3f, 0.9f, 0.3f}), 4, Right);
  const Vec3 front = -bundle.refV;
  RopeState rope(std::vector<Vec3>{front * 0.5f + Up * 0.5f, front * 0.1f + Up * 0.5f, Right * 0.5f + Up * 0.5f}, 2);
  VerletRope::PushOutOfCylinder(rope, bundle, 0.1f);
  EXPECT_EQ(front * 0.5f + Up * 0.5f, rope.cur[0]);
  EXPECT_LT(Distance(front * 0.4f + Up * 0.5f, rope.cur[1]), 1e-5f);
  EXPECT_LT(Distance(Right * 1.0f + Up * 0.5f, rope.cur[2]), 1e-5f);
}

}  // namespace
