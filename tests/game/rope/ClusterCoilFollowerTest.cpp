/*
 * Bakes a coil against one hull outline, then changes the outline or the frame and checks where
 * the first point is laid down again. Bake has to succeed before First is called, since First
 * sizes its buffer by the follower's count and reads the front of it.
 */
#include "game/rope/coil/ClusterCoilFollower.h"

#include <gtest/gtest.h>

#include "game/rope/coil/ClusterHullBuilder.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

constexpr int Bins = ClusterHullBuilder::ThetaBins;
constexpr float Rope = 0.02f;  // m

struct CoilFollower : testing::Test {
  ClusterWrapFrame frame{{}, Up, 2, Right, std::make_shared<const std::vector<float>>(std::vector<float>{0.5f, 1.5f})};
  std::vector<float> outline = std::vector<float>(2 * Bins, 0.4f);
  ClusterCoilFollower follower;

  bool Bake(std::vector<Vec3> coil) { return follower.TryBake(frame, outline, Bins, Rope, 0.35f, coil); }
  Vec3 First(float biasScale = 1, float cinch = 0, std::span<const float> weights = {}) {
    std::vector<Vec3> laid(static_cast<std::size_t>(follower.Count()));
    EXPECT_TRUE(follower.TryReconstruct(frame, outline, weights, Bins, Rope, biasScale, cinch, laid));
    return laid.front();
  }
};

TEST_F(CoilFollower, KeepsItsHeightAndDirectionOnTheMovingOutline) {
  const Vec3 point{0.3f, 1.8f, -0.4f};  // 0.5 from the axis, above the last row
  ASSERT_TRUE(Bake({point}));
  EXPECT_LT(Distance(First(), point), 1e-5f);
  // The baked point lay 0.5 - 0.4 - 0.02 = 0.08 beyond the outline and the rope. On the smaller
  // outline that makes 0.2 + 0.02 + 0.08 = 0.3 in the same direction.
  std::fill(outline.begin(), outline.end(), 0.2f);
  EXPECT_LT(Distance(First(), Vec3(0.18f, 1.8f, -0.24f)), 1e-5f);
  EXPECT_LT(Distance(First(0), Vec3(0.132f, 1.8f, -0.176f)), 1e-5f);  // drawn tight
  frame = ClusterWrapFrame({5, 0, 0}, Right, 2, -Up, frame.zRows);    // the bundle has fallen over
  EXPECT_LT(Distance(First(), Vec3(6.8f, -0.18f, -0.24f)), 1e-5f);
}

TEST_F(CoilFollower, SinksInOnlyWhereBodiesAre) {
  ASSERT_TRUE(Bake({{0.42f, 1, 0}}));
  std::vector<float> touching(outline.size(), 0);
  EXPECT_FLOAT_EQ(First(1, 0.03f, touching).x, 0.42f);
  std::fill(touching.begin(), touching.end(), 1);
  EXPECT_FLOAT_EQ(First(1, 0.03f, touching).x, 0.39f);
  // Without weights the cinch applies in full, and the radius stops at the rope's own.
  EXPECT_FLOAT_EQ(First(1, 9).x, Rope);  // never through the axis
}

TEST_F(CoilFollower, RefusesWhatItCannotFollow) {
  // One point without a direction refuses the whole coil.
  EXPECT_FALSE(Bake({{0.42f, 1, 0}, {0, 1, 0}}));  // on the axis
  EXPECT_FALSE(follower.IsBaked());
  // This point lies 0.5 beyond outline and rope, which is cut to the 0.35 given at baking.
  ASSERT_TRUE(Bake({{0.92f, 1, 0}}));
  EXPECT_FLOAT_EQ(First().x, 0.42f + 0.35f);  // too far off
  // One row of bins is left for the frame's two heights.
  outline.resize(Bins);
  EXPECT_FALSE(Bake({{0.42f, 1, 0}}));
}

TEST_F(CoilFollower, ReadsBetweenRowsAndDirections) {
  outline.assign(outline.size(), 0);
  outline[0] = 1;         // lower row, along refU
  outline[Bins + 0] = 3;  // upper row
  const auto at = [&](float z, float degrees) {
    return ClusterCoilFollower::Sample(outline, *frame.zRows, Bins, z, degrees * DegToRad);
  };
  EXPECT_FLOAT_EQ(at(1, 0), 2);
  EXPECT_FLOAT_EQ(at(-9, 0), 1);
  // Slightly below zero degrees the lookup has to wrap: halfway between the last direction, 0, and
  // the first, 3.
  EXPECT_NEAR(at(9, -3.75f), 1.5f, 1e-4f);
}

}  // namespace
