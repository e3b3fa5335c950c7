// Whatever falls into water splashes once.
#include "game/gimmicks/water/FreezableWater.h"
#include "game/gimmicks/water/splash/IOwnSplash.h"
#include "game/gimmicks/water/splash/WaterEntrySplashMath.h"
#include "game/gimmicks/water/splash/WaterEntrySplashWatcher.h"
#include "game/gimmicks/water/splash/WaterSplashZone.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Claims the splashes of each body below it in the scene, so the watcher must leave those to their
// owner; the fin in the first test is such a body.
struct Fish : Component, IOwnSplash {
  bool SplashesFor(const Rigidbody& body) const override { return body.Owner().IsBelow(Owner()); }
};

struct EntrySplashes : GimmickStage {
  WaterBody& water = AddObject("Pool").Add<WaterBody>();

  EntrySplashes() {  // 8 × 8 m, its surface at 3
    water.boxCenter = {0, 1.5f, 0};
    water.boxSize = {8, 3, 8};
    water.waterSurfaceY = 3;
  }
  WaterEntrySplashWatcher* Watch() {
    // The key has to be set before EnsureFor, which puts the watcher on the level only when the
    // rules ask for it.
    rules.levelFeatureKeys = {"WaterEntrySplashA"};
    WaterEntrySplashWatcher::EnsureFor(rules);
    return level.Get<WaterEntrySplashWatcher>();
  }
  Rigidbody& AddStone(float x = 0) {
    auto& stone = AddObject("Stone").Add<Rigidbody>();
    stone.Owner().Add<SphereCollider>();
    // Kinematic, so that it moves only as the tests place it and its speed is exactly the one they
    // choose.
    stone.SetKinematic(true);
    stone.SetPosition({x, 4, 0});
    return stone;
  }
  // From so high above the water to below it.
  void Sink(Rigidbody& stone, float height, float speed) {
    // Lowers the stone by speed × Step each frame, so that its change of place amounts to that
    // speed, until it is half a metre under.
    for (float y = height; y > -0.5f; y -= speed * Step) {
      stone.SetPosition({stone.Position().x, 3 + y, 0});
      World::Frame(Step);
    }
  }
};

TEST_F(EntrySplashes, OnlyWhatFallsIntoItSplashes) {
  EXPECT_EQ(level.Get<WaterEntrySplashWatcher>(), nullptr) << "without a key";
  auto &stone = AddStone(), &beside = AddStone(5);
  const auto& watcher = *Watch();
  Pass(0.5f);
  const auto splashes = [&](Rigidbody& what, float height, float speed) {
    // The watcher's count runs on through the test, so each try is measured by how much it adds.
    const int before = watcher.MainSplashes();
    Sink(what, height, speed);
    Pass(1.3f);
    return watcher.MainSplashes() - before;
  };
  // Each try spoils one condition of the one that counts, 4 m/s from 1 m up: too slow, from only
  // 0.3 m, beside the water that ends at x = 4, or in leaps too long to be a fall.
  EXPECT_EQ(splashes(stone, 1, 1), 0) << "too slowly";
  EXPECT_EQ(splashes(stone, 0.3f, 4), 0) << "it only bobs";
  EXPECT_EQ(splashes(beside, 1, 4), 0);
  EXPECT_EQ(splashes(stone, 1, 4), 1);
  EXPECT_EQ(splashes(stone, 1, 40), 0) << "it was put there";
  auto& fish = AddObject("Fish");
  fish.Add<Fish>();
  auto& fin = AddStone();
  fin.Owner().SetParent(&fish);
  Pass(1);
  EXPECT_EQ(splashes(fin, 1, 4), 0);
}

TEST_F(EntrySplashes, ManyAtOnceAllSplashAndSomebodyWithHisLimbsOnce) {
  auto &left = AddStone(-2), &right = AddStone(2);
  auto& person = AddBystander(Zero);
  const auto& watcher = *Watch();
  Pass(0.5f);
  for (int i = 0; i < 20; ++i) {
    // Both go from 4 to 2.48 in steps of 0.08 and pass the surface in the same frame, between 3.04
    // and 2.96. Neither splash may crowd out the other.
    left.SetPosition({-2, 4 - 0.08f * static_cast<float>(i), 0});
    right.SetPosition({2, 4 - 0.08f * static_cast<float>(i), 0});
    World::Frame(Step);
  }
  EXPECT_EQ(watcher.MainSplashes(), 2);
  // He has stood on the bottom all along, which made no splash. Thrown up at 10 m/s he leaves the
  // water and falls back, and though his limbs are bodies of their own the count rises by one.
  person.controller->EnsureDynamicMode();
  person.SuppressStandingSupport();
  person.controller->LaunchBody({0, 10, 0});
  Pass(3);
  EXPECT_EQ(watcher.MainSplashes(), 3);
  EXPECT_EQ(watcher.FollowupSplashes(), 2);
}

TEST(WaterEntrySplashMath, BiggerAndFasterThingsReachTheNextStage) {
  const std::vector<float> thresholds{0.6f, 4, 12};
  const auto size = [&](float radius, float speed) {
    // The energies below equal (radius × speed)²: 0.53 × 5.9 gives 9.78. The stage is the number
    // of thresholds reached, here 0.6 and 4, and progress is the way to the next, (9.78 − 4) / (12
    // − 4) = 0.72. Past the last threshold 30 is the end: 0.5 × 40 gives 400, and progress stops
    // at 1.
    return WaterEntrySplashMath::SizeOf(WaterEntrySplashMath::Energy(radius, speed, 2), thresholds, 30);
  };
  EXPECT_EQ(size(0.06f, 5).stage, 0);
  EXPECT_EQ(size(0.1f, 10).stage, 1) << "a bola's weight";
  EXPECT_EQ(size(0.53f, 5.9f).stage, 2) << "somebody who jumps from 2 m";
  EXPECT_NEAR(size(0.53f, 5.9f).progress, 0.72f, 0.01f);
  EXPECT_EQ(size(0.5f, 40).stage, 3);
  EXPECT_EQ(size(0.5f, 40).progress, 1);
  EXPECT_FLOAT_EQ(WaterEntrySplashMath::Obliquity({0, -3, 0}), 0);
  // As fast sideways as down, 45°, is halfway between straight down at 0 and level at 1.
  EXPECT_FLOAT_EQ(WaterEntrySplashMath::Obliquity({3, -3, 0}), 0.5f);
}

TEST_F(EntrySplashes, ZonesSplashBothWaysOnTheirSideOfTheShore) {
  auto& zone = AddObject("Sea").Add<WaterSplashZone>();
  zone.waterSurfaceY = 3;
  zone.smallSplashPrefab = new SceneObject("Drops");
  // Outlasts the test, so splashes add up and none vanishes between the two counts.
  zone.splashLifetime = 60;
  zone.watchRoots = {&level};
  auto &sea = AddStone(1), &ashore = AddStone(-1);
  const auto splashes = [&] {
    return std::ranges::count(World::Roots(), "Drops(Clone)", [](const SceneObject* root) { return root->Name(); });
  };
  Pass(0.1f);
  Sink(sea, 1, 3);
  Sink(ashore, 1, 3);
  EXPECT_EQ(splashes(), 1);
  Pass(0.5f);
  // Sink left it about half a metre under, so this takes it up through the surface: zones splash
  // on the way out as well.
  sea.SetPosition({1, 3.1f, 0});
  Pass(0.1f);
  EXPECT_EQ(splashes(), 2) << "a fish that leaps";
  // The watcher takes over from the zone; with both at work a fall could splash twice.
  Watch();
  Pass(0.1f);
  EXPECT_FALSE(zone.IsEnabled());
}

}  // namespace
}  // namespace Doduva
