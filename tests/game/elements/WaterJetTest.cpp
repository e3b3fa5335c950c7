// Jets of water and fire from people's mouths.
#include "engine/picture/Camera.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/IMouthJetBlocker.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/RagdollBurnBounceSequence.h"
#include "game/elements/fire/burning/RagdollBurnReaction.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/water/WaterTuning.h"
#include "game/elements/water/jet/RagdollWaterJetReaction.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/sound/SeManager.h"
#include "game/things/ThirstyPlant.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

using Math = WaterJetMath;
using Applier = ElementReactionApplier;

// ---- Rules by themselves -------------------------------------------------------------------------

TEST(WaterJetMath, DrivesTowardASpeedAndNeverBrakesOrPullsDown) {
  // The arguments read as velocity, direction, up, wanted speed, gain and cap. Moving at 9 with a
  // wanted speed of 0 leaves a negative gap, which gives no thrust instead of braking.
  EXPECT_EQ(Math::HorizontalThrustAccel({9, 0, 0}, Right, Up, 0, 8, 80), Zero);
  // Only the speed along the direction counts, so the upward 5 is ignored: (5 - 1) * 8 = 32.
  EXPECT_LT(Distance(Math::HorizontalThrustAccel({1, 5, 0}, Right, Up, 5, 8, 80), {32, 0, 0}), 1e-4f);
  // The gap is 5 + 9 = 14, and 14 * 8 = 112 is cut to the cap of 80.
  EXPECT_NEAR(Length(Math::HorizontalThrustAccel({-9, 0, 0}, Right, Up, 5, 8, 80)), 80, 1e-3f);
  // Rising at 2 already beats the wanted 1.6, so the hop adds nothing and does not pull down
  // either.
  EXPECT_EQ(Math::HopAccel(2, 1.6f, 8, 1), 0);
  // The last argument scales the result: (2 - 0) * 8 * 0.5 = 8.
  EXPECT_NEAR(Math::HopAccel(0, 2, 8, 0.5f), 8, 1e-4f);
  // With 0 as the third argument the whole difference is covered in one step, whatever the step
  // length.
  EXPECT_EQ(Math::VelocityStepToward(Zero, {4, 0, 0}, 0, 0.02f), Vec3(4, 0, 0));
  EXPECT_LT(Math::TiltDown(Forward, Up, 30).y, -0.49f);
  // A jet straight down has no sideways part to recoil from, so the fallback direction is
  // returned.
  EXPECT_EQ(Math::RecoilDirection(-Up, Up, Right), Right);
}

TEST(WaterJetMath, ATurningJetCatchesWhoStandsNear) {
  // A cone of 22 degrees to each side covers 44 of 360 degrees. At 1.5 s a turn it passes over a
  // person in about 0.18 s, less than the 0.3 s needed to catch him.
  EXPECT_EQ(Math::SweepCaptureRadius(4, 22, 1.5f, 0.3f), 0) << "it is past him too soon";
  EXPECT_EQ(Math::SweepCaptureRadius(4, 22, 1.5f, 0), 4);
  const auto water = Assets::Load<BolaElementDefinition>("Elements/Water");
  // The spin is tuned in degrees per second, so 360 divided by it gives the seconds per turn that
  // the function takes. Raising the spin or the capture time in the asset can bring this radius
  // down to 2 or less and fail here.
  EXPECT_GT(Math::SweepCaptureRadius(water->water.waterJetRange, water->water.waterJetConeHalfAngleDeg,
                                     360 / water->water.waterJetRecoilSpinDps, water->water.waterSweepCaptureSeconds),
            2);
}

TEST(WaterJetMath, ThinStreamsFallAndHitWhatTheyMeetFirst) {
  std::array<Vec3, 24> points;
  std::array<float, 24> lengths;
  const auto build = [&](float maxLength, float maxDrop) {
    // Starts 1.5 up, flies level at 10 and falls with a gravity of 10. The return value is how
    // many points were filled; entries past it may be left over from an earlier, longer path.
    const int count = Math::BuildJetPath({0, 1.5f, 0}, {0, 0, 10}, 10, {maxLength, 0.75f, maxDrop}, points, lengths);
    return static_cast<std::size_t>(count);
  };
  // The length limit of 20 is out of reach, so the drop of 1.5 ends this path.
  std::size_t count = build(20, 1.5f);
  EXPECT_NEAR(points[count - 1].y, 0, 1e-3f) << "lands";
  // Falling 1.5 at a gravity of 10 takes sqrt(2 * 1.5 / 10) = 0.5477 s, and at speed 10 that is
  // 5.477 forward.
  EXPECT_NEAR(points[count - 1].z, 5.477f, 1e-2f);
  // Now the length of 2 ends the path long before a drop of 4. The weight checks below use this
  // short path.
  count = build(2, 4);
  EXPECT_NEAR(lengths[count - 1], 2, 1e-4f) << "ends along the way";

  const auto weight = [&](Vec3 target) {
    // The target is an upright segment 1 tall around the given point, the stream has a radius of
    // 0.35, and the weight fades out over 4. Just the first count points are passed, so stale ones
    // cannot be hit.
    return Math::TubeWeight(std::span(points).first(count), lengths, target - Up * 0.5f, target + Up * 0.5f, 0.35f, 4);
  };
  // About 1.5 along a fade of 4 leaves 1 - 1.5 / 4 = 0.625.
  EXPECT_NEAR(weight({0, 1, 1.5f}), 0.62f, 0.1f);
  EXPECT_EQ(weight({0, 1, 3}), 0) << "beyond its end";
  EXPECT_EQ(weight({1, 1, 1}), 0) << "beside it";

  const std::array placed{Vec3(0, 0, 0)};
  // The spacing is measured flat: 0.5 to the side is less than 1, and the height of 9 does not
  // help.
  EXPECT_FALSE(Math::ShouldPlaceJetPuddle(placed, 3, {0.5f, 9, 0}, 1)) << "whatever the height";
  // A distance exactly equal to the spacing is enough.
  EXPECT_TRUE(Math::ShouldPlaceJetPuddle(placed, 3, {1, 0, 0}, 1));
  // The limit of 1 puddle is already used up, so even a spot 5 away is refused.
  EXPECT_FALSE(Math::ShouldPlaceJetPuddle(placed, 1, {5, 0, 0}, 1));
}

// ---- People --------------------------------------------------------------------------------------

struct MouthJet : BindStage {
  // The tests change the tuning through this pointer, and people struck with it share the one
  // definition, so set it up before the strike that should use it.
  std::shared_ptr<BolaElementDefinition> water = std::make_shared<BolaElementDefinition>();
  std::shared_ptr<BolaElementDefinition> fire = std::make_shared<BolaElementDefinition>();
  // Has to stay declared before level, whose initializer adds the component to this object.
  SceneObject& stage = *new SceneObject("Level");
  Level& level = stage.Add<Level>();

  MouthJet() {
    water->kind = BolaElementKind::Water;
    fire->kind = BolaElementKind::Fire;
    fire->burn.burnBounceEnabled = true;
  }
  RagdollBindable& AddToLevel(Vec3 position) {
    RagdollBindable& person = AddTarget(position);
    person.Owner().SetParent(&stage);
    return person;
  }
  // The shot number identifies the throw. A person spouts once per number, so a test that wants a
  // second jet from the same person must pass a new one.
  RagdollWaterJetReaction& Spout(RagdollBindable& person, int shot = 1) { return Fill(person, water, shot); }
  static RagdollWaterJetReaction& Fill(RagdollBindable& person, const std::shared_ptr<BolaElementDefinition>& element,
                                       int shot) {
    // The strike has to leave a jet reaction on the person even when no jet starts, because the
    // result of Get is dereferenced unchecked.
    Applier::Strike(person, element, Zero, {.single = true, .shotId = shot});
    return *person.Owner().Get<RagdollWaterJetReaction>();
  }
  void StandStill() {  // the jet always points the same way
    // Spin, thrust and hop all go to zero. Otherwise the recoil would turn and move the bearer,
    // and whatever was placed with Ahead would drop out of the jet.
    water->water.waterJetRecoilSpinDps = water->water.waterJetRecoilThrustSpeed = water->water.waterJetRecoilHopSpeed =
        0;
  }
  static Vec3 Ahead(const RagdollBindable& person, float distance) {
    // The point lies at the height of the centre of mass, so callers wrap it in Flat to put things
    // on the ground.
    return person.ClusterCenterOfMass() + person.controller->CharacterForward() * distance;
  }
};

TEST_F(MouthJet, BindsWhoStaysInItAndPushesThings) {
  StandStill();
  RagdollBindable& bearer = AddToLevel({});
  Pass(0.1f);
  const Vec3 half = Ahead(bearer, 2), far = Ahead(bearer, 6);
  // The bearer stands at the origin, so negating the point ahead gives one just as far behind.
  RagdollBindable &near = AddToLevel(Flat(half)), &away = AddToLevel(Flat(far)), &behind = AddToLevel(-Flat(half));
  RagdollBindable& indoors = AddToLevel(Flat(half) + Right * 0.5f);
  indoors.Hold(indoors, BodyHold::Hidden());
  auto& box = *new SceneObject("Box");
  // The box is 0.3 high with its centre at 0.2, so it starts 0.05 above the ground and settles
  // during the next Pass, before its position is noted.
  box.SetPosition(Flat(Ahead(bearer, 2.6f)) + Up * 0.2f);
  box.Add<BoxCollider>().SetSize({0.3f, 0.3f, 0.3f});
  box.Add<Rigidbody>();
  Pass(0.1f);
  const Vec3 before = box.Position();
  const RagdollWaterJetReaction& jet = Spout(bearer);
  ASSERT_TRUE(jet.IsJetting());
  Pass(0.5f);
  // At half weight the 0.3 s need 0.6 s of water: not yet reached after 0.5 s, but passed after
  // 0.85 s.
  EXPECT_FALSE(near.IsBound()) << "0.3 s count half at half the range";
  Pass(0.35f);
  EXPECT_TRUE(near.IsBound());
  EXPECT_FALSE(away.IsBound() || behind.IsBound() || indoors.IsBound());
  EXPECT_EQ(jet.SweptCaptureCount(), 1);
  Pass(1);
  EXPECT_GT(Dot(box.Position() - before, bearer.controller->CharacterForward()), 0.3f);
  // Brings the total to 3.15 s. The jet lasts about 3 s: other tests still see it at 2.9 s and
  // find it over at 3.1 s.
  Pass(1.3f);
  EXPECT_FALSE(jet.IsJetting());
}

TEST_F(MouthJet, SpoutsOnceAThrow) {
  RagdollBindable& bearer = AddToLevel({});
  const RagdollWaterJetReaction& jet = Spout(bearer, 3);
  Pass(3.1f);
  EXPECT_FALSE(jet.IsJetting());
  // The same shot number again must not start a second jet, even though the first has ended.
  Spout(bearer, 3);
  EXPECT_FALSE(jet.IsJetting());
  Spout(bearer, 4);
  EXPECT_TRUE(jet.IsJetting());
}

TEST_F(MouthJet, TurnsTheBearerOnALeashAndLetsThemStruggleAfterwards) {
  RagdollBindable& bearer = AddToLevel({});
  Bind(bearer, 0.3f, 1.2f);
  const Vec3 start = Flat(bearer.ClusterCenterOfMass());
  const RagdollWaterJetReaction& jet = Spout(bearer);
  float farthest = 0, fastest = 0;
  // Takes the peaks while the jet runs, as the end position alone would miss an excursion beyond
  // the leash. It stops at 2.9 s so that the jet is still on for the check below.
  Pass(2.9f, [&] {
    farthest = std::max(farthest, Distance(Flat(bearer.ClusterCenterOfMass()), start));
    fastest = std::max(fastest, bearer.AverageAngularVelocity().y);
  });
  EXPECT_TRUE(jet.IsJetting());
  EXPECT_GT(farthest, 0.5f);
  // The leash pulls back rather than stopping dead, hence the 0.4 of slack.
  EXPECT_LT(farthest, JetRecoil::RecoilLeashRadius + 0.4f);
  EXPECT_GT(fastest, 3);
  // Waits until the jet is long over, so that the movement measured next is the person's own and
  // not recoil.
  Pass(3);
  float liveliest = 0;
  Pass(1, [&] { liveliest = std::max(liveliest, ActiveRagdoll::FastestPart(*bearer.controller)); });
  EXPECT_GT(liveliest, 0.05f) << "lies there and struggles";
}

TEST_F(MouthJet, HoldsNobodyAgainstTheEdgeOfThePicture) {
  constexpr float room = 0.4f;  // m between him and the edge behind him
  auto& camera = (new SceneObject("Camera"))->Add<Camera>();
  auto& edges = stage.Add<PictureEdges>();
  // The camera looks back along z and sees as far as farthest, so the edge lies at z = -room. With
  // a farthest of 10 it stands at 9.6 and sees to -0.4.
  camera.Owner().SetPose({0, 1.5f, edges.farthest - room}, LookRotation(-Forward));
  // Without spin the recoil keeps one direction and presses him toward the edge the whole time.
  water->water.waterJetRecoilSpinDps = 0;
  RagdollBindable& bearer = AddToLevel({});
  Bind(bearer, 0.3f, 1.2f);
  Spout(bearer);
  Pass(2);
  // He starts at 0, so he must end up further into the picture than he began, not merely short of
  // the edge.
  EXPECT_GT(bearer.ClusterCenterOfMass().z, room / 2);
}

TEST_F(MouthJet, LeavesWhomSomebodyCarriesOffToHim) {
  RagdollBindable& bearer = AddToLevel({});
  Bind(bearer, 0.3f, 1.2f);
  bearer.Hold(level, {.drifts = false});
  const RagdollWaterJetReaction& jet = Spout(bearer);
  // A free bearer spins faster than 3 under the same jet, so staying below it shows that the
  // recoil leaves a held person alone.
  Pass(2, [&] { EXPECT_LT(std::abs(bearer.AverageAngularVelocity().y), 3); });
  EXPECT_TRUE(jet.IsJetting());
}

TEST_F(MouthJet, DoesNotMoveWhoIsTiedToAPillar) {
  RagdollBindable& tied = AddToLevel({});
  auto& post = (new SceneObject("Post"))->Add<Pillar>();
  post.Owner().SetPosition({0, 0, 0.3f});
  Pass(0.1f);
  Wind(tied, 0.3f, 1.2f);
  auto& bundle = BindCluster::Create({.config = std::make_shared<BolaConfig>(), .pillar = &post, .members = {&tied}});
  // The jet starts before he is registered and jointed to the pillar, so the recoil has to notice
  // a tie that comes while it is already running.
  Spout(tied);
  BindClusterRegistry::RegisterBoundMember(&tied, &bundle);
  bundle.CreateJoints();
  EndBind(tied, 0.3f);
  const Vec3 start = Flat(tied.ClusterCenterOfMass());
  Pass(2, [&] { EXPECT_LT(std::abs(tied.AverageAngularVelocity().y), 3); });
  EXPECT_LT(Distance(Flat(tied.ClusterCenterOfMass()), start), 0.4f);
}

TEST_F(MouthJet, ABundleStaysTogetherWhileItSpouts) {
  const std::vector<RagdollBindable*> people{&AddToLevel({-0.25f, 0, 0}), &AddToLevel({0.25f, 0, 0})};
  auto config = std::make_shared<BolaConfig>();
  config->clusterMembersOnlyRollEnabled = false;
  Pass(0.1f);
  auto& bundle = BindCluster::Create({.config = config, .members = {people[0], people[1]}});
  // Both are registered before CreateJoints, and the joints exist before either bind is ended.
  for (RagdollBindable* person : people) {
    Wind(*person, 0.3f, 1.2f);
    BindClusterRegistry::RegisterBoundMember(person, &bundle);
  }
  bundle.CreateJoints();
  for (RagdollBindable* person : people) EndBind(*person, 0.3f);
  for (RagdollBindable* person : people) Spout(*person);
  float widest = 0, fastest = 0;
  Pass(2.8f, [&] {
    // They start 0.5 apart, so the limit of 0.9 leaves some stretch but fails if the two jets tear
    // the bundle apart.
    widest = std::max(widest, Distance(people[0]->ClusterCenterOfMass(), people[1]->ClusterCenterOfMass()));
    fastest = std::max(fastest, bundle.BundleAngularVelocity().y);
  });
  EXPECT_LT(widest, 0.9f);
  EXPECT_GT(fastest, 2);
}

TEST_F(MouthJet, PutsOutPeopleAndGrass) {
  StandStill();
  RagdollBindable& bearer = AddToLevel({});
  Pass(0.1f);
  RagdollBindable& burning = AddToLevel(Flat(Ahead(bearer, 1.5f)));
  auto& grass = (new SceneObject("Grass", &stage))->Add<GrassBurnable>();
  grass.Owner().SetPosition(Flat(Ahead(bearer, 3)));
  Pass(0.1f);
  Applier::EnsureBurn(&burning, fire, Zero, false, -1, true);
  grass.RequestIgnite(fire);
  Pass(0.1f);
  ASSERT_TRUE(grass.IsBurning());
  // Without the FireBreath key this sets the bearer alight but starts no jet of fire.
  Fill(bearer, fire, 1);
  ASSERT_TRUE(bearer.Owner().Get<RagdollBurnReaction>()->IsBurning());
  // Uses a new shot number, as 1 went to the fire. The water also has to put out the person
  // spouting it.
  Spout(bearer, 2);
  Pass(0.1f);
  EXPECT_FALSE(bearer.Owner().Get<RagdollBurnReaction>()->IsBurning());
  EXPECT_FALSE(burning.Owner().Get<RagdollBurnReaction>()->IsBurning());
  EXPECT_FALSE(burning.IsBound()) << "dousing saves them";
  EXPECT_FALSE(grass.IsBurning());
}

TEST_F(MouthJet, PlantsGrowOnceWhereWaterReachesThem) {
  StandStill();
  RagdollBindable& bearer = AddToLevel({});
  Pass(0.1f);
  const auto plant = [&](Vec3 at) -> ThirstyPlant& {
    auto& added = (new SceneObject("Plant", &stage))->Add<ThirstyPlant>();
    added.Owner().SetPosition(at);
    return added;
  };
  ThirstyPlant &near = plant(Flat(Ahead(bearer, 2))), &far = plant({30, 0, 0});
  Spout(bearer, 2);
  Pass(1);
  EXPECT_NEAR(near.Owner().LocalScale().x, near.growth, 1e-3f);
  EXPECT_FALSE(far.HasDrunk());

  auto& bola = (new SceneObject("Bola"))->Add<BolaView>();
  // Of the three landings just the last may count: fire is the wrong element, water 2 away is too
  // far, and water 1 away is near enough.
  far.OnElementLanded(bola, {30, 0, 1}, fire);
  far.OnElementLanded(bola, {30, 0, 2}, water);
  EXPECT_FALSE(far.HasDrunk());
  far.OnElementLanded(bola, {30, 0, 1}, water);
  // This plant has drunk already, so a second drink must leave its scale at growth.
  near.Drink();
  Pass(1);
  EXPECT_NEAR(far.Owner().LocalScale().x, far.growth, 1e-3f);
  EXPECT_NEAR(near.Owner().LocalScale().x, near.growth, 1e-3f);
}

TEST_F(MouthJet, ThoseOfOneThrowSoundLikeOne) {
  water->water.waterJetSe = std::make_shared<AudioClip>();
  SeManager& sounds = SeManager::Instance();
  std::vector<RagdollBindable*> people;
  // Standing 9 apart keeps them out of each other's jets.
  for (int i = 0; i < 7; ++i) people.push_back(&AddToLevel({static_cast<float>(i) * 9, 0, 0}));
  water->water.waterJetFxPrefab = new SceneObject("Water");
  for (RagdollBindable* person : people) Spout(*person, 1);
  // Seven jets with the same shot number share one looping voice, while the effects are counted
  // per person up to their cap.
  EXPECT_EQ(sounds.LoopVoiceCount(), 1);
  EXPECT_EQ(MouthJetFx::ActiveCount(), MouthJetFx::MaxConcurrentFx);
  // A new number opens a second voice, and the first goes on for the other six.
  Spout(*people[6], 2);
  EXPECT_EQ(sounds.LoopVoiceCount(), 2);
  Pass(3.1f);
  EXPECT_EQ(sounds.LoopVoiceCount(), 0);
  EXPECT_EQ(MouthJetFx::ActiveCount(), 0);
}

TEST_F(MouthJet, ClearWaitsForItUnlessTheLevelSaysOtherwise) {
  RagdollBindable& bearer = AddToLevel({});
  int shot = 0;
  const auto spout = [&](std::vector<std::string> keys) -> const RagdollWaterJetReaction& {
    // The keys are set before the strike, and each call counts the shot up so that the same bearer
    // spouts afresh.
    level.levelFeatureKeys = std::move(keys);
    return Spout(bearer, ++shot);
  };
  EXPECT_FALSE(spout({}).IsGateOpen());
  // The wait is capped at 5 s, longer than the jet of about 3 s, so normally the jet's end opens
  // the gate first.
  EXPECT_EQ(spout({}).GateTimeoutSeconds(), 5);
  // With both keys set A wins: the jet outlives the completed level. The reference is checked
  // again after the next strike, which must therefore reuse this component.
  const RagdollWaterJetReaction& jet = spout({"JetClearNoWaitA", "JetClearNoWaitB"});
  EXPECT_TRUE(jet.IsGateOpen());
  level.ForceComplete();
  Pass(0.5f);
  EXPECT_TRUE(jet.IsJetting()) << "A: it goes on";
  EXPECT_TRUE(spout({"JetClearNoWaitB"}).IsGateOpen());
  Pass(0.2f);
  EXPECT_TRUE(jet.IsFolding()) << "B: it runs dry";
  Pass(0.3f);
  EXPECT_FALSE(jet.IsJetting());
}

TEST_F(MouthJet, WhoeverRunsDryWithTheClearStaysNearby) {
  level.levelFeatureKeys = {"JetClearNoWaitB"};
  // Replaces the plain definition with the real asset, because the distance checked below depends
  // on its recoil tuning.
  water = Assets::Load<BolaElementDefinition>("Elements/Water");
  RagdollBindable& bearer = AddToLevel({});
  Bind(bearer, 0.8f, 1.4f);
  Spout(bearer);
  Pass(1.5f);
  // Completes the level halfway through the jet, so the bearer is cut off while still being driven
  // about.
  level.ForceComplete();
  Pass(2.5f);
  EXPECT_LT(Length(Flat(bearer.ClusterCenterOfMass())), 1.8f);
}

TEST_F(MouthJet, FireIsBreathedWhereTheLevelWantsIt) {
  fire->burn.fireBreathRecoilSpinDps = fire->burn.fireBreathRecoilThrustSpeed = fire->burn.fireBreathRecoilHopSpeed = 0;
  // Shorter than the breath, so the 1.3 s that pass below let the neighbour burn out while the
  // bearer still burns.
  fire->burn.burnDuration = 1;
  RagdollBindable& bearer = AddToLevel({});
  Pass(0.1f);
  RagdollBindable& near = AddToLevel(Flat(Ahead(bearer, 2)));
  Pass(0.1f);
  EXPECT_FALSE(Fill(bearer, fire, 1).IsJetting());
  level.levelFeatureKeys = {"FireBreath"};
  EXPECT_TRUE(Fill(bearer, fire, 2).IsBreathingFire());
  const auto& burn = *bearer.Owner().Get<RagdollBurnReaction>();
  const Vec3 before = near.ClusterCenterOfMass();
  Pass(0.1f);
  // Fetched after the flames had time to reach him, and tested for null because he may have no
  // burn reaction until he is lit.
  const auto* lit = near.Owner().Get<RagdollBurnReaction>();
  ASSERT_TRUE(lit && lit->IsBurning());
  Pass(1.2f);
  EXPECT_TRUE(burn.IsBurning()) << "as long as they breathe it";
  EXPECT_FALSE(lit->IsBurning()) << "lit once";
  EXPECT_TRUE(near.IsBound()) << "burnt";
  EXPECT_LT(Distance(Flat(near.ClusterCenterOfMass()), Flat(before)), 1) << "nobody is pushed";
  Pass(2);
  EXPECT_FALSE(burn.IsBurning());
}

// Stands in for anything that covers a mouth. As a component on the person it is enough to make
// AttachWaterJet refuse and return false.
struct Gag : Component, IMouthJetBlocker {
  bool BlocksMouthJet() const override { return true; }
};
COMPONENT(Gag);

TEST_F(MouthJet, NeedsAnOpenMouth) {
  RagdollBindable& bearer = AddToLevel({});
  bearer.Owner().Add<Gag>();
  EXPECT_FALSE(Applier::AttachWaterJet(&bearer, true, 1));
}

}  // namespace
}  // namespace Doduva::Bola
