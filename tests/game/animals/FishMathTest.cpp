/*
 * Checks the arithmetic behind the fish against numbers that can be worked out by hand. No scene
 * is built: plain values go into FishingMath, FishSchoolMath and FlopMath, and results come
 * straight back. The one random input has a fixed seed, so runs repeat.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/base/Random.h"
#include "game/animals/fish/FishSchoolMath.h"
#include "game/animals/fish/FishingMath.h"
#include "game/animals/fish/FlopMath.h"

namespace Doduva {
namespace {

TEST(FishMath, EveryBodyTypeComesBeforeAnyComesAgain) {
  RandomStream rng(3);
  // Five fish share three types: the first three places hold 0, 1 and 2 in some order, and the
  // remaining two differ from each other. Zero types is allowed and gives zeros.
  const std::vector<int> types = FishingMath::AssignBodyTypes(5, 3, &rng);
  ASSERT_EQ(types.size(), 5u);
  EXPECT_EQ(std::set<int>(types.begin(), types.begin() + 3), (std::set<int>{0, 1, 2}));
  EXPECT_NE(types[3], types[4]);
  EXPECT_EQ(FishingMath::AssignBodyTypes(4, 0), std::vector<int>(4));
}

TEST(FishMath, CatchesGoThroughTheirPhasesInOrder) {
  using enum HookedFishPhase;
  // With every signal on, the next phase depends on the present phase and the kind of fish alone.
  const FishingMath::PhaseSignals all{true, true, true, true, true};
  HookedFishPhase small = Swimming, heavy = Swimming;
  // The assignment inside the expectation carries the state along. The repeated last phase shows
  // that it is final.
  for (const HookedFishPhase next : {Reeling, Landed, Landed})
    EXPECT_EQ(small = FishingMath::NextPhase(small, FishKind::Small, all), next);
  for (const HookedFishPhase next : {PullOut, DragSurface, DiveDown, Submerged, Submerged})
    EXPECT_EQ(heavy = FishingMath::NextPhase(heavy, FishKind::Heavy, all), next);
  // A finished drag does not move a fish on while it is still pulling out, so a signal for a later
  // phase skips nothing.
  EXPECT_EQ(FishingMath::NextPhase(PullOut, FishKind::Heavy, {.FishermanBound = true, .DragDone = true}), PullOut);
}

TEST(FishMath, SwimmersStayInTheWater) {
  const auto clamp = [](Vec3 point, float floorY) {
    return FishingMath::ClampSwimPoint(point, Forward, 5, 0.5f, 0, 0.25f, floorY, 0.2f);
  };
  // The shore at 5 plus a margin of 0.5 gives z = 5.5, and the surface at 0 less 0.25 gives y =
  // -0.25.
  EXPECT_EQ(clamp({1, 3, 2}, -1), Vec3(1, -0.25f, 5.5f));
  // The lowest height, -0.3 + 0.2 = -0.1, lies above the highest, -0.25, so the middle of the two
  // is taken: -0.175.
  EXPECT_NEAR(clamp({1, 3, 9}, -0.3f).y, -0.175f, 1e-5f);  // hardly any water
}

TEST(FishMath, HeadingsTurnTheShorterWayAndNoFasterThanAllowed) {
  // The target's height is ignored, which leaves a quarter turn. At 100 degrees a second, 0.1 s
  // allows 10 of them; the returned angle is still the whole 90.
  const auto [heading, angle] = FishingMath::SteerHeading(Forward, {1, 5, 0}, 100, 0.1f);
  EXPECT_NEAR(angle, 90, 1e-3f);
  EXPECT_NEAR(YawOf(heading), 10, 1e-3f);
}

TEST(FishMath, TossesComeDownWhereTheyShouldUnlessTheyMayNotFlySoFast) {
  // Rising 0.35 takes sqrt(2 * 9.81 * 0.35) = 2.62 upward, which means 0.534 s in the air and 2 /
  // 0.534 = 3.74 along the ground. The cap limits the level part alone, so the second toss falls
  // short.
  struct {
    Vec3 to;
    float cap;
    Vec3 velocity;
  } cases[] = {{{2, 0, 0}, 4, {3.74f, 2.62f, 0}}, {{2, 0, 0}, 2, {2, 2.62f, 0}}, {{0, 0, 0}, 4, {0, 2.62f, 0}}};
  for (const auto& [to, cap, velocity] : cases)
    EXPECT_LT(Distance(FishSchoolMath::LandingToss(Zero, to, 9.81f, cap, 0.35f), velocity), 0.01f);
}

TEST(FishMath, SchoolsHangUnderWaterWithRoomForEachFish) {
  EXPECT_FLOAT_EQ(FishSchoolMath::ResolveSpan01(3, 0.3f, 2, 0.45f, 0.88f), 0.45f);
  EXPECT_FLOAT_EQ(FishSchoolMath::ResolveSpan01(5, 0.3f, 1, 0.45f, 0.88f), 0);
  // The line is 4 + 4 + 2 = 10 long and meets the surface after 6, hence 0.6. Its pieces differ in
  // length, so counting points instead of distance would give another answer.
  const Vec3 line[] = {{0, 6, 0}, {0, 2, 0}, {0, -2, 0}, {0, -4, 0}};
  EXPECT_NEAR(FishSchoolMath::SubmergedFrom01(line, 0), 0.6f, 1e-5f);
  EXPECT_NEAR(FishSchoolMath::SampleByArc01(line, 0.6f).y, 0, 1e-4f);
  // Water below the lower end leaves nothing submerged, which is reported as 1.
  EXPECT_EQ(FishSchoolMath::SubmergedFrom01(line, -5), 1);
}

TEST(FishMath, FlopsGoInlandAndBackToWhereTheyBegan) {
  // The bias gives a direction only: its height is dropped and its length of 3 does not strengthen
  // the push.
  EXPECT_EQ(FlopMath::Impulse(1.6f, 0.5f, {-3, 2, 0}, 0, 0.9f), Vec3(-0.5f, 1.6f, 0));
  // At 0.7 from home, beyond the 0.6 allowed, the bias points back; at 0.5 the given direction
  // stands. The height of 1 must not count, or both would be too far.
  EXPECT_EQ(FlopMath::ResolveBias({0.7f, 1, 0}, Zero, Forward, 0.6f), -Right);
  EXPECT_EQ(FlopMath::ResolveBias({0.5f, 1, 0}, Zero, Forward, 0.6f), Forward);
}

}  // namespace
}  // namespace Doduva
