// People on fire, and the small fires that they leave.
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/electric/RagdollZapHandsUp.h"
#include "game/elements/electric/RagdollZapReaction.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/RagdollBurnBounceSequence.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/GroundFireSpots.h"
#include "game/elements/fire/ignition/FireSpookSensor.h"
#include "game/elements/fire/ignition/IInstantDetonatable.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/Level.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/things/explosive/Blast.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

using ActiveRagdoll::RagdollWalker;
using Applier = ElementReactionApplier;

// Sets people alight, by a burning rope or directly, and follows them until the fire is out. The
// base fixture shares one fire definition, whose values the tests may change, and wraps the calls
// that wind, attach and light. Kegs adds a level with things that can catch fire, and the last
// test an animal that shies. Fire passes between them through bola landings, floor fires, burning
// people and blasts, and much is checked just before and just after a limit of time or distance.
struct Burning : BindStage {
  std::shared_ptr<BolaElementDefinition> fire = std::make_shared<BolaElementDefinition>();
  SceneObject& flame = *new SceneObject("Flame");

  Burning() {
    fire->kind = BolaElementKind::Fire;
    fire->burn.burnBounceEnabled = true;
    fire->burn.scorchFloor = 0.35f;
    // Serves as the template for the small fires on the floor.
    fire->burn.groundFirePrefab = &flame;
    Pass(0.1f);
  }
  // Leaves the bind unfinished: the caller goes on with EndBind, and may change something before
  // it, such as dousing the fire. The shot number tells one throw from another.
  RagdollBurnReaction& BindWithFire(RagdollBindable& person, int shot = 1) {
    Wind(person, 0.3f, 1.2f);
    RagdollBurnReaction& burn = *Applier::AttachBurn(&person, true, shot);
    burn.OnElementBindReaction(fire, Zero);
    return burn;
  }
  // EnsureBurn can give null, as it does for somebody whom the rope already holds, so this is for
  // people who can still be lit.
  RagdollBurnReaction& Light(RagdollBindable& person, int event, bool lethal = false) {
    return *Applier::EnsureBurn(&person, fire, Zero, false, event, lethal);
  }
  static const RagdollBurnBounceSequence* Hops(const RagdollBindable& person) {
    // Null as long as no hopping has begun; the tests use this to see whether it did.
    return person.Owner().Get<RagdollBurnBounceSequence>();
  }
};

TEST_F(Burning, BoundPeopleHopEachTimeLowerUntilTheFireIsOut) {
  RagdollBindable& person = AddTarget();
  auto& shirt = (new SceneObject("Shirt", &person.Owner()))->Add<MeshRenderer>();
  shirt.SetMaterials({std::make_shared<Material>("Lit")});
  // The green part of this colour, 0.5, is what the soot is measured by later on.
  shirt.FirstMaterial()->SetColor("_BaseColor", {1, 0.5f, 0, 1});
  RagdollBurnReaction& burn = BindWithFire(person);
  EXPECT_FALSE(Hops(person));
  EndBind(person, 0.3f);
  std::vector<float> tops{0};
  int hop = 0;
  Pass(2.9f, [&] {
    // A changed count means a landing, and the next hop gets an entry of its own. So tops[0] is
    // the leap before the first landing and tops[1] the one after it.
    if (Hops(person)->BounceCount() != std::exchange(hop, Hops(person)->BounceCount())) tops.push_back(0);
    tops.back() = std::max(tops.back(), HeightOf(person, PartId::Hips));
  });
  ASSERT_GE(hop, 2);
  EXPECT_GT(tops[0], 1.8f);
  EXPECT_LT(tops[1], tops[0] - 0.1f);
  EXPECT_TRUE(burn.IsBurning());
  // One fire on the floor for each landing.
  EXPECT_EQ(Hops(person)->GroundFireCount(), hop);
  EXPECT_NEAR(*Hops(person)->LastGroundFireY(), 0, 0.01f);

  Pass(2);
  EXPECT_FALSE(burn.IsBurning());
  EXPECT_STREQ(Hops(person)->PhaseName(), "Done");
  const auto brightness = [&] { return shirt.Block().GetColor("_BaseColor").g; };
  // The colour is darkened to the scorch floor: 0.35 * 0.5 = 0.175.
  EXPECT_NEAR(brightness(), 0.35f * 0.5f, 0.001f);
  // The same shot has burnt out and must not light him again. Shot 2 does, further down, and it is
  // the same component that burns then.
  burn.OnElementBindReaction(fire, Zero);
  EXPECT_FALSE(burn.IsBurning()) << "once a throw";
  EXPECT_FALSE(Applier::EnsureBurn(&person, fire, Zero, false, -1, false)) << "he is the rope's";
  Applier::AttachBurn(&person, false, 2)->OnElementBindReaction(fire, Zero);
  Pass(0.5f);
  EXPECT_TRUE(burn.IsBurning());
  // Darkened from the original colour, not from the sooty one, which would give 0.35 * 0.175,
  // about 0.06.
  EXPECT_NEAR(brightness(), 0.35f * 0.5f, 0.001f) << "soot stays";
}

TEST_F(Burning, WhoIsTiedToAPillarOrDousedBeforeTheBindStaysDown) {
  RagdollBindable &tied = AddTarget(), &doused = AddTarget({3, 0, 0});
  auto& post = (new SceneObject("Post"))->Add<Pillar>();
  BindWithFire(tied);
  // The bundle with its pillar has to be registered before EndBind, so that it is known when the
  // bind is finished and the hopping would start.
  auto& bundle = BindCluster::Create({.config = std::make_shared<BolaConfig>(), .pillar = &post, .members = {&tied}});
  BindClusterRegistry::RegisterBoundMember(&tied, &bundle);
  EndBind(tied, 0.3f);
  // Put out between winding and the end of the bind, so no fire is left to make him hop.
  BindWithFire(doused).ExtinguishByWater(Zero);
  EndBind(doused, 0.3f);
  Pass(0.5f);
  EXPECT_FALSE(Hops(tied) || Hops(doused));
}

TEST_F(Burning, OthersRunFromItAndMayNotSurviveIt) {
  RagdollBindable &doomed = AddTarget(), &doused = AddTarget({2, 0, 0});
  for (RagdollBindable* person : {&doomed, &doused}) {
    person->Owner().Add<RagdollWalker>();
    // The first fire is deadly; the second, a separate event, is not and must not soften the
    // first.
    EXPECT_TRUE(Light(*person, -1, true).PanicSpeedActive());
    Light(*person, -2);
  }
  Pass(1);
  EXPECT_NEAR(doomed.Owner().Get<RagdollWalker>()->SpeedMultiplier(), 2, 0.1f);
  auto& pool = (new SceneObject("Pool"))->Add<WaterBody>();
  // Laid where the second person was added; the first, 2 m away, gets no water.
  pool.Owner().SetPosition({2, 0, 0});
  pool.boxSize = {2, 3, 2};
  auto& drops = *new SceneObject("Drops");
  pool.splashFxPrefab = &drops;
  Pass(2.5f);
  // Clones of the drops among the root objects show how often it splashed: once for the one person
  // who got wet.
  EXPECT_EQ(
      std::ranges::count_if(World::Roots(), [](const SceneObject* root) { return root->Name() == "Drops(Clone)"; }), 1);
  EXPECT_FALSE(doused.IsBound() || doused.Owner().Get<RagdollBurnReaction>()->IsBurning());
  EXPECT_NEAR(doused.Owner().Get<RagdollWalker>()->SpeedMultiplier(), 1, 0.1f);
  EXPECT_TRUE(doomed.IsBound()) << "a deadly fire stays deadly, whatever else burns";
}

TEST_F(Burning, StampsOnTheSpotUntilTheFireIsOutOrARopeComes) {
  auto& level = (new SceneObject("Level"))->Add<Level>();
  // The first round runs without the feature key and must show no stamping, the second with it.
  for (const bool isOn : {false, true}) {
    if (isOn) level.levelFeatureKeys = {"BurnPanicStomp"};
    RagdollBindable &left = AddTarget({0, 0, 0}), &bound = AddTarget({2, 0, 0});
    for (RagdollBindable* person : {&left, &bound}) {
      person->Owner().SetParent(&level.Owner());
      auto& walker = person->Owner().Add<RagdollWalker>();
      // Idle, so that a locked walker in the second round comes from the stamping.
      walker.gait = ActiveRagdoll::Gait::Idle;
      walker.locomotionSet = Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Normal");
      Pass(0.1f);
      EXPECT_EQ(Light(*person, -1).PanicStompActive(), isOn);
      EXPECT_EQ(walker.IsMoveLocked(), isOn);
    }
    // The rope ends the stamping of the one it binds at once, while the other goes on until his
    // fire is out.
    EndBind(bound, 0.3f);
    Pass(0.1f);
    EXPECT_FALSE(bound.Owner().Get<RagdollBurnReaction>()->PanicStompActive());
    EXPECT_EQ(left.Owner().Get<RagdollBurnReaction>()->PanicStompActive(), isOn);
    Pass(3);
    EXPECT_FALSE(left.Owner().Get<RagdollWalker>()->IsMoveLocked());
    // The next round places its people on the same spots, so these have to be gone first.
    DestroyNow(&left.Owner());
    DestroyNow(&bound.Owner());
  }
}

TEST_F(Burning, WaterTakesRaisedHandsDownExceptDuringAShock) {
  // Its own definition, as the shared one is for fire; the shock comes under another event number
  // than the burn.
  const auto electric = std::make_shared<BolaElementDefinition>();
  electric->zap.convulsionEnabled = true;
  for (const bool isShocked : {false, true}) {
    RagdollBindable& person = AddTarget();
    auto& walker = person.Owner().Add<RagdollWalker>();
    walker.gait = ActiveRagdoll::Gait::Idle;
    walker.locomotionSet = Assets::Load<ActiveRagdoll::RagdollLocomotionSet>("People/Locomotion/Normal");
    Pass(0.1f);
    RagdollBurnReaction& burn = Light(person, -1);
    auto& hands = person.Owner().GetOrAdd<RagdollZapHandsUp>();
    ASSERT_TRUE(hands.Play(3, -1));
    if (isShocked) Applier::EnsureZap(&person, electric, Zero, false, -2);
    Pass(0.1f);
    // Without fire and raised hands beforehand, the check below would prove nothing.
    ASSERT_TRUE(burn.IsBurning() && hands.IsPlaying());
    burn.ExtinguishByWater(Zero);
    EXPECT_EQ(hands.IsPlaying(), isShocked);
    DestroyNow(&person.Owner());
  }
}

TEST_F(Burning, FiresOnTheFloorAreFewAndFound) {
  const RagdollBindable& person = AddTarget({9, 0, 9});
  GroundFireSpots fires(person);
  std::vector<Vec3> told;
  GroundFireSpots::FireSpotPlaced->Add([&](Vec3 at) { told.push_back(at); });
  EXPECT_FALSE(fires.TryPlace(fire, {0, 1.7f, 0})) << "too high";
  EXPECT_FALSE(fires.TryPlace(fire, {0, 1, 90})) << "no floor";
  // Six fires are a person's limit, so the seventh and eighth try fail. A height of 1.5 m is still
  // accepted where 1.7 was too high.
  for (int i = 0; i < 8; ++i) EXPECT_EQ(fires.TryPlace(fire, {static_cast<float>(i), 1.5f, 0}), i < 6);
  ASSERT_EQ(told.size(), 6u);
  // Told with the point on the floor, not with the height that was asked for.
  EXPECT_NEAR(told[1].y, 0, 0.01f);

  // The fires lie at x = 0 to 5 and z = 0. The nearest is 2 m away on the flat, just beyond 1.9;
  // the height of 9 doesn't count, as the next search shows by finding one from up there.
  EXPECT_FALSE(GroundFireSpots::AnyFireWithin({0, 9, 2}, 1.9f));
  EXPECT_NEAR(GroundFireSpots::TryFindFireWithin({3.1f, 9, 1}, 3)->x, 3, 0.01f);
  // A strip from x = -1 that reaches 3.5 m to the right, thus to 2.5: the fires at 0, 1 and 2 go
  // out, and the one at 3 is the nearest left.
  EXPECT_EQ(GroundFireSpots::DouseAllWithin({-1, 0, 0}, Right, 3.5f, 0.9f).size(), 3u);
  EXPECT_NEAR(GroundFireSpots::TryFindFireWithin({0, 0, 0}, 9)->x, 3, 0.01f);
  fires.Tick(10);
  EXPECT_FALSE(GroundFireSpots::AnyFireWithin(Zero, 99));
  // Fires that have burnt out don't give their places back.
  EXPECT_FALSE(fires.TryPlace(fire, {0, 1, 0})) << "six in a life";
}

// ---- What catches fire ---------------------------------------------------------------------------

struct Keg : Component, IExternallyIgnitable, IInstantDetonatable {
  // Two flags, to tell the two ways apart: catching fire, or going off at once.
  bool isLit = false, hasExploded = false;
  // False after either, so a keg is lit or blown up once.
  bool CanIgnite() const override { return !isLit && !hasExploded; }
  Vec3 IgnitePoint() const override { return Owner().Position(); }
  bool TryIgniteExternally(const std::shared_ptr<BolaElementDefinition>&) override { return isLit = true; }
  bool TryDetonateNow(const std::shared_ptr<BolaElementDefinition>&) override { return hasExploded = true; }
};

struct Kegs : Burning {
  Level& level = (new SceneObject("Level"))->Add<Level>();
  Keg& AddKeg(Vec3 position) {
    // A child of the level, whose feature keys decide what fire does to it.
    auto& object = *new SceneObject("Keg", &level.Owner());
    object.SetPosition(position);
    Keg& keg = object.Add<Keg>();
    object.Add<IgniteOnElement>();
    return keg;
  }
  RagdollBindable& AddHere(Vec3 position) {
    RagdollBindable& person = AddTarget(position);
    person.Owner().SetParent(&level.Owner());
    return person;
  }
};

TEST_F(Kegs, CatchFireFromBolasFloorFiresPeopleAndEachOther) {
  auto& bola = (new SceneObject("Bola"))->Add<BolaView>();
  // Far enough apart that each source reaches the keg meant for it. The first hangs 9 m up and is
  // still lit by a landing 1.7 m away on the flat, so height doesn't count there.
  Keg &byBola = AddKeg({0, 9, 0}), &byFloor = AddKeg({10, 0, 0}), &byPerson = AddKeg({20, 0, 0}),
      &next = AddKeg({23, 0, 0}), &last = AddKeg({26, 0, 0});
  ElementFieldHub::NotifyLanded(bola, {1.7f, 0, 0}, fire);
  EXPECT_TRUE(byBola.isLit);

  const RagdollBindable& person = AddHere({20.8f, 0, 0});
  GroundFireSpots fires(person);
  fires.TryPlace(fire, {11, 0.5f, 0});
  Pass(0.3f);
  EXPECT_TRUE(byFloor.isLit);
  // The person stands 0.8 m from this keg but isn't burning yet; his mere presence lights nothing.
  EXPECT_FALSE(byPerson.isLit);
  Applier::EnsureBurn(person.controller.get(), fire, Zero, false, -1, false);
  Pass(0.3f);
  EXPECT_TRUE(byPerson.isLit);

  // The blast lights the keg 3 m away with a delay, between 0.3 and 0.4 s. The last one is 6 m
  // from the blast and stays unlit, since the keg between them burns but hasn't gone off.
  Blast{byPerson.IgnitePoint(), &byPerson.Owner()}.GoOff();
  Pass(0.3f);
  EXPECT_FALSE(next.isLit);
  Pass(0.1f);
  EXPECT_TRUE(next.isLit);
  EXPECT_FALSE(last.isLit);
}

TEST_F(Kegs, ExplodeAtOnceWhereFireDetonatesButNotBesideWhoCatchesFireThere) {
  level.levelFeatureKeys = {"FireDetonate"};
  Keg& keg = AddKeg({0, 0.5f, 0});
  // The neighbour catches fire 0.8 m from the keg and must not set it off; the runner catches fire
  // far away from it.
  RagdollBindable &neighbour = AddHere({0.8f, 0, 0}), &runner = AddHere({6, 0, 0});
  Pass(0.3f);
  Light(neighbour, -1);
  Light(runner, -1);
  Pass(0.5f);
  EXPECT_TRUE(keg.CanIgnite());
  keg.Owner().SetPosition({6.5f, 0.5f, 0});  // as good as the runner coming to it
  Pass(0.3f);
  // Half a metre from the runner now. It must go off directly, without having been lit first.
  EXPECT_TRUE(keg.hasExploded && !keg.isLit);
}

// ---- Who is afraid of it -------------------------------------------------------------------------

struct Horse : Component, IFireSpookable {
  // One entry for each time it shies, so the size also counts them.
  std::vector<float> shies;  // x of the fires
  bool CanBeSpooked() const override { return true; }
  void OnFireSpook(Vec3 firePoint) override { shies.push_back(firePoint.x); }
};

TEST_F(Kegs, AnimalsShyAtFireNowAndThen) {
  auto& bola = (new SceneObject("Bola"))->Add<BolaView>();
  auto& horse = (new SceneObject("Horse", &level.Owner()))->Add<Horse>();
  (new SceneObject("Nose", &horse.Owner()))->Add<FireSpookSensor>();
  // 3.5 m from the horse, which is too far. Once it has moved to x = 1 the distance is 2.5 m and
  // it shies, though the bola landed more than a second before: the place is remembered.
  ElementFieldHub::NotifyLanded(bola, {3.5f, 9, 0}, fire);
  Pass(1);
  EXPECT_TRUE(horse.shies.empty());
  horse.Owner().SetPosition({1, 0, 0});
  Pass(0.3f);
  EXPECT_EQ(horse.shies, std::vector{3.5f}) << "it comes by the place";

  // A new fire nearby, but too soon after the last fright to count.
  Light(AddHere({2, 0, 0}), -1);
  Pass(2);
  EXPECT_EQ(horse.shies.size(), 1u) << "it has only just shied";
  // Long enough that the second person is sure to be burning still when the horse can take fright
  // again.
  fire->burn.burnDuration = 9;
  Light(AddHere({0, 0, 0}), -2);
  Pass(2);
  ASSERT_EQ(horse.shies.size(), 2u);
}

}  // namespace
}  // namespace Doduva::Bola
