// A waterspout whirls fish and rains them on the shore.
#include "game/gimmicks/water/WaterSpoutZone.h"

#include "game/animals/fish/FlopMotion.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

struct WaterSpouts : GimmickStage {
  WaterBody& water = AddObject("Sea").Add<WaterBody>();
  WaterSpoutZone& spout = water.Owner().Add<WaterSpoutZone>();

  WaterSpouts() {  // from x = 0 on, its surface at 0.5
    water.boxCenter = {5, 0.25f, 0};
    water.boxSize = {10, 0.5f, 10};
    water.waterSurfaceY = 0.5f;
    spout.fishPrefabs = {Assets::Template("Props/Fish")};
    spout.spawnDepth = 0.2f;
    // Less than two spouts bring: each whirls up 6 fish, so a second one must exceed the limit.
    spout.maxLiveFish = 9;
  }
  std::vector<FlopMotion*> Fish() const { return level.AllInChildren<FlopMotion>(); }
};

TEST_F(WaterSpouts, WhirlFishAndRainThemOnTheShore) {
  Land({2.5f, 0.6f, 0}, Kind::Fire);
  EXPECT_FALSE(spout.IsSpouting());
  Land({2.5f, 0.6f, 0}, Kind::Wind);
  Pass(2);
  EXPECT_TRUE(spout.IsSpouting());
  for (const FlopMotion* fish : Fish()) EXPECT_GT(fish->Owner().Position().y, 2) << "high above the water";
  Pass(2.5f);
  EXPECT_FALSE(spout.IsSpouting());
  ASSERT_EQ(Fish().size(), 6u);
  for (const FlopMotion* fish : Fish()) {
    // The water begins at x = 0, so anything below that lies on the shore.
    EXPECT_LT(fish->Owner().Position().x, 0);
    EXPECT_TRUE(fish->IsRunning());
  }
  Land({2.5f, 0.6f, 0}, Kind::Wind);
  Pass(0.1f);
  // 6 + 6 = 12 fish are 3 more than allowed, so 3 of the first shoal go and 3 of it remain beside
  // the 6 new ones.
  EXPECT_EQ(spout.LiveFishCount(), 9) << "the oldest are gone";
  Pass(2);
  // The first three in the list are those left of the first shoal; the new spout must not pick
  // them up again.
  for (std::size_t i = 0; i < 3; ++i) EXPECT_LT(Fish()[i]->Owner().Position().x, 0) << "who has landed stays there";
}

}  // namespace
}  // namespace Doduva
