/*
 * Walks a person toward a goal and checks where the root is, which state its animator plays and
 * whether it takes its fighting stance. The fixture adds one walker with its target already set,
 * and the tests move only the goal and let time pass.
 */
#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/picture/Camera.h"
#include "game/ragdoll/RagdollLocomotionSet.h"
#include "game/ragdoll/RagdollWalker.h"
#include "tests/game/ragdoll/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

// Somebody at the origin who looks along +z, and a place to go to.
struct WalkerTest : testing::Test, Stage {
  SceneObject& goal = *new SceneObject("Goal");
  // Must stay below goal, because Add hands goal to the walker while the members are being
  // initialised.
  RagdollWalker& walker = Add([](RagdollWalker&) {});

  template <class SetUp>
  RagdollWalker& Add(SetUp&& setUp) {
    auto& person = Instantiate(*Assets::Template("People/Person"));
    auto& made = *person.Get<RagdollWalker>();
    made.SetTarget(&goal);
    setUp(made);
    return made;
  }
  WalkerTest() { goal.SetPosition({0, 0, 8}); }

  SceneObject& Root(const RagdollWalker& one) const { return *one.Owner().Get<ActiveRagdollController>()->TargetRoot(); }
  Vec3 Place() const { return Root(walker).Position(); }
  Animator& Twin() const { return *Root(walker).InChildren<Animator>(); }
  bool Fights() const { return Twin().GetBool("Fight"); }
  float Speed() const { return Twin().GetFloat("Speed"); }
};

TEST_F(WalkerTest, WalksUpStopsInItsStanceAndFollows) {
  Pass(3);
  // Three seconds at 0.8 m/s make 2.4 m.
  EXPECT_NEAR(Place().z, 3 * 0.8f, 0.05f);
  EXPECT_EQ(Twin().StateName(), "Walk");
  Pass(3);
  // Another three seconds would lead to 4.8, but the walker stops 4 m short of the goal at 8.
  EXPECT_NEAR(Place().z, 4, 0.02f);
  EXPECT_TRUE(Fights());
  EXPECT_EQ(Twin().StateName(), "FightIdle");

  goal.SetPosition({0, 0, 8.4f});  // not worth a step
  Pass(1);
  EXPECT_NEAR(Place().z, 4, 0.02f);
  goal.SetPosition({0, 0, 9});
  Pass(3);
  EXPECT_NEAR(Place().z, 5, 0.02f);
  EXPECT_TRUE(Fights());
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
