/*
 * Runs a flopping fish on a real floor in a physics world. The fixture builds both, each test
 * calls Begin, and then frames pass while the fish's body is watched: once for many hops near its
 * place, once with the floor taken away.
 */
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/animals/fish/FlopMotion.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct FlopMotionTest : testing::Test, NewWorld {
  // NewWorld is a base, so it is constructed before these members create their objects.
  SceneObject &floor = *new SceneObject("Floor"), &fish = *new SceneObject("Fish");
  FlopMotion* flop = nullptr;

  FlopMotionTest() {
    // The box is 1 high, so its top lies at y = 0 and the fish, with radius 0.1, starts just
    // touching it.
    floor.SetPosition({0, -0.5f, 0});
    floor.Add<BoxCollider>().SetSize({20, 1, 20});
    fish.SetPosition({0, 0.1f, 0});
    fish.Add<SphereCollider>().SetRadius(0.1f);
    fish.Add<Rigidbody>().SetDamping(3);
    flop = &fish.Add<FlopMotion>();
  }
};

TEST_F(FlopMotionTest, FlopsForLongWithoutLeavingItsPlace) {
  flop->Begin();
  int kicks = 0;
  float farthest = 0, before = 0;
  for (int i = 0; i < 1000; ++i) {
    World::Frame(0.02f);
    const float up = fish.Get<Rigidbody>()->Velocity().y;
    // A kick shows as a gain of more than 1 in upward speed within one 0.02 s frame. Over 1000
    // frames, 20 s, more than 30 are wanted.
    if (up > before + 1) ++kicks;
    before = up;
    // Height is left out, so that hopping up does not count as straying.
    farthest = std::max(farthest, Length(Flat(fish.Position())));
  }
  EXPECT_GT(kicks, 30);
  EXPECT_LT(farthest, 1.2f);
}

TEST_F(FlopMotionTest, GivesUpBelowTheGround) {
  flop->Begin();
  DestroyNow(&floor);
  Pass(2);
  EXPECT_FALSE(flop->IsRunning());
}

}  // namespace
}  // namespace Doduva
