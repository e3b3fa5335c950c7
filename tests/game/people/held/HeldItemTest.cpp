/*
 * Follows things held in the hand from the grip to the floor. Give makes a block that is still
 * switched off, the test sets its fields, and Ready switches it on; from then on the item goes
 * with the hand until the bind's cue or ReleaseNow turns it into a free body. After that the tests
 * look at its velocity, its collisions with the holder, the dust of its landing, and the gate that
 * holds back the end of the level. Barbells add one more state, pinning the person they fall on,
 * which opens that gate too.
 */
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/people/held/HeldItem.h"
#include "game/people/held/HeldItemHandIk.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva::Bola {
namespace {

struct HeldItemTest : BindStage {
  HeldItemTest() { Log::SetQuiet(true); }

  // A block of 20 cm in the right hand, or below any other object.
  HeldItem& Give(SceneObject& holder, const char* bone = "Right_Hand") {
    // Without a bone's name the block hangs directly below the holder.
    auto& object = *new SceneObject("Block", bone ? holder.Descendant(bone) : &holder);
    object.SetActive(false);  // the test sets it up first
    object.SetLocalPosition({-0.08f, 0, 0});
    auto& item = object.Add<HeldItem>();
    item.dropTorqueImpulse = 0;
    auto& box = object.Add<BoxCollider>();
    box.SetSize(Vec3(0.2f));
    // Out of action while it is held; the release has to switch the collider on, or the block
    // would fall through the floor.
    box.SetEnabled(false);
    item.enableCollidersOnRelease = true;
    return item;
  }
  // Activates the item, so fields that matter from the start have to be set before this call.
  static HeldItem& Ready(HeldItem& item) {
    item.Owner().SetActive(true);
    return item;
  }
  static SceneObject& Visible(const RagdollBindable& person) { return *person.controller->PhysicsRoot(); }
  static bool Ignores(const HeldItem& item, const RagdollBindable& person, PartId part) {
    return Physics::IsPairIgnored(*item.Owner().Get<Collider>(), *Part(person, part).body->Owner().Get<Collider>());
  }
};

// ---- In the hand -------------------------------------------------------------------------------

TEST_F(HeldItemTest, LiesBetweenTwoHandsOrTurnsWithThem) {
  auto& holder = *new SceneObject("Holder");
  holder.SetRotation(AngleAxis(90, Up));  // its right is −z
  // The finger, 0.1 ahead of the wrist, tells the item where the palm is: the grip lies 0.04
  // towards it, hence z = 0.04 in the cases below.
  const auto hand = [&](Vec3 wrist) {
    auto& object = *new SceneObject("Hand", &holder);
    object.SetPosition(wrist);
    (new SceneObject("Finger", &object))->SetPosition(wrist + Forward * 0.1f);
    return &object;
  };
  SceneObject *a = hand({-0.3f, 1, 0}), *b = hand({0.3f, 1, 0});
  struct Case {
    bool both, anchorOnA, axisFromHolder;
    Vec3 position, right;
  };
  // Two hands put the bar midway between them, x = 0, or at the first hand if it is the anchor;
  // either way it points from a to b. One hand alone can take the axis from the holder. Without
  // that the bar stays in the pose it was given.
  const Case cases[] = {{true, false, false, {0, 1, 0.04f}, Right},
                        {true, true, false, {-0.3f, 1, 0.04f}, Right},
                        {false, false, true, {-0.3f, 1, 0}, -Forward},  // the fingers point along the axis
                        {false, false, false, {0.7f, 0.7f, 0.7f}, Right}};
  for (const Case& one : cases) {
    // Lying in the first hand, it doesn't count as a finger.
    auto& object = *new SceneObject("Bar", a);
    auto& item = object.Add<HeldItem>();
    item.gripBoneA = a;
    item.gripBoneB = one.both ? b : nullptr;
    item.gripAnchorOnBoneA = one.anchorOnA;
    item.gripAxisFromHolder = one.axisFromHolder;
    object.SetPose({0.7f, 0.7f, 0.7f}, Quat());
    const Ref<SceneObject> parent = new SceneObject("Parent");
    parent->SetRotation(holder.Rotation());
    if (one.axisFromHolder) object.SetParent(parent.get());
    // Applied three times, because the bar may be a child of the hand it is measured from; the
    // result must not creep.
    for (int i = 0; i < 3; ++i) item.ApplyFollowNow();
    EXPECT_LT(Distance(object.Position(), one.position), 1e-4f) << &one - cases;
    EXPECT_LT(Distance(object.Right(), one.right), 1e-4f) << &one - cases;
    DestroyNow(&object);
  }
}

// The body's hand and the costume's lie apart; what was placed at the one moves with the other.
TEST_F(HeldItemTest, FollowsTheHandThatIsSeen) {
  auto& person = Instantiate(*Assets::Template("People/Man"));
  SceneObject& bodyHand = *person.Descendant("Right_Hand");
  HeldItem& item = Ready(Give(bodyHand, nullptr));
  SceneObject* seenHand = person.Get<ActiveRagdoll::SuitVisualRetarget>()->FindSuitBoneFor(&bodyHand);
  EXPECT_EQ(item.VisualFollowBone(), seenHand);
  World::Frame(Step);
  // The place in the seen hand's own space is what has to stay constant while both hands move.
  const Vec3 place = seenHand->PointToLocal(item.Owner().Position());
  Pass(0.5f, [&] { EXPECT_LT(Distance(seenHand->PointToLocal(item.Owner().Position()), place), 1e-3f); });
  EXPECT_TRUE(item.IsRigidFollowing());
}

TEST_F(HeldItemTest, TheOtherHandComesToTheForegripUntilItIsDropped) {
  RagdollBindable& person = AddTarget();
  HeldItem& item = Ready(Give(Visible(person)));
  auto& grip = *new SceneObject("Grip");
  auto& ik = item.Owner().Add<HeldItemHandIk>();
  ik.item = &item;
  ik.target = &grip;
  ik.upper = Visible(person).Descendant("Left_Upper_Arm");
  ik.lower = Visible(person).Descendant("Left_Lower_Arm");
  ik.hand = Visible(person).Descendant("Left_Hand");
  // Measured from the middle of the palm, as the wrist itself stays short of the grip.
  const auto distance = [&] { return Distance(HeldItemHandIk::PalmCenter(*ik.hand), grip.Position()); };
  grip.SetPosition({-0.1f, 1.05f, 0.25f});
  Pass(0.1f);
  EXPECT_LT(distance(), 0.01f);
  item.ReleaseNow();
  Pass(0.1f);
  // Once the item is gone, the arm must no longer be held at the target, although the grip still
  // exists.
  EXPECT_GT(distance(), 0.1f);
}

// ---- Out of it ---------------------------------------------------------------------------------

TEST_F(HeldItemTest, DropsOnceTheHolderIsWrappedUp) {
  RagdollBindable& person = AddTarget();
  HeldItem &item = Ready(Give(Visible(person))), &gun = Give(Visible(person), "Left_Hand");
  // Set before the gun is activated, so the cue that drops the block leaves this one in the hand.
  gun.releaseOnBind = false;
  Ready(gun);
  Wind(person, 0.9f, 1.2f);
  EXPECT_TRUE(item.IsHeld());
  person.OnBindReactionCue();
  EXPECT_FALSE(item.IsHeld());
  // A second release does nothing and says so.
  EXPECT_FALSE(item.ReleaseNow());
  // It moves up from the hand to the person, so the arm no longer carries it along.
  EXPECT_EQ(item.Owner().Parent(), &person.Owner());
  Pass(1.5f);
  EXPECT_NEAR(item.Owner().Position().y, 0.1f, 0.02f) << "it lies on the floor";

  EXPECT_TRUE(gun.IsHeld());
  EXPECT_TRUE(gun.ReleaseNow());
}

TEST_F(HeldItemTest, TakesTheHandsVelocityAlong) {
  RagdollBindable& person = AddTarget();
  HeldItem &thrown = Give(Visible(person)), &dropped = Give(Visible(person), "Left_Hand");
  thrown.sourcePart = PartId::RightLowerArm;
  thrown.dropUpSpeed = 1;
  dropped.inheritHandVelocity = false;
  Ready(thrown);
  Ready(dropped);
  Pass(0.1f);
  person.controller->EnsureDynamicMode();
  for (const RagdollPart& part : person.controller->Parts()) {
    // All parts move alike and none turns, so the velocity is (2, 0, 0) wherever on the arm it is
    // taken. The thrown block adds its 1 upwards; the dropped one starts from rest.
    part.body->SetVelocity({2, 0, 0});
    part.body->SetAngularVelocity({});
  }
  thrown.ReleaseNow();
  dropped.ReleaseNow();
  EXPECT_LT(Distance(thrown.Owner().Get<Rigidbody>()->Velocity(), {2, 1, 0}), 1e-3f);
  EXPECT_EQ(dropped.Owner().Get<Rigidbody>()->Velocity(), Zero);
}

TEST_F(HeldItemTest, PassesThroughWhatItShouldOfItsHolder) {
  using Collision = HeldItemDropCollision;
  struct Case {
    Collision collision;
    bool ignoresTorso, ignoresArm;
  };
  for (const Case& one : {Case{Collision::HitRagdoll, false, false},
                          {Collision::IgnoreRagdoll, true, true},
                          {Collision::HitRagdollExceptArms, false, true}}) {
    RagdollBindable& person = AddTarget();
    HeldItem &item = Give(Visible(person)), &other = Ready(Give(Visible(person), "Left_Hand"));
    item.dropCollision = one.collision;
    // The arm starts to count again after 0.2 s. The waits of 0.16 and 0.06 s below end just past
    // that moment.
    item.armCollisionRestoreDelay = 0.2f;
    Ready(item).ReleaseNow();
    EXPECT_EQ(Ignores(item, person, PartId::Torso), one.ignoresTorso);
    EXPECT_EQ(Ignores(item, person, PartId::RightLowerArm), one.ignoresArm);
    // Two items of the same holder pass through each other whatever the setting.
    EXPECT_TRUE(Physics::IsPairIgnored(*item.Owner().Get<Collider>(), *other.Owner().Get<Collider>()));

    Pass(0.16f);
    // Put into the arm just before the delay runs out. Collisions that are off have to stay off
    // while the two overlap, and come back once the block has fallen clear.
    item.Owner().SetPosition(Part(person, PartId::RightLowerArm).body->Position());
    Pass(0.06f);
    EXPECT_EQ(Ignores(item, person, PartId::RightLowerArm), one.ignoresArm) << "it would burst out of the arm";
    Pass(1);
    EXPECT_EQ(Ignores(item, person, PartId::RightLowerArm), one.collision == Collision::IgnoreRagdoll);
    DestroyNow(&person.Owner());
  }
}

TEST_F(HeldItemTest, LandsOnceWithDustAndNotOnItsHolder) {
  const Ref<SceneObject> dust = Assets::TemplateFromText(R"({ "name": "Dust" })", "Dust");
  RagdollBindable& person = AddTarget();
  HeldItem& item = Give(Visible(person));
  item.landingImpactEffectPrefab = dust;
  item.landingImpactEffectScale = 2;
  item.landingImpactEffectLifetime = 0.5f;
  item.gateLevelCompleteUntilLanded = true;
  item.inheritHandVelocity = false;
  Ready(item).ReleaseNow();
  // Reports a made-up contact at the given speed and returns the dust it raised, or null. A null
  // body stands for the floor.
  const auto touch = [&](float speed, Rigidbody* body) {
    const Contact::Point point{{1, 0, 0}, Up};
    item.OnContactBegin({nullptr, body, {0, speed, 0}, 1, {&point, 1}});
    return FindObject("Dust(Clone)");
  };
  EXPECT_FALSE(item.IsGateOpen());
  EXPECT_FALSE(touch(5, Part(person, PartId::Torso).body.get()));
  EXPECT_TRUE(item.IsGateOpen()) << "it may come to rest there";
  // The least speed for dust lies between 1.4 and 1.6. A touch that is too gentle doesn't use up
  // the one landing, as the next still raises a cloud.
  EXPECT_FALSE(touch(1.4f, nullptr));
  SceneObject* cloud = touch(1.6f, nullptr);
  ASSERT_TRUE(cloud);
  EXPECT_LT(Distance(cloud->Forward(), Up), 1e-4f);
  EXPECT_EQ(cloud->LocalScale(), Vec3(2));
  // The first cloud lives 0.5 s and must be gone by now, otherwise the search would find it and
  // take it for a second one.
  Pass(0.6f);
  EXPECT_FALSE(touch(5, nullptr));
}

// ---- The level's end ---------------------------------------------------------------------------

struct HeldGateTest : HeldItemTest {
  HeldGateTest() {
    // root is set by its initialiser before this body runs, although it is declared further down.
    level = &root->Add<Level>();
    root->Add<BolaGameController>();
    person = &AddTarget();
    person->Owner().SetParent(root);
    item = &Give(Visible(*person));
    item->gateLevelCompleteUntilLanded = true;
    item->inheritHandVelocity = false;
  }
  // Activates the item, so its fields have to be set before. The time runs from the bind and stops
  // at 10 s, so a level that never ends fails the test instead of hanging it.
  float SecondsToClear() {
    Ready(*item);
    Pass(0.1f);
    person->MarkBoundExternally();
    float seconds = 0;
    for (; level->IsPlaying() && seconds < 10; seconds += Step) World::Frame(Step);
    return seconds;
  }
  SceneObject* root = new SceneObject("Level");
  Level* level;
  RagdollBindable* person;
  HeldItem* item;
};

TEST_F(HeldGateTest, TheLevelWaitsUntilItHasLanded) {
  item->dropUpSpeed = 9.81f;  // turns round after a second, when the level would end: slow, but high up
  // Thrown up at 9.81 m/s, it is back at the height of the hand after 2 s and still has to fall to
  // the floor.
  EXPECT_GT(SecondsToClear(), 2);
  EXPECT_NEAR(item->Owner().Position().y, 0.1f, 0.05f);
}

TEST_F(HeldGateTest, ButThreeSecondsAtMost) {
  item->dropUpSpeed = 40;
  // At 40 m/s it would need over 8 s to come back. The gate gives up after 3 s on top of the usual
  // 1 s, with the block still high in the air.
  EXPECT_NEAR(SecondsToClear(), 1 + 3, 0.1f);
  EXPECT_GT(item->Owner().Position().y, 10);
}

// ---- Barbells ----------------------------------------------------------------------------------

struct BarbellTest : HeldItemTest {
  // Somebody who lies on his back, and a barbell at arm's length above him.
  HeldItem& AddLifter(Vec3 barbell) {
    person = &AddTarget({0, 0.12f, 0});
    person->Owner().SetRotation(AngleAxis(-90, Right));
    Pass(0.1f);
    auto& item =
        *Instantiate(*Assets::Template("Props/Held/Barbell"), barbell, Quat(), &person->Owner()).Get<HeldItem>();
    // Loose and without support he stays lying instead of being held in a pose, so the barbell
    // meets a body that gives way.
    person->controller->EnsureDynamicMode();
    person->controller->Relax();
    person->SuppressStandingSupport();
    return item;
  }
  RagdollBindable* person;
};

TEST_F(BarbellTest, PinsTheOneItFallsOn) {
  HeldItem& barbell = AddLifter({0, 0.6f, -1.05f});
  EXPECT_FALSE(barbell.IsGateOpen());
  barbell.ReleaseNow();
  Pass(2.5f);
  ASSERT_TRUE(barbell.IsPinning());
  // Pinning counts as having landed, though the bar never came to rest on the floor.
  EXPECT_TRUE(barbell.IsGateOpen());

  Rigidbody& chest = *Part(*person, PartId::Torso).body;
  const float distance = Distance(chest.Position(), barbell.Owner().Position());
  person->controller->Nudge({0, 0, 3});
  Pass(1);
  // Pushed away, he takes the barbell along or is held by it; the distance may change by 0.1 at
  // most.
  EXPECT_NEAR(Distance(chest.Position(), barbell.Owner().Position()), distance, 0.1f) << "there is no getting away";
}

TEST_F(BarbellTest, ComesDownLevelOnWhoeverHopsAway) {
  HeldItem& barbell = AddLifter({0, 1.2f, -0.3f});
  // The bar starts out steep, its right end raised by sin 50° ≈ 0.77 of its length, and away from
  // the chest. It has to steer sideways and level itself on the way down.
  barbell.Owner().SetRotation(AngleAxis(50, Forward));
  barbell.dropUpSpeed = 3;
  barbell.pinSeekAcceleration = 12;
  barbell.ReleaseNow();
  Pass(2.5f);
  EXPECT_TRUE(barbell.IsPinning());
  EXPECT_NEAR(barbell.Owner().Right().y, 0, 0.2f);
}

TEST_F(BarbellTest, GivesUpWhereNobodyLies) {
  // He lies towards −z, so at z = 2 there is nobody below. The gate must open even so, or the
  // level could never end.
  HeldItem& barbell = AddLifter({0, 0.6f, 2});
  barbell.ReleaseNow();
  Pass(2.7f);
  EXPECT_FALSE(barbell.IsPinning());
  EXPECT_TRUE(barbell.IsGateOpen());
}

}  // namespace
}  // namespace Doduva::Bola
