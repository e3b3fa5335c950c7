// What electric bolas do to machines, and what those pass on.
#include "game/gimmicks/power/ElementDevice.h"

#include "game/gimmicks/power/CableSurge.h"
#include "game/gimmicks/power/GeneratorDevice.h"
#include "game/gimmicks/traffic/TrafficSignal.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Follows a strike from the bola through a machine to whatever that machine feeds. A generator
// turns electric strikes into stages and hands them to its loads through OnPower; a traffic signal
// turns sparks into a timed green and tells its listeners; a cable surge turns cable length into
// travel time, sparks and a glow. Load and Driver write down what they are told, so the tests can
// compare whole sequences, in which a repeated or skipped stage would show.
struct Load : Component, IPowerLoad {
  std::vector<int> stages;
  bool twoHits = false;
  // Reads back the last stage written by OnPower, so clearing the list also puts the load back to
  // 0.
  int Stage() const override { return stages.empty() ? 0 : stages.back(); }
  void OnPower(int stage) override { stages.push_back(stage); }
  bool AllowsTwoHits() const override { return twoHits; }
};

struct Generators : GimmickStage {
  GeneratorDevice& generator = AddObject("Generator").Add<GeneratorDevice>();
  Load& load = AddObject("Fan").Add<Load>();
  Generators() { generator.loads = {&load}; }
};

TEST_F(Generators, EachElectricBolaThereCountsOnce) {
  auto& bola = NewBola();
  Land({0, 0, 0}, Kind::Fire);
  Land({2, 0, 0});
  EXPECT_EQ(generator.Stage(), 0) << "another element, beside it";

  // One bola reports twice, first as it binds and then as it lands, and raises the stage by one.
  Bola::ElementFieldHub::NotifyBindReaction(bola, {1.5f, 0, 0}, ElementOf());
  Bola::ElementFieldHub::NotifyLanded(bola, {0, 0, 0}, ElementOf());
  EXPECT_EQ(generator.Stage(), 1) << "the same bola";

  Pass(0.1f);
  generator.OnElementBindReaction(ElementOf(), {});
  Land({0, 0, 0});
  EXPECT_EQ(generator.Stage(), 2) << "wrapped, and then told of the same bind";

  Pass(0.1f);
  // Three more landings at once add a single stage to the 2 reached so far, and the load has heard
  // of each stage once.
  for (int i = 0; i < 3; ++i) Land({0, 0, 0});
  EXPECT_EQ(load.stages, (std::vector{1, 2, 3}));
  EXPECT_EQ(generator.StrikeCount(), 3);
}

TEST_F(Generators, TwoBolasAreEnoughWhereTheLoadAllowsIt) {
  // Under the A key a load that allows it goes straight to 2 and then to 3. Under the B key it
  // hears 1, 2 and 3 from two bolas, whether the second comes 0.7 s or 0.1 s after the first. A
  // load that doesn't allow it gets one stage for each bola.
  const struct {
    const char* key;
    bool allows, waits;
    std::vector<int> stages;  // after two bolas
  } cases[] = {{"GeneratorTwoHitA", false, true, {1, 2}},
               {"GeneratorTwoHitA", true, true, {2, 3}},
               {"GeneratorTwoHitB", true, true, {1, 2, 3}},
               {"GeneratorTwoHitB", true, false, {1, 2, 3}}};
  for (const auto& given : cases) {
    auto& fresh = AddObject("Generator", {9, 0, 0}).Add<GeneratorDevice>();
    fresh.loads = {&load};
    // The cases share this load, so it must forget the stages of the one before.
    load.stages.clear();
    load.twoHits = given.allows;
    rules.levelFeatureKeys = {given.key};
    Land({9, 0, 0});
    Pass(given.waits ? 0.7f : 0.1f);
    Land({9, 0, 0});
    Pass(0.7f);
    EXPECT_EQ(load.stages, given.stages) << given.key << given.allows << given.waits;
    // Gone before the next case puts its own generator on the same spot, where one landing would
    // strike both.
    DestroyNow(&fresh.Owner());
  }
}

struct Driver : Component, ITrafficSignalListener {
  std::vector<bool> phases;
  void OnSignalPhase(bool green) override { phases.push_back(green); }
};

TEST_F(GimmickStage, ASignalIsGreenForAWhileAfterItsSparks) {
  auto& signal = AddObject("Signal").Add<TrafficSignal>();
  auto& driver = AddObject("Driver").Add<Driver>();
  signal.listeners = {&driver};

  Land({0, 0, 0});
  Pass(0.5f);
  Land({0, 0, 0});
  EXPECT_FALSE(signal.CanTurnGreen());
  // The second landing doesn't restart the wait: that would put the green at 1.58 s, yet it is
  // there by 1.12 s.
  Pass(0.54f);
  EXPECT_FALSE(signal.IsGreen());
  Pass(0.08f);
  EXPECT_TRUE(signal.IsGreen()) << "1.08 s after the first";
  Land({0, 0, 0});
  // A landing during the green adds nothing to the phases. The green is still on at 9.02 s and
  // over at 9.12 s, which fits 8 s from 1.08 s on.
  Pass(7.9f);
  EXPECT_TRUE(signal.IsGreen());
  Pass(0.1f);
  EXPECT_TRUE(signal.CanTurnGreen());
  EXPECT_EQ(driver.phases, (std::vector{true, false}));
}

TEST_F(GimmickStage, ASurgeTakesAsLongAsItsCables) {
  auto& surge = AddObject("Surge").Add<CableSurge>();
  const auto lay = [&](std::vector<Vec3> points) {
    auto& cable = AddObject("Cable", {0, 0, 1}).Add<LineRenderer>();
    cable.worldSpace = false;
    cable.points = std::move(points);
    surge.cables.push_back(&cable);
  };
  lay({{0, 0, 0}, {7, 0, 0}});
  lay({{7, 0, 0}, {7, 0, 7}});
  lay({{7, 0, 0}, {14, 0, 0}, {14, 0, 7}});
  surge.sparkFxPrefab = &AddObject("Spark");
  surge.glow = &AddObject("Glow").Add<LineRenderer>();
  surge.pulseCount = 2;
  EXPECT_FLOAT_EQ(surge.TravelSeconds(0), 0.5f);
  // 7 + 7 + 14 m of cable, and 7 m from the second's end back to the third's start, make 35 m; at
  // 14 m/s that is 2.5 s.
  EXPECT_FLOAT_EQ(surge.TravelSeconds(2), 2.5f) << "one after the other, over the gap";
  surge.branchStartIndex = 1;
  // The first cable's 7 m, then 14 m for the longer branch: 21 / 14 = 1.5 s.
  EXPECT_FLOAT_EQ(surge.TravelSeconds(2), 1.5f) << "side by side: the longer one";

  surge.Run(0);
  EXPECT_EQ(surge.WaitingSparks().size(), 12u + 5u);
  EXPECT_EQ(std::ranges::count_if(surge.WaitingSparks(), &SparkTrain::Spark::lit), 3);
  Pass(0.26f);
  ASSERT_EQ(surge.glow->points.size(), 4u);
  EXPECT_NEAR(surge.glow->points.back().x, 0.25f * 14, 0.3f);
  // The cables' points are local to objects that stand at z = 1, so the glow must carry that 1 in
  // world space.
  EXPECT_FLOAT_EQ(surge.glow->points.back().z, 1);
  Pass(0.6f);
  EXPECT_EQ(surge.ActivePulseCount(), 0);
  EXPECT_TRUE(surge.glow->points.empty() && surge.WaitingSparks().empty());
}

}  // namespace
}  // namespace Doduva
