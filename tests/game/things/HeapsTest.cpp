// What lies about in levels: dropped in a heap it comes to rest, so that nothing trembles and no frame pays for it.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/things/TrashCanBurst.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Drops random heaps of props on a ground and checks that physics lets them sleep. Begin must come
// first in each run: it empties the world, seeds the random numbers and makes the level that Drop
// fills and Restless searches. After enough simulated time Restless must return an empty string.
struct HeapsTest : testing::Test, NewWorld {
  SceneObject* level = nullptr;

  void Begin(int seed) {
    World::Reset();
    Random::Seed(seed);
    level = new SceneObject("Level");
    Instantiate(*Assets::Template("Props/Ground"), Zero, Quat(), level);
  }
  SceneObject& Drop(const char* prop, float height, float scale = 1) const {
    const Vec3 at(Random::Range(-0.4f, 0.4f), height, Random::Range(-0.4f, 0.4f));
    SceneObject& thing = Instantiate(*Assets::Template(fmt::format("Props/{}", prop)), at,
                                     AngleAxis(Random::Range(0.0f, 360.0f), Random::OnUnitSphere()), level);
    thing.SetLocalScale(One * scale);
    return thing;
  }
  // The names of those that are still awake or have sunk into the floor.
  std::string Restless() const {
    std::string names;
    for (const Rigidbody* body : level->AllInChildren<Rigidbody>()) {
      // Only the first collider found is measured, and a body without one is checked for sleep
      // alone. Sinking in by up to 3 cm is tolerated.
      const Collider* shape = body->Owner().InChildren<Collider>();
      if (body->IsAwake()) names += body->Owner().Name() + " is awake; ";
      if (shape && shape->WorldBounds().Min().y < -0.03f) names += body->Owner().Name() + " is below the floor; ";
    }
    return names;
  }
};

TEST_F(HeapsTest, TenToThirtyOfTheGamesThingsComeToRest) {
  const struct {
    const char* name;
    float scale;
  } things[] = {{"Crate", 0.5f}, {"Ball", 1},      {"TrashCan", 1}, {"Cone", 1},  {"BeachBall", 1}, {"Barrel", 0.8f},
                {"Suitcase", 1}, {"FlowerPot", 1}, {"Crate", 0.3f}, {"Chair", 1}, {"Gnome", 1}};
  for (const int count : {10, 20, 30})
    for (const int seed : {1, 2, 3}) {
      Begin(seed);
      for (int i = 0; i < count; ++i) {
        // The list is gone through in turn: ten things leave out the gnome, thirty use most
        // entries three times.
        const auto& thing = things[static_cast<std::size_t>(i) % std::size(things)];
        // Each starts 0.6 above the one before, the thirtieth at 18.4, so that they pile up one
        // after another.
        Drop(thing.name, 1 + static_cast<float>(i) * 0.6f, thing.scale);
      }
      Pass(15);
      EXPECT_EQ(Restless(), "") << count << " with seed " << seed;
    }
}

TEST_F(HeapsTest, TheLitterOfThreeDustbinsComesToRest) {
  for (const int seed : {1, 2, 3}) {
    Begin(seed);
    // The cans burst in the air at heights 1, 2 and 3, before any time passes, so the litter falls
    // from there.
    for (int i = 0; i < 3; ++i) Drop("TrashCan", 1.0f + static_cast<float>(i)).Get<TrashCanBurst>()->Burst("test");
    Pass(12);
    EXPECT_EQ(Restless(), "") << seed;
  }
}

}  // namespace
}  // namespace Doduva::Bola
