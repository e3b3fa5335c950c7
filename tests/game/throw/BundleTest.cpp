// Several people bound by one throw.
#include <set>

#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/rope/BolaSimulation.h"
#include "game/things/BindableProp.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

using PartId = RagdollBindable::PartId;

// The members are made in the order they are written, and level and launcher are put on root, so
// root has to stay first.
struct BundleTest : testing::Test, Yard {
  SceneObject& root = *new SceneObject("Level");
  Level& level = root.Add<Level>();
  BolaLauncher& launcher = root.Add<BolaLauncher>();
  std::vector<Ref<IBindable>> targets;

  BundleTest() {
    LevelFx::SetLevelRoot(&root);
    level.wrapFxV2 = true;
    // A copy of its own, because tests switch flags in it; writing to the loaded tuning would
    // change an object that others may hold.
    launcher.config = std::make_shared<BolaConfig>(*Assets::Load<BolaConfig>("Tuning/Bola"));
  }
  // Also puts the person among the targets, which take effect only at the next Throw.
  RagdollBindable& AddPerson(Vec3 position) {
    auto& person =
        Instantiate(*Assets::Template("People/Mannequin"), position, Euler(0, 180, 0), &root).Add<RagdollBindable>();
    targets.push_back(&person);
    return person;
  }
  // Left, middle and right, with the middle one 0.3 m farther back. The tests rely on this order
  // when they compare 0 with 2 as the outer two.
  std::vector<RagdollBindable*> AddThree() {
    return {&AddPerson({-0.6f, 0, 0}), &AddPerson({0, 0, 0.3f}), &AddPerson({0.6f, 0, 0})};
  }

  // Screen points; 930 is the chest of somebody amid the yard.
  BolaView& Throw(Vec2 from = {340, 930}, Vec2 to = {740, 930}) {
    // Hands over the list afresh each time, so a test can change who is in reach between two
    // throws.
    launcher.SetTargets(targets);
    Pass(0.1f);
    return *launcher.Launch(std::vector<Vec2>{from, to});
  }
  static void PassUntilBound(const BolaView& bola) {
    for (int i = 0; i < 200 && !bola.IsBaked(); ++i) Pass(Step);
    // A fatal failure here leaves only this helper; the test that called it runs on.
    ASSERT_TRUE(bola.IsBaked());
  }
  static Vec3 HipsOf(const RagdollBindable& person) { return person.ClusterAnchorBody()->Position(); }
  // Unit vector from hips to head, so its y is the cosine of the lean: 1 is upright and 0 is
  // lying.
  static Vec3 TrunkOf(const RagdollBindable& person) {
    return Normalize(person.controller->Part(PartId::Head)->body->Position() - HipsOf(person));
  }
};

TEST_F(BundleTest, ThreePeopleHopAndToppleAsOne) {
  const auto people = AddThree();
  int bounds = 0;
  // Attached before the throw, as the bind happens while its steps pass.
  for (RagdollBindable* person : people) person->BoundEvent().Add([&](IBindable&) { ++bounds; });
  BolaView& bola = Throw();
  PassUntilBound(bola);
  BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(people[0]);
  ASSERT_TRUE(bundle);
  EXPECT_EQ(bounds, 3);
  EXPECT_EQ(bundle->Members().size(), 3u);
  for (RagdollBindable* person : people) {
    EXPECT_EQ(BindClusterRegistry::TryGetBoundCluster(person), bundle);
    // A claim lasts only until the bind is done; after that the bundle itself tells whose they
    // are.
    EXPECT_FALSE(BindClusterRegistry::IsClaimed(person));
    EXPECT_EQ(person->ClusterAnchorBody()->Owner().Get<ConfigurableJoint>()->Connected(), bundle->AnchorBody());
  }
  // They began 1.2 m apart, so the outer two must have been drawn together.
  EXPECT_LT(Distance(HipsOf(*people[0]), HipsOf(*people[2])), 0.8f);
  std::set<float> turns;  // at which they scream
  for (const RagdollBindable* person : people) turns.insert(person->ClusterScreamOrder01());
  // Three people are spread evenly from 0 to 1. A set drops duplicates, so two with the same turn
  // would leave fewer than three values.
  EXPECT_EQ(turns, (std::set<float>{0, 0.5f, 1}));

  const float ground = bundle->TryGetBundleCenterOfMass()->y;
  float highest = ground;
  for (int i = 0; i < 200; ++i) {
    Pass(Step);
    highest = std::max(highest, bundle->TryGetBundleCenterOfMass()->y);
    const Vec3 middle = (HipsOf(*people[0]) + HipsOf(*people[1]) + HipsOf(*people[2])) / 3.0f;
    // The mean direction of the three trunks serves as the bundle's own axis, and the limits hold
    // while it topples as well as while it stands.
    const Vec3 trunk = Normalize(TrunkOf(*people[0]) + TrunkOf(*people[1]) + TrunkOf(*people[2]));
    for (const RagdollBindable* person : people) {
      ASSERT_LT(std::abs(Dot(HipsOf(*person) - middle, trunk)), 0.25f) << i;  // side by side, however they lie
      ASSERT_LT(Distance(HipsOf(*person), middle), 0.5f) << i;
    }
    // The coil should stay around 0.2 m from the hips toward the heads, which shows that the rope
    // goes along with the bodies.
    ASSERT_LT(Distance(*bola.TryGetCoilCenter(), middle + trunk * 0.2f), 0.3f) << i;
  }
  EXPECT_GT(highest, ground + 0.15f);
  // More than 50 degrees from upright for each of them, measured after 200 steps.
  for (const RagdollBindable* person : people) EXPECT_GT(Angle(TrunkOf(*person), Up), 50);
  EXPECT_TRUE(bola.ClusterFollowActive());
}

TEST_F(BundleTest, WhoIsTiedToACrateStaysUprightWithIt) {
  const std::array people{&AddPerson({-0.6f, 0, 0}), &AddPerson({0.6f, 0, 0})};
  SceneObject& crate = Instantiate(*Assets::Template("Props/Crate"), {0, 0, 0.1f}, {}, &root);
  crate.SetLocalScale(0.7f);
  auto& thing = *crate.Get<BindableProp>();
  thing.radius = 0.43f;
  thing.height = 0.7f;
  targets.push_back(&thing);
  // Between the heights used for chest and knees, so that the stroke meets the low crate as well
  // as the people.
  PassUntilBound(Throw({340, 850}, {740, 850}));
  ASSERT_TRUE(BindClusterRegistry::TryGetBoundCluster(&thing));
  Pass(3);
  // A y of 0.7 is a lean of about 45 degrees; three people without a crate have to pass 50 in the
  // test above.
  for (const RagdollBindable* person : people) EXPECT_GT(TrunkOf(*person).y, 0.7f);
}

TEST_F(BundleTest, PeopleHangCloseBelowWhatCarriesThem) {
  const auto people = AddThree();
  PassUntilBound(Throw());
  Pass(3);
  BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(people[0]);
  ASSERT_TRUE(bundle);
  // From here the test moves the returned body itself, 0.03 m in each of 100 steps and so 3 m up,
  // and the people have to follow through their joints.
  Rigidbody* carried = bundle->BeginRigidCarry();
  for (int i = 0; i < 100; ++i) {
    carried->MoveTo(carried->Position() + Vec3(0, 0.03f, 0));
    Pass(Step);
  }
  Pass(1);
  // After a second of rest the hips may hang at most 0.4 m below the carried body.
  for (const RagdollBindable* person : people) EXPECT_GT(HipsOf(*person).y, carried->Position().y - 0.4f);
}

// Where ropes don't follow the outline, they are laid on it once the bundle has come to rest.
TEST_F(BundleTest, RopesAreLaidAnewAtRest) {
  // Both are switched off: the rope doesn't follow the bundle's outline, and the people don't
  // roll.
  launcher.config->wrapFxClusterFollowEnabled = launcher.config->clusterMembersOnlyRollEnabled = false;
  AddThree();
  BolaView& bola = Throw();
  PassUntilBound(bola);
  EXPECT_FALSE(bola.ClusterFollowActive());
  std::string told;
  // Keeps the last matching line, overwriting those before it. The listener writes to a local
  // string, so it has to be taken off before the test ends.
  const int listener = Log::Listen([&](const Log::Line& line) {
    if (line.text.starts_with("[BindCluster]")) told = line.text;
  });
  Pass(3.1f);
  Log::StopListening(listener);
  // The line has to report all three members and one coil laid out of one.
  EXPECT_TRUE(told.ends_with("members=3 coils=1/1")) << told;
}

TEST_F(BundleTest, OnlyWhoCanMoveGathersAfterTheBind) {
  level.levelFeatureKeys = {std::string(LevelFeatureKeys::ClusterBoundAtWrapEnd)};
  const auto people = AddThree();
  PassUntilBound(Throw());
  people[0]->ClusterAnchorBody()->SetKinematic(true);  // frozen, say
  // Gathering moves the point where a person's joint holds on to the bundle, so that point shows
  // who is being drawn in, even before the body has moved far.
  const auto jointPoint = [&](int i) {
    return people[static_cast<std::size_t>(i)]
        ->ClusterAnchorBody()
        ->Owner()
        .Get<ConfigurableJoint>()
        ->ConnectedAnchor();
  };
  const Vec3 frozen = jointPoint(0), free = jointPoint(2);
  Pass(0.6f);
  // Exactly equal, since somebody who can't move must not be gathered at all; the free one has to
  // shift by more than 2 cm in the same 0.6 s.
  EXPECT_EQ(jointPoint(0), frozen);
  EXPECT_GT(Distance(jointPoint(2), free), 0.02f);
}

TEST_F(BundleTest, ALaterThrowTakesThemOver) {
  launcher.config->clusterMembersOnlyRollEnabled = false;  // they stay upright
  RagdollBindable &left = AddPerson({-0.9f, 0, 0}), &middle = AddPerson({-0.3f, 0, 0});
  BolaView& first = Throw({260, 930}, {560, 930});
  PassUntilBound(first);
  // Held by a Ref so that the bundle's end can be seen later, when this turns empty.
  const Ref<BindCluster> early = BindClusterRegistry::TryGetBoundCluster(&left);
  ASSERT_TRUE(early);
  EXPECT_EQ(BindClusterRegistry::TryGetBoundCluster(&middle), early.get());

  // With only one of them in reach
  RagdollBindable& right = AddPerson({0.75f, 0, 0});
  // Leaves out the person on the left, so the second throw can take only one of the first two and
  // the early bundle lives on with the other.
  targets = {&middle, &right};
  PassUntilBound(Throw({500, 930}, {800, 930}));
  BindCluster* late = BindClusterRegistry::TryGetBoundCluster(&right);
  ASSERT_TRUE(late && late != early.get());
  EXPECT_EQ(BindClusterRegistry::TryGetBoundCluster(&middle), late);
  EXPECT_EQ(BindClusterRegistry::TryGetBoundCluster(&left), early.get());
  // The joint to the early bundle has to be gone; with two, both bundles would pull at the same
  // hips.
  EXPECT_EQ(middle.ClusterAnchorBody()->Owner().GetAll<ConfigurableJoint>().size(), 1u);

  // The last one, too: the first bundle's rope goes on to the new one and tightens round it.
  targets = {&left, &middle};
  PassUntilBound(Throw({260, 930}, {660, 930}));
  // Its last member has been taken away, so the early bundle ends, while its rope is handed to the
  // new one and not destroyed with it.
  EXPECT_FALSE(early);
  BindCluster* last = BindClusterRegistry::TryGetBoundCluster(&left);
  ASSERT_TRUE(last);
  EXPECT_EQ(first.Owner().Parent(), &last->Owner());
  EXPECT_TRUE(first.ClusterFollowActive());
  Pass(1);
  EXPECT_LT(Distance(*first.TryGetCoilCenter(), *last->TryGetBundleCenterOfMass()), 0.5f);
}

// She would take the rope along, and leave him bound by nothing.
enum class Leaves { Falling, Shocked, Carried };
struct LeavingNeighbourTest : BundleTest, testing::WithParamInterface<Leaves> {};
INSTANTIATE_TEST_SUITE_P(All, LeavingNeighbourTest, testing::Values(Leaves::Falling, Leaves::Shocked, Leaves::Carried));
TEST_P(LeavingNeighbourTest, DoesntJoin) {
  RagdollBindable& leaving = AddPerson({-0.3f, 0, 0.8f});
  PassUntilBound(Throw({260, 930}, {560, 930}));
  // Being held lasts, so it is set once before the throw; the two other ways of leaving are
  // brought about anew in each step below.
  if (GetParam() == Leaves::Carried) leaving.Hold(launcher, {.struggles = true, .drifts = false});
  RagdollBindable& standing = AddPerson({0.3f, 0, 0});
  const BolaView& bola = Throw({500, 930}, {800, 930});
  for (int i = 0; i < 200 && !standing.IsCaught(); ++i) {
    // For falling, the speed swings between 3 m/s up and down from step to step, so she is always
    // moving fast and yet stays about where she was, within reach of the stroke.
    for (const auto& part : leaving.controller->Parts())
      if (GetParam() == Leaves::Shocked)
        part.body->SetKinematic(true);
      else if (GetParam() == Leaves::Falling)
        part.body->SetVelocity({0, i % 2 ? -3.0f : 3.0f, 0});
    Pass(Step);
  }
  PassUntilBound(bola);
  EXPECT_TRUE(standing.IsBound());
  // Caught alone: a single person is bound without any bundle, which shows that the neighbour was
  // left out.
  EXPECT_FALSE(BindClusterRegistry::TryGetBoundCluster(&standing));
}

TEST_F(BundleTest, HeadsStayApartWhenALaterThrowTakesThemOver) {
  launcher.config->clusterMembersOnlyRollEnabled = false;
  for (const float x : {-0.5f, 0.0f, 0.5f})
    targets.emplace_back(
        Instantiate(*Assets::Template("People/Granny"), {x, 0, 0}, Euler(0, 180, 0), &root).Get<RagdollBindable>());
  PassUntilBound(Throw({340, 840}, {740, 840}));
  const auto* suit = ActiveRagdoll::SuitVisualRetarget::FindBodyRetarget(dynamic_cast<Component*>(targets[0].get()));
  // The neck's turn applied to the up direction, so its angle to Up is how far the head leans.
  const auto lean = [&] { return suit->NeckLean() * Up; };
  const Ref<BindCluster> early = BindClusterRegistry::TryGetBoundCluster(targets[0].get());
  Pass(1);
  // Makes sure that there is a lean to lose; without one the check for jumps below would prove
  // nothing.
  EXPECT_GT(Angle(lean(), Up), 4);
  Throw({340, 840}, {740, 840});
  // Runs until the first bundle is gone, because the lean has to pass from the old bundle to the
  // new one without a break; 3 degrees a step is the most it may change.
  for (int i = 0; i < 200 && early; ++i) {
    const Vec3 before = lean();
    Pass(Step);
    EXPECT_LT(Angle(lean(), before), 3) << "jumps at " << i;
  }
  EXPECT_FALSE(early);
}

TEST_F(BundleTest, TheirRopeSlidesIntoPlaceAtALaterThrow) {
  level.levelFeatureKeys = {std::string(LevelFeatureKeys::TiltBlendTangle)};
  launcher.config->clusterMembersOnlyRollEnabled = false;
  AddPerson({-0.9f, 0, 0});
  AddPerson({-0.4f, 0, 0.1f});
  // Falls 200 over a width of 300, and the later one 240 over 480, so the two ropes lie at
  // different slants and the first has to turn into its new place.
  const BolaView& first = Throw({260, 1030}, {560, 830});
  PassUntilBound(first);
  const Ref<BindCluster> early = BindClusterRegistry::TryGetBoundCluster(targets[0].get());
  const BolaView& second = Throw({300, 1050}, {780, 810});
  std::vector<Vec3> before;
  for (int i = 0; i < 200 && !second.IsBaked(); ++i) {
    Pass(Step);
    std::vector<Vec3> now;
    for (std::size_t p = 0; p < first.Owner().Get<LineRenderer>()->points.size(); ++p)
      now.push_back(first.RopePointWorld(static_cast<int>(p)));
    // Point by point against the step before. The first round has nothing to compare with, and the
    // rope may not lose points in between, since the older count is used for both.
    for (std::size_t p = 0; p < before.size(); ++p) ASSERT_LT(Distance(now[p], before[p]), 0.12f) << "jumps at " << i;
    before = std::move(now);
  }
  EXPECT_TRUE(second.IsBaked());
  EXPECT_FALSE(early);
}

TEST_F(BundleTest, SomebodyBesideAPillar) {
  RagdollBindable& person = AddPerson({0.25f, 0, 0.6f});  // behind it
  // Keeps the person on the spot, so that any way it makes afterwards comes from the rope.
  person.Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
  Pillar& pillar = AddPost<Pillar>({0, -0.01f, 0}, &root);
  targets.push_back(&pillar);
  const BolaView& bola = Throw();
  PassUntilBound(bola);
  BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&person);
  ASSERT_TRUE(bundle && bundle->HasPillar());
  // A pillar takes the place of the movable body that bundles of people hang from.
  EXPECT_FALSE(bundle->AnchorBody());
  EXPECT_TRUE(pillar.isBound);
  Pass(2);
  // The pillar stands at the origin, so this flat vector is the way from it to the person: its
  // length is the distance and its direction the side.
  const Vec3 at = Flat(HipsOf(person));
  EXPECT_LT(Length(at), 0.6f);
  EXPECT_LT(Angle(at, Flat(bola.Sim()->HitPoint())), 45);  // drawn round to the side that was hit
  EXPECT_LT(Angle(TrunkOf(person), Up), 30);

  // Without its pillar the bundle has to dissolve within one step and take the joint at the hips
  // along, or the person would stay tied to nothing.
  DestroyNow(&pillar.Owner());
  Pass(Step);
  EXPECT_FALSE(BindClusterRegistry::TryGetBoundCluster(&person));
  EXPECT_FALSE(person.ClusterAnchorBody()->Owner().Get<ConfigurableJoint>());
}

TEST_F(BundleTest, WhoIsTiedToAnotherPillarTakesTheRopeOffTheFirst) {
  RagdollBindable& person = AddPerson({0, 0, 0});
  Pillar &left = AddPost<Pillar>({-0.5f, -0.01f, 0}, &root), &right = AddPost<Pillar>({0.5f, -0.01f, 0}, &root);
  std::vector<Ref<BolaView>> ropes;
  // Twice to the left one and then to the right. Each throw is offered just one pillar, and at the
  // end neither rope from the left may be left.
  for (Pillar* pillar : {&left, &left, &right}) {
    targets = {&person, pillar};
    ropes.emplace_back(&Throw());
    PassUntilBound(*ropes.back());
    EXPECT_EQ(ropes.back()->ClusterPillar(), pillar);
  }
  EXPECT_FALSE(ropes[0] || ropes[1]);
}

TEST_F(BundleTest, SomebodyUnderABeam) {
  RagdollBindable& person = AddPerson({0, 0, 0});
  Pillar& beam = AddPost<Pillar>({-1.5f, 1.6f, 0}, &root);
  // Lays the pillar's long axis along x, which makes a beam of it at a height of 1.6 m.
  beam.Owner().SetRotation(FromToRotation(Up, Right));
  beam.radius = 0.08f;
  beam.height = 3;
  targets.push_back(&beam);

  // Across it: the person alone
  const BolaView& across = Throw();
  PassUntilBound(across);
  EXPECT_TRUE(person.IsBound());
  // A stroke across the beam binds the person but must not tie it to the beam.
  EXPECT_FALSE(BindClusterRegistry::TryGetBoundCluster(&person));

  // Along it, and somebody else
  DestroyNow(&person.Owner());
  RagdollBindable& other = AddPerson({0, 0, 0});
  // Upward this time, from 900 to 1300 at one x, so that the rope's axis runs along the beam.
  const BolaView& along = Throw({700, 900}, {700, 1300});
  PassUntilBound(along);
  BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(&other);
  ASSERT_TRUE(bundle && bundle->UsesBeamAnchor());
  Pass(2);
  EXPECT_GT(HipsOf(other).y, 1);
  // Either direction will do, as the head may end up at the left or the right of the beam.
  EXPECT_LT(std::min(Angle(TrunkOf(other), Right), Angle(TrunkOf(other), -Right)), 30);
  float highest = 0;  // the rope lies on the beam
  for (std::size_t i = 0; i < along.Owner().Get<LineRenderer>()->points.size(); ++i)
    highest = std::max(highest, along.RopePointWorld(static_cast<int>(i)).y);
  // The limit is 1.6 + 0.08 + 0.15 = 1.83 m, so the rope may lie on top of the beam but not float
  // above it.
  EXPECT_LT(highest, 1.6f + beam.radius + 0.15f);
}

// ---- What levels may wish -----------------------------------------------------------------------------

struct Wish {
  // One wish of a level: the keys it sets and what they should do to the pause before the bind and
  // to the hop.
  std::vector<std::string_view> keys;
  float height;   // of the stroke
  Vec2 settle;    // s from wrapped up to bound, least and most
  float upSpeed;  // m/s at the bind, at least
};
struct BundleWishTest : BundleTest, testing::WithParamInterface<Wish> {};

TEST_P(BundleWishTest, SettlesAndHops) {
  const Wish& wish = GetParam();
  level.levelFeatureKeys.assign(wish.keys.begin(), wish.keys.end());
  // Without the random spread the speed at the bind depends on the keys alone and can be held
  // against a number.
  launcher.config->clusterMembersOnlyRollSpeedJitter = 0;
  const auto people = AddThree();
  float wrapped = 0, bound = 0;
  // The first event marks the end of the wrap and the second the finished bind; their difference
  // is the settling time. Both are hung on the same person.
  people[0]->BindReactionEvent.Add([&](IBindable&) { wrapped = Time::Now(); });
  people[0]->BoundEvent().Add([&](IBindable&) { bound = Time::Now(); });
  PassUntilBound(Throw({340, wish.height}, {740, wish.height}));
  // Allows 0.03 s either way, so a wish of 0.25 to 0.9 passes from 0.22 to 0.93 s.
  EXPECT_GE(bound - wrapped, wish.settle.x - 0.03f);
  EXPECT_LE(bound - wrapped, wish.settle.y + 0.03f);
  // Read right after the bind, while the hop is fresh. With 3.8 * 1.15 = 4.37 wished for, the
  // bundle has to rise faster than 3.97 m/s.
  EXPECT_GT(BindClusterRegistry::TryGetBoundCluster(people[0])->BundleAverageVelocity().y, wish.upSpeed - 0.4f);
}

using Keys = LevelFeatureKeys;
constexpr float Chest = 930, Knees = 780;
// Leg cinching is tried at knee height and the other keys at the chest. Together with the bind at
// the wrap's end its range shrinks to exactly 0.25 s, while that key alone leaves no pause.
INSTANTIATE_TEST_SUITE_P(
    Keys, BundleWishTest,
    testing::Values(Wish{{}, Chest, {0, 0}, 3},  // as tuned
                    Wish{{Keys::ClusterLegCinch}, Knees, {0.25f, 0.9f}, 3},
                    Wish{{Keys::ClusterLegCinch, Keys::ClusterBoundAtWrapEnd}, Knees, {0.25f, 0.25f}, 3},
                    Wish{{Keys::ClusterConvergeBind}, Chest, {0.4f, 0.9f}, 3},
                    Wish{{Keys::ClusterBoundAtWrapEnd}, Chest, {0, 0}, 3},
                    Wish{{Keys::ClusterPunchA}, Chest, {0, 0}, 3.8f * 1.15f},
                    Wish{{Keys::ClusterPunchB}, Chest, {0, 0}, 3.2f}));

}  // namespace
}  // namespace Doduva::Bola
