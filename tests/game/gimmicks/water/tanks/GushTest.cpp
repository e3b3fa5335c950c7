// Water that pours out of a tank and runs over the floor.
#include <gtest/gtest.h>

#include "game/gimmicks/water/tanks/WaterGushRibbon.h"
#include "game/gimmicks/water/tanks/WaterSpreadSheet.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct Gushes : testing::Test, NewWorld {};

TEST_F(Gushes, PourFromTheMouthToTheGround) {
  auto& tank = *new SceneObject("Tank");
  tank.SetPosition({0, 2, 0});
  tank.SetRotation(AngleAxis(60, Right));  // its mouth points forward and up
  auto& gush = (new SceneObject("Gush"))->Add<WaterGushRibbon>();
  gush.mouth = &tank;
  // Play has to wake the object itself, and it is asleep again once the tank has run empty.
  gush.Owner().SetActive(false);
  gush.Play(Forward, 0.1f);
  Pass(0.1f);
  EXPECT_TRUE(gush.IsPlaying() && !gush.HasLanded());
  Pass(0.9f);
  EXPECT_TRUE(gush.HasLanded());
  // The second argument of Play is the height of the ground; the water stops there and not at 0.
  EXPECT_FLOAT_EQ(gush.LastLanding().y, 0.1f);
  EXPECT_GT(gush.LastLanding().z, 1);
  EXPECT_NEAR(gush.Owner().Get<MeshRenderer>()->WorldBounds().Min().y, 0.1f, 0.1f) << "drawn all the way";
  Pass(1);
  EXPECT_FALSE(gush.IsPlaying() || gush.Owner().IsActive()) << "the tank is empty";
}

TEST(WaterGushRibbon, LeavesNoSteeperThanItMay) {
  // The mouth points straight up, but the way out may rise by 0.3 at most. At length 1 that leaves
  // √(1 − 0.09) ≈ 0.95 forwards.
  const Vec3 way = WaterGushRibbon::ExitDirection(Up, Forward, 0.55f, 0.3f);
  EXPECT_FLOAT_EQ(way.y, 0.3f);
  EXPECT_GT(way.z, 0.9f);
  EXPECT_FLOAT_EQ(Length(way), 1);
}

TEST(WaterTongue, WidensAndHasARoundTip) {
  const WaterTongue tongue{.front = 3, .spreadLength = 3, .startHalfWidth = 0.5f, .endHalfWidth = 1.5f, .bulge = 0.5f};
  EXPECT_FLOAT_EQ(tongue.HalfWidthAt(0), 0.5f);
  // Halfway along the 3 m, halfway from 0.5 to 1.5; beyond the end the width stays at 1.5.
  EXPECT_FLOAT_EQ(tongue.HalfWidthAt(1.5f), 1);
  EXPECT_FLOAT_EQ(tongue.HalfWidthAt(9), 1.5f);
  EXPECT_FLOAT_EQ(tongue.FrontAlong(0), 3);
  // From −1 to 1 across the tongue. The edge lags 0.75 behind the middle, the bulge of 0.5 times
  // the half width of 1.5 there. A front of only 0.1 would lag to below 0, so it is held at 0.
  EXPECT_FLOAT_EQ(tongue.FrontAlong(-1), 2.25f);
  EXPECT_EQ(WaterTongue{.front = 0.1f}.FrontAlong(1), 0) << "never behind its beginning";
}

TEST_F(Gushes, SheetsAreSeenFromAbove) {
  auto& sheet = (new SceneObject("Sheet"))->Add<WaterSpreadSheet>();
  sheet.SetShape({.direction = Forward, .front = 2}, 1, 1);
  const Mesh& mesh = *sheet.Owner().Get<MeshRenderer>()->mesh;
  for (std::size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const Vec3 a = mesh.positions[mesh.triangles[i]], b = mesh.positions[mesh.triangles[i + 1]],
               c = mesh.positions[mesh.triangles[i + 2]];
    // The order of corners decides which side is drawn, so no triangle may face down. Zero is
    // allowed, as triangles squeezed to nothing have no side.
    ASSERT_GE(Cross(b - a, c - a).y, 0);
  }
  EXPECT_NEAR(mesh.bounds.Max().z, 2, 0.02f);
}

}  // namespace
}  // namespace Doduva
