// Explosive barrels: what lights them, and whom they throw.
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/explosive/BindExplosive.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

// A small level in which barrels, people and loose balls are set up. Most tests play the rope by
// calling the bindables or by making a BindCluster themselves; ThrowAndBind sends a real bola. All
// hangs below root, which is also the level root for effects.
struct BindExplosiveTest : testing::Test, Yard {
  SceneObject& root = *new SceneObject("Level");
  BolaLauncher& launcher = root.Add<BolaLauncher>();
  std::vector<Ref<IBindable>> targets;

  BindExplosiveTest() {
    LevelFx::SetLevelRoot(&root);
    root.Add<Level>();
    // A copy of its own, so that changes to it don't reach the loaded asset.
    launcher.config = std::make_shared<BolaConfig>(*Assets::Load<BolaConfig>("Tuning/Bola"));
  }
  // Barrels and people are also noted as targets, which matters to ThrowAndBind alone.
  BindExplosive& AddBarrel(Vec3 position = {}) {
    auto& barrel = Instantiate(*Assets::Template("Props/ExplosiveBarrel"), position, Quat(), &root);
    targets.push_back(barrel.Get<BindableProp>());
    return *barrel.Get<BindExplosive>();
  }
  RagdollBindable& AddPerson(Vec3 position) {
    auto& person =
        Instantiate(*Assets::Template("People/Mannequin"), position, Euler(0, 180, 0), &root).Add<RagdollBindable>();
    targets.push_back(&person);
    return person;
  }
  Rigidbody& AddBall(Vec3 position) {
    auto& ball = *new SceneObject("Ball", &root);
    ball.SetPosition(position);
    ball.Add<SphereCollider>();
    return ball.Add<Rigidbody>();
  }
  static BindableProp& PropOf(const BindExplosive& barrel) { return *barrel.Owner().Get<BindableProp>(); }
  // Calls just the last step of a bind. Hit is its counterpart: struck, but not bound yet.
  static void Bind(const BindExplosive& barrel) { PropOf(barrel).OnBound(Zero, Zero, Zero); }
  static void Hit(const BindExplosive& barrel) { PropOf(barrel).OnBindStarted(Zero, Zero); }
  // Makes a finished bundle, joints included, without any rope in flight.
  static BindCluster& Bundle(BindCluster::MemberList members) {
    auto config = std::make_shared<BolaConfig>();
    config->clusterMembersOnlyRollEnabled = false;  // it doesn't hop by itself
    auto& bundle = BindCluster::Create({.config = config, .members = std::move(members)});
    bundle.CreateJoints();
    return bundle;
  }
  // The upward speed at this moment. Gravity eats it up quickly, so read it within a few steps of
  // the blast.
  static float RiseOf(const RagdollBindable& person) { return person.ClusterAnchorBody()->Velocity().y; }

  void ThrowAndBind() {
    launcher.SetTargets(targets);
    Pass(0.1f);
    const Ref<BolaView> bola = launcher.Launch(std::vector<Vec2>{{340, 800}, {740, 800}});
    // The Ref turns empty if the bola vanishes, so it is tested before it is used. After 200 steps
    // the wait ends and the assertion fails instead of hanging.
    for (int i = 0; i < 200 && bola && !bola->IsBaked(); ++i) Pass(Step);
    ASSERT_TRUE(bola && bola->IsBaked());
  }
};

TEST_F(BindExplosiveTest, ABindLightsItsFuseAndItBlinksUntilItBlowsUp) {
  BindExplosive& barrel = AddBarrel();
  Rigidbody& ball = AddBall({1.5f, 0.5f, 0});
  Pass(0.1f);
  // Fetched anew each time, since the renderer may show another material while the fuse burns.
  const auto look = [&] { return barrel.Owner().Get<MeshRenderer>()->FirstMaterial(); };
  const auto lamps = std::make_shared<Texture>(1, 1);
  barrel.Owner().Get<MeshRenderer>()->OwnMaterial()->SetTexture("_EmissionMap", lamps);
  Bind(barrel);
  EXPECT_FALSE(barrel.TryIgniteExternally()) << "it burns already";
  EXPECT_EQ(look()->GetTexture("_EmissionMap"), Texture::White()) << "all of it blinks, not its lamps alone";
  const auto glow = [&] { return look()->GetColor("_EmissionColor").r; };
  int flashes = 0;
  float brightest = 0;
  // A flash is a rise through 0.7: from 0.2 to 0.9 counts, from 0.9 to 1.5 doesn't. The limit of
  // 100 flashes ends the loop should the barrel blink on without exploding.
  for (float before = 0; !barrel.HasExploded() && flashes < 100;) {
    Pass(Step);
    const float now = glow();
    flashes += before < 0.7f && now >= 0.7f;
    // exchange returns the earlier value and keeps the present one for the next round, so the line
    // above must come first.
    brightest = std::max(brightest, std::exchange(before, now));
  }
  EXPECT_NEAR(static_cast<float>(flashes), 12, 3) << "from 4 to 18 a second";
  EXPECT_GT(brightest, 3);
  EXPECT_EQ(glow(), 0);
  // The borrowed white map is given back after the blast.
  EXPECT_EQ(look()->GetTexture("_EmissionMap"), lamps);
  EXPECT_FALSE(barrel.Owner().Get<MeshRenderer>()->IsEnabled());
  EXPECT_FALSE(PropOf(barrel).AcceptsWrap());
  EXPECT_LT(Length(ball.Velocity()), 0.1f) << "lit by a bind, it blows up only those bound with it";
}

TEST_F(BindExplosiveTest, BlowsUpWithTheNextRopeThatWindsRoundItMeanwhile) {
  BindExplosive& barrel = AddBarrel();
  RagdollBindable &first = AddPerson({-0.6f, 0, 0}), &next = AddPerson({0.6f, 0, 0});
  Pass(0.1f);
  for (RagdollBindable* person : {&first, &next}) person->OnBindStarted(Zero, Zero);
  BindCluster& earlier = Bundle({&PropOf(barrel), &first});
  Bind(barrel);
  // The barrel leaves its first bundle and is claimed for another rope. While that claim is open
  // the blast waits, even 0.5 s beyond the fuse.
  earlier.ReleaseMember(PropOf(barrel));
  BindClusterRegistry::Claim(&PropOf(barrel));
  Pass(barrel.fuseSeconds + 0.5f);
  EXPECT_FALSE(barrel.HasExploded());
  // The new bundle ends the wait, and the blast throws its member rather than the one who was
  // bound earlier.
  Bundle({&PropOf(barrel), &next});
  Pass(2 * Step);
  EXPECT_TRUE(barrel.HasExploded());
  EXPECT_GT(RiseOf(next), 5);
  EXPECT_LT(RiseOf(first), 1);
}

TEST_F(BindExplosiveTest, FireSetsItOffAtOnceOrWithTheBind) {
  // They stand 20 m apart, so that no blast touches another barrel.
  BindExplosive &idle = AddBarrel(), &wrapped = AddBarrel({20, 0, 0}), &missed = AddBarrel({-20, 0, 0});
  EXPECT_TRUE(idle.TryDetonateNow());
  EXPECT_TRUE(idle.HasExploded() && idle.IgnitedExternally());
  EXPECT_FALSE(idle.TryDetonateNow() || idle.TryIgniteExternally() || idle.WillExplodeOnBind());

  // A barrel that is hit but not yet bound accepts the fire and merely arms itself, to go off
  // together with the bind.
  for (BindExplosive* barrel : {&wrapped, &missed}) {
    Hit(*barrel);
    EXPECT_TRUE(barrel->TryDetonateNow());
    EXPECT_TRUE(barrel->DetonateOnBoundArmed());
  }
  Pass(0.5f);
  EXPECT_FALSE(wrapped.HasExploded());
  Bind(wrapped);
  Pass(2 * Step);
  EXPECT_TRUE(wrapped.HasExploded());
  // The bind set it off in the end, so it doesn't count as lit from outside.
  EXPECT_FALSE(wrapped.IgnitedExternally());
  // If no bind follows, the armed barrel waits about 3 s: it is still whole after a little over
  // 2.8 s and gone 0.4 s later, this time as lit from outside.
  Pass(2.3f);
  EXPECT_FALSE(missed.HasExploded());
  Pass(0.4f);
  EXPECT_TRUE(missed.HasExploded() && missed.IgnitedExternally());

  BindExplosive& slippedOff = AddBarrel({0, 0, 20});
  Hit(slippedOff);
  // After 3.1 s the hit has lapsed, so fire works at once as on an idle barrel.
  Pass(3.1f);
  EXPECT_TRUE(slippedOff.TryDetonateNow());
  EXPECT_TRUE(slippedOff.HasExploded()) << "no bind is to come";

  BindExplosive& impatient = AddBarrel({40, 0, 0});
  // Armed without a hit: the next flame sets it off at once instead of lighting a fuse.
  impatient.ArmDetonateOnBound();
  EXPECT_TRUE(impatient.TryIgniteExternally());
  EXPECT_TRUE(impatient.HasExploded()) << "it has no fuse any more";
}

TEST_F(BindExplosiveTest, LitByFireItThrowsWhatIsNear) {
  BindExplosive& barrel = AddBarrel();
  Rigidbody &near = AddBall({1.5f, 0.5f, 0}), &far = AddBall({0, 0.5f, 6}), &fixed = AddBall({0, 0.5f, -1.5f});
  // Kinematic, so the blast must leave it alone though it is as close as the ball that flies.
  fixed.SetKinematic(true);
  RagdollBindable &tied = AddPerson({-1.5f, 0, 0}), &free = AddPerson({0, 0, 2});
  auto& crate = Instantiate(*Assets::Template("Props/Crate"), {1.5f, 0, 1.5f}, Quat(), &root);
  Pass(0.1f);
  tied.OnBindStarted(Zero, Zero);
  tied.OnBound(Zero, Zero, Zero);
  // A bound prop stays where it is, whereas the bound person is thrown like the free one.
  crate.Get<BindableProp>()->OnBound(Zero, Zero, Zero);
  // Time to come to rest, so that the speeds below stem from the blast.
  Pass(0.5f);
  barrel.TryDetonateNow();
  Pass(Step);
  // At 1.5 m two thirds of the full push arrive: 5 * 2 / 3 = 3.33 outward and 7 * 2 / 3 = 4.67
  // upward. The wider tolerance upward leaves room for gravity.
  EXPECT_NEAR(near.Velocity().x, 5 * 2 / 3.0f, 0.2f);
  EXPECT_NEAR(near.Velocity().y, 7 * 2 / 3.0f, 0.4f);
  EXPECT_LT(Length(far.Velocity()), 0.1f);
  EXPECT_EQ(fixed.Velocity(), Zero);
  EXPECT_LT(Length(crate.Get<Rigidbody>()->Velocity()), 0.5f) << "bound things stay";
  EXPECT_GT(RiseOf(tied), 2);
  EXPECT_GT(RiseOf(free), 2);
  EXPECT_TRUE(tied.IsBound());
}

TEST_F(BindExplosiveTest, WhomItThrowsStaysDown) {
  BindExplosive& barrel = AddBarrel();
  auto& person = *Instantiate(*Assets::Template("People/Man"), {1, 0, 0}, Quat(), &root).Get<RagdollBindable>();
  Pass(0.5f);
  barrel.TryDetonateNow();
  Pass(0.1f);
  EXPECT_GT(RiseOf(person), 2);
  // By now the man has been carried from x = 1 to beyond 1.5 and lies low. Five seconds later he
  // must still be down, though he was not bound.
  Pass(1.6f);
  EXPECT_GT(person.ClusterAnchorBody()->Position().x, 1.5f);
  EXPECT_LT(person.ClusterAnchorBody()->Position().y, 0.7f);
  EXPECT_FALSE(person.IsBound());
  Pass(5);
  EXPECT_LT(person.ClusterAnchorBody()->Position().y, 0.6f);
}

TEST_F(BindExplosiveTest, ItsBundleFliesAsItIsTold) {
  struct Case {
    BundleReaction reaction;
    float least, most;  // m/s upward
    bool staysBundled;
  };
  // The bands of speed tell the reactions apart. With None nobody is thrown and the two people
  // stay bundled, but the event still comes once.
  for (const Case& use : {Case{BundleReaction::LaunchTogether, 5, 11, false},
                          {BundleReaction::ReleaseAndScatter, 3.5f, 6, false},
                          {BundleReaction::None, -1, 1, true}}) {
    BindExplosive& barrel = AddBarrel();
    barrel.bundleReaction = use.reaction;
    // Even with no fuse the blast isn't part of OnBound; it follows in the next step.
    barrel.fuseSeconds = 0;
    RagdollBindable &left = AddPerson({-0.6f, 0, 0}), &right = AddPerson({0.6f, 0, 0});
    int told = 0;
    left.ClusterExplodedEvent.Add([&] { ++told; });
    Pass(0.1f);
    for (RagdollBindable* person : {&left, &right}) person->OnBindStarted(Zero, Zero);
    Bundle({&PropOf(barrel), &left, &right});
    Bind(barrel);
    EXPECT_FALSE(barrel.HasExploded()) << "the rope is to hang first";
    Pass(Step);
    EXPECT_TRUE(barrel.HasExploded());
    EXPECT_EQ(told, 1);
    for (const RagdollBindable* person : {&left, &right}) {
      EXPECT_GT(RiseOf(*person), use.least);
      EXPECT_LT(RiseOf(*person), use.most);
      EXPECT_EQ(BindClusterRegistry::TryGetBoundCluster(person) != nullptr, use.staysBundled);
    }
    // Whatever the reaction, the barrel itself is out of the bundle.
    EXPECT_FALSE(BindClusterRegistry::TryGetBoundCluster(&PropOf(barrel)));
    // The next case builds at the same place, so all three must be gone by then.
    for (SceneObject* gone : {&barrel.Owner(), &left.Owner(), &right.Owner()}) DestroyNow(gone);
  }
}

TEST_F(BindExplosiveTest, NoRopeHangsOnWhatIsGone) {
  for (const bool atPillar : {false, true}) {
    // Beside a pillar the barrel moves 0.6 m aside, so that one rope can take both.
    BindExplosive& barrel = AddBarrel({0, 0, atPillar ? 0.6f : 0});
    if (atPillar) targets.push_back(&AddPost<Pillar>({0, -0.01f, 0}, &root));
    ThrowAndBind();
    // One rope hangs here before the blast; otherwise finding none afterwards would prove nothing.
    EXPECT_EQ(root.AllInChildren<BolaView>().size(), 1u);
    const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&PropOf(barrel));
    // Holds without a pillar too if there is no bundle at all, since the null check comes first.
    EXPECT_EQ(bundle && bundle->HasPillar(), atPillar);
    Pass(1.5f);
    EXPECT_TRUE(barrel.HasExploded());
    EXPECT_TRUE(root.AllInChildren<BolaView>().empty());
    DestroyNow(&barrel.Owner());
    // The list still names the pillar and the destroyed barrel, which the next throw must not aim
    // at.
    targets.clear();
  }
}

TEST_F(BindExplosiveTest, LeavesABundleThatStillForms) {
  BindExplosive& barrel = AddBarrel();
  RagdollBindable& person = AddPerson({0.6f, 0, 0});
  // CreateJoints isn't called, so the bundle is still forming. The exploding barrel has to take
  // itself off the list of members and leave the person on it.
  auto& bundle = BindCluster::Create({.config = std::make_shared<BolaConfig>(), .members = {&PropOf(barrel), &person}});
  barrel.TryDetonateNow();
  EXPECT_EQ(bundle.Members(), (BindCluster::MemberList{&person}));
}

}  // namespace
}  // namespace Doduva::Bola
