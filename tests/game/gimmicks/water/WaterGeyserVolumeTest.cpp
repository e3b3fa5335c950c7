// Wind in the water throws off who stands near.
#include "game/gimmicks/water/WaterGeyserVolume.h"

#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;
struct WaterGeysers : GimmickStage {};

TEST_F(WaterGeysers, ThrowWhoStandsNearAndIsntBound) {
  auto& geyser = AddObject("Pool").Add<WaterGeyserVolume>();
  auto& water = *geyser.Owner().Get<WaterBody>();
  water.boxCenter = {0, 0.25f, 0};
  water.boxSize = {12, 0.5f, 4};
  water.waterSurfaceY = 0.5f;
  auto &near = AddBystander({1, 0, 0}), &bound = AddBystander({-1, 0, 0}), &far = AddBystander({5, 0, 0});
  Bind(bound, 0.9f, 1.2f);
  Pass(1);
  Land({0, 0.6f, 0}, Kind::Fire);
  // The surface is at 0.5: wind 1.1 m above it is too high, wind 0.9 m above it sets off the
  // geyser.
  Land({0, 1.6f, 0}, Kind::Wind);
  EXPECT_FALSE(near.StandingSupportSuppressed()) << "another element; too high";

  Land({0, 1.4f, 0}, Kind::Wind);
  // The bound one stands just as near and isn't counted; the far one is in the same water, which
  // reaches to x = 6, but too far from the strike.
  EXPECT_EQ(geyser.LastLaunchedCount(), 1);
  EXPECT_TRUE(near.StandingSupportSuppressed());
  EXPECT_FALSE(far.StandingSupportSuppressed());
  // Read before another frame passes, so it is the launch itself. The strike was at x = 0 and he
  // stands at 1, so away means +x.
  const Vec3 velocity = Part(near, PartId::Hips).body->Velocity();
  EXPECT_GT(velocity.x, 0.3f) << "away";
  EXPECT_GT(velocity.y, 2);
}

}  // namespace
}  // namespace Doduva
