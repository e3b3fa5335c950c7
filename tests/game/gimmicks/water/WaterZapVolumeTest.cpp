// Water under current shocks everybody who stands in it, once for each bola.
#include "game/gimmicks/water/WaterZapVolume.h"

#include "game/gimmicks/water/IWaterConductor.h"
#include "game/gimmicks/water/IWaterShockReactor.h"
#include "game/gimmicks/water/WaterSparks.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::BolaElementKind;
using Bola::ElementFieldHub;

struct WaterZapVolumes : GimmickStage {
  WaterZapVolume& pool = AddObject("Puddle").Add<WaterZapVolume>();
  Bola::BolaView& bola = NewBola();

  WaterZapVolumes() {  // 6 × 4 m, its surface at 0.1
    auto& water = *pool.Owner().Get<WaterBody>();
    water.boxSize = {6, 0.2f, 4};
    water.waterSurfaceY = 0.1f;
  }
};

TEST_F(WaterZapVolumes, ShocksWhoStandsInItAndIsntBound) {
  const auto &left = AddBystander({-2.5f, 0, 0}), &right = AddBystander({2.5f, 0, 0}),
             &ashore = AddBystander({4, 0, 0});
  auto& bound = AddBystander({0, 0, 0});
  Bind(bound, 0.9f, 1.2f);

  // The surface is at 0.1, the water ends at x = 3. A strike 0.8 m above the surface still counts,
  // as the one after these shows, but 1.1 m is too much.
  ElementFieldHub::NotifyBindReaction(bola, {0, 0.9f, 0}, ElementOf(BolaElementKind::Fire));
  ElementFieldHub::NotifyBindReaction(bola, {0, 1.2f, 0}, ElementOf());
  ElementFieldHub::NotifyBindReaction(bola, {3.5f, 0.1f, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 0) << "another element, too high, beside it";

  // Both bystanders are 2.5 m from the strike, at opposite ends: current fills the whole water
  // instead of reaching only so far. The bound one stands right at the strike and is passed over.
  ElementFieldHub::NotifyBindReaction(bola, {0, 0.9f, 0}, ElementOf());
  EXPECT_TRUE(IsShocked(left) && IsShocked(right));
  EXPECT_FALSE(IsShocked(ashore) || IsShocked(bound));
  EXPECT_EQ(pool.LastStruckCount(), 2);

  ElementFieldHub::NotifyLanded(bola, {0, 0.1f, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 1) << "so soon";
  // Just over the half second for which the water ignores further strikes.
  Pass(0.52f);
  ElementFieldHub::NotifyLanded(bola, {0, 0.1f, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 2);
}

TEST_F(WaterZapVolumes, WhatFliesInStrikesOnce) {
  ElementFieldHub::NotifyFlightSweep(bola, {0, 0.5f, 0}, {0, -0.1f, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 0) << "under the older rules only what lands";

  rules.levelFeatureKeys = {"WaterZapV2"};
  ElementFieldHub::NotifyFlightSweep(bola, {0, 0.5f, 0}, {0, 0.2f, 0}, ElementOf());
  // Falls 0.8 m over 2 m, so it comes down to the surface at 0.1 halfway, at x = 3.5, past the
  // edge at 3. Testing only the start's x would wrongly count it.
  ElementFieldHub::NotifyFlightSweep(bola, {2.5f, 0.5f, 0}, {4.5f, -0.3f, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 0) << "not yet in it; into the ground beside it";

  ElementFieldHub::NotifyFlightSweep(bola, {0, 0.2f, 0}, {0, -0.1f, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 1);
  // Longer than the pause between strikes, so the landing below can be refused only because its
  // flight has already struck.
  Pass(0.6f);
  ElementFieldHub::NotifyLanded(bola, {0, 0, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 1);
  // The landing before ended that flight, so the same bola may strike again, even without a sweep
  // first.
  ElementFieldHub::NotifyLanded(bola, {0, 0, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 2) << "another flight";
}

TEST_F(WaterZapVolumes, WhatMissesAboveItStrikesOnceItIsDown) {
  rules.levelFeatureKeys = {"WaterZapV2"};
  // Too high to strike, but the pool keeps watching the bola: at 1.2 it is still 1.1 m above the
  // surface, at 1 it is 0.9 m above and strikes.
  ElementFieldHub::NotifyLanded(bola, {1, 2.5f, 0}, ElementOf());
  bola.Owner().SetPosition({1, 1.2f, 0});
  Pass(0.1f);
  EXPECT_EQ(pool.StrikeCount(), 0);
  bola.Owner().SetPosition({1, 1, 0});
  Pass(0.04f);
  EXPECT_EQ(pool.StrikeCount(), 1);

  Pass(0.5f);
  ElementFieldHub::NotifyLanded(bola, {1, 2.5f, 0}, ElementOf());
  Destroy(&bola.Owner());
  Pass(0.04f);
  EXPECT_EQ(pool.StrikeCount(), 2) << "one that is gone counts as down";
}

// Stands in for a fishing line: it links its angler to any water that holds the origin, as the
// puddle does, and counts the shocks passed on to it.
struct Line : Component, IWaterConductor, IWaterShockReactor {
  Bola::RagdollBindable* angler = nullptr;
  int shocks = 0;
  Bola::RagdollBindable* ConductedBody(const Bounds& water) override { return water.Contains(Zero) ? angler : nullptr; }
  void OnWaterShock(const Bounds&) override { ++shocks; }
};

TEST_F(WaterZapVolumes, ShocksWhoeverIsLinkedToIt) {
  auto& angler = AddBystander({5, 0, 0});
  auto& line = AddObject("Line").Add<Line>();
  line.angler = &angler;
  // The angler stands at x = 5, 2 m outside the water, so this strike can reach it only through
  // him and his line.
  ElementFieldHub::NotifyLanded(bola, {5, 1, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 0) << "lines don't conduct unless the level says so";

  pool.conductorsEnabled = true;
  ElementFieldHub::NotifyLanded(bola, {5, 1, 0}, ElementOf());
  EXPECT_EQ(pool.LastStruckCount(), 1) << "through him, by the older rules";
  EXPECT_EQ(line.shocks, 1);
  // Far longer than the pause between strikes, so what refuses the next one is the key and not the
  // time.
  Pass(4);

  rules.levelFeatureKeys = {"WaterZapV2"};
  ElementFieldHub::NotifyLanded(bola, {5, 1, 0}, ElementOf());
  EXPECT_EQ(pool.StrikeCount(), 1);
  // With the key the link works one way: striking the angler leaves the water alone, striking the
  // water shocks him.
  ElementFieldHub::NotifyLanded(bola, {0, 0.1f, 0}, ElementOf());
  EXPECT_TRUE(IsShocked(angler));
}

TEST(WaterSparks, StayOnTheWaterNearestFirst) {
  const Bounds water{{1, 0, 2}, {1.7f, 0.1f, 1.6f}};
  // Centre plus half size, so the water's top corner. The opposite one is 3.4 and 3.2 m away along
  // the sides, about 4.7 m in all, which leaves room for sparks beyond 3 m.
  const Vec3 corner{2.7f, 0.1f, 3.6f};
  const std::vector<Vec3> sparks = WaterSparks::Around(water, corner, 9, 24);
  ASSERT_GT(sparks.size(), 12u);
  EXPECT_LE(sparks.size(), 24u);
  float last = 0;
  for (const Vec3 at : sparks) {
    EXPECT_TRUE(WaterSparks::IsAbove(water, at));
    EXPECT_GE(Distance(at, corner), last);
    last = Distance(at, corner);
  }
  EXPECT_GT(last, 3) << "as far as the other side";

  for (const Vec3 at : WaterSparks::AllOver(water)) EXPECT_TRUE(water.Contains(at));
  // The number grows more slowly than the area: 3.4 × 3.2 m get 3 sparks, 10 × 10 m, nine times as
  // much, get 12.
  EXPECT_EQ(WaterSparks::AllOver(water).size(), 3u);
  EXPECT_EQ(WaterSparks::AllOver({Zero, Vec3(5)}).size(), 12u);
}

}  // namespace
}  // namespace Doduva
