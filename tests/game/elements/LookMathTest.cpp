// What the looks of special bolas are drawn by.
#include <gtest/gtest.h>

#include "engine/picture/Mesh.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/electric/ElectricArcMath.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/fire/FireBolaLook.h"
#include "game/elements/fire/FireSpinArcMath.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/ice/IceBolaLookFeature.h"
#include "game/elements/ice/IceGemMesh.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/elements/magnet/MagnetFieldLineMath.h"
#include "game/levels/LevelTable.h"

namespace Doduva::Bola {
namespace {

TEST(BolaLooks, AreChosenByElementAndKey) {
  const auto element = std::make_shared<BolaElementDefinition>();
  element->fireLookV2 = std::make_shared<BolaFireLookProfile>();
  LevelTable table;
  // The element has a fire look, but no key allows it, so the feature comes without a profile.
  // Callers get an object either way.
  EXPECT_FALSE(BolaLookFeature::Make({element, nullptr, &table})->Profile());
  table.levelFeatureKeys = {"FireBolaLook", "IceBolaLook"};
  // Both keys are set, yet only the fire look was given to the element, and so that is the one
  // chosen.
  EXPECT_EQ(BolaLookFeature::Make({element, nullptr, &table})->Profile(), element->fireLookV2);
}

TEST(BolaLooks, FadeInTheirTime) {
  BolaFireLookProfile fire;
  // With the flag off the flame stays at 0.7. With it on it is 1.4 at 2.2 s, half of that at 2.6 s
  // and gone just after 3 s.
  EXPECT_FLOAT_EQ(FireBolaLook::FlameIntensity(fire, false, -1), 0.7f);
  EXPECT_FLOAT_EQ(FireBolaLook::FlameIntensity(fire, true, 2.2f), 1.4f);
  EXPECT_NEAR(FireBolaLook::FlameIntensity(fire, true, 2.6f), 0.7f, 1e-4f);
  EXPECT_FLOAT_EQ(FireBolaLook::FlameIntensity(fire, true, 3.01f), 0);

  BolaIceLookProfile ice;
  EXPECT_EQ(IceBolaLookFeature::FrostOpacity(ice, 1), 0) << "without a material";
  ice.frostMaterial = std::make_shared<Material>("Line");
  // Rises to 0.9 within half a second, holds until 1.7 s and is gone at 2.5 s; 0.25 s and 2.1 s
  // lie halfway up and down. Negative seconds show nothing.
  const std::pair<float, float> opacities[] = {{-1.0f, 0.0f}, {0.0f, 0.0f},  {0.25f, 0.45f}, {0.5f, 0.9f},
                                               {1.7f, 0.9f},  {2.1f, 0.45f}, {2.5f, 0.0f}};
  for (const auto& [seconds, opacity] : opacities)
    EXPECT_NEAR(IceBolaLookFeature::FrostOpacity(ice, seconds), opacity, 1e-4f) << seconds;
  EXPECT_FLOAT_EQ(IceBolaLookFeature::FrostWidth(ice, -1), 0.05f);
  EXPECT_FLOAT_EQ(IceBolaLookFeature::FrostWidth(ice, 0.6f), 0.15f);
}

TEST(FireSpinArc, TrailsTheWeight) {
  // The weight turns 2π · 0.25 rad in a quarter of a second, which is 90 degrees. A whole second
  // would give 360 and is cut to 120. The slow turn below comes to about 1.4 degrees, less than
  // the 10 needed, and gives no arc.
  EXPECT_NEAR(FireSpinArcMath::SweepDegrees(2 * Pi, 0.25f, 120, 10), 90, 1e-3f);
  EXPECT_EQ(FireSpinArcMath::SweepDegrees(2 * Pi, 1, 120, 10), 120);
  EXPECT_EQ(FireSpinArcMath::SweepDegrees(0.1f, 0.25f, 120, 10), 0);

  std::vector<Vec3> arc(9);
  ASSERT_TRUE(FireSpinArcMath::BuildTrailingArc({1, 0, 0}, {1, 0, 2}, Up, 3, 90, arc));
  EXPECT_EQ(arc.front(), Vec3(1, 0, 2));
  EXPECT_LT(Distance(arc.back(), Vec3(-1, 0, 0)), 1e-5f) << "a positive turn about up takes +z to +x; it comes from −x";
  // Without a turning speed there is no side to trail on, so no arc is built.
  EXPECT_FALSE(FireSpinArcMath::BuildTrailingArc({1, 0, 0}, {1, 0, 2}, Up, 0, 90, arc));
}

TEST(ElectricArc, IsPinnedAtItsEnds) {
  std::vector<Vec3> arc(8), again(8);
  ElectricArcMath::BuildArc({0, 0, 0}, {2, 0, 0}, Forward, 0.3f, 7, 0.5f, arc);
  ElectricArcMath::BuildArc({0, 0, 0}, {2, 0, 0}, Forward, 0.3f, 7, 0.5f, again);
  // The same arguments must give exactly the same arc, without hidden random state.
  EXPECT_EQ(arc, again);
  EXPECT_EQ(arc.front(), Zero);
  EXPECT_EQ(arc.back(), Vec3(2, 0, 0));
  float reach = 0, depth = 0;
  for (const Vec3 point : arc) {
    reach = std::max(reach, std::abs(point.y));
    depth = std::max(depth, std::abs(point.z));
  }
  EXPECT_GT(reach, 0.02f);
  EXPECT_LE(reach, 0.3f);
  // The arc strays less in depth than in height: at most 0.12, which is 0.4 of the 0.3 allowed for
  // y.
  EXPECT_LE(depth, 0.12f + 1e-5f);

  // A single point has no second one to span to.
  EXPECT_FALSE(ElectricArcMath::PickSpan(1, 0.5f, 3));
  // Eleven points have ten steps between them, and the share is taken of those: 0.5 gives 5. A
  // share of zero still gives one step, never an empty span.
  for (const auto& [share, length] : {std::pair(0.0f, 1), std::pair(0.5f, 5), std::pair(1.0f, 10)}) {
    const auto span = ElectricArcMath::PickSpan(11, share, 12345);
    ASSERT_TRUE(span);
    EXPECT_EQ(span->b - span->a, length);
    EXPECT_GE(span->a, 0);
    EXPECT_LE(span->b, 10);
  }
}

TEST(IceLine, FreezesTowardTheFinger) {
  BolaIceLookProfile look;  // shards 0.07 m long, 0.1 m apart, 0.02 m off the balls
  EXPECT_EQ(IceBolaLookFeature::ShardCount(look, 0.15f, 0.04f, 0.04f, 64), 0) << "no room between the balls";
  // Balls and gaps leave 0.5 − 0.08 − 0.04 = 0.38 m. One shard takes 0.07, and the other 0.31 has
  // room for three more at 0.1 m each. At 0.15 m only 0.03 is left, too little for one.
  EXPECT_EQ(IceBolaLookFeature::ShardCount(look, 0.5f, 0.04f, 0.04f, 64), 4);
  EXPECT_EQ(IceBolaLookFeature::ShardCount(look, 50, 0.04f, 0.04f, 64), 64);
  // Moves toward the finger by speed times time, 0.1 + 2 · 0.1. Going back isn't gradual: the next
  // case lands on 0.2 at once, not on 0.6.
  EXPECT_FLOAT_EQ(IceBolaLookFeature::AdvanceReveal(0.1f, 1, 2, 0.1f), 0.3f);
  EXPECT_FLOAT_EQ(IceBolaLookFeature::AdvanceReveal(0.8f, 0.2f, 2, 0.1f), 0.2f) << "the finger went back";
  // A shard grows beyond its full size before it settles at exactly 1.
  EXPECT_GT(IceBolaLookFeature::ShardAppearScale(0.1f, 0.16f), 1.05f);
  EXPECT_FLOAT_EQ(IceBolaLookFeature::ShardAppearScale(1, 0.16f), 1);
}

TEST(MagnetField, RunsFromPoleToPole) {
  for (const float degrees : {0.0f, 45.0f, 125.0f, 165.0f}) {
    const auto line = MagnetFieldLineMath::Trace(degrees * DegToRad, 0.1f, 4, 1.3f);
    EXPECT_TRUE(line.closed) << degrees;
    // Compared exactly: the last point has to sit on the axis itself, or a mirrored half would
    // leave a gap.
    EXPECT_EQ(line.points.back().x, 0) << degrees;
    EXPECT_GE(line.points.back().y, 0) << degrees;
  }
  EXPECT_FALSE(MagnetFieldLineMath::Trace(Pi, 0.1f, 4, 1.3f).closed) << "straight backward";
  EXPECT_FLOAT_EQ(MagnetFieldLineMath::ResolveCutRadius(0.5f, 1, 0.08f, 0.16f, 4), 1.32f);
  EXPECT_FLOAT_EQ(MagnetFieldLineMath::ResolveCutRadius(0.05f, 1, 0.08f, 0.16f, 4), 2.6f);
}

TEST(IceGem, TurnsEveryFaceOutward) {
  const Mesh& gem = *IceGemMesh::Shared();
  EXPECT_EQ(gem.triangles.size(), 546u);
  EXPECT_LT(gem.bounds.extents.y, 0.62f);
  // The first 60 positions are 20 triangles with corners of their own. They surround the origin,
  // so a face looks outward when its normal points the same way as its corner.
  for (std::size_t i = 0; i < 60; i += 3)  // of the core
    EXPECT_GT(
        Dot(Cross(gem.positions[i + 1] - gem.positions[i], gem.positions[i + 2] - gem.positions[i]), gem.positions[i]),
        0);
}

}  // namespace
}  // namespace Doduva::Bola
