/*
 * Checks a rope loop that runs vertically round a person, from its geometry to its ties to a
 * moving body. A section is cut through the person, a path runs over it to both sides from the
 * impact, and each side may end in a tangle. A wrap path carries the loop or tangle, and a live
 * skin built from it follows the bones after each Refresh. The last tests take the weighting of
 * bones and the catching by limbs alone.
 */
#include "game/rope/loop/VerticalLoopPath.h"

#include <gtest/gtest.h>

#include "AllocationCounter.h"
#include "LoopPerson.h"
#include "game/rope/coil/WrapPath.h"
#include "game/rope/loop/IVerticalLoopBoneSource.h"
#include "game/rope/loop/VerticalLoopCatch.h"
#include "game/rope/loop/VerticalLoopLiveSkin.h"
#include "game/rope/loop/VerticalLoopSectionBuilder.h"
#include "game/rope/loop/VerticalLoopSkin.h"

using namespace Engine;
using namespace Doduva::Bola;
using namespace Doduva::Bola::Sim;

namespace {

// The path reaches 1.2 m along side 0 and 0.9 m along side 1. Section and person are built anew
// for each test, so a test may attach tangles freely.
struct Loops : testing::Test {
  LoopPerson person;
  std::shared_ptr<const VerticalLoopSection> section = VerticalLoopSectionBuilder::Build(
      person.body, AngleAxis(-20, Forward) * Right, person.bones, 0.015f, 24, Vec3(0, 1.2f, 0.2f));
  VerticalLoopPath path{section, 0.4f, 1, 1.2f, 0.9f};
};

TEST_F(Loops, RunBothWaysFromTheImpact) {
  EXPECT_EQ(path.Eval(0, 0), path.Eval(1, 0));
  // Lengths outside a side's range are held to its ends, so -1 gives the impact and 5 the end.
  EXPECT_EQ(path.Eval(0, 0), path.Eval(0, -1));
  EXPECT_EQ(path.Eval(1, 0.9f), path.Eval(1, 5));
  for (const int side : {0, 1}) {
    for (float s = 0.05f; s < path.SMax(side); s += 0.1f) {
      // The difference over 2 mm gives the direction really walked. Starting at 0.05 keeps both
      // samples inside the range, where holding s to the end would shorten the step.
      const Vec3 walked = path.Eval(side, s + 1e-3f) - path.Eval(side, s - 1e-3f);
      EXPECT_GT(Dot(Normalize(walked), path.Tangent(side, s)), 0.95f) << side << " at " << s;
      EXPECT_NEAR(1.0f, Length(path.Tangent(side, s)), 1e-5f);
    }
  }
  // At their ends the sides lie half a band beside the middle line.
  const auto beside = [&](int side) {
    const Vec3 end = section->frame.ToLocal(path.Eval(side, 9));
    return end.z - section->band.At(end.y);
  };
  EXPECT_NEAR(0.5f * section->BandWidth(), beside(0), 1e-5f);
  EXPECT_NEAR(-0.5f * section->BandWidth(), beside(1), 1e-5f);
}

TEST_F(Loops, EndInTheirTangles) {
  const VerticalLoopTanglePlan plan = VerticalLoopTanglePlan::Make(1, 3, 3, 4, 4, section->Perimeter());
  path.AttachTangle(plan);
  for (const int side : {0, 1}) {
    ASSERT_TRUE(path.TangleOf(side));
    const float end = path.LoopSMax(side);
    EXPECT_FLOAT_EQ(end + path.TangleOf(side)->Length(), path.SMax(side));
    // The tangle must start where the loop stops, so a step of 0.1 mm across the joint may not
    // jump by a millimetre.
    EXPECT_LT(Distance(path.Eval(side, end), path.Eval(side, end + 1e-4f)), 1e-3f);
    EXPECT_NEAR(1.0f, Length(path.Tangent(side, end + 1)), 1e-5f);
  }
  // A length given here replaces the one the tangle brings along.
  path.AttachTangle(plan, 5, -1);
  EXPECT_FLOAT_EQ(path.LoopSMax(0) + 5, path.SMax(0));
  path.AttachTangle(std::nullopt);
  EXPECT_FALSE(path.TangleOf(0));
  EXPECT_FLOAT_EQ(1.2f, path.SMax(0));
}

// Hips and torso, which can be moved or lost.
struct TwoBones : IVerticalLoopBoneSource {
  std::optional<Pose> hips = Pose{{0, 0.85f, 0}}, torso = Pose{{0, 1.2f, 0}};

  // Both bones are listed as long as one has a pose. Which of them is lost shows in
  // TryGetBonePose.
  int CollectLiveSkinBones(std::span<VerticalLoopSkinBone> into) const override {
    into[0] = {0, {0, 0.5f, 0}, {0, 1.1f, 0}};
    into[1] = {1, {0, 1.2f, 0}, {0, 1.7f, 0}};
    return hips || torso ? 2 : 0;
  }
  float LiveSkinFalloff() const override { return 0.04f; }
  std::optional<Pose> TryGetBonePose(int bone) const override {
    return bone == 0 ? hips : bone == 1 ? torso : std::nullopt;
  }
};

TEST_F(Loops, FollowTheMovingBody) {
  WrapPath wrap(person.body, Right, Cross(Up, Right), 1.2f, 0.015f);
  const auto bones = std::make_shared<TwoBones>();
  EXPECT_FALSE(VerticalLoopLiveSkin::Build(wrap, bones));  // no loop yet
  wrap.SetLoop(path, section->SpinAxis());
  // The wrap has its own end lengths, which have to match those of the loop set on it.
  wrap.sMax = {path.SMax(0), path.SMax(1)};
  EXPECT_FALSE(VerticalLoopLiveSkin::Build(wrap, nullptr));
  const auto skin = VerticalLoopLiveSkin::Build(wrap, bones);
  ASSERT_TRUE(skin);

  // Both bones get the same rigid motion, so however a rope point is weighted between them, it has
  // to move by exactly that motion.
  const Pose fall{{0.3f, -0.2f, 1}, AngleAxis(40, Vec3(1, 2, 3))};
  const auto moved = [&](Pose pose) { return Pose{fall.ToWorld(pose.position), fall.rotation * pose.rotation}; };
  // While the bones rest, the skin gives back the path itself, up to the small error of its
  // samples.
  for (const float s : {0.0f, 0.33f, 1.19f}) EXPECT_LT(Distance(path.Eval(0, s), *skin->TryEval(0, s)), 2e-3f);
  bones->hips = moved(*bones->hips);
  bones->torso = moved(*bones->torso);
  const int allocations = Allocations();
  // Moved bones take effect with Refresh, which has to get by without allocating.
  skin->Refresh();
  EXPECT_EQ(allocations, Allocations());
  for (const int side : {0, 1}) {
    for (float s = 0; s < path.SMax(side); s += 0.11f) {
      EXPECT_LT(Distance(fall.ToWorld(path.Eval(side, s)), *skin->TryEval(side, s)), 2e-3f);
      EXPECT_LT(Distance(fall.rotation * Right, *skin->TryRotate(side, s, Right)), 1e-4f);
    }
  }
  // The bones started unrotated, so the change since building is the fall itself.
  EXPECT_LT(Angle(fall.rotation, *skin->TryGetDelta(1)), 0.1f);
  EXPECT_FALSE(skin->TryGetDelta(7));

  // Torn in two, the rope over the head stays with the torso.
  int lost = 0, kept = 0;
  bones->hips.reset();
  skin->Refresh();
  // A lost bone leaves its stretch of rope without a position, so TryEval comes back empty there
  // and callers have to check it.
  for (float s = 0; s < path.SMax(0); s += 0.05f) ++(skin->TryEval(0, s) ? kept : lost);
  EXPECT_GT(kept, 0);
  EXPECT_GT(lost, 0);
  bones->torso.reset();
  skin->Refresh();
  EXPECT_FALSE(skin->TryEval(0, 0.5f));
}

TEST_F(Loops, OnlyTheTangleOfACoilFollowsTheBody) {
  WrapPath wrap(person.body, Right, Cross(Up, Right), 1.2f, 0.015f);
  wrap.sigma = wrap.zeta = wrap.cordPerRadian = {1, 1};
  wrap.sMax = {2, 2};
  const auto bones = std::make_shared<TwoBones>();
  EXPECT_FALSE(VerticalLoopLiveSkin::BuildTangle(wrap, bones));
  const auto tangle = VerticalLoopTangle::Build(
      *section, {.start = {0.16f, 0.3f, 0}, .startTangent = {0, 0, 1}, .rings = 1, .strength = 0.5f});
  wrap.AttachBlendTangle(section, {nullptr, tangle}, 0, VerticalLoopTanglePlan(1), false);
  const auto skin = VerticalLoopLiveSkin::BuildTangle(wrap, bones);
  ASSERT_TRUE(skin);
  // Side 0 has no tangle, and a skin built by BuildTangle leaves the coil out.
  EXPECT_FALSE(skin->TryEval(0, 1));
  // The coil ends at 2, so 2.5 lies half a metre into the tangle.
  EXPECT_LT(Distance(wrap.Eval(1, 2.5f), *skin->TryEval(1, 2.5f)), 2e-3f);
}

TEST(VerticalLoopSkin, TiesARopePointToTheNearestBones) {
  const VerticalLoopSkinBone bones[] = {{4, {0, 0, 0}, {0, 1, 0}},
                                        {5, {0.01f, 0, 0}, {0.01f, 1, 0}},
                                        {4, {-0.3f, 0, 0}, {-0.3f, 1, 0}},
                                        {6, {0.3f, 0, 0}, {0.3f, 1, 0}},
                                        {7, {0.02f, 0, 0}, {0.02f, 1, 0}}};
  // The bones lie 0.1, 0.11, 0.2, 0.4 and 0.12 away. Bone 4 stands there twice and counts once, by
  // its nearer segment, so the three places go to 4, 5 and 7.
  const auto weights = VerticalLoopSkin::Weigh({-0.1f, 0.5f, 0}, bones, 0.04f);
  ASSERT_EQ(3, weights.count);
  EXPECT_EQ((std::array{4, 5, 7}), weights.bones);
  EXPECT_NEAR(1.0f, weights.weights[0] + weights.weights[1] + weights.weights[2], 1e-5f);
  // Weights fall off exponentially: bone 5 is 0.01 farther than bone 4, and 0.01 / 0.04 is 0.25.
  EXPECT_NEAR(std::exp(-0.25f), weights.weights[1] / weights.weights[0], 1e-4f);
  EXPECT_EQ(1, VerticalLoopSkin::Weigh({0.3f, 0.5f, 0}, bones, 0.04f).count);  // the others are too weak
  EXPECT_EQ(0, VerticalLoopSkin::Weigh({}, {}, 0.04f).count);

  // Beyond its end a bone is farther than as the crow flies.
  EXPECT_FLOAT_EQ(0.5f, VerticalLoopSkin::DistanceToSegment({0, 1.5f, 0}, {0, 0, 0}, {0, 1, 0}));
  // The 0.2 sideways and the 0.5 beyond the end are added up, where the straight distance would be
  // about 0.54.
  EXPECT_FLOAT_EQ(0.7f, VerticalLoopSkin::DistanceToSegment({0.2f, 1.5f, 0}, {0, 0, 0}, {0, 1, 0}));
}

TEST(VerticalLoopCatch, CatchesRopeNearALimb) {
  const VerticalLoopCatchCapsule arm[] = {{3, {0, 0, 0}, {1, 0, 0}, 0.05f, 0.15f, 0.03f}};
  struct Case {
    Vec3 point;
    bool caught;
    float height;  // where it ends up
  };
  // The limb and the rope are 0.05 and 0.01 thick in radius, and 0.03 more is in reach, so 0.08 is
  // caught and drawn to 0.06 while 0.095 is too far. Points nearer than that, or barely above it
  // like 0.065, stay where they are. The last case lies within the first 0.15 of the limb, which
  // doesn't catch.
  for (const Case& c :
       {Case{{0.5f, 0.095f, 0}, false, 0}, Case{{0.5f, 0.08f, 0}, true, 0.06f}, Case{{0.5f, 0.065f, 0}, true, 0.065f},
        Case{{0.5f, 0.01f, 0}, true, 0.01f}, Case{{0.1f, 0.06f, 0}, false, 0}}) {
    const auto caught = VerticalLoopCatch::Classify(c.point, arm, 0.01f);
    ASSERT_EQ(c.caught, caught.has_value()) << c.point.x << " " << c.point.y;
    if (caught) {
      EXPECT_NEAR(c.height, caught->target.y, 1e-5f);
    }
  }
}

}  // namespace
