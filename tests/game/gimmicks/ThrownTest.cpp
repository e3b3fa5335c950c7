// What becomes of people who are thrown, or lose what they stand on: docs/people.md.
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/HeavyImpactKnockOut.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/things/explosive/BindExplosionUtil.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"
#include "tests/game/people/bound/BindStage.h"
#include "tests/game/throw/Anchors.h"

namespace Doduva::Bola {
namespace {

using People = std::vector<RagdollBindable*>;
constexpr Vec3 Push{0, 4, -5};  // m/s

// Makes people in each state they can be thrown from. The makers build on one another: Add stands
// them up, Tied binds them, Bundled joins the bound, and Frozen puts ice round whomever it is
// handed.
struct ThrownTest : BindStage {
  // Two of each kind, side by side; the second is there where the row speaks of a bundle.
  People Add() {
    People people{&AddTarget({-0.3f, 0, 0}), &AddTarget({0.3f, 0, 0})};
    for (const RagdollBindable* person : people)
      person->Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    Pass(0.1f);
    return people;
  }
  // Both share one locomotion set, which asks for the idle motion to be preserved.
  People Asleep() {
    People people = Add();
    auto set = std::make_shared<ActiveRagdoll::RagdollLocomotionSet>();
    set->preserveIdleMotion = true;
    for (const RagdollBindable* person : people)
      person->Owner().Get<ActiveRagdoll::RagdollWalker>()->locomotionSet = set;
    return people;
  }
  People Wound() {
    People people = Add();
    for (RagdollBindable* person : people) Wind(*person, 0.7f, 1.1f);
    return people;
  }
  People Tied() {
    People people = Add();
    for (RagdollBindable* person : people) {
      // Has to come before the Bind it is meant for, since it holds for one time.
      person->SuppressBindPopOnce();
      Bind(*person, 0.7f, 1.1f);
    }
    return people;
  }
  // Bound people who are claimed as well, which is how a second rope on its way to them shows. The
  // claim outweighs the binding: a throw that would take the bound passes these over.
  People WoundOnceMore() {
    People people = Tied();
    for (RagdollBindable* person : people) BindClusterRegistry::Claim(person);
    return people;
  }
  // Without a pillar the bundle is loose and flies as one; with one it is passed over by throws
  // and drops alike.
  People Bundled(IStaticBindAnchor* pillar = nullptr) {
    People people = Tied();
    auto config = std::make_shared<BolaConfig>();
    config->clusterMembersOnlyRollEnabled = false;  // it doesn't hop by itself
    BindCluster::Create({.config = config, .pillar = pillar, .members = {people[0], people[1]}}).CreateJoints();
    return people;
  }
  // The pillar is kept in the fixture as well, because the table test has to destroy it together
  // with the people of its row.
  People AtPillar() {
    pillar = &(new SceneObject("Pillar"))->Add<Pillar>();
    return Bundled(pillar.get());
  }
  // Takes the people by value and hands them back, so that calls can be nested, as in
  // Frozen(Bundled()). The seconds pass after the ice has been attached: the usual 0.6 lets it
  // grow, and 0 leaves it still growing.
  People Frozen(People people, float seconds = 0.6f) {
    auto ice = std::make_shared<BolaElementDefinition>();
    ice->kind = BolaElementKind::Ice;
    ice->ice.iceFreezeEnabled = ice->ice.iceKnockbackEnabled = true;
    ice->ice.iceCrystalPrefab = new SceneObject("Crystal");
    ice->ice.iceCrystalPrefab->Add<MeshRenderer>();
    for (RagdollBindable* person : people)
      ElementReactionApplier::AttachIce(person, true, 1, std::nullopt)->OnElementBindReaction(ice, Zero);
    Pass(seconds);
    return people;
  }
  People Hidden() {
    People people = Add();
    // The person is their own holder here, so no other object has to be kept for the hold to last.
    for (RagdollBindable* person : people) person->Hold(*person, BodyHold::Hidden());
    return people;
  }
  // A Ref, since it must read as empty once its pillar is destroyed: the rows that follow test it
  // again.
  Ref<Pillar> pillar;
};

TEST_F(ThrownTest, EverybodyAsTheTableSays) {
  using enum GimmickRagdoll::Outcome;
  using Make = std::function<People()>;
  // Three expected outcomes for each state, one for each verb. The state is given as a function
  // and not as people, because each verb needs a fresh pair: ten rows make thirty runs.
  const struct {
    const char* who;
    Make make;
    GimmickRagdoll::Outcome thrown, thrownWithTheBound, dropped;
    bool together = false;  // the other one goes, too
  } rows[] = {
      {"free", [&] { return Add(); }, Alone, Alone, Alone},
      {"asleep", [&] { return Asleep(); }, Alone, Alone, Alone},
      {"being wound", [&] { return Wound(); }, PassedOver, PassedOver, InRope},
      {"bound", [&] { return Tied(); }, PassedOver, InRope, InRope},
      {"in a bundle", [&] { return Bundled(); }, PassedOver, InBundle, InBundle, true},
      {"at a pillar", [&] { return AtPillar(); }, PassedOver, PassedOver, PassedOver},
      {"frozen", [&] { return Frozen(Tied()); }, InIce, InIce, InIce},
      {"frozen in a bundle", [&] { return Frozen(Bundled()); }, InIce, InIce, InIce, true},
      {"hidden", [&] { return Hidden(); }, PassedOver, PassedOver, PassedOver},
      {"being wound once more", [&] { return WoundOnceMore(); }, PassedOver, PassedOver, InRope},
  };
  for (const auto& row : rows)
    for (const int verb : {0, 1, 2}) {
      SCOPED_TRACE(fmt::format("{}, {}", row.who,
                               verb == 0   ? "thrown"
                               : verb == 1 ? "thrown with the bound"
                                           : "dropped"));
      const People people = row.make();
      const Vec3 before[] = {GimmickRagdoll::BodyPoint(people[0]), GimmickRagdoll::BodyPoint(people[1])};
      // PassedOver is the outcome that counts as false, which the conditions below rely on.
      GimmickRagdoll::Outcome outcome = PassedOver;
      if (verb == 2) {
        EXPECT_EQ(outcome = GimmickRagdoll::Drop(people[0]), row.dropped);
      } else {
        // A true bound spares those who are bound: verb 0 sets it and expects PassedOver for them,
        // verb 1 clears it and expects InRope.
        outcome = GimmickRagdoll::Launch(people[0], Push, 90, {.bound = verb == 0});
        EXPECT_EQ(outcome, verb == 0 ? row.thrown : row.thrownWithTheBound);
      }
      Pass(0.5f);
      const auto moved = [&](int i) {
        return GimmickRagdoll::BodyPoint(people[static_cast<std::size_t>(i)]) - before[i];
      };
      if (verb < 2 && outcome) {
        // Push has -5 m/s along z, so half a second makes -2.5 m. The second person does the same
        // in a bundle, and otherwise stays within 0.5 m of where they were.
        EXPECT_NEAR(moved(0).z, -2.5f, 0.5f);
        EXPECT_NEAR(moved(1).z, row.together ? -2.5f : 0, 0.5f);
      } else {
        // Covers those who were passed over and those who were dropped: neither may drift
        // sideways. Height is left out, as a drop does change it.
        EXPECT_LT(Length(Flat(moved(0))), 0.5f);
      }
      Pass(3.5f);
      for (const int i : {0, 1}) {
        // Four seconds after the verb, whoever was affected must lie. People in ice are excepted,
        // and the second person counts just where the bundle takes them along.
        const bool isDown = outcome && outcome != InIce && (i == 0 || row.together);
        if (isDown) {
          EXPECT_LT(HeightOf(*people[static_cast<std::size_t>(i)], PartId::Head), 0.8f) << i;
        }
      }
      // The next run puts its people in the same two places, so these must be gone first; the step
      // after it lets the world go on without them.
      for (const RagdollBindable* person : people) DestroyNow(&person->Owner());
      if (pillar) DestroyNow(&pillar->Owner());
      Pass(Step);
    }
}

TEST_F(ThrownTest, AnExplosionScattersTheFrozen) {
  const People people = Frozen(Bundled());
  // Measured before the blast, so that the last check asks for a real parting of more than 1 m and
  // not for the gap they had.
  const float apart = Distance(GimmickRagdoll::BodyPoint(people[0]), GimmickRagdoll::BodyPoint(people[1]));
  // The bundle is looked up through one of its members; both are in it, so either would do.
  BindExplosionUtil::ReleaseAndScatter(nullptr, BindClusterRegistry::TryGetBoundCluster(people[0]), Zero, 3, 5);
  Pass(0.4f);
  for (const RagdollBindable* person : people) EXPECT_GT(GimmickRagdoll::BodyPoint(person).y, 1.5f);
  EXPECT_GT(Distance(GimmickRagdoll::BodyPoint(people[0]), GimmickRagdoll::BodyPoint(people[1])), apart + 1);
}

TEST_F(ThrownTest, HeavyThingsKnockIceOffAndRollOn) {
  const People people = Frozen(Tied());
  auto& cart = *new SceneObject("Cart");
  cart.SetPosition({0, 0.65f, 3});
  // With a width of 1.5 the cart reaches from -0.75 to 0.75 and meets both people, who stand at
  // -0.3 and 0.3.
  cart.Add<BoxCollider>().SetSize({1.5f, 1.2f, 1});
  auto& body = cart.Add<Rigidbody>();
  body.SetMass(300);
  // Without gravity the cart glides just above the floor, so what slows it is the ice and not
  // friction.
  body.SetUseGravity(false);
  cart.Add<HeavyImpactKnockOut>();
  body.SetVelocity({0, 0, -6});
  Pass(1);
  // Unhindered it would get from 3 to -3 in this second. Ending beyond -1 allows for some loss,
  // but not for being stopped.
  EXPECT_LT(body.Position().z, -1);
  for (const RagdollBindable* person : people) EXPECT_LT(GimmickRagdoll::BodyPoint(person).z, -0.8f);
}

// However they were before; the third ends up sitting.
TEST_F(ThrownTest, WhoeverCannotGetUpIsOutOfPlay) {
  auto& level = *new SceneObject("Level");
  level.Add<Level>().levelFeatureKeys = {"DownedForfeit"};
  // Four in all: two with the sleepers' locomotion set, and two more who are tripped before the
  // throw.
  People people = Asleep();
  for (int i = 1; i <= 2; ++i) people.push_back(&AddTarget({static_cast<float>(i), 0, 0}));
  int told = 0;
  for (RagdollBindable* person : people) {
    person->Owner().SetParent(&level);
    // The first two have a walker from Add and the other two have none, hence GetOrAdd.
    person->Owner().GetOrAdd<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    person->DroppedOutEvent.Add(&level, [&told] { ++told; });
  }
  auto& game = level.Add<BolaGameController>();
  game.config = std::make_shared<BolaConfig>();
  Pass(0.1f);
  RagdollSlipReaction::Trip(people[2], 1, 3, 0);
  ASSERT_TRUE(RagdollSlipReaction::Trip(people[3], 1, 3, 0));
  Pass(0.6f);
  // Lying for a moment after a trip is not yet being out of play.
  EXPECT_EQ(told, 0);
  for (RagdollBindable* person : people) GimmickRagdoll::Launch(person, {0, 3, 0}, 0);
  Pass(4);
  for (const RagdollBindable* person : people) EXPECT_TRUE(game.IsForfeited(person));
  // Exactly one call for each person: whoever is out must not be reported again.
  EXPECT_EQ(told, 4);
}

TEST_F(ThrownTest, WhomNobodyHoldsAnyMoreGetsUpByHimself) {
  // The list is a temporary, but it holds pointers, so the person outlives it.
  RagdollBindable& person = *Add()[0];
  const float standing = HeightOf(person, PartId::Head);
  const Ref<SceneObject> one = new SceneObject("Current"), other = new SceneObject("Magnet");
  // Two holders at once: he may get up when both are gone, not when the first one is.
  for (const auto& owner : {one, other}) person.Hold(owner->Add<Rigidbody>());
  Pass(2);
  EXPECT_LT(HeightOf(person, PartId::Head), 0.5f);
  person.LetGo(*one->Get<Rigidbody>());
  Pass(4);
  EXPECT_LT(HeightOf(person, PartId::Head), 0.5f) << "the other one has him still";
  // The second hold ends without a LetGo; the loss of its holder has to be enough.
  Destroy(other.get());
  Pass(4);
  // Lying still at the right height would not do: the animation must be driving him again, with
  // his head where it was at first.
  EXPECT_TRUE(person.controller->IsAnimDrivenPreBind());
  EXPECT_NEAR(HeightOf(person, PartId::Head), standing, 0.05f);
}

TEST_F(ThrownTest, IceThatStillGrowsFliesOffWholeThoughItsFloorGoes) {
  for (const bool floorGoes : {false, true}) {
    // With 0 seconds the ice has only just begun to grow when the throw comes.
    const People people = Frozen(Bundled(), 0);
    EXPECT_TRUE(GimmickRagdoll::Launch(people[0], Push, 0));
    if (floorGoes) {
      // The drop follows a throw that is already under way, and must neither end that flight nor
      // free anyone from the ice. At -5 m/s, 0.7 s would carry them about 3.5 m; beyond -1 is
      // asked for.
      EXPECT_TRUE(GimmickRagdoll::Drop(people[0]));
    }
    Pass(0.7f);
    for (const RagdollBindable* person : people) EXPECT_LT(GimmickRagdoll::BodyPoint(person).z, -1) << floorGoes;
    for (const RagdollBindable* person : people) DestroyNow(&person->Owner());
  }
}

// What stands in the way asks for people, and meets their ice first.
TEST_F(ThrownTest, IceIsWhoeverIsInIt) {
  RagdollBindable& person = *Tied()[0];
  auto& before = *new SceneObject("Horse");
  auto& after = *new SceneObject("Car");
  for (SceneObject* thing : {&before, &after}) thing->Add<BoxCollider>();
  // One pass is arranged before there is any ice and one after. Both must hold for the crystal's
  // collider, which didn't exist at the first call, so the earlier arrangement has to be carried
  // over to it.
  GimmickVehicleKit::PassThrough(before, person.Owner());
  Frozen({&person});
  GimmickVehicleKit::PassThrough(after, person.Owner());
  Collider& ice = *IceCrystalPresenter::TryGetForOwner(&person.Owner())->BodyCollider();
  // A hit on the crystal has to lead back to the person inside, or whatever looks for people by
  // collider would miss the frozen.
  EXPECT_EQ(KnockDown::EnemyOf(&ice), &person);
  for (const SceneObject* thing : {&before, &after})
    EXPECT_TRUE(Physics::IsPairIgnored(ice, *thing->Get<Collider>())) << thing->Name();
}

TEST_F(ThrownTest, IceStaysInThePicture) {
  auto& camera = (new SceneObject("Camera"))->Add<Camera>();
  camera.Owner().SetPose({0, 2.5f, -10}, Euler(8, 0, 0));
  auto& level = *new SceneObject("Level");
  level.Add<PictureEdges>();
  LevelFx::SetLevelRoot(&level);
  const People people = Frozen(Bundled());
  for (const Vec3 velocity : {Vec3(20, 4, 0), Vec3(-20, 4, 0), Vec3(0, 4, 20), Vec3(0, 4, -20)}) {
    // The same bundle is thrown four times, each time from wherever the last throw left it.
    // Unhindered, 2 s at 20 m/s would be 40 m, far out of the picture.
    GimmickRagdoll::Launch(people[0], velocity, 0);
    Pass(2);
    for (const RagdollBindable* person : people) {
      const Vec3 seen = camera.WorldToViewport(GimmickRagdoll::BodyPoint(person));
      EXPECT_TRUE(seen.x > 0 && seen.x < 1 && seen.z > 1 && seen.z < 15) << ToText(velocity) << " " << ToText(seen);
    }
  }
  // The root is set through a static call and so would outlast this test's level; it is cleared
  // before the next test.
  LevelFx::SetLevelRoot(nullptr);
}

TEST_F(ThrownTest, WhatIceHasGrownRoundDoesNotShootItAway) {
  RagdollBindable& person = *Tied()[0];
  auto& barbell = *new SceneObject("Barbell");
  barbell.SetPosition(GimmickRagdoll::BodyPoint(&person));
  barbell.Add<BoxCollider>().SetSize({1.6f, 0.3f, 0.3f});
  auto& body = barbell.Add<Rigidbody>();
  body.SetMass(30);
  // Without collisions or gravity the barbell stays where it is, in the middle of the person,
  // while the ice grows round it.
  body.SetDetectCollisions(false);
  body.SetUseGravity(false);
  Frozen({&person});
  // Switched on again, the barbell starts out deep inside the crystal. If the two were pushed
  // apart from there, the person would fly off, so 1 m is all the movement allowed.
  body.SetDetectCollisions(true);
  body.SetUseGravity(true);
  const Vec3 before = GimmickRagdoll::BodyPoint(&person);
  GimmickRagdoll::Drop(&person);
  Pass(3);
  EXPECT_LT(Distance(GimmickRagdoll::BodyPoint(&person), before), 1);
}

TEST_F(ThrownTest, NobodyStaysInSomebodyElsesIce) {
  RagdollBindable& near = AddTarget({0, 0, 0.1f});
  Pass(0.1f);
  // The second of the pair is frozen, at x = 0.3; the bystander at z = 0.1 is about 0.32 m away,
  // close enough for the crystal to reach him.
  const RagdollBindable& frozen = *Frozen({Tied()[1]})[0];
  Pass(1);
  const auto& ice = *IceCrystalPresenter::TryGetForOwner(&frozen.Owner())->BodyCollider();
  const Vec3 hips = GimmickRagdoll::BodyPoint(&near);
  // ClosestPoint gives back the point itself when it lies inside the collider, so a distance of 0
  // would mean that his hips are still in the ice.
  EXPECT_GT(Distance(ice.ClosestPoint(hips), hips), 0.05f);
}

}  // namespace
}  // namespace Doduva::Bola
