// Where it is wet.
#include "game/gimmicks/water/WaterBody.h"

#include <gtest/gtest.h>

#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct WaterBodyTest : testing::Test, NewWorld {
  // 2 × 1 × 2 m, its surface at 0.
  static WaterBody& Add(Vec3 position) {
    auto& water = (new SceneObject("Water"))->Add<WaterBody>();
    water.Owner().SetPosition(position);
    water.boxCenter = {0, -0.5f, 0};
    // The negative width is deliberate: a box must hold the same points whatever the sign of its
    // size, here x from −1 to 1.
    water.boxSize = {-2, 1, 2};
    return water;
  }
};

TEST_F(WaterBodyTest, TheNewestThatHoldsAPointAnswers) {
  // The pond covers x from −1 to 1 and the pool x from 0 to 2, so both hold x = 0.5 and the one
  // added later wins. Once it is set aside, the older one answers again.
  WaterBody &pond = Add(Zero), &pool = Add({1, 0, 0});
  EXPECT_EQ(WaterBody::TryGetWaterAt({0.5f, 0, 0}), &pool);
  EXPECT_EQ(WaterBody::TryGetWaterAt({-1, 0, 1}), &pond) << "an edge is wet";
  EXPECT_FALSE(WaterBody::TryGetWaterAt({0, 0.01f, 0}));
  SetAside(pool.Owner());
  EXPECT_EQ(WaterBody::TryGetWaterAt({0.5f, 0, 0}), &pond);
  DestroyNow(&pond.Owner());
  EXPECT_FALSE(WaterBody::TryGetWaterAt({0.5f, 0, 0}));
}

TEST_F(WaterBodyTest, ABodyIsInItAsSoonAsItsFeetAre) {
  const WaterBody& water = Add(Zero);
  struct Case {
    Vec3 center;
    float halfHeight;
    bool inside;
  };
  // Feet are at center.y − halfHeight: 0.5 − 0.5 = 0 touches the surface, 0.5 − 0.49 = 0.01
  // doesn't. A negative half height counts as 0; taken as its absolute value, −1 would put the
  // fourth body's feet at −0.9, in the water. The last is deep enough but beyond the edge at x =
  // 1.
  for (const Case& body : {Case{{0, 0.5f, 0}, 0.5f, true},
                           {{0, 0.5f, 0}, 0.49f, false},
                           {{0, 0, 0}, -1, true},
                           {{0, 0.1f, 0}, -1, false},
                           {{1.1f, 0, 0}, 9, false}})
    EXPECT_EQ(WaterBody::TryGetBodyInWater(body.center, body.halfHeight) == &water, body.inside)
        << body.center.x << " " << body.center.y << " " << body.halfHeight;
  const Bounds reach = WaterBody::ExpandUpward(water.WorldBounds(), 2);
  EXPECT_NEAR(reach.Max().y, 2, 1e-5f);
  EXPECT_NEAR(reach.Min().y, -1, 1e-5f);
}

TEST_F(WaterBodyTest, RisesAndFallsAboveItsBottom) {
  // The bottom is at 3 − 0.5 − 0.5 = 2. A surface of 1 lies below it and is still reported as set,
  // but the bounds keep a height of 1 cm and end at 2.01.
  WaterBody& water = Add({0, 3, 0});
  for (const float surface : {4.0f, 1.0f}) {
    water.SetSurfaceY(surface);
    EXPECT_EQ(water.SurfaceY(), surface);
    EXPECT_NEAR(water.WorldBounds().Min().y, 2, 1e-5f);
    EXPECT_NEAR(water.WorldBounds().Max().y, std::max(surface, 2.01f), 1e-5f);
  }
}

TEST_F(WaterBodyTest, SplashesOnItsSurface) {
  WaterBody& water = Add(Zero);
  water.SpawnSplash(Zero);  // none is set
  auto& drops = *new SceneObject("Drops");
  water.splashFxPrefab = &drops;
  // Both are too small on purpose: the scale is raised to 0.01, and even with no lifetime the
  // splash exists right after the call and goes within the next 0.2 s.
  water.splashScale = 0.001f;
  water.splashLifetime = 0;
  water.waterSurfaceY = 0.2f;
  const auto splashes = [&] {
    std::vector<SceneObject*> found;
    for (SceneObject* root : World::Roots())
      if (root->Name() == "Drops(Clone)") found.push_back(root);
    return found;
  };
  // Only x and z come from the point; the height is the water's surface, 0.2 instead of −3.
  water.SpawnSplash({0.5f, -3, 0.25f});
  ASSERT_EQ(splashes().size(), 1u);
  EXPECT_LT(Distance(splashes()[0]->Position(), {0.5f, 0.2f, 0.25f}), 1e-5f);
  EXPECT_NEAR(splashes()[0]->LocalScale().x, 0.01f, 1e-5f);
  for (int i = 0; i < 10; ++i) World::Frame(0.02f);
  EXPECT_TRUE(splashes().empty());
}

}  // namespace
}  // namespace Doduva
