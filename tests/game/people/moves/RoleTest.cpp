/*
 * Starts small levels of people who have a role and checks which motion each is given and how it
 * is varied, from the seed up to the pose of the spine. StartLevel builds everybody under a level
 * that is switched off and then activates it, which is when the roles are handed out. From there
 * the role actor's choice shows in the walker's speed and in the animator. A role lasts until its
 * owner is bound or has to react, and then the usual controller and locomotion return. The
 * remaining tests look at the seeds, the catalogue of motions and the idle phases.
 */
#include <set>

#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "game/levels/Level.h"
#include "game/people/moves/EnemyRole.h"
#include "game/people/moves/EnemyRoleActor.h"
#include "game/people/moves/MotionLeaf.h"
#include "game/people/moves/MotionTree.h"
#include "game/people/moves/RagdollIdlePhaseOffset.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

struct RoleTest : testing::Test, Stage {
  // Plain pointers into the level, good only until that level is destroyed. The twin is the
  // animator below the controller's target root, whose pose the tests read.
  struct Player {
    EnemyRoleActor* actor;
    RagdollWalker* walker;
    Animator* twin;
  };

  // A level of so many people with one role, as it starts.
  std::vector<Player> StartLevel(int count, const std::string& role, Gait gait) {
    // Role and gait are written into the template itself, so every copy has them before it first
    // wakes. The doubled braces are single ones once fmt has filled in the text.
    const Ref<SceneObject> stored = Assets::TemplateFromText(
        fmt::format(
            R"({{ "template": "People/Person", "EnemyRoleActor": {{ "role": "People/Roles/{}" }}, "RagdollWalker": {{ "gait": "{}" }} }})",
            role, ToText(gait)),
        "Actor");
    level = new SceneObject("Level_007_Plaza(Clone)");
    // Off while people are added, so nobody starts before the whole level is there and each has a
    // target.
    level->SetActive(false);
    level->Add<Level>();
    std::vector<Player> people;
    for (int i = 0; i < count; ++i) {
      SceneObject& person = Instantiate(*stored, level.get());
      auto& walker = *person.Get<RagdollWalker>();
      walker.SetTarget(&goal);
      // The level is still off here, so the search for the animator has to include inactive
      // objects.
      people.push_back(
          {person.Get<EnemyRoleActor>(), &walker,
           person.Get<ActiveRagdollController>()->TargetRoot()->InChildren<Animator>(Search::IncludeInactive)});
    }
    level->SetActive(true);
    return people;
  }
  SceneObject& goal = *new SceneObject("Goal");
  Ref<SceneObject> level;
  // 50 m away, so nobody arrives and stops while a test is running.
  RoleTest() { goal.SetPosition({0, 0, 50}); }
};

TEST_F(RoleTest, EveryStartGivesTheSamePeopleTheSameMotions) {
  std::vector<std::pair<const MotionLeaf*, float>> first;
  for (int start = 0; start < 2; ++start) {
    std::vector<std::pair<const MotionLeaf*, float>> now;
    for (const Player& player : StartLevel(8, "Dancer", Gait::Idle)) {
      ASSERT_TRUE(player.actor->IsAssigned());
      EXPECT_EQ(player.actor->LevelKey(), "Level_007_Plaza");
      now.emplace_back(player.actor->Leaf(), player.actor->Jitter().phase01);
    }
    if (start == 0) first = now;
    EXPECT_EQ(now, first);
    // The old level has to go before the next is built, and the frame lets that take effect.
    // Otherwise the second start would not begin from the same state.
    Destroy(level.get());
    World::Frame(Step);
  }
  std::set<const MotionLeaf*> leaves;
  std::set<float> phases;
  for (const auto& [leaf, phase] : first) leaves.insert(leaf), phases.insert(phase);
  // Eight people may share motions, but not all of them. Their phases have to differ from person
  // to person.
  EXPECT_GE(leaves.size(), 3u);
  EXPECT_EQ(phases.size(), first.size());
}

TEST_F(RoleTest, NobodyWalksInStep) {
  const auto people = StartLevel(4, "Passerby", Gait::Walk);
  Pass(0.3f);
  std::set<int> phases;
  for (const Player& player : people) {
    EXPECT_FALSE(player.walker->RolePhasePending());
    EXPECT_EQ(player.twin->StateName(), "Walk");
    EXPECT_NEAR(player.walker->LocomotionSpeed(), 0.8f * player.actor->Jitter().speedFactor, 1e-4f);
    // The clip runs faster by the same factor as the walk. At a factor of 1.05 he walks 0.84 m/s
    // and his steps keep up with the ground.
    EXPECT_NEAR(player.twin->GetFloat("LocoSpeedMul"), player.actor->Jitter().speedFactor, 1e-4f);
    // Only the part within the loop counts, cut into 50 slices: 3.27 becomes 0.27 and slice 13.
    // Two people in one slice would be walking in step.
    phases.insert(FloorToInt(Repeat(player.twin->NormalizedTime(), 1) * 50));
  }
  EXPECT_EQ(phases.size(), people.size());
}

TEST_F(RoleTest, HoldsItselfInItsOwnWayUntilItIsBound) {
  const Player player = StartLevel(1, "Undead", Gait::Walk).front();
  Pass(0.5f);
  const auto& body = *player.actor->Owner().Get<ActiveRagdollController>();
  const SceneObject* spine = player.twin->Bone("Spine");
  const Quat bent = spine->LocalRotation();
  // Evaluating again puts the bare clip back on the bones, so the rotation has to be copied
  // before. What differs between the two is the bend that the role adds.
  player.twin->Evaluate();
  const MotionJitter jitter = player.actor->Jitter();
  const Quat bend = Inverse(spine->LocalRotation()) * bent;
  // Lean and side tilt stand at right angles, so small ones add up like the sides of a triangle: 3
  // and 4 degrees make about 5.
  EXPECT_NEAR(Angle(bend, Quat()), std::hypot(jitter.spineLeanDeg, jitter.spineSideDeg), 0.3f);
  // Leaning is forward, and to the side is to the right.
  const Quat turned = spine->Rotation() * bend * Inverse(spine->Rotation());
  // The bend is known in the bone's own axes. It is turned into the world's and then into the
  // person's, where z is forward and x is right.
  const Vec3 top = player.actor->Owner().DirectionToLocal(turned * Up);
  EXPECT_EQ(top.z > 0, jitter.spineLeanDeg > 0);
  EXPECT_EQ(top.x > 0, jitter.spineSideDeg > 0);

  player.walker->StopAdvancing();
  player.walker->MarkBound();
  // These three calls are what binding does to a walker. Afterwards the body no longer follows the
  // animation and no role is left to drop.
  player.actor->Owner().Get<ActiveRagdollController>()->EnsureDynamicMode();
  Pass(0.1f);
  EXPECT_FALSE(body.IsAnimDrivenPreBind());
  EXPECT_EQ(player.twin->Controller()->name, "Person");
  EXPECT_FALSE(player.walker->DropRoleBeforeReaction());
}

TEST_F(RoleTest, DropsItsRoleToReact) {
  const Player player = StartLevel(1, "Thief", Gait::Walk).front();
  EXPECT_EQ(player.walker->locomotionSet->name, "Sneaky");
  player.walker->SetLocomotion(nullptr, Gait::Walk);  // told so twice, it still knows what it was before
  player.walker->clipSelection = LocomotionClipSelection::Index;
  EXPECT_TRUE(player.walker->DropRoleBeforeReaction());
  // The first call gives the role up and says so; the second finds nothing and must not undo
  // anything.
  EXPECT_FALSE(player.walker->DropRoleBeforeReaction());
  EXPECT_EQ(player.walker->locomotionSet->name, "Normal");
  EXPECT_EQ(player.twin->Controller()->name, "Person");
  Pass(0.5f);
  EXPECT_FLOAT_EQ(player.walker->LocomotionSpeed(), 0.8f);
}

TEST_F(RoleTest, WalksAsUsualWhenTheRoleHasNothingForItsGait) {
  const Player player = StartLevel(1, "Dancer", Gait::Walk).front();
  // The dancer has motions for standing but none for walking, so no role is assigned and the speed
  // stays at exactly 0.8, without a factor.
  EXPECT_FALSE(player.actor->IsAssigned());
  Pass(0.5f);
  EXPECT_FLOAT_EQ(player.walker->LocomotionSpeed(), 0.8f);
}

TEST(MotionRoleResolverTest, NamesAndChances) {
  // Blanks and every "(Clone)" at the end go, so a copy of a copy has the same key as the level
  // itself.
  EXPECT_EQ(MotionRoleResolver::LevelKey("  Ranch (Clone) (Clone) "), "Ranch");
  EXPECT_EQ(MotionRoleResolver::LevelKey(""), "");
  // An exact value is asked for, so that a change to the mixing doesn't go unnoticed.
  EXPECT_EQ(MotionRoleResolver::Mix(1), 0x514E28B7u);
  EXPECT_NE(MotionRoleResolver::Seed("Ranch", 3), MotionRoleResolver::Seed("Ranch", 4));
  MotionJitterProfile::Widths always = MotionJitterProfile::Subtle;
  // A chance of 1 mirrors every time, but only where mirroring is allowed. The flag outweighs the
  // chance, whatever the seed.
  always.mirrorChance = 1;
  for (int i = 0; i < 100; ++i) {
    const std::uint32_t seed = MotionRoleResolver::Seed("Ranch", i);
    EXPECT_NEAR(MotionRoleResolver::MakeJitter(MotionJitterProfile::Resolve(nullptr), true, seed).speedFactor, 1,
                0.08f);
    EXPECT_FALSE(MotionRoleResolver::MakeJitter(always, false, seed).mirrored);
    EXPECT_TRUE(MotionRoleResolver::MakeJitter(always, true, seed).mirrored);
  }
}

TEST_F(RoleTest, TheCatalogueKnowsEveryMotion) {
  const auto tree = Assets::Load<MotionTree>(MotionTree::AssetPath);
  const auto leaves = tree->AllLeaves();
  // Equal counts show a motion that was stored but never entered in the tree.
  EXPECT_EQ(leaves.size(), Assets::LoadAll<MotionLeaf>("Motions").size());
  for (const auto& leaf : leaves) {
    ASSERT_TRUE(leaf && leaf->clip && leaf->overrideController);
    // The clip has to sit in the very slot the leaf names, or the controller would play something
    // else there.
    EXPECT_EQ(leaf->overrideController->ClipNamed(MotionLeaf::SlotKeyFor(leaf->slot)), leaf->clip) << leaf->name;
  }
  const auto place = tree->TryLocate(Assets::Load<MotionLeaf>("Motions/Floss").get());
  ASSERT_TRUE(place);
  EXPECT_EQ(place->category, MotionCategory::Play);
  EXPECT_EQ(place->action->id, "Dance");
  EXPECT_FALSE(tree->TryLocate(nullptr));
  EXPECT_EQ(MotionTree::CategoryDisplayName(MotionCategory::Work), "作業");
}

TEST_F(RoleTest, NeighboursDontBreatheInStep) {
  std::set<int> phases;
  for (int i = 0; i < 5; ++i) {
    SceneObject& person = Instantiate(*Assets::Template("People/Person"));
    person.Get<RagdollWalker>()->SetLocomotion(nullptr, Gait::Idle);
    World::Frame(Step);
    // Each is read after one frame of its own, so without an offset all five would show the same
    // time.
    phases.insert(FloorToInt(person.InChildren<Animator>()->NormalizedTime() * 100));
  }
  EXPECT_EQ(phases.size(), 5u);
  EXPECT_EQ(RagdollIdlePhaseOffset::PhaseForIndex(2, 4), 0.5f);
  // The phase is the index divided by the count, and a full round starts again at 0.
  EXPECT_EQ(RagdollIdlePhaseOffset::PhaseForIndex(4, 4), 0);
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
