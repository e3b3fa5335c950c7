// Tornadoes: what they do to all that is near, and what they look like.
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/IElementPropCatchReceiver.h"
#include "game/elements/wind/BundleSpinMeter.h"
#include "game/elements/wind/ClusterWindTornadoSequence.h"
#include "game/elements/wind/RagdollWindReaction.h"
#include "game/elements/wind/RagdollWindTornadoSequence.h"
#include "game/elements/wind/StormGrip.h"
#include "game/elements/wind/WindTornadoField.h"
#include "game/elements/wind/WindTornadoFxFollower.h"
#include "game/elements/wind/WindTornadoFxScaleAnimator.h"
#include "game/elements/wind/WindTornadoLook.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/elements/wind/WindTornadoMeshes.h"
#include "game/elements/wind/WindTuning.h"
#include "game/levels/Level.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

using Math = WindTornadoMath;
using Meshes = WindTornadoMeshes;

TEST(WindTornadoMath, PullsOntoARingAndKeepsItsLimits) {
  // The pull works like a spring of 8 towards a ring of radius 1.2, with a damping of 2 and a
  // limit of 25. One unit off the ring gives 8 either way; at 30 it would be about 230 and is cut
  // to 25.
  const Math::Pull pull{8, 2, 1.2f, 0, 25};
  const auto at = [&](Vec3 position, Vec3 velocity = Zero) {
    return Math::PullAcceleration(position, velocity, Zero, Up, pull, 1);
  };
  EXPECT_NEAR(at({2.2f, 5, 0}).x, -8, 1e-4f) << "inward from outside";
  EXPECT_NEAR(at({0.2f, 0, 0}).x, 8, 1e-4f) << "outward from inside";
  // On the ring itself, with speed upward and along the ring, nothing is left to correct.
  EXPECT_NEAR(Length(at({1.2f, 0, 0}, {0, 3, 4})), 0, 1e-4f) << "only the radial speed is damped";
  EXPECT_NEAR(Length(at({30, 0, 0})), 25, 1e-3f);
  // On the axis the ring has no direction to pull in. What remains is the damping of the level
  // speed: 2 * 1 against x, while the speed upward is left alone.
  EXPECT_LT(Distance(at({0, 2, 0}, {1, 1, 0}), {-2, 0, 0}), 1e-4f) << "in the middle there is no outward";

  // At radius 2, 90 degrees per second means a speed of Pi along the ring. The body is at rest, so
  // the whole of it is missing, times the gain of 6.
  const Vec3 orbit = Math::OrbitAcceleration({2, 0, 0}, Zero, Zero, Up, 90, 6, 1);
  EXPECT_LT(Distance(orbit, Cross(Up, Right) * (6 * Pi)), 1e-3f);
  EXPECT_EQ(Math::ColumnLiftAccel(9, 0, 0, 2, 8, 3, 9.81f, 30), 0) << "never pushes down";
  EXPECT_NEAR(Math::ColumnLiftAccel(2, 0, 0, 2, 8, 3, 9.81f, 30), 9.81f, 1e-4f) << "weightless where it hovers";
  // The point is straight above the center and the fallback given is Up, which has no level part
  // either. Forward is the last resort, so the result can still be used as a direction.
  EXPECT_EQ(Math::OutwardHorizontal({0, 3, 0}, Zero, Up, Up), Forward);
  // 10 - 90 * 0.5 = -35, which is wrapped round to 325.
  EXPECT_NEAR(Math::NextYawDeg(10, -90, 1, 0.5f), 325, 1e-3f);
}

// Counts how often the box is told that it was caught. It should be once per catch and not once
// per step.
struct Bell : Component, IElementPropCatchReceiver {
  int rung = 0;
  void OnElementCaught(const std::shared_ptr<BolaElementDefinition>&) override { ++rung; }
};
COMPONENT(Bell);

// The field is a plain member without a sequence round it, so it acts just when a test ticks it.
// That lets a test choose between time with the whirl and time without.
struct Tornado : BindStage {
  std::shared_ptr<BolaElementDefinition> wind = std::make_shared<BolaElementDefinition>();
  WindTornadoField field;

  Tornado() {
    wind->kind = BolaElementKind::Wind;
    wind->wind.windTornadoEnabled = true;
    wind->wind.windOrbitDegPerSec = 90;
    field.Configure(wind, nullptr, nullptr, true);
  }
  Rigidbody& AddBox(Vec3 position) {
    auto& box = *new SceneObject("Box");
    box.SetPosition(position);
    box.Add<BoxCollider>().SetSize({0.4f, 0.4f, 0.4f});
    return box.Add<Rigidbody>();
  }
  // The field is ticked within each step of the world. A plain Pass lets time go on while the
  // tornado does nothing.
  void Turn(float seconds) {
    Pass(seconds, [&] { field.Tick(Up, Step, 1); });
  }
};

TEST_F(Tornado, SweepsUpWhirlsAndThrowsPeopleAndThings) {
  RagdollBindable &owner = AddTarget(), &near = AddTarget({2, 0, 0}), &far = AddTarget({9, 0, 0});
  Rigidbody &box = AddBox({0, 0.2f, 2.5f}), &kept = AddBox({0, 0.2f, -2.5f});
  Bell& bell = box.Owner().Add<Bell>();
  Pass(0.1f);
  // Configured anew now that the owner exists. The owner stands right in the middle and would
  // otherwise be the first to be swept up.
  field.Configure(wind, &owner, nullptr, true);
  field.ExcludeBody(&kept);
  Turn(2.5f);
  EXPECT_TRUE(near.IsBound());
  EXPECT_FALSE(owner.IsBound() || far.IsBound());
  // The person is the one newly bound, while the box is swept up as well and makes the second
  // count 2.
  EXPECT_EQ(field.CapturedEnemyCount(), 1);
  EXPECT_EQ(field.SweptCount(), 2);
  EXPECT_EQ(bell.rung, 1);
  EXPECT_NEAR(box.Position().y, 2, 0.5f);
  EXPECT_NEAR(near.ClusterCenterOfMass().y, 2, 0.6f);
  EXPECT_GT(field.AverageVictimSpinDegPerSec(), 300);
  EXPECT_LT(kept.Position().y, 0.3f);
  // The limit is raised so that things can whirl fast, and throwing them off has to put the old
  // value of 7 back.
  EXPECT_EQ(box.MaxAngularSpeed(), 25);

  const Vec3 before = box.Position();
  field.Blowaway(Up);
  EXPECT_EQ(box.MaxAngularSpeed(), 7);
  Pass(0.4f);
  // Measured from the axis and without the height, so that falling doesn't count as flying off.
  EXPECT_GT(Length(Vec3(box.Position().x, 0, box.Position().z)), Length(Vec3(before.x, 0, before.z)) + 0.5f);
}

TEST_F(Tornado, LetsWhoWasTiedBeforeStruggleOnAfterwards) {
  RagdollBindable& tied = AddTarget({2, 0, 0});
  Pass(0.1f);
  Bind(tied, 0.3f, 0.8f);
  Turn(1);
  // Struggling is suspended during the whirl. It has to come back afterwards, or the person would
  // hang limp in the rope for good.
  EXPECT_FALSE(tied.May().struggles);
  field.Blowaway(Up);
  EXPECT_TRUE(tied.May().struggles);
}

TEST_F(Tornado, LetsGoOfWhomSomebodyElseCarriesOff) {
  RagdollBindable& person = AddTarget({2, 0, 0});
  Pass(0.1f);
  Turn(1);
  ASSERT_GT(person.ClusterCenterOfMass().y, 1);
  // Another holder takes over in mid-air. The field must stop lifting at once, and the person
  // drops although the tornado goes on turning.
  person.Hold(*person.controller, {.drifts = false});
  Turn(1.5f);
  EXPECT_EQ(field.SweptCount(), 0);
  EXPECT_LT(person.ClusterCenterOfMass().y, 0.5f);
}

TEST_F(Tornado, LeavesWhomARopeIsWindingRoundToItUntilTheyAreBound) {
  RagdollBindable& person = AddTarget({2, 0, 0});
  Pass(0.1f);
  // Started but not yet tied: bound by the wind now, the person would be taken from a rope that is
  // still winding. After OnBound the field may sweep them up as somebody already tied.
  person.OnBindStarted({2, 1, 0}, Forward);
  Turn(0.3f);
  EXPECT_FALSE(person.IsBound());
  person.OnBound({2, 1, 0}, Forward, Zero);
  Turn(0.3f);
  EXPECT_EQ(field.SweptCount(), 1);
}

TEST_F(Tornado, MovesWhomAnotherRopeTiesUpAsOneOnceTheyAreTied) {
  RagdollBindable &one = AddTarget({1.8f, 0, 0}), &other = AddTarget({2.2f, 0, 0});
  Pass(0.1f);
  Turn(0.3f);
  EXPECT_EQ(field.SweptCount(), 2);
  for (RagdollBindable* person : {&one, &other}) {
    Wind(*person, 0.3f, 1.2f);
    BindClusterRegistry::Claim(person);
  }
  // No tick lies between the claims and this check, so a claim takes effect on the count at once.
  // The two are not swept up again as one before their joints exist.
  EXPECT_EQ(field.SweptCount(), 0);
  BindCluster::Create({.config = std::make_shared<BolaConfig>(), .members = {&one, &other}}).CreateJoints();
  EXPECT_EQ(field.SweptCount(), 1);
}

TEST_F(Tornado, ShakesWhoHoldsOnUntilARopeGetsThemDown) {
  RagdollBindable& person = AddTarget({2, 0, 0});
  auto& walker = person.Owner().Add<ActiveRagdoll::RagdollWalker>();
  const auto& grip = person.Owner().Add<StormGrip>();
  Pass(0.1f);
  Turn(1);
  // Whoever holds on is shaken and alarmed but neither bound nor lifted, so the field counts
  // nobody.
  EXPECT_TRUE(grip.IsInStorm() && walker.EmotionAlertStance());
  EXPECT_FALSE(person.IsBound());
  EXPECT_EQ(field.SweptCount(), 0);
  // No ticks here: the storm isn't renewed and wears off by itself, and the alert stance goes with
  // it.
  Pass(0.5f);
  EXPECT_FALSE(grip.IsInStorm() || walker.EmotionAlertStance());

  Bind(person, 0.3f, 1.2f);
  Turn(0.3f);
  EXPECT_EQ(field.SweptCount(), 1);
}

TEST_F(Tornado, LetsWhoStandsOffDuckUntilItComesNear) {
  wind->wind.windCatchRadius = 1.5f;
  RagdollBindable &near = AddTarget({1, 0, 0}), &far = AddTarget({2.5f, 0, 0});
  auto& walker = far.Owner().Add<ActiveRagdoll::RagdollWalker>();
  Pass(0.1f);
  Turn(0.5f);
  EXPECT_TRUE(near.IsBound());
  EXPECT_FALSE(far.IsBound());
  EXPECT_TRUE(walker.EmotionAlertStance());
  // The field reads the radius from the shared definition as it turns, so widening it stands in
  // for the tornado coming nearer.
  wind->wind.windCatchRadius = 3;
  Turn(0.5f);
  EXPECT_TRUE(far.IsBound());
}

TEST_F(Tornado, PassesOverWhoIsGoneAndWhoIsTiedToAPillar) {
  RagdollBindable &gone = AddTarget({1.5f, 0, 0}), &tied = AddTarget({-2, 0, 0});
  Rigidbody& box = AddBox({0, 0.2f, 2});
  auto& post = (new SceneObject("Post"))->Add<Pillar>();
  post.Owner().SetPosition({-2, 0, 0.3f});
  Bind(tied, 0.3f, 1.2f);
  auto& bundle = BindCluster::Create({.config = std::make_shared<BolaConfig>(), .pillar = &post, .members = {&tied}});
  // Registered by hand, since no bola has thrown this bundle. This is how the field can find out
  // that the person is tied to a pillar.
  BindClusterRegistry::RegisterBoundMember(&tied, &bundle);
  Turn(0.3f);
  // The loose person and the box. The one at the pillar is well within reach and still not
  // counted.
  EXPECT_EQ(field.SweptCount(), 2);
  EXPECT_EQ(field.CapturedEnemyCount(), 1);
  Destroy(&gone.Owner());
  Destroy(&box.Owner());
  // Destroy takes effect with the next step. The field then still has both in its list, and has to
  // get through Blowaway and LetGo without them.
  Pass(Step);
  field.Blowaway(Up);
  field.LetGo();
  Turn(Step);
  EXPECT_EQ(field.SweptCount(), 0);
}

TEST_F(Tornado, TakesWhoIsIndoorsOnlyOnceTheHouseIsGone) {
  RagdollBindable& person = AddTarget({1.5f, 0, 0});
  // The person is the holder as well, so the same one has to be named when letting go.
  person.Hold(person, BodyHold::Hidden());
  Turn(0.6f);
  EXPECT_FALSE(person.IsBound());
  person.LetGo(person);
  Turn(0.6f);
  EXPECT_TRUE(person.IsBound());
}

TEST_F(Tornado, IsHeardOnceHoweverManyTurn) {
  wind->wind.windTornadoSe = std::make_shared<AudioClip>();
  WindTornadoField other;
  other.Configure(wind, nullptr, nullptr, true);
  // The first field begins twice and still counts as one user. Stopping it twice likewise takes
  // off just one, so the sound goes on for the other.
  for (WindTornadoField* one : {&field, &other, &field}) one->BeginLoopSe();
  EXPECT_EQ(WindTornadoField::LoopSeUserCount(), 2);
  field.StopLoopSe();
  field.StopLoopSe();
  EXPECT_EQ(WindTornadoField::LoopSeUserCount(), 1);
  other.StopLoopSe();
  // The count is static, so it has to be back at zero for the tests that follow.
  EXPECT_EQ(WindTornadoField::LoopSeUserCount(), 0);
}

struct BoundByWind : Tornado {
  RagdollBindable& person = AddTarget();
  // Acts as a bola with the wind would on a person tied up alone. The shot number tells a repeated
  // cue of the same throw from a new throw.
  void Cue(int shot) { ElementReactionApplier::AttachWind(&person, true, shot)->OnElementBindReaction(wind, Zero); }
  RagdollWindTornadoSequence* Sequence() const { return person.Owner().Get<RagdollWindTornadoSequence>(); }
  const char* Phase() const { return Sequence()->PhaseName(); }
};

TEST_F(BoundByWind, TurnsIntoATornadoOnceAndFliesOff) {
  // The scene gets a copy of this object, so the tests look for the name with (Clone) and not for
  // the original.
  SceneObject& effect = *new SceneObject("Whirl");
  wind->wind.windFxPrefab = &effect;
  Rigidbody& box = AddBox({0, 0.2f, 2});
  Pass(0.1f);
  Wind(person, 0.3f, 1.2f);
  Cue(1);
  // Several parts of one rope may report the same shot. The second report must not start anything
  // new.
  Cue(1);
  EXPECT_STREQ(Phase(), "Armed") << "until the rope is tied";
  // Tying the rope is what sets the armed sequence going.
  EndBind(person, 0.3f);
  EXPECT_STREQ(Phase(), "SpinUp");
  // Looked up anew at each call, as the effect is destroyed at the end and a kept pointer would
  // then be stale.
  const auto whirl = [] {
    const auto& roots = World::Roots();
    const auto found = std::ranges::find(roots, "Whirl(Clone)", [](const SceneObject* root) { return root->Name(); });
    return found == roots.end() ? nullptr : *found;
  };
  ASSERT_TRUE(whirl());
  EXPECT_LT(whirl()->LocalScale().x, 0.01f) << "it grows";
  Pass(1.9f);
  EXPECT_STREQ(Phase(), "Tornado");
  EXPECT_NEAR(Sequence()->CurrentLiftHeight(), 2, 0.5f);
  EXPECT_GT(Sequence()->SpinDegPerSec(), 300);
  EXPECT_GT(box.Position().y, 1);
  EXPECT_NEAR(whirl()->LocalScale().x, 0.5f, 1e-3f);
  EXPECT_NEAR(whirl()->Position().y, 0, 0.01f) << "it stands on the floor";
  // By now 2.4 seconds have passed since the rope was tied. Spinning up and whirling are over, and
  // the person has been let go.
  Pass(0.5f);
  EXPECT_STREQ(Phase(), "Done");
  Pass(2);
  EXPECT_LT(HeightOf(person, PartId::Hips), 0.7f);
  EXPECT_FALSE(whirl());
  Cue(2);
  EXPECT_STREQ(Phase(), "Done") << "once in a life";
}

TEST_F(BoundByWind, LetsAllDropWhenTheLevelIsOver) {
  auto& level = (new SceneObject("Level"))->Add<Level>();
  // The person has to belong to the level for its end to reach the tornado.
  person.Owner().SetParent(&level.Owner());
  Rigidbody& box = AddBox({0, 0.2f, 2});
  Wind(person, 0.3f, 1.2f);
  Cue(1);
  EndBind(person, 0.3f);
  Pass(1.5f);
  // The box must be in the air first, or finding it on the floor afterwards would show nothing.
  ASSERT_GT(box.Position().y, 1);
  level.ForceComplete();
  Pass(1);
  EXPECT_STREQ(Phase(), "Done");
  EXPECT_LT(box.Position().y, 0.5f);
  EXPECT_LT(HeightOf(person, PartId::Hips), 0.7f);
  EXPECT_TRUE(person.May().struggles);
}

TEST_F(BoundByWind, EndsWhenAnotherRopeTiesThePersonUpWithOthers) {
  Wind(person, 0.3f, 1.2f);
  Cue(1);
  EndBind(person, 0.3f);
  Pass(0.5f);
  EXPECT_STREQ(Phase(), "Tornado");
  // The claim announces that the person is about to become part of a bundle, which ends the whirl
  // of the single person with the next step.
  BindClusterRegistry::Claim(&person);
  Pass(Step);
  EXPECT_STREQ(Phase(), "Done");
}

TEST_F(BoundByWind, StaysPutWhereItCannot) {
  wind->wind.windTornadoEnabled = false;
  Cue(1);
  EXPECT_FALSE(Sequence());
  wind->wind.windTornadoEnabled = true;
  auto& post = (new SceneObject("Post"))->Add<Pillar>();
  post.Owner().SetPosition({0, 0, 0.3f});
  Pass(0.1f);
  Wind(person, 0.3f, 1.2f);
  // Cued while the person isn't yet part of a bundle, so the pillar can't be known here. It has to
  // be noticed when the rope is tied.
  Cue(2);
  auto& bundle = BindCluster::Create({.config = std::make_shared<BolaConfig>(), .pillar = &post, .members = {&person}});
  BindClusterRegistry::RegisterBoundMember(&person, &bundle);
  EndBind(person, 0.3f);
  EXPECT_STREQ(Phase(), "Done") << "tied to a pillar";
}

struct BundleBoundByWind : Tornado {
  std::vector<RagdollBindable*> people{&AddTarget({-0.3f, 0, 0}), &AddTarget({0.3f, 0, 0}), &AddTarget({0, 0, 0.4f})};
  SceneObject& effect = *new SceneObject("Whirl");
  std::shared_ptr<BolaConfig> config = std::make_shared<BolaConfig>();

  BundleBoundByWind() {
    effect.Add<WindTornadoLook>().clusterSpinScale = 0.5f;
    wind->wind.windFxPrefab = &effect;
    config->clusterMembersOnlyRollEnabled = false;  // it doesn't hop by itself
    Pass(0.1f);
  }
  // Follows the order of a real throw: the bundle exists and its members are claimed before the
  // wind is cued, and the joints are made before the bindings end. The result is null if no
  // sequence was added.
  ClusterWindTornadoSequence* BindAll(IStaticBindAnchor* pillar = nullptr) {
    auto& bundle =
        BindCluster::Create({.config = config, .pillar = pillar, .members = {people[0], people[1], people[2]}});
    for (RagdollBindable* person : people) {
      BindClusterRegistry::Claim(person);
      Wind(*person, 0.3f, 1.2f);
      ElementReactionApplier::AttachWind(person, false, 1, &bundle)->OnElementBindReaction(wind, Zero);
    }
    bundle.CreateJoints();
    for (RagdollBindable* person : people) EndBind(*person, 0.3f);
    return bundle.Owner().Get<ClusterWindTornadoSequence>();
  }
  // The largest distance between the centers of two people. It grows if the joints give way, so it
  // tells whether the bundle still hangs together.
  float Width() const {
    float widest = 0;
    for (const auto* one : people)
      for (const auto* other : people)
        widest = std::max(widest, Distance(one->ClusterCenterOfMass(), other->ClusterCenterOfMass()));
    return widest;
  }
};

TEST_F(BundleBoundByWind, WhirlsAsOnePieceAndComesToRest) {
  const auto* whirl = BindAll();
  ASSERT_TRUE(whirl);
  EXPECT_STREQ(whirl->PhaseName(), "SpinUp");
  EXPECT_TRUE(whirl->ClosedLoopSpin());
  // Checked at each step, because a bundle that is torn apart for a moment could have closed up
  // again by the end.
  Pass(1.9f, [&] { EXPECT_LT(Width(), 1.2f); });
  EXPECT_STREQ(whirl->PhaseName(), "Tornado");
  EXPECT_NEAR(whirl->MeasuredSpinDegPerSec(), 540, 80);
  EXPECT_NEAR(whirl->CurrentLiftHeight(), 2.8f, 0.6f);
  EXPECT_EQ(whirl->Field().SweptCount(), 0) << "it doesn't sweep up its own";
  Pass(0.5f);
  EXPECT_STREQ(whirl->PhaseName(), "Done");
  Pass(3);
  EXPECT_LT(whirl->CurrentLiftHeight(), 1);
  EXPECT_LT(std::abs(whirl->MeasuredSpinDegPerSec()), 180);
  EXPECT_LT(Width(), 1.2f);
}

TEST_F(BundleBoundByWind, StaysTogetherWhatAndWhomeverItLeavesBehind) {
  // A loose body far away hangs below one of the members. Treated as a part of that person, it
  // would pull the center of the whole bundle aside.
  Rigidbody& bag = AddBox({8, 0.2f, 0});
  bag.Owner().SetParent(&people[0]->Owner());
  BindAll();
  Pass(0.2f);
  BindClusterRegistry::TryGetBoundCluster(people[2])->ReleaseMember(*people[2]);
  // Width must now measure just those who remain. BindAll needs all three and can't be called
  // after this.
  people.pop_back();
  Pass(1.7f, [&] { EXPECT_LT(Width(), 1.2f); });
}

TEST_F(BundleBoundByWind, WhirlsAlsoWhenEachWasBoundBefore) {
  for (RagdollBindable* person : people) Bind(*person, 0.3f, 1.2f);
  // The result isn't used, as the sequence may start a little later when the members were already
  // bound. It is fetched from the bundle after a short wait.
  BindAll();
  Pass(0.1f);
  const auto* whirl = BindClusterRegistry::TryGetBoundCluster(people[0])->Owner().Get<ClusterWindTornadoSequence>();
  ASSERT_TRUE(whirl);
  EXPECT_STREQ(whirl->PhaseName(), "SpinUp");
}

TEST_F(BundleBoundByWind, WhirlsAlsoWhenALaterRopeMeetsOnlyOneOfThem) {
  // Switched off while the bundle is tied, so no whirl begins with it. The later cue names a
  // single person and has to set the whole bundle turning.
  wind->wind.windTornadoEnabled = false;
  BindAll();
  wind->wind.windTornadoEnabled = true;
  ElementReactionApplier::AttachWind(people[0], true, 2)->OnElementBindReaction(wind, Zero);
  Pass(0.1f);
  const auto* whirl = BindClusterRegistry::TryGetBoundCluster(people[0])->Owner().Get<ClusterWindTornadoSequence>();
  ASSERT_TRUE(whirl);
  EXPECT_STREQ(whirl->PhaseName(), "SpinUp");
}

TEST_F(BundleBoundByWind, MayShowItsTornadoBeforeItIsBound) {
  const auto shown = [] {
    return std::ranges::count(World::Roots(), "Whirl(Clone)", [](const SceneObject* root) { return root->Name(); });
  };
  auto& bundle = BindCluster::Create({.config = config, .members = {people[0], people[1]}});
  auto& whirl = bundle.Owner().Add<ClusterWindTornadoSequence>();
  EXPECT_TRUE(whirl.BeginEarlyFx(bundle, wind));
  // Refused while the first effect is still there, or two would stand in the same place.
  EXPECT_FALSE(whirl.BeginEarlyFx(bundle, wind));
  Pass(2.8f);
  EXPECT_EQ(shown(), 1);
  // After 4.8 seconds without being bound the effect has removed itself, and the call that follows
  // may show a new one.
  Pass(2);
  EXPECT_EQ(shown(), 0) << "it was never bound";
  EXPECT_TRUE(whirl.BeginEarlyFx(bundle, wind));
  bundle.CreateJoints();
  // The real beginning takes over the effect already shown, so the count stays at one. A second
  // beginning is refused.
  EXPECT_TRUE(whirl.Begin(bundle, wind));
  EXPECT_FALSE(whirl.Begin(bundle, wind));
  EXPECT_EQ(shown(), 1) << "the same one stays";
}

TEST_F(BundleBoundByWind, StaysPutAtAPillar) {
  auto& post = (new SceneObject("Post"))->Add<Pillar>();
  const auto* whirl = BindAll(&post);
  // Either no sequence was added at all or it was added and never began. Both leave the bundle
  // where it is.
  EXPECT_TRUE(!whirl || whirl->PhaseName() == std::string_view("Idle"));
}

TEST(BundleSpinMeter, TellsTheSpinOfTheWhole) {
  BundleSpinMeter meter;
  EXPECT_EQ(meter.Rate(), 0);
  // Each velocity is a turn at 5 about the axis plus a common rise of 4, which must not enter the
  // rate. The offsets differ in height but all lie 1 from the axis, hence the radius of 1.
  for (const Vec3 offset : {Vec3(1, 3, 0), Vec3(-1, 0, 0), Vec3(0, -2, 1)})
    meter.Add(2, offset, Cross(Up * 5.0f, offset) + Up * 4.0f, Up);
  EXPECT_NEAR(meter.Rate(), 5, 1e-4f);
  EXPECT_NEAR(meter.RmsRadius(), 1, 1e-4f);
}

TEST(WindTornadoLookMath, KeepsABundleAtItsSpin) {
  using Look = WindTornadoLookMath;
  EXPECT_NEAR(Look::ClusterSpinStep(4, 5, 10, 90, 0.02f, 3), 0.26f, 1e-5f);
  EXPECT_NEAR(Look::ClusterSpinStep(0, 50, 12, 90, 0.02f, 0), 1.8f, 1e-5f);
  EXPECT_EQ(Look::ClusterSpinBias(0.1f, 9, 5, 45, 90, 0.02f), 0) << "it never brakes";
  EXPECT_NEAR(Look::ClusterSpinCap(40, 0, 0.8f), 16, 1e-4f);
}

TEST_F(Tornado, LookRisesStandsAndBreaksUp) {
  auto& funnel = (new SceneObject("Funnel"))->Add<MeshRenderer>();
  auto& look = (new SceneObject("Look"))->Add<WindTornadoLook>();
  look.funnelFilters = {&funnel};
  // With no time to appear in, the look is complete at once and doesn't count as appearing.
  look.BeginAppear(0);
  EXPECT_FALSE(look.IsAppearing());
  look.BeginAppear(0.4f);
  EXPECT_EQ(look.State().Reveal, 0);
  // The width starts at 0.12 rather than at nothing, although none of the funnel is revealed yet.
  EXPECT_NEAR(look.State().Width, 0.12f, 1e-5f);
  Pass(0.2f);
  EXPECT_GT(look.State().Skirt, look.State().Width) << "the dust comes first";
  look.BeginVanish();
  Pass(0.4f);
  // A second call halfway must not start the vanishing again, or the look would not be gone after
  // the 0.4 seconds that follow.
  look.BeginVanish();
  EXPECT_GT(funnel.Block().GetFloat("_Erosion"), 0.1f);
  EXPECT_TRUE(funnel.IsVisible());
  Pass(0.4f);
  EXPECT_TRUE(look.IsGone());
  EXPECT_FALSE(funnel.IsVisible());
}

TEST(WindTornadoMeshes, AreSharedAndClosed) {
  const auto funnel = Meshes::SharedFunnel(8, 0.22f, 2.6f, 3);
  // The same measures yield the very same mesh, not an equal copy. A change in one of them yields
  // another.
  EXPECT_EQ(Meshes::SharedFunnel(8, 0.22f, 2.6f, 3), funnel);
  EXPECT_NE(Meshes::SharedFunnel(4, 0.22f, 2.6f, 3), funnel);
  EXPECT_EQ(funnel->triangles.size(), 3u * 540);
  EXPECT_EQ(Meshes::SharedSkirt(0.2f, 3.2f, 1)->triangles.size(), 3u * 180);
  for (std::size_t i = 0; i < funnel->triangles.size(); i += 3) {
    const auto corner = [&](std::size_t k) { return funnel->positions[funnel->triangles[i + k]]; };
    // The normal that follows from the order of the corners must agree with the one stored for the
    // first of them. A triangle wound the other way would give a negative product.
    EXPECT_GT(Dot(Cross(corner(1) - corner(0), corner(2) - corner(0)), funnel->normals[funnel->triangles[i]]), 0) << i;
  }
  for (const auto& piece : Meshes::SharedDebrisSet()) {
    float volume = 0;  // that of a closed solid is the same from wherever it is measured
    float moved = 0;
    // These pieces are read without an index list: each three positions in a row form a triangle.
    for (std::size_t i = 0; i < piece->positions.size(); i += 3) {
      const Vec3 a = piece->positions[i], b = piece->positions[i + 1], c = piece->positions[i + 2], off(3, 2, 1);
      // Sums six times the signed volume between each triangle and the origin. It is positive if
      // the triangles face outward, and moving them all by the same offset changes nothing as long
      // as no face is missing.
      volume += Dot(a, Cross(b, c));
      moved += Dot(a + off, Cross(b + off, c + off));
    }
    EXPECT_GT(volume, 0) << piece->name;
    EXPECT_NEAR(volume, moved, 1e-3f) << piece->name;
  }
  // The points differ by one whole unit in both directions, so the flow repeats without a seam.
  EXPECT_LT(glm::distance(Meshes::CurlFlowAt(0.3f, 0.7f), Meshes::CurlFlowAt(1.3f, -0.3f)), 1e-3f);
}

}  // namespace
}  // namespace Doduva::Bola
