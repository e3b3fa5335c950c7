// A bound coil that is a magnet: whom and what it draws in, what becomes of them, and that the level ends.
#include <gtest/gtest.h>

#include "engine/core/Layers.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"
#include "game/elements/magnet/MagnetAttractor.h"
#include "game/elements/magnet/MagnetDischargeView.h"
#include "game/elements/magnet/MagnetFieldResponder.h"
#include "game/elements/magnet/MagnetForceClearGuard.h"
#include "game/elements/magnet/MagnetPropGate.h"
#include "game/elements/magnet/MagnetPullMath.h"
#include "game/elements/magnet/MagnetStrandView.h"
#include "game/elements/magnet/MagnetTuning.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/things/explosive/BindExplosive.h"
#include "tests/game/sound/Heard.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

using Math = MagnetPullMath;

TEST(MagnetPullMath, StaysWithinItsStrength) {
  const Vec3 center(0, 1, 0), far(10, 1, 0);
  // A body at rest gains at most 18 * 0.02 = 0.36 in one step, aimed at the center, however far
  // away it is. From x = 10 that is -0.36 along x.
  EXPECT_LT(Distance(Math::PullDeltaV(center, far, Zero, 9, 18, 0.02f), {-0.36f, 0, 0}), 1e-5f);
  EXPECT_LT(Length(Math::PullDeltaV(center, far, {-9, 0, 0}, 9, 18, 0.02f)), 1e-5f) << "as fast as it shall be";
  // At the center the wanted speed is zero, so the leftover 0.1 is taken away whole, being less
  // than the 0.36 that one step may change.
  EXPECT_LT(Distance(Math::PullDeltaV(center, center, {0.1f, 0, 0}, 9, 18, 0.02f), {-0.1f, 0, 0}), 1e-5f);
  // The arrival speed is what a braking of 18 can still stop within the distance: sqrt(2 * 18 * 1)
  // = 6. At 50 that would be about 42, so the limit of 9 applies.
  EXPECT_NEAR(Math::ArriveSpeed(1, 9, 18), 6, 1e-5f);
  EXPECT_EQ(Math::ArriveSpeed(50, 9, 18), 9);
  // A delay of nothing is raised to 0.05, so a zero interval can't scream without a pause. Below,
  // the lowest roll takes the whole jitter off: 1.5 - 0.5 = 1.
  EXPECT_EQ(Math::NextScreamDelay(0, 0, 0.5f), 0.05f);
  EXPECT_NEAR(Math::NextScreamDelay(1.5f, 0.5f, 0), 1, 1e-5f);
  EXPECT_EQ(Math::TumbleWeight(0, 0.3f, 0.3f), 0);
  EXPECT_NEAR(Math::TumbleWeight(0.15f, 0.3f, 0.3f), 0.5f, 1e-5f);
}

// The tests share one element definition by pointer, so they set its tuning before or after the
// throw simply by writing to it. The default target is a post at the origin, which lets a magnet
// begin without a person being bound.
struct Magnets : testing::Test, Yard {
  Magnets() {
    MagnetFieldResponder::Install();
    level = &(new SceneObject("Level"))->Add<Level>();
    level->magnetStrandFxEnabled = true;
    LevelFx::SetLevelRoot(&level->Owner());
    launcher = &(new SceneObject("Launcher", &level->Owner()))->Add<BolaLauncher>();
    launcher->config = std::make_shared<BolaConfig>();
    launcher->SetTargets({&AddPost({0, 0, 0}, &level->Owner())});
    magnet->kind = BolaElementKind::Magnet;
  }
  // The level root is static and would outlive this fixture, leaving the next test with a pointer
  // to an old level.
  ~Magnets() override { LevelFx::SetLevelRoot(nullptr); }

  SceneObject& Add(const char* path, Vec3 position) {
    SceneObject& thing = Instantiate(*Assets::Template(path), &level->Owner());
    thing.SetPosition(position);
    return thing;
  }
  // The cube is 0.3 high, so a box put at a height of 0.15 stands on the floor and neither drops
  // nor jumps before the pull begins.
  Rigidbody& AddBox(Vec3 position) {
    auto& box = *new SceneObject("Box", &level->Owner());
    box.SetPosition(position);
    box.Add<BoxCollider>().SetSize({0.3f, 0.3f, 0.3f});
    return box.Add<Rigidbody>();
  }
  // Until the rope is wound up, and the magnet begins.
  MagnetAttractor& BindPost() {
    BolaView& bola = *launcher->Launch(std::vector<Vec2>{{Width * 0.5f - 200, 960}, {Width * 0.5f + 200, 960}});
    bola.SetElement(magnet);
    // The wait ends after 300 steps at the latest. The return below dereferences what was found,
    // so a test must leave the way to the target free for the rope.
    for (int i = 0; i < 300 && !bola.Owner().Get<MagnetAttractor>(); ++i) Pass(Step);
    return *bola.Owner().Get<MagnetAttractor>();
  }
  // Counts what hangs on the magnet by a joint. No anchor object in the world means that nothing
  // is held, hence the zero at the end.
  static int JointCount() {
    for (const SceneObject* root : World::Roots())
      if (root->Name() == "MagnetAnchor") return static_cast<int>(root->GetAll<ConfigurableJoint>().size());
    return 0;
  }

  Level* level;
  BolaLauncher* launcher;
  std::shared_ptr<BolaElementDefinition> magnet = std::make_shared<BolaElementDefinition>();
};

TEST_F(Magnets, DrawInThingsAfterAMomentAndHoldThem) {
  Rigidbody &box = AddBox({2, 0.15f, 1}), &still = AddBox({-2, 0.15f, 1});
  still.SetKinematic(true);
  SceneObject& barrel = Add("Props/ExplosiveBarrel", {-3, 0, 2});
  const Ref<SceneObject> bin = &Add("Props/TrashCan", {3, 0, 3});
  // This makes the bin part of what the player has to bind. The magnet then leaves it off its
  // anchor, and the bin keeps its layer.
  bin->Get<BindableProp>()->countTowardClear = true;
  // Everything settles on the floor first, so that the position noted next changes through the
  // pull alone.
  Pass(0.5f);
  const Vec3 before = box.Position();
  const MagnetAttractor& attractor = BindPost();
  Pass(0.3f);
  EXPECT_LT(Distance(box.Position(), before), 0.01f) << "first one sees the bind";
  Pass(1.2f);
  const Vec3 center = *attractor.TryGetMagnetCenter();
  EXPECT_LT(Distance(box.Position(), center), 0.9f);
  EXPECT_EQ(box.Owner().Layer(), Layers::Named("Debris"));
  // The two are the box and the barrel. The kinematic box doesn't count either, as the check of
  // its position further down confirms.
  EXPECT_EQ(JointCount(), 2) << "not the bin, which still has to be bound";
  EXPECT_NE(bin->Layer(), Layers::Named("Debris"));
  EXPECT_LT(Distance(still.Position(), {-2, 0.15f, 1}), 1e-4f);

  auto& explosive = *barrel.Get<BindExplosive>();
  // Being drawn in has lit the fuse. Once the barrel has exploded its joint must be gone too,
  // which leaves the box as the one thing held.
  EXPECT_TRUE(explosive.IgnitedExternally());
  Pass(1.5f);
  EXPECT_TRUE(explosive.HasExploded());
  EXPECT_EQ(JointCount(), 1) << "nothing holds a barrel that has blown up";
}

TEST_F(Magnets, LetGoOfWhatBlowsUpAsItArrives) {
  auto& barrel = *Add("Props/ExplosiveBarrel", {-1.5f, 0, 1}).Get<BindExplosive>();
  // Without a fuse, lighting and explosion fall together, so the barrel may be gone by the time a
  // joint would be made for it. No joint may remain.
  barrel.fuseSeconds = 0;
  Pass(0.5f);
  BindPost();
  Pass(2);
  EXPECT_TRUE(barrel.HasExploded());
  EXPECT_EQ(JointCount(), 0);
}

TEST_F(Magnets, BindPeopleOnArrivalAndHoldThem) {
  // Keeps the timed end of the level out of the way. With the default it comes about 4 seconds
  // after the magnet begins, while this test watches for more than 6.
  magnet->magnet.magnetForceClearSeconds = 0;
  SceneObject &man = Add("People/Man", {3, 0, 0}), &cook = Add("People/Chef", {0, 0, 5});
  SceneObject& knife = Instantiate(*Assets::Template("Props/Held/Knife"), cook.Descendant("hand.R"));
  Pass(0.5f);
  auto &first = *man.Get<RagdollBindable>(), &second = *cook.Get<RagdollBindable>();
  const auto face = [&] { return man.InChildren<Face>()->CurrentExpression().type; };
  const ExpressionType before = face();
  const MagnetAttractor& attractor = BindPost();
  // Late enough for the pull to have begun after its initial pause, early enough that the man is
  // still on his way from 3 away.
  Pass(0.45f);
  EXPECT_TRUE(attractor.IsPullingEnemy(first));
  EXPECT_FALSE(first.IsBound());
  // Had he looked terrified from the start, the next check would prove nothing.
  EXPECT_NE(before, ExpressionType::Terrified);
  EXPECT_EQ(face(), ExpressionType::Terrified);
  Pass(2);
  EXPECT_TRUE(first.IsBound() && second.IsBound());
  EXPECT_EQ(attractor.CapturedEnemyCount(), 2);
  EXPECT_NE(face(), ExpressionType::Terrified);
  const Vec3 center = *attractor.TryGetMagnetCenter();
  for (const RagdollBindable* person : {&first, &second})
    EXPECT_LT(Distance(person->ClusterCenterOfMass(), center), 1.2f) << person->Owner().Name();
  EXPECT_LT(Distance(knife.Position(), center), 1) << "it follows once he has dropped it";
  Pass(4);
  EXPECT_FALSE(attractor.IsPullingEnemy(first));
  // After more than 6 seconds nobody is on the way any longer: whatever the magnet has taken as a
  // target has also settled.
  EXPECT_EQ(attractor.SettledCount(), attractor.TargetCount());
}

// Nobody stands there like a doll without a rope.
TEST_F(Magnets, LayDownWhomTheyFetchFromNearby) {
  magnet->magnet.magnetForceClearSeconds = 0;
  const SceneObject &left = Add("People/Man", {-1.3f, 0, 0}), &right = Add("People/Woman", {1.2f, 0, 0.4f});
  Pass(0.5f);
  BindPost();
  Pass(3);
  for (const SceneObject* one : {&left, &right}) {
    const auto& person = *one->Get<RagdollBindable>();
    EXPECT_TRUE(person.IsBound());
    // A head below 1 means that the person lies or has sunk down. Being bound alone would also be
    // true of someone left standing upright.
    EXPECT_LT(person.TryGetPartPose(static_cast<int>(ActiveRagdoll::RagdollPartId::Head))->position.y, 1);
  }
}

TEST_F(Magnets, HearNothingMoreFromWhoeverFaintsOnTheWay) {
  // A clip of 0.1 every 0.3 with no jitter makes the screams regular, so that a window of 50 steps
  // is sure to tell whether they go on.
  magnet->magnet.magnetScreamSe = MakeClip("Scream", 0.1f);
  magnet->magnet.magnetScreamInterval = 0.3f;
  magnet->magnet.magnetScreamIntervalJitter = 0;
  // At 0.5 the way of 4 takes about 8 seconds, so the person is still being drawn while both
  // windows are listened to.
  magnet->magnet.magnetMaxSpeed = 0.5f;
  auto& person = *Add("People/Man", {4, 0, 0}).Get<RagdollBindable>();
  auto& game = level->Owner().Add<BolaGameController>();
  const auto isScreaming = [&](const AudioSource* voice) { return voice->clip == magnet->magnet.magnetScreamSe; };
  // Listens at each step, since a short clip can start and end between two looks. It doesn't stop
  // at the first scream, so the same time passes whatever is heard.
  const auto screams = [&] {
    bool isHeard = false;
    for (int i = 0; i < 50; ++i) {
      Pass(Step);
      isHeard = isHeard || std::ranges::any_of(Heard(), isScreaming);
    }
    return isHeard;
  };
  Pass(0.5f);
  BindPost();
  EXPECT_TRUE(screams());
  game.NotifyForfeit(&person, ForfeitReasons::Other);
  // Lets a scream that has already begun, 0.1 long, die away before listening again.
  Pass(0.2f);
  // The window runs before the bound state is read, so that state is the one after another 50
  // steps.
  EXPECT_FALSE(screams() || person.IsBound());
}

TEST_F(Magnets, LeaveWhoeverHidesAndWhomARopeHasHit) {
  auto &hidden = *Add("People/Man", {3, 0, 0}).Get<RagdollBindable>(),
       &hit = *Add("People/Chef", {-3, 0, 0}).Get<RagdollBindable>();
  Pass(0.5f);
  // The hold is kept under the level as its holder, and has to be let go with the same holder
  // below.
  hidden.Hold(*level, BodyHold::Hidden());
  // The rope has begun to wind but is not reported as tied, so this man belongs to that rope and
  // the magnet must not bind him meanwhile.
  hit.OnBindStarted(Zero, Zero);
  BindPost();
  Pass(5);
  EXPECT_FALSE(hidden.IsBound() || hit.IsBound());
  // Five seconds are more than the usual 4 to the timed end, yet somebody hidden keeps the level
  // going. Once he is let go, the same magnet still fetches him.
  EXPECT_EQ(level->CurrentState(), Level::State::Playing) << "the player has yet to find him";
  hidden.LetGo(*level);
  Pass(2);
  EXPECT_TRUE(hidden.IsBound());
}

TEST_F(Magnets, DontTravelWithWhomTheyHold) {
  magnet->magnet.magnetForceClearSeconds = 0;
  SceneObject &bearer = Add("People/Man", {0, 0, 0}), &near = Add("People/Chef", {0.9f, 0, 0.5f});
  auto& target = *bearer.Get<RagdollBindable>();
  // Here the magnet sits on a person rather than on the post, so whatever it draws in could drag
  // its bearer along.
  launcher->SetTargets({&target});
  Pass(0.5f);
  const MagnetAttractor& attractor = BindPost();
  Add("People/Man", {-0.9f, 0, 0.5f});
  Pass(1.5f);
  const Vec3 before = *attractor.TryGetMagnetCenter();
  Pass(2.5f);
  EXPECT_TRUE(near.Get<RagdollBindable>()->IsBound());
  // Just the way across the floor is compared, because the center may well sink when its bearer
  // goes down.
  EXPECT_LT(Length(Flat(*attractor.TryGetMagnetCenter() - before)), 0.7f);
}

TEST_F(Magnets, ArentPushedAwayByACrowdThatArrivesFromOneSide) {
  magnet->magnet.magnetForceClearSeconds = 0;
  auto& target = *Add("People/Man", {0, 0, 0}).Get<RagdollBindable>();
  // Six women stand on the side of negative x, so their pushes add up towards positive x. That is
  // the one direction the last check limits.
  for (const float x : {-1.0f, -1.7f, -2.4f})
    for (const float z : {-0.4f, 0.4f}) Add("People/Woman", {x, 0, z});
  launcher->SetTargets({&target});
  Pass(0.5f);
  const MagnetAttractor& attractor = BindPost();
  Pass(4);
  EXPECT_LT(attractor.TryGetMagnetCenter()->x, 1);
}

TEST_F(Magnets, TakeTheMetalOfWhomTheyHaveBound) {
  SceneObject& cook = Add("People/Chef", {0, 0, 0});
  Instantiate(*Assets::Template("Props/Held/Knife"), cook.Descendant("hand.R"));
  launcher->SetTargets({cook.Get<RagdollBindable>()});
  Pass(0.5f);
  BindPost();
  Pass(2);
  // The cook himself is held by the rope and accounts for no joint on the anchor.
  EXPECT_EQ(JointCount(), 1) << "its knife";
}

TEST_F(Magnets, EndTheLevelAFixedTimeAfterTheFirst) {
  // This man is too far off to be drawn in, so the level can't end by everybody being bound. The
  // two waits of 3.9 and 0.2 enclose the 4 seconds of the timed end.
  Add("People/Man", {0, 0, 25});
  BindPost();
  Pass(3.9f);
  EXPECT_EQ(level->CurrentState(), Level::State::Playing);
  Pass(0.2f);
  EXPECT_EQ(level->CurrentState(), Level::State::Completed);
  EXPECT_TRUE(level->Owner().Get<MagnetForceClearGuard>()->ForcedClear());
}

TEST_F(Magnets, LeaveWhomSomethingElseCarriesOff) {
  auto& person = *Add("People/Man", {2.5f, 0, 0}).Get<RagdollBindable>();
  Pass(0.5f);
  const MagnetAttractor& attractor = BindPost();
  Pass(0.45f);
  EXPECT_TRUE(attractor.IsPullingEnemy(person));
  // Another holder takes him in the middle of the pull. The magnet must give him up at once and
  // not bind him later either.
  person.Hold(*level, {.drifts = false});
  Pass(2);
  EXPECT_FALSE(attractor.IsPullingEnemy(person) || person.IsBound());
}

TEST_F(Magnets, DontEndTheLevelWhileSomebodyStandsThere) {
  auto& person = *Add("People/Man", {0, 0, 5}).Get<RagdollBindable>();
  Pass(0.5f);
  MagnetAttractor& attractor = BindPost();
  Pass(0.45f);
  // The magnet is gone before its 4 seconds are up, and 6 more change nothing while the person
  // stands. Marking the person as bound then lets the level end in the ordinary way.
  DestroyNow(&attractor);  // its bola was eaten, for instance
  Pass(6);
  EXPECT_EQ(level->CurrentState(), Level::State::Playing);
  person.MarkBoundExternally();
  Pass(5);
  EXPECT_EQ(level->CurrentState(), Level::State::Completed);
}

// A gate that holds the end of the level back while it is closed. Its timeout of 9 is longer than
// the test lasts, so it is the opening that decides.
struct Meal : Component, ILevelCompleteGate {
  bool isOver = false;
  bool IsGateOpen() const override { return isOver; }
  float GateTimeoutSeconds() const override { return 9; }
};

TEST_F(Magnets, LetWhatHoldsTheLevelPlayOut) {
  Add("People/Man", {0, 0, 25});
  auto& meal = level->Owner().Add<Meal>();
  BindPost();
  Pass(5);
  EXPECT_EQ(level->CurrentState(), Level::State::Playing);
  meal.isOver = true;
  Pass(0.1f);
  EXPECT_EQ(level->CurrentState(), Level::State::Completed);
}

TEST_F(Magnets, TakeOnlyThingsWherePeopleAreSafeFromThem) {
  level->envInteractionsEnabled = true;
  // Insulation against the magnet keeps people from being bound and also keeps the timed end away:
  // after 5 seconds the level still plays, while the box has been drawn in.
  level->Owner().Add<LevelElementInsulation>().insulatedKinds = {BolaElementKind::Magnet};
  const SceneObject& man = Add("People/Man", {2, 0, 0});
  const Rigidbody& box = AddBox({-2, 0.15f, 1});
  const MagnetAttractor& attractor = BindPost();
  Pass(5);
  EXPECT_FALSE(man.Get<RagdollBindable>()->IsBound());
  EXPECT_LT(Distance(box.Position(), *attractor.TryGetMagnetCenter()), 0.9f);
  EXPECT_EQ(level->CurrentState(), Level::State::Playing);
}

TEST_F(Magnets, ShowStrandsOrDischargeToAsManyAsThereIsRoomFor) {
  // Seven boxes yield 18 lines further down. As 18 is no multiple of 7, the room runs out before
  // all boxes have an equal share.
  for (int i = 0; i < 7; ++i) AddBox({static_cast<float>(i) - 3, 0.15f, 6});
  const MagnetAttractor& attractor = BindPost();
  const auto* strands = attractor.Owner().Get<MagnetStrandView>();
  ASSERT_TRUE(strands);
  Pass(0.3f);
  EXPECT_EQ(strands->ActiveStrandCount(), 0);
  auto look = std::make_shared<BolaMagnetLookProfile>();
  look->attractMaterial = std::make_shared<Material>("Line");
  auto& discharge = attractor.Owner().Add<MagnetDischargeView>();
  discharge.Show(look);
  Pass(0.2f);
  EXPECT_EQ(strands->ActiveStrandCount(), 18);
  EXPECT_EQ(discharge.DrawnLineCount(), 18);
  Pass(5.5f);
  EXPECT_EQ(strands->ActiveStrandCount(), 0);
  EXPECT_EQ(discharge.DrawnLineCount(), 0);
}

TEST_F(Magnets, GetFurtherThingsWhereTheLevelSaysSo) {
  for (const bool on : {false, true}) {
    level->magnetPropsEnabled = on;
    Rigidbody& body = AddBox({0, 0.15f, 3});
    // A kinematic body and a switched-off metal are the sleeping state. If the gate opens it must
    // undo both, and if it stays shut neither may change.
    body.SetKinematic(true);
    auto& metal = body.Owner().Add<MagneticMetal>();
    metal.SetEnabled(false);
    auto& gate = (new SceneObject("Gate", &level->Owner()))->Add<MagnetPropGate>();
    gate.wakeOnGate = {&body};
    Pass(0.04f);
    EXPECT_EQ(gate.Opened(), on);
    EXPECT_EQ(metal.TryGetFreeBody() != nullptr, on);
    EXPECT_EQ(metal.IsEnabled(), on);
  }
}

}  // namespace
}  // namespace Doduva::Bola
