// Firework rockets: what lights them, how they fly with somebody, and when they burst.
#include <gtest/gtest.h>

#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/explosive/FireworkRocket.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

// The root is registered with LevelFx before its Level component is added, and rockets and people
// are made under it. A test then drives a rocket through the BindableProp on the same object, or
// launches it by hand.
struct FireworkRocketTest : testing::Test, Yard {
  SceneObject& root = *new SceneObject("Level");

  FireworkRocketTest() {
    LevelFx::SetLevelRoot(&root);
    root.Add<Level>();
  }
  FireworkRocket& AddRocket(Vec3 position = {}) {
    return *Instantiate(*Assets::Template("Props/FireworkRocket"), position, Quat(), &root).Get<FireworkRocket>();
  }
  static BindableProp& PropOf(const FireworkRocket& rocket) { return *rocket.Owner().Get<BindableProp>(); }
  static void Bind(const FireworkRocket& rocket) { PropOf(rocket).OnBound(Zero, Zero, Zero); }
  // Goes through a bind without a throw: the person starts it, the bundle gets its joints, then
  // the rocket's prop hears that it is bound. The person's own OnBound is left to the test that
  // needs it.
  RagdollBindable& TieSomebodyTo(const FireworkRocket& rocket, IStaticBindAnchor* pillar = nullptr) {
    auto& person = Instantiate(*Assets::Template("People/Mannequin"), {-0.6f, 0, 0}, Euler(0, 180, 0), &root)
                       .Add<RagdollBindable>();
    Pass(0.1f);
    person.OnBindStarted(Zero, Zero);
    auto config = std::make_shared<BolaConfig>();
    config->clusterMembersOnlyRollEnabled = false;  // it doesn't hop by itself
    BindCluster::Create({.config = config, .pillar = pillar, .members = {&PropOf(rocket), &person}}).CreateJoints();
    Bind(rocket);
    return person;
  }
};

// The delay is 2 s. At the end of the loop about 1.9 s have gone by since the bind, so it must
// still be whole; 0.3 s more takes it past the delay.
TEST_F(FireworkRocketTest, CarriesSomebodyOffAndBursts) {
  FireworkRocket& rocket = AddRocket();
  rocket.blockLevelCompleteUntilExplode = true;
  rocket.explodeDelay = 2;
  int ignited = 0, burntOut = 0, burst = 0;
  rocket.Ignited.Add([&](const auto&) { ++ignited; });
  rocket.Burnout.Add([&](const auto&) { ++burntOut; });
  rocket.Exploded().Add([&](const auto&) { ++burst; });
  EXPECT_TRUE(rocket.IsGateOpen()) << "nobody waits for one that isn't lit";
  RagdollBindable& person = TieSomebodyTo(rocket);
  // The bind doesn't light it within the same call, yet a launch by hand is refused already.
  EXPECT_FALSE(rocket.IsBurning() || rocket.TryLaunchUnbound());
  Pass(0.1f);
  EXPECT_TRUE(rocket.IsBurning());
  float highest = 0, fastest = 0;
  for (float time = 0; time < 1.8f; time += Step) {
    Pass(Step);
    highest = std::max(highest, person.ClusterAnchorBody()->Position().y);
    // The bundle must exist at each step, so the loop has to end before the burst, which dissolves
    // it.
    fastest = std::max(fastest, Length(BindClusterRegistry::TryGetBoundCluster(&person)->BundleVelocity()));
  }
  EXPECT_GT(highest, 4);
  EXPECT_LT(fastest, 23) << "of 20 m/s, and what its spin adds";
  EXPECT_FALSE(rocket.HasExploded() || rocket.IsGateOpen());
  Pass(0.3f);
  EXPECT_TRUE(rocket.HasExploded() && rocket.IsGateOpen());
  EXPECT_FALSE(BindClusterRegistry::TryGetBoundCluster(&person));
  EXPECT_FALSE(rocket.Owner().Get<MeshRenderer>()->IsEnabled() || PropOf(rocket).AcceptsWrap());
  EXPECT_EQ((std::array{ignited, burntOut, burst}), (std::array{1, 0, 1}));
}

// The ice is put on the person once he is bound. The rocket must still lift him, and the two must
// stay within 2 m of each other until it bursts.
TEST_F(FireworkRocketTest, CarriesWhoeverIsInIce) {
  FireworkRocket& rocket = AddRocket();
  RagdollBindable& person = TieSomebodyTo(rocket);
  person.OnBound(Zero, Zero, Zero);
  ElementReactionApplier::AttachIce(&person, true, 1, std::nullopt)
      ->OnElementBindReaction(Assets::Load<BolaElementDefinition>("Elements/Ice"), Zero);
  float highest = 0, farthest = 0;
  for (float time = 0; time < 3 && !rocket.HasExploded(); time += Step) {
    Pass(Step);
    highest = std::max(highest, person.ClusterAnchorBody()->Position().y);
    farthest = std::max(farthest, Distance(person.ClusterAnchorBody()->Position(), rocket.Owner().Position()));
  }
  EXPECT_GT(highest, 3);
  EXPECT_LT(farthest, 2);
}

TEST_F(FireworkRocketTest, WhoKeepsNothingOfTheFlightDropsFromWhereItBursts) {
  FireworkRocket& rocket = AddRocket();
  rocket.explodeKeepsMotion = rocket.explodeBlowSpeed = rocket.explodeBlowUpSpeed = 0;
  const RagdollBindable& person = TieSomebodyTo(rocket);
  float before = 0;
  for (float time = 0; time < 3 && !rocket.HasExploded(); time += Step) {
    // Taken before the step, so that after the loop it holds the speed just before the burst, not
    // what the burst left.
    before = Length(person.ClusterAnchorBody()->Velocity());
    Pass(Step);
  }
  ASSERT_TRUE(rocket.HasExploded());
  EXPECT_GT(before, 4);
  EXPECT_LT(Length(person.ClusterAnchorBody()->Velocity()), 2);
}

// With a pillar in the bundle the same bind doesn't light it, though without one it burns within
// 0.1 s.
TEST_F(FireworkRocketTest, StaysWhereItIsTiedToAPillar) {
  FireworkRocket& rocket = AddRocket();
  TieSomebodyTo(rocket, &AddPost<Pillar>({0, -0.01f, 0.6f}, &root));
  Pass(2.5f);
  EXPECT_FALSE(rocket.IsBurning() || rocket.HasExploded());
}

TEST_F(FireworkRocketTest, WithoutAChargeItBurnsOutAndFalls) {
  FireworkRocket& rocket = AddRocket();
  rocket.explodeEnabled = false;
  rocket.burnDuration = 0.5f;
  int burntOut = 0;
  rocket.Burnout.Add([&](const auto&) { ++burntOut; });
  EXPECT_TRUE(rocket.TryLaunchUnbound());
  EXPECT_FALSE(rocket.TryLaunchUnbound());
  Pass(3);
  // Without a charge the end of the 0.5 s burn raises Burnout, once, and no burst follows.
  EXPECT_EQ(burntOut, 1);
  EXPECT_FALSE(rocket.IsBurning() || rocket.HasExploded());
}

TEST_F(FireworkRocketTest, LeavesNoRopeBehind) {
  FireworkRocket& rocket = AddRocket();
  // The bind starts but OnBound doesn't follow. For about 3 s the rocket counts as taken; after
  // that it can be wrapped or launched again.
  PropOf(rocket).OnBindStarted(Zero, Zero);
  EXPECT_FALSE(rocket.TryLaunchUnbound()) << "the bind lights it";
  Pass(3.1f);  // the rope has slipped off
  EXPECT_TRUE(PropOf(rocket).AcceptsWrap());
  EXPECT_TRUE(rocket.TryLaunchUnbound());
  EXPECT_FALSE(PropOf(rocket).AcceptsWrap());
}

// One that no rope holds bursts at once. While a rope is winding, the same call returns true but
// merely arms it: the burst comes within two steps of OnBound, or when the wait of about 3 s runs
// out without a bind.
TEST_F(FireworkRocketTest, FireSetsItOffAtOnceOrWithTheBind) {
  FireworkRocket &idle = AddRocket(), &wrapped = AddRocket({20, 0, 0}), &missed = AddRocket({-20, 0, 0});
  EXPECT_TRUE(idle.TryIgniteExternally() && idle.HasExploded());
  EXPECT_FALSE(idle.TryDetonateNow());
  for (FireworkRocket* rocket : {&wrapped, &missed}) {
    PropOf(*rocket).OnBindStarted(Zero, Zero);
    EXPECT_TRUE(rocket->TryDetonateNow() && rocket->DetonateOnBoundArmed());
  }
  Bind(wrapped);
  EXPECT_FALSE(wrapped.HasExploded()) << "the rope is to hang first";
  Pass(2 * Step);
  EXPECT_TRUE(wrapped.HasExploded());
  Pass(2.8f);
  EXPECT_FALSE(missed.HasExploded());
  Pass(0.4f);
  EXPECT_TRUE(missed.HasExploded());
}

TEST_F(FireworkRocketTest, FliesToItsTarget) {
  FireworkRocket& rocket = AddRocket();
  auto& target = *new SceneObject("Target", &root);
  target.SetPosition({6, 14, 8});
  rocket.guideTarget = &target;
  rocket.thrustAccel = 26;
  rocket.maxSpeed = 20;
  // The test looks after 3.5 s, so the timer can't be what sets it off. The target is sqrt(36 +
  // 196 + 64) = 17.2 m away at the start.
  rocket.explodeDelay = 5;
  Vec3 burstAt{};
  rocket.Exploded().Add([&](Vec3 point) { burstAt = point; });
  rocket.TryLaunchUnbound();
  Pass(3.5f);
  EXPECT_TRUE(rocket.HasExploded());
  EXPECT_LT(Distance(burstAt, target.Position()), 3.6f) << "its nose, 1.56 m from its tail";
}

// The direction needn't be a unit vector: along {2, 0, 0} the share of {3, 4, 0} is 3, and taking
// it off leaves {0, 4, 0}. A share of -3 points backwards and stays, so braking is still possible.
TEST(FireworkRocketFlightTest, AtFullSpeedItMayTurnAndBrakeButNotGainMore) {
  EXPECT_EQ(FireworkRocket::RemoveComponentAlong({3, 4, 0}, {2, 0, 0}), Vec3(0, 4, 0));
  EXPECT_EQ(FireworkRocket::RemoveComponentAlong({-3, 4, 0}, {2, 0, 0}), Vec3(-3, 4, 0));
}

}  // namespace
}  // namespace Doduva::Bola
