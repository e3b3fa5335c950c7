/*
 * Checks the arithmetic under the ragdoll's muscles without a simulated body: turning errors, the
 * PID controller, the two-bone limb solver and the gains for other sizes. Expected values are
 * worked out by hand, and unusable input such as NaN, a zero time step or a missing transform must
 * give a defined answer.
 */
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "game/people/body/PidController3.h"
#include "game/people/body/RagdollScaleLaw.h"
#include "game/people/body/RotationPidMath.h"
#include "game/people/body/TwoBoneIkMath.h"

namespace Doduva::ActiveRagdoll {
namespace {

void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-4f) {
  EXPECT_LT(Distance(a, b), tolerance) << ToText(a) << " and " << ToText(b);
}

TEST(RotationPidMath, TurnsTheShorterWay) {
  const Quat turned = AngleAxis(70, {1, 2, 3});
  // A quaternion and its negative are the same turn, so no error is left. Results are axis times
  // radians by the shorter way: 270° about Up is -90°, or -π/2.
  ExpectNear(RotationPidMath::ShortestArcError(turned, -turned), Zero);
  ExpectNear(RotationPidMath::ShortestArcError(Quat(), AngleAxis(270, Up)), Up * (-Pi / 2));
  ExpectNear(RotationPidMath::ShortestArcError(AngleAxis(20, Right), AngleAxis(50, Right)), Right * (30 * DegToRad));
  EXPECT_EQ(RotationPidMath::ShortestArcError(Quat(), AngleAxis(0.00005f, Up)), Zero);
  EXPECT_EQ(RotationPidMath::ShortestArcError(Quat(), Quat(NaN, 0, 0, 0)), Zero);
  // 90° in 0.02 s are 1.5708 / 0.02 = 78.54 rad/s; the last argument is the cap, which cuts this
  // to 25 in the next check.
  ExpectNear(RotationPidMath::AngularVelocityRad(Quat(), AngleAxis(90, Up), 0.02f, 1000), Up * 78.54f, 0.01f);
  ExpectNear(RotationPidMath::AngularVelocityRad(Quat(), AngleAxis(90, Up), 0.02f, 25), Up * 25.0f);
  EXPECT_EQ(RotationPidMath::AngularVelocityRad(Quat(), AngleAxis(90, Up), 0, 25), Zero);
}

TEST(PidController3, StoresNothingUpAtItsLimit) {
  PidController3 pid({600, 60, 50, 12.5f, 2500});
  // 600 × 5 = 3000 is cut to 2500, and the integral stays empty while the output is at its limit.
  ExpectNear(pid.Update({5, 0, 0}, Zero, 0.02f), {2500, 0, 0}, 0.01f);
  EXPECT_EQ(pid.Integral(), Zero);
  // The second argument is a rate, weighed by 50 and added: 600 - 100 + 1.2 = 501.2.
  ExpectNear(pid.Update({0, 1, 0}, {0, -2, 0}, 0.02f), {0, 600 - 100 + 60 * 0.02f, 0}, 0.01f);
  for (int i = 0; i < 2000; ++i) pid.Update({0, 1, 0}, Zero, 0.02f);
  EXPECT_NEAR(Length(pid.Integral()), 12.5f, 1e-3f);
  for (const Vec3 broken : {Vec3(NaN, 0, 0), Vec3(0, Infinity, 0)}) {
    pid.Update({0, 1, 0}, Zero, 0.02f);
    EXPECT_EQ(pid.Update({0, 1, 0}, broken, 0.02f), Zero);
    EXPECT_EQ(pid.Integral(), Zero);
  }
}

TEST(TwoBoneIkMath, ReachesWhatItCan) {
  const Vec3 a{0, 1, 0}, b{0, 0.6f, 0.1f}, c{0, 0.3f, 0}, forward = Forward;
  struct Case {
    Vec3 b, c, target, reached;
  };
  const float length = Distance(a, b) + Distance(b, c);
  for (const Case& limb : {Case{b, c, {0.2f, 0.7f, 0.3f}, {0.2f, 0.7f, 0.3f}},
                           {b, c, {0, 1, 5}, a + forward * length},                         // out of reach
                           {{0, 0.6f, 0}, {0, 0.3f, 0}, {0, 0.6f, 0.2f}, {0, 0.6f, 0.2f}},  // straight
                           {b, b, {0, 0.5f, 0.2f}, b}}) {                                   // no forearm: stays
    const auto turns = TwoBoneIkMath::Solve(a, limb.b, limb.c, limb.target, forward);
    const Vec3 elbow = a + turns.upperDelta * (limb.b - a);
    // lowerDelta is applied before upperDelta, so it turns the forearm in the limb's unturned
    // pose; swapping the two would miss the target.
    ExpectNear(elbow + turns.upperDelta * (turns.lowerDelta * (limb.c - limb.b)), limb.reached, 1e-3f);
  }
  // A straight leg bends in the plane of the hint.
  const auto turns = TwoBoneIkMath::Solve(a, {0, 0.6f, 0}, {0, 0.2f, 0}, {0, 0.4f, 0}, forward);
  // Both bones are 0.4 long and the target is 0.6 away, so the knee stands √(0.4² - 0.3²), about
  // 0.26, off the straight line.
  const Vec3 knee = turns.upperDelta * Vec3(0, -0.4f, 0);
  EXPECT_NEAR(knee.x, 0, 1e-4f);
  EXPECT_GT(std::abs(knee.z), 0.2f);
}

TEST(RagdollScaleLaw, FollowsTheLargestSide) {
  World::Reset();
  SceneObject& object = *new SceneObject("Person");
  struct Case {
    Vec3 scale;
    float s;
  };
  // Signs are dropped, so -4 counts as 4, and a scale close to nothing falls back to 1.
  for (const Case& of : {Case{One, 1}, {{1, 1, 0.5f}, 1}, {{-4, 1, 1}, 4}, {Vec3(0.0001f), 1}}) {
    object.SetLocalScale(of.scale);
    EXPECT_FLOAT_EQ(RagdollScaleLaw::FromTransform(&object).s, of.s);
  }
  World::Reset();
  EXPECT_FALSE(RagdollScaleLaw::FromTransform(nullptr).IsScaled());

  const RagdollScaleLaw law(4);
  const PidGains turning = law.ScaleAngular({100, 10, 20, 3, 1000}), moving = law.ScalePosition({100, 10, 20, 3, 1000});
  // At size 4, whose root is 2, kp is divided by 4, ki by 8 and kd by 2; the integral's limit
  // doubles and the output's is divided by 4. For positions the output limit stays as it is.
  EXPECT_FLOAT_EQ(turning.kp, 25);
  EXPECT_FLOAT_EQ(turning.ki, 1.25f);
  EXPECT_FLOAT_EQ(turning.kd, 10);
  EXPECT_FLOAT_EQ(turning.integralClamp, 6);
  EXPECT_FLOAT_EQ(turning.outputClamp, 250);
  EXPECT_FLOAT_EQ(moving.outputClamp, 1000);
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
