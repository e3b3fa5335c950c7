// Birds carry off whoever is bound, and fly up when a bola comes.
#include "game/animals/hunters/BirdFlockCarryAway.h"
#include "game/animals/hunters/BirdFlockScatter.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/things/BindableCylinder.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {
namespace {

using Bola::BindCluster;
using Bola::BindClusterRegistry;
using Bola::PartId;
using Bola::RagdollBindable;

// Two people stand half a metre apart, and both are prey to one group of gulls. The prefab, the
// number of birds and the prey are set before the first frame passes.
struct Gulls : Bola::BindStage {
  std::vector<RagdollBindable*> people{&AddTarget({-0.25f, 0, 0}), &AddTarget({0.25f, 0, 0})};
  BirdFlockCarryAway& gulls = (new SceneObject("Gulls"))->Add<BirdFlockCarryAway>();

  Gulls() {
    gulls.birdPrefab = Assets::Template("Props/Gull");
    gulls.count = 3;
    gulls.prey = {people[0], people[1]};
    Pass(0.1f);
  }
  // Ties both people into one bundle, with or without a pillar. Both are wound, registered and
  // joined before the binding of either ends, so that nobody is bound while still outside the
  // bundle.
  void BindTogether(Bola::IStaticBindAnchor* pillar) {
    auto config = std::make_shared<Bola::BolaConfig>();
    config->clusterMembersOnlyRollEnabled = false;
    auto& bundle = BindCluster::Create({.config = config, .pillar = pillar, .members = {people[0], people[1]}});
    for (RagdollBindable* person : people) {
      Wind(*person, 0.7f, 1.1f);
      BindClusterRegistry::RegisterBoundMember(person, &bundle);
    }
    bundle.CreateJoints();
    for (RagdollBindable* person : people) EndBind(*person, 0.7f);
  }
  void WaitUntilTheyLeave() {
    // Gives up after 400 steps without failing; the checks that follow have to show whether the
    // birds left.
    for (int i = 0; i < 400 && gulls.CurrentPhase() != BirdFlockCarryAway::Phase::Leaving; ++i) World::Frame(Step);
  }
};

TEST_F(Gulls, CarryOffWhoeverIsBound) {
  Bind(*people[0], 0.7f, 1.1f);
  Pass(0.1f);
  EXPECT_EQ(gulls.CurrentPhase(), BirdFlockCarryAway::Phase::Arriving);
  // The flock on its way has already claimed him, so a second request is refused.
  EXPECT_FALSE(gulls.CarryOff(people[0])) << "he is taken";
  EXPECT_FALSE(gulls.IsGateOpen()) << "nobody wants to miss it";
  WaitUntilTheyLeave();
  EXPECT_TRUE(gulls.Holding());
  Pass(3);
  // The first head is above 3, out of reach of somebody standing; the second person, unbound,
  // stays on the ground.
  EXPECT_GT(HeightOf(*people[0], PartId::Head), 3);
  EXPECT_LT(HeightOf(*people[1], PartId::Head), 2);
  EXPECT_EQ(gulls.FlockCount(), 1);
  EXPECT_TRUE(gulls.IsGateOpen());
}

TEST_F(Gulls, CarryOffWhoeverIsFrozenIceAndAll) {
  Bind(*people[0], 0.7f, 1.1f);
  // The ice is put on and triggered directly, after the rope, so he is bound and frozen at once.
  Bola::ElementReactionApplier::AttachIce(people[0], true, 1)
      ->OnElementBindReaction(Assets::Load<Bola::BolaElementDefinition>("Elements/Ice"), Zero);
  WaitUntilTheyLeave();
  Pass(3);
  EXPECT_GT(HeightOf(*people[0], PartId::Head), 3);
}

TEST_F(Gulls, CarryABundleAsOne) {
  BindTogether(nullptr);
  WaitUntilTheyLeave();
  Pass(3);
  // Two bound people, but a single flock, because they form one load.
  EXPECT_EQ(gulls.FlockCount(), 1);
  const float a = HeightOf(*people[0], PartId::Torso), b = HeightOf(*people[1], PartId::Torso);
  // The lower of the two must be high as well, and the small difference shows that both are
  // lifted, not one dangling from the other.
  EXPECT_GT(std::min(a, b), 3);
  EXPECT_LT(std::abs(a - b), 1) << "nobody hangs far below";
}

TEST_F(Gulls, ShareNobodyWhomTheNextRopeHasTiedTogether) {
  for (RagdollBindable* person : people) Bind(*person, 0.7f, 1.1f);
  Pass(0.5f);
  // Bound one by one, each has a flock of his own. The bundle made next comes while those are
  // already under way, and the pair must still rise together.
  EXPECT_EQ(gulls.FlockCount(), 2);
  BindTogether(nullptr);
  WaitUntilTheyLeave();
  Pass(3);
  const float a = HeightOf(*people[0], PartId::Torso), b = HeightOf(*people[1], PartId::Torso);
  EXPECT_GT(std::min(a, b), 3);
  EXPECT_LT(std::abs(a - b), 1);
}

TEST_F(Gulls, LeaveWhoeverIsTiedToAPillar) {
  auto& post = (new SceneObject("Post"))->Add<Bola::BindableCylinder>();
  post.Owner().SetPosition({0, 0, 0.4f});
  BindTogether(&post);
  WaitUntilTheyLeave();
  // The pillar holds the bundle down, so the birds go without a load.
  EXPECT_FALSE(gulls.Holding());
  Pass(2);
  EXPECT_LT(HeightOf(*people[0], PartId::Head), 2);
}

TEST(BirdFlocks, TakeOffUprightAndBendTowardTheirWay) {
  using Carry = BirdFlockCarryAway;
  // Speed grows evenly over 1.2 s up to 3.2: after 0.6 s it is half, 1.6, and at 9 s it stays at
  // the limit.
  EXPECT_FLOAT_EQ(Carry::LeaveSpeed(0.6f, 1.2f, 3.2f), 1.6f);
  EXPECT_FLOAT_EQ(Carry::LeaveSpeed(9, 1.2f, 3.2f), 3.2f);
  EXPECT_LT(Distance(Carry::LeaveDirection(0, 0.8f, {3, 0, 0}), Up), 1e-4f);
  // Half of the 0.8 s gives the direction halfway between up and the way, 45 degrees; after the
  // full time it is level. The way's length of 3 does not matter.
  EXPECT_LT(Distance(Carry::LeaveDirection(0.4f, 0.8f, {3, 0, 0}), Normalize(Vec3(1, 1, 0))), 1e-4f);
  EXPECT_LT(Distance(Carry::LeaveDirection(0.9f, 0.8f, {3, 0, 0}), Right), 1e-4f);

  using Scatter = BirdFlockScatter;
  // A heading of 90 is positive x, the same way the camera looks, and earns the whole extra 1.5.
  // The camera's downward tilt is ignored, and flying toward it adds nothing but takes nothing off
  // either.
  EXPECT_FLOAT_EQ(Scatter::RiseFor(0.45f, 90, {5, -1, 0}, 1.5f), 1.95f) << "away from the camera";
  EXPECT_FLOAT_EQ(Scatter::RiseFor(0.45f, 270, {5, -1, 0}, 1.5f), 0.45f);
  // The picture runs from 0 to 1 with a margin of 0.08, so the edge is at 1.08. A negative depth
  // is behind the camera and outside even in the middle.
  EXPECT_FALSE(Scatter::OutsideView({1.07f, 0.5f, 3}, 0.08f));
  EXPECT_TRUE(Scatter::OutsideView({1.09f, 0.5f, 3}, 0.08f) && Scatter::OutsideView({0.5f, 0.5f, -3}, 0.08f));
}

TEST(BirdFlocks, ScatterOnce) {
  // Declared first, so the world is there before the flock is made and outlasts its use below.
  const NewWorld world;
  auto& flock = *new SceneObject("Flock");
  // The pigeons hang under the flock before the scatter component is added, so it finds them in
  // place when it starts.
  for (int i = 0; i < 3; ++i) Instantiate(*Assets::Template("Props/FlyingPigeon"), &flock);
  auto& scatter = flock.Add<BirdFlockScatter>();
  World::Frame(0.02f);
  EXPECT_EQ(scatter.CurrentPhase(), BirdFlockScatter::Phase::Resting);
  scatter.Scatter();
  const auto pass = [](float seconds) {
    for (float t = 0; t < seconds; t += 0.02f) World::Frame(0.02f);
  };
  pass(1);
  for (const SceneObject* bird : flock.Children()) EXPECT_GT(bird->Position().y, 1.5f);
  pass(6);
  EXPECT_EQ(scatter.CurrentPhase(), BirdFlockScatter::Phase::Gone);
  // Once gone, the birds still exist as children but are switched off.
  for (const SceneObject* bird : flock.Children()) EXPECT_FALSE(bird->IsActive());
}

}  // namespace
}  // namespace Doduva
