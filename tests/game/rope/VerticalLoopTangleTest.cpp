/*
 * Checks how leftover rope tangles round a body, one stage at a time. Plan::Make shares rings and
 * slacks out between the two sides of the rope, VerticalLoopRings picks heights and tilts for them
 * and sorts them, and VerticalLoopTangle::Build turns a request into a line of points. The fixture
 * supplies one person with arms, a section made from it and a request that starts on the chest.
 * Choices depend on a seed, so several tests sweep seeds and check limits that must hold for the
 * whole sweep.
 */
#include "game/rope/loop/VerticalLoopTangle.h"

#include <gtest/gtest.h>

#include "LoopPerson.h"
#include "game/rope/loop/VerticalLoopSectionBuilder.h"
#include "game/rope/loop/VerticalLoopTanglePlan.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

using Plan = VerticalLoopTanglePlan;

// Members are initialised in the order they are declared, and the section is built from the
// person, so person has to stay first.
struct Tangles : testing::Test {
  LoopPerson person;
  std::shared_ptr<const VerticalLoopSection> section =
      VerticalLoopSectionBuilder::Build(person.body, Right, person.bones, 0.015f, 24);

  // From a point on the chest, the rope running upward and a little to the side
  VerticalLoopTangle::Request Request(float seed, int rings, int slacks, int catchMask = 0) const {
    return {.start = {0.16f, 0.3f, 0},
            .startTangent = {0, 1, 0.2f},
            .rings = rings,
            .slacks = slacks,
            .seed = seed,
            .catchMask = catchMask};
  }
  static float LongestStep(const VerticalLoopTangle& tangle) {
    float longest = 0;
    for (std::size_t i = 1; i < tangle.Points().size(); ++i)
      longest = std::max(longest, Distance(tangle.Points()[i - 1], tangle.Points()[i]));
    return longest;
  }
};

TEST(VerticalLoopTanglePlan, SharesTheTangleOutByLeftoverRope) {
  struct Case {
    float leftover0, leftover1, budget0, budget1;
    int catchSide;
    bool both;
  };
  // The side with more leftover rope catches, whatever the budgets; on a tie the larger budget
  // decides, then side 0. Both sides get a share only when each has at least 2 left, which is why
  // 1.99 and 4 still leave one side out.
  for (const Case& c : {Case{1, 3, 9, 1, 1, false}, Case{3, 1, 1, 9, 0, false}, Case{1, 1, 1, 2, 1, false},
                        Case{0, 0, 2, 2, 0, false}, Case{2, 2, 1, 2, 1, true}, Case{1.99f, 4, 5, 5, 1, false}}) {
    for (float seed = 0; seed < 6; seed += 0.37f) {
      const Plan plan = Plan::Make(seed, c.leftover0, c.leftover1, c.budget0, c.budget1, 4);
      EXPECT_EQ(c.catchSide, plan.catchSide);
      const int rings = plan.rings[c.catchSide], slacks = plan.slacks[c.catchSide];
      EXPECT_TRUE(c.both ? rings == 1 || rings == 2 : rings == 2 || rings == 3);
      EXPECT_TRUE(slacks == 1 || (slacks == 2 && !c.both));
      EXPECT_EQ(c.both ? 1 : 0, plan.rings[1 - c.catchSide]);
      EXPECT_EQ(0, plan.CatchOf(1 - c.catchSide));
    }
  }
}

TEST(VerticalLoopTanglePlan, SeedsDecideEveryChoice) {
  int catches[4] = {}, arms[2] = {};
  // The 600 seeds run from 0 to about 6.29. An even split would give 200 per catch mask and 300
  // per arm, so the limits leave room for chance but not for a missing choice.
  for (int i = 0; i < 600; ++i) {
    const Plan plan(static_cast<float>(i) * 0.0105f);
    ++catches[plan.catchMask];
    ++arms[plan.armPick];
  }
  EXPECT_EQ(0, catches[0]);
  for (const int count : {catches[1], catches[2], catches[3]}) EXPECT_GT(count, 120);
  for (const int count : arms) EXPECT_GT(count, 200);
  EXPECT_EQ(0.0f, Plan::Hash01(NaN, 1));
}

TEST_F(Tangles, RingsKeepApartAndClearOfArms) {
  const float height = section->bodyTop;
  for (float seed = 0; seed < 6.28f; seed += 0.13f) {
    for (const bool thighs : {false, true}) {
      const auto rings = VerticalLoopRings::ChooseRings(*section, 3, 2, seed, height, thighs);
      ASSERT_EQ(5u, rings.size());
      for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(rings[i].slack);
        for (int j = 0; j < i; ++j) {
          EXPECT_GE(std::abs(rings[i].v0 - rings[j].v0), 0.1f * height);
          EXPECT_GE(std::abs(rings[i].tiltDeg - rings[j].tiltDeg), 4.0f);
        }
      }
      EXPECT_TRUE(rings[3].slack && rings[4].slack);
      EXPECT_TRUE(!thighs || rings[0].v0 == 0.18f * section->bodyBottom);
    }
  }
  EXPECT_NEAR(1.42f, section->frame.ToWorld(0, VerticalLoopRings::FindNeck(*section, height), 0).y, 0.04f);
}

TEST_F(Tangles, RingDetails) {
  const auto ring = [](float v0, float tiltDeg, bool slack = false) {
    VerticalLoopRing ring;
    ring.v0 = v0;
    ring.tiltDeg = tiltDeg;
    ring.slack = slack;
    return ring;
  };
  // 34.5 lies only 3.5 from 31, less than the 4 degrees that the test above demands between rings,
  // so the tilt moves to 18.5.
  EXPECT_FLOAT_EQ(18.5f, VerticalLoopRings::DistinctTilt(*section, {ring(0, 31)}, ring(1, 34.5f)).tiltDeg);

  std::vector<VerticalLoopRing> rings{ring(9, 0, true), ring(0.1f, 0), ring(0.5f, 0), ring(0.3f, 0), ring(8, 0, true)};
  // The ring nearest to 0.45 comes first, then the others by growing distance; slacks go to the
  // end and keep their order, 9 before 8.
  VerticalLoopRings::OrderFrom(rings, 0.45f);
  const float order[] = {0.5f, 0.3f, 0.1f, 9, 8};
  for (int i = 0; i < 5; ++i) EXPECT_EQ(order[i], rings[i].v0);

  VerticalLoopRings::AimSlackLowSide(rings, {0, 0, 1});
  EXPECT_FLOAT_EQ(1.0f, rings[3].SlackAt(Pi / 2));  // it hangs where the sag points
  EXPECT_EQ(0.0f, rings[0].az);
}

TEST_F(Tangles, WindRoundTheBodyWithoutJumps) {
  for (float seed = 0; seed < 6.28f; seed += 0.13f) {
    for (const int catches : {0, 1, 2, 3}) {
      SCOPED_TRACE(testing::Message() << "seed " << seed << " catches " << catches);
      const auto tangle = VerticalLoopTangle::Build(*section, Request(seed, 2, 1, catches));
      ASSERT_TRUE(tangle);
      const bool hooked = (catches & Plan::CatchArm) != 0;
      EXPECT_LT(LongestStep(*tangle), hooked ? 0.25f : 0.12f);  // a hook crosses over to the arm and back
      float toArm = Infinity;
      for (const Vec3 point : tangle->Points()) {
        const float out = Length(Vec2(point.x, point.z - section->axisLateral));
        const float angle = std::atan2(point.z - section->axisLateral, point.x);
        // A hooked rope leaves the body for the arm, so this check is dropped for it; instead one
        // of its points must come within 0.1 of the middle of an upper arm.
        EXPECT_TRUE(hooked || out > section->BodyRadiusAt(point.y, angle) + section->ropeRadius - 1e-4f);
        EXPECT_GT(point.y, section->bodyBottom);
        EXPECT_LT(point.y, section->bodyTop);
        for (const VerticalLoopArm& arm : section->armsLocal)
          toArm = std::min(toArm, Distance(point, (arm.shoulder + arm.elbow) * 0.5f));
      }
      EXPECT_TRUE(!hooked || toArm < 0.1f);
    }
  }
}

TEST_F(Tangles, AnArmWithoutLengthLeavesTheRopeWhereItWas) {
  VerticalLoopSection stumps = *section;
  // With shoulder, elbow and hand in one place there is nothing to hook round. The limit of 0.08
  // is below even that of an unhooked tangle, so a reach for the arm would show.
  for (VerticalLoopArm& arm : stumps.armsLocal) arm.elbow = arm.hand = arm.shoulder;
  for (const float seed : {0.0f, 1.0f, 2.0f, 3.0f})
    EXPECT_LT(LongestStep(*VerticalLoopTangle::Build(stumps, Request(seed, 2, 1, Plan::CatchArm))), 0.08f);
}

TEST_F(Tangles, AreAddressedByTheirNominalLength) {
  VerticalLoopTangle::Request request = Request(1, 1, 1);
  const auto own = VerticalLoopTangle::Build(*section, request);
  // With twice the nominal length, position 2 * s has to name the point that s names on the rope's
  // own scale; positions outside the rope stop at its ends.
  request.nominalLength = 2 * own->Length();
  const auto stretched = VerticalLoopTangle::Build(*section, request);
  EXPECT_FLOAT_EQ(own->Length(), own->NominalLength());
  for (const float s : {-1.0f, 0.0f, 0.7f, 2.0f, 99.0f})
    EXPECT_LT(Distance(own->EvalLocal(s), stretched->EvalLocal(2 * s)), 1e-4f);
  EXPECT_EQ(request.start, own->EvalLocal(-1));
  EXPECT_EQ(own->Points().back(), own->EvalLocal(99));

  EXPECT_FALSE(VerticalLoopTangle::Build(*section, Request(1, 0, 0)));
  EXPECT_FALSE(VerticalLoopTangle::Build(VerticalLoopSection(), request));
}

TEST_F(Tangles, WeakOnesLieFlatterNearTheirStart) {
  const auto reach = [&](float strength, float maxAmp) {
    VerticalLoopTangle::Request request = Request(2, 2, 0);
    request.strength = strength;
    request.maxAmp = maxAmp;
    float farthest = 0;
    const auto tangle = VerticalLoopTangle::Build(*section, request);
    for (const Vec3 point : tangle->Points()) farthest = std::max(farthest, std::abs(point.y - request.start.y));
    return farthest;
  };
  // A maxAmp of 0 means no limit: 0.01 flattens the tangle more than 0 does. Strength 0 leaves the
  // rope level with its start.
  EXPECT_LT(reach(0.5f, 0), 0.6f * reach(1, 0));
  EXPECT_LT(reach(1, 0.01f), reach(1, 0));
  EXPECT_NEAR(0.0f, reach(0, 0), 1e-4f);
}

TEST_F(Tangles, SlackHangsTheWayItIsPulled) {
  for (const float pull : {-1.0f, 1.0f}) {
    VerticalLoopTangle::Request request = Request(3, 0, 1);
    request.sag = {0, 0, pull};
    const auto tangle = VerticalLoopTangle::Build(*section, request);
    float pulled = 0, opposite = 0;
    for (const Vec3 point : tangle->Points()) {
      // Multiplying by pull mirrors the second run, so one comparison serves both directions.
      pulled = std::max(pulled, point.z * pull);
      opposite = std::max(opposite, -point.z * pull);
    }
    EXPECT_GT(pulled, opposite + 0.1f);
  }
}

}  // namespace
