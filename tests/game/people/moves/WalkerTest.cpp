/*
 * Lets a RagdollWalker walk, turn, stand and pose in simulated time and reads the result off the
 * root it moves and the Animator below that root. The fixture sets up one person and one goal; a
 * test changes the goal, the walker's fields, its emotions or its holds, lets time go by with Pass
 * and compares. Within a test the order counts, since each expectation builds on the state the
 * steps before it left behind.
 */
#include <array>

#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/core/JsonFields.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

// Somebody at the origin who looks along +z, and a place 8 m ahead to walk up to.
struct WalkerTest : testing::Test, Stage {
  // Members are initialised in the order they are declared: walker and body need person, root
  // needs body and twin needs root. Moving one above what it reads from would use a reference that
  // isn't bound yet.
  SceneObject& goal = *new SceneObject("Goal");
  SceneObject& person = Instantiate(*Assets::Template("People/Person"));
  RagdollWalker& walker = *person.Get<RagdollWalker>();
  ActiveRagdollController& body = *person.Get<ActiveRagdollController>();
  SceneObject& root = *body.TargetRoot();
  Animator& twin = *root.InChildren<Animator>();

  // Index makes the choice of a clip repeatable, where Random would draw one. No test sets the
  // stop distance here, so those that leave it alone rely on the walker's own 4 m: with the goal
  // at 8 it stops at 4.
  WalkerTest() {
    goal.SetPosition({0, 0, 8});
    walker.SetTarget(&goal);
    walker.clipSelection = LocomotionClipSelection::Index;
    walker.SetLocomotion(nullptr, Gait::Walk);
  }
  // Both read the animator's parameters, so the tests see what is shown and not what the walker
  // believes.
  bool Fights() const { return twin.GetBool("Fight"); }
  float Speed() const { return twin.GetFloat("Speed"); }

  // How fast the soles slide over the ground while they bear the body, as a share of its speed.
  float Slide(float seconds) {
    float slid = 0, walked = 0;
    std::array<Vec3, 2> last{};
    Vec3 lastRoot = root.Position();
    bool first = true;
    Pass(seconds, [&] {
      std::array<Vec3, 2> soles;
      for (int i = 0; i < 2; ++i)
        soles[static_cast<std::size_t>(i)] = twin.Bone(i ? "Right_Toes" : "Left_Toes")->Position();
      // The lower sole is taken for the one that bears the body; the other swings and may move
      // freely.
      const std::size_t bearing = soles[0].y < soles[1].y ? 0 : 1;
      // The first step has nothing to compare with, so it only fills last and lastRoot.
      if (!first) {
        slid += Length(Flat(soles[bearing] - last[bearing]));
        walked += FlatDistance(root.Position(), lastRoot);
      }
      first = false;
      last = soles;
      lastRoot = root.Position();
    });
    // Needs a root that has moved. If it stood still, the division by zero would give NaN or
    // infinity, and the callers' EXPECT_LT would fail, as it should.
    return slid / walked;
  }
};

TEST_F(WalkerTest, WalksUpStopsInItsStanceAndFollows) {
  Pass(3);
  // Three seconds at a walking speed of 0.8 m/s make 2.4 m.
  EXPECT_NEAR(root.Position().z, 3 * 0.8f, 0.05f);
  EXPECT_EQ(twin.StateName(), "Walk");
  Pass(3);
  // The 4 m to its stop take 5 s, so it has stood for about a second by now.
  EXPECT_NEAR(root.Position().z, 4, 0.02f);
  EXPECT_TRUE(Fights());
  EXPECT_EQ(twin.StateName(), "FightIdle");

  goal.SetPosition({0, 0, 8.4f});  // not worth a step
  Pass(1);
  EXPECT_NEAR(root.Position().z, 4, 0.02f);
  // Now the stop lies a full metre further on, which takes 1.25 s of the 3.
  goal.SetPosition({0, 0, 9});
  Pass(3);
  EXPECT_NEAR(root.Position().z, 5, 0.02f);
  EXPECT_TRUE(Fights());
}

TEST_F(WalkerTest, TheFirstPictureShowsItsStance) {
  // Nearer than the stop distance, so it has no step to make and has to stand in its stance from
  // the start.
  goal.SetPosition({0, 0, 3});
  const SceneObject& hand = *twin.Bone("Left_Hand");
  Pass(0.04f);
  const Vec3 first = hand.Position();
  Pass(0.4f);
  // A fade from some other pose into the stance would carry the hand further than these 5 cm.
  EXPECT_LT(Distance(hand.Position(), first), 0.05f);
}

TEST_F(WalkerTest, KeepsItsStanceOnItsOwnFeet) {
  goal.SetPosition({0, 0, 4.5f});
  Pass(2);
  ASSERT_TRUE(Fights());
  body.EnsureDynamicMode();
  Pass(1);
  const Rigidbody& hips = *body.Parts()[0].body;
  // Checked throughout the minute and not just at its end, so that a slow drift or a short wobble
  // fails too. A failing ASSERT returns only from the lambda.
  Pass(60, [&] {
    ASSERT_LT(body.AverageJointErrorDeg(), 10);
    ASSERT_LT(WorstStretch(body), 0.03f);
    ASSERT_LT(Distance(hips.Position(), body.Parts()[0].animBone->Position()), 0.05f);
  });
}

TEST_F(WalkerTest, FeetStayWhereTheyAre) {
  // So far off that it doesn't arrive during the test, which would spoil the measure.
  goal.SetPosition({0, 0, 100});
  // Each change of gait or speed gets half a second to settle before the soles are measured.
  Pass(0.5f);
  EXPECT_LT(Slide(2), 0.25f);
  walker.SetLocomotion(nullptr, Gait::Run);
  Pass(0.5f);
  EXPECT_LT(Slide(2), 0.25f);
  walker.SetEmotionSpeedMultiplier(1.5f);
  Pass(0.5f);
  EXPECT_LT(Slide(2), 0.25f);
  walker.SetEmotionSpeedMultiplier(1);
  walker.overrideMoveSpeed = true;
  walker.moveSpeedOverride = 1.2f;
  walker.SetLocomotion(nullptr, Gait::Walk);
  Pass(0.5f);
  EXPECT_LT(Slide(2), 0.25f);
  person.SetLocalScale(0.7f * One);  // a child
  walker.SetLocomotion(nullptr, Gait::Walk);
  Pass(0.5f);
  EXPECT_LT(Slide(2), 0.25f);
}

TEST_F(WalkerTest, WaitsForABodyThatIsHeldBack) {
  auto& wall = *new SceneObject("Wall");
  // The wall is 0.3 m thick, so its near side is at 1.35 and the hips can't get past about that.
  wall.SetPosition({0, 1, 1.5f});
  wall.Add<BoxCollider>().SetSize({3, 2, 0.3f});
  body.EnsureDynamicMode();
  Pass(6);
  const float hips = body.Part(RagdollPartId::Hips)->body->Position().z;
  EXPECT_LT(hips, 1.4f);
  // The root goes ahead of the blocked body only as far as the leash lets it, then waits there.
  EXPECT_NEAR(root.Position().z - hips, walker.leashDistance, 0.12f);
  EXPECT_FLOAT_EQ(Speed(), 0.8f);  // it goes on treading
  Destroy(&wall);
  Pass(6);
  EXPECT_NEAR(root.Position().z, 4, 0.1f);
}

TEST_F(WalkerTest, SteersInAnArc) {
  // Straight behind it, so it has to turn by half a circle while it walks.
  goal.SetPosition({0, 0, -8});
  walker.steerAlongFacing = true;
  float slowest = 1, furthestAside = 0;
  Pass(3, [&] {
    // Starts at 1, above the walking speed of 0.8, so that the first step already replaces it.
    slowest = std::min(slowest, walker.LocomotionSpeed());
    furthestAside = std::max(furthestAside, std::abs(root.Position().x));
  });
  // In the sharpest part of the turn it keeps 0.4 of its 0.8 m/s, which is 0.32.
  EXPECT_NEAR(slowest, 0.4f * 0.8f, 0.01f);
  EXPECT_GT(furthestAside, 0.2f);
  EXPECT_LT(root.Forward().z, -0.99f);
  EXPECT_FLOAT_EQ(walker.LocomotionSpeed(), 0.8f);
  EXPECT_FLOAT_EQ(twin.GetFloat("LocoSpeedMul"), 1);

  // The second argument is the lowest factor. In the middle case 0.7 lies halfway between 0.4 and
  // 1.
  EXPECT_FLOAT_EQ(RagdollWalker::SteerSpeedFactor(-1, 0.4f), 0.4f);
  EXPECT_FLOAT_EQ(RagdollWalker::SteerSpeedFactor(0.433f, 0.4f), 0.7f);
  EXPECT_FLOAT_EQ(RagdollWalker::SteerSpeedFactor(1, 0.4f), 1);
}

TEST_F(WalkerTest, TurnsAwayOnceItHasArrived) {
  // More than the 8 m to the goal, so it has arrived without a step and only the turn is left.
  walker.SetStopDistance(10);
  const std::pair<ArrivalTurn, float> cases[] = {
      {ArrivalTurn::Left, 270}, {ArrivalTurn::Right, 90}, {ArrivalTurn::Around, 180}, {ArrivalTurn::Custom, 330}};
  for (const auto& [turn, yaw] : cases) {
    walker.arrivalTurn = turn;
    // The yaws are counted from the direction of the goal, not from where the case before ended:
    // -30 comes out as 330, and Around gives 180 although the angle says 90.
    walker.arrivalTurnAngleDeg = turn == ArrivalTurn::Custom ? -30 : 90;
    Pass(1.6f);
    EXPECT_NEAR(EulerAngles(root.Rotation()).y, yaw, 0.1f) << ToText(turn);
  }
}

TEST_F(WalkerTest, StandsAsBeforeOnceItHasFled) {
  constexpr float posed = 20;  // degrees: a monument doesn't look at its target
  root.SetRotation(AngleAxis(posed, Up));
  walker.SetStopDistance(10);
  auto& refuge = *new SceneObject("Refuge");
  refuge.SetPosition({0, 0, -1});
  walker.SetEmotionTarget(&refuge);
  Pass(2);
  // Makes sure that it did turn to the refuge, or the last check would hold without any flight.
  ASSERT_LT(root.Forward().z, -0.9f);
  walker.ClearEmotionTarget();
  Pass(2);
  // It goes back to the 20 degrees it was given and not to 0, where the goal is.
  EXPECT_NEAR(EulerAngles(root.Rotation()).y, posed, 0.2f);
}

TEST_F(WalkerTest, WhoStandsIdleLooksBackAfterAFright) {
  constexpr float posed = 150;  // degrees
  walker.gait = Gait::Idle;
  root.SetRotation(AngleAxis(posed, Up));
  walker.SetEmotionFaceTarget(&goal);
  Pass(2);
  ASSERT_GT(root.Forward().z, 0.9f);
  walker.SetEmotionFaceTarget(nullptr);
  // The way back has to wait for the hold, even though the face target is already gone.
  walker.Hold(walker, {});
  Pass(1);
  EXPECT_GT(root.Forward().z, 0.9f) << "not while something holds it";
  walker.LetGo(walker);
  Pass(2);
  EXPECT_NEAR(EulerAngles(root.Rotation()).y, posed, 0.2f);
}

TEST_F(WalkerTest, WindsDownWhenItIsBound) {
  Pass(1);
  walker.StopAdvancing();
  const float reached = root.Position().z;
  Pass(0.3f);
  // A second call midway must not begin the winding down anew: half of the 0.8 is gone after 0.3
  // s, and the rest has to be gone 0.32 s later.
  walker.StopAdvancing();
  EXPECT_NEAR(Speed(), 0.4f, 0.03f);
  Pass(0.32f);
  EXPECT_EQ(Speed(), 0);
  // Only the legs wind down. The root stays where it was when StopAdvancing was first called.
  EXPECT_EQ(root.Position().z, reached);

  // Whoever is bound stiff with fear stays so.
  walker.Hold(walker, {.alert = true});
  walker.SetKeepStunPoseAfterBind(true);
  Pass(0.1f);
  EXPECT_TRUE(Fights());
  // Ends the alert stance at once, without a step in between and although the hold wasn't let go.
  walker.Stop();
  EXPECT_FALSE(Fights());
}

TEST_F(WalkerTest, WhoStandsIsBoundAsItStands) {
  walker.SetStopDistance(99);
  Pass(0.5f);
  walker.StopAdvancing();
  walker.MarkBound();
  // Whoever already stands has no speed to wind down, so the legs must not start to tread, not
  // even for one step.
  Pass(0.3f, [&] { EXPECT_EQ(Speed(), 0); });
  Pass(1);
  EXPECT_EQ(twin.StateName(), "FightIdle");
  // The state stays the same in any case; an unchanged time within it shows that the clip stands
  // still.
  const float reached = walker.CurrentStateNormalizedTime();
  Pass(1);
  EXPECT_NEAR(walker.CurrentStateNormalizedTime(), reached, 0.02f);
}

TEST_F(WalkerTest, KnowsWhereItWillStop) {
  // An offset from the root, which is still at 0: 8 m to the goal less the 4 m of stop distance.
  EXPECT_NEAR(walker.TryPredictStopOffset()->z, 4, 1e-4f);
  EXPECT_TRUE(walker.SnapToStopAndIdle());
  EXPECT_NEAR(root.Position().z, 4, 1e-4f);
  EXPECT_EQ(walker.gait, Gait::Idle);
  // Once idle it has no stop ahead, so the prediction is empty and there is nothing to snap to.
  EXPECT_FALSE(walker.TryPredictStopOffset());
  EXPECT_FALSE(walker.SnapToStopAndIdle());
}

TEST_F(WalkerTest, EmotionsDriveIt) {
  auto& refuge = *new SceneObject("Refuge");
  refuge.SetPosition({1, 0, 0});
  walker.SetEmotionTarget(&refuge);
  walker.SetEmotionSpeedMultiplier(2);
  // A negative turn speed isn't taken; the usual 120 degrees per second stay.
  walker.SetEmotionTurnSpeed(-5);
  EXPECT_EQ(walker.EffectiveTurnSpeedDeg(), 120);
  // 400 degrees per second for one second. The quarter turn to the refuge fits into the next 0.3 s
  // only with it: 0.3 * 400 = 120 degrees, where the usual speed makes 36. After 1.1 s it has run
  // out.
  walker.SetEmotionTurnSpeed(400, 1);
  Pass(0.3f);
  EXPECT_FLOAT_EQ(walker.SpeedMultiplier(), 2);
  EXPECT_GT(root.Forward().x, 0.99f);
  Pass(0.8f);
  EXPECT_EQ(walker.EffectiveTurnSpeedDeg(), 120);
  EXPECT_NEAR(root.Position().x, 1, 1e-3f);  // right there, without running past it and back
  const Quat facing = root.Rotation();
  Pass(0.5f);
  EXPECT_LT(Angle(root.Rotation(), facing), 0.1f);

  // Factors multiply, so a zero from the burn wins over the emotion's 2.
  walker.SetBurnSpeedMultiplier(0);
  Pass(0.6f);
  EXPECT_EQ(walker.SpeedMultiplier(), 0);
  walker.ClearEmotionTarget();
  walker.Hold(walker, {.alert = true});
  // It still turns to the goal while its speed factor is zero and it is held.
  walker.SetEmotionFaceTarget(&goal);
  Pass(1.5f);
  EXPECT_TRUE(Fights());
  EXPECT_GT(root.Forward().z, 0.95f);
}

TEST_F(WalkerTest, SpeedsOfThoseWhoHoldItMultiplyAndTheLatestGoalCounts) {
  auto &first = *new SceneObject("First"), &second = *new SceneObject("Second");
  first.SetPosition({9, 0, 0});
  second.SetPosition({-9, 0, 0});
  walker.SetLoadSpeedMultiplier(0.5f);
  // The component given first only tells whose hold it is. All factors multiply: load 0.5 * 3 *
  // 0.5 = 0.75.
  walker.Hold(body, {.lock = false, .speed = 3, .toward = &first, .turnSpeed = 500});
  walker.Hold(twin, {.lock = false, .speed = 0.5f, .toward = &second});
  Pass(0.5f);
  EXPECT_FLOAT_EQ(walker.SpeedMultiplier(), 0.75f);
  // The later hold names no turn speed, so the earlier one's still counts, while its goal gives
  // way to the later goal.
  EXPECT_EQ(walker.EffectiveTurnSpeedDeg(), 500);
  EXPECT_LT(root.Forward().x, -0.9f);
  // Leaves 0.5 * 3 = 1.5 and brings the first goal back.
  walker.LetGo(twin);
  Pass(0.5f);
  EXPECT_FLOAT_EQ(walker.SpeedMultiplier(), 1.5f);
  EXPECT_GT(root.Forward().x, 0.9f);
  walker.LetGo(body);
  Pass(1.5f);
  EXPECT_FLOAT_EQ(walker.SpeedMultiplier(), 0.5f);
  EXPECT_GT(root.Forward().z, 0.9f);
}

TEST_F(WalkerTest, LevelsAndCodeNamePoses) {
  EXPECT_EQ(PoseIndex("Cower"), 12);
  std::string problem;
  // Reads the field as a level file would, keeps the last complaint in problem and returns the
  // index the walker then has.
  const auto read = [&](const char* text) {
    const JsonValue record = ParseJson(text);
    JsonReader reader(record,
                      [&](const std::string& field, const std::string& what) { problem = field + ": " + what; });
    walker.VisitFields(reader);
    return static_cast<int>(walker.arrivalPoseIndex);
  };
  EXPECT_EQ(read(R"({ "arrivalPoseIndex": "Kick" })"), 26);
  EXPECT_EQ(read(R"({ "arrivalPoseIndex": 3 })"), 3);
  EXPECT_EQ(problem, "");
  // An unknown name leaves the value from the read before, here 3.
  EXPECT_EQ(read(R"({ "arrivalPoseIndex": "Kik" })"), 3);
  EXPECT_TRUE(problem.starts_with("arrivalPoseIndex: there is no Kik, but Kick")) << problem;
}

TEST_F(WalkerTest, PosesFadeIntoOneAnother) {
  const std::string last = fmt::format("PoseW{}", walker.PoseCount() - 1);
  walker.arrivalPoseIndex = 2;
  // Without a fade: the weight is 1 before any time has passed.
  walker.ApplyArrivalPose(false);
  EXPECT_EQ(twin.GetFloat("PoseW2"), 1);
  // There is no pose 99, so the last one is taken.
  walker.Hold(walker, {.pose = 99});
  Pass(0.12f);
  EXPECT_NEAR(twin.GetFloat(last), 0.5f, 0.05f);
  // Weights have to add up to 1 in mid-fade too.
  EXPECT_NEAR(twin.GetFloat("PoseW2") + twin.GetFloat(last), 1, 1e-5f);
  // Comes while the fade before is only half done, and the new pose must still reach its full
  // weight.
  walker.Hold(walker, {.pose = 12});
  Pass(0.3f);
  EXPECT_EQ(walker.PoseWeight(12), 1);
  walker.LetGo(walker);
  Pass(0.3f);
  EXPECT_EQ(twin.GetFloat("PoseW2"), 1);
  EXPECT_EQ(twin.GetFloat("PoseW12"), 0);
}

TEST_F(WalkerTest, EveryReactionLetsGoOnlyOfItsOwn) {
  SceneObject& others = *new SceneObject("Others");
  // Two components that serve only as different holders; what they do doesn't matter here.
  const Component &fear = others.Add<RagdollWalker>(), &shock = others.Add<Animator>();
  walker.Hold(fear, {.alert = true, .pose = 4});
  walker.Hold(shock, {.pose = 7});
  Pass(0.3f);
  EXPECT_EQ(walker.PoseWeight(7), 1);
  EXPECT_TRUE(Fights());

  // The alert came from fear alone and ends with it. Lock and pose stay, as shock still holds
  // them.
  walker.LetGo(fear);
  Pass(0.3f);
  EXPECT_FALSE(Fights());
  EXPECT_TRUE(walker.IsMoveLocked());
  EXPECT_EQ(walker.PoseWeight(7), 1);

  walker.Hold(fear, {.lock = false, .pose = 4});
  walker.LetGo(fear);
  Pass(0.3f);
  EXPECT_EQ(walker.PoseWeight(7), 1);  // the one before
  // A holder that is destroyed lets go by itself; otherwise the person would stay locked for good.
  DestroyNow(&others);
  Pass(0.3f);
  EXPECT_FALSE(walker.IsMoveLocked());
  EXPECT_EQ(walker.PoseWeight(0), 1);
}

TEST_F(WalkerTest, AnimatorSpeedsGiveWayToEachOther) {
  walker.SetIdleAnimatorSpeed(0.7f);
  // Zero is raised to 0.01, and the stun speed goes before the idle speed without overwriting it.
  walker.SetStunPoseAnimatorSpeed(0);
  EXPECT_FLOAT_EQ(twin.speed, 0.01f);
  walker.ClearStunPoseAnimatorSpeed();
  EXPECT_FLOAT_EQ(twin.speed, 0.7f);
  EXPECT_EQ(RagdollWalker::ClampIdleAnimatorSpeed(NaN), 0.01f);
}

TEST_F(WalkerTest, ChancePicksOnlyWhatItMay) {
  auto set = std::make_shared<RagdollLocomotionSet>();
  const auto clips = {"Clips/Walk", "Clips/Strut", "Clips/Sneak", "Clips/Shuffle", "Clips/Run"};
  for (const char* clip : clips) {
    auto controller = std::make_shared<AnimatorController>();
    controller->base = Assets::Load<AnimatorController>("Animators/Person");
    controller->clips["Walk"] = Assets::Load<Clip>(clip);
    set->walk.clips.push_back(controller->clips["Walk"]);
    set->walk.overrideControllers.push_back(controller);
  }
  // Only the first three of the five may be drawn by chance.
  set->walk.randomSelectableCount = 3;
  walker.clipSelection = LocomotionClipSelection::Random;
  std::vector<int> picks(clips.size());
  for (int i = 0; i < 60; ++i) {
    walker.SetLocomotion(set, Gait::Walk);
    const auto& controllers = set->walk.overrideControllers;
    // Counts by position in the list, so picks[i] belongs to the i-th clip above.
    ++picks[static_cast<std::size_t>(std::find(controllers.begin(), controllers.end(), twin.Controller()) -
                                     controllers.begin())];
  }
  EXPECT_GT(std::min({picks[0], picks[1], picks[2]}), 5);
  EXPECT_EQ(picks[3] + picks[4], 0);
  walker.clipSelection = LocomotionClipSelection::Index;
  walker.clipIndex = 7;
  // Without a set the one given before stays. Index 7 is cut to the last, 4, which also shows that
  // the limit of three holds for chance only.
  walker.SetLocomotion(nullptr, Gait::Walk);
  EXPECT_EQ(twin.Controller(), set->walk.overrideControllers[4]);
}

TEST_F(WalkerTest, TellsOfATwinThatStandsStill) {
  goal.SetPosition({0, 0, 100});
  int warnings = 0;
  const int listener =
      Log::Listen([&](const Log::Line& line) { warnings += line.text.find("アニメ停滞を検出") != line.text.npos; });
  Pass(2);
  EXPECT_EQ(warnings, 0);
  // The root goes on walking while the animation stands still, which is what the warning is about.
  twin.speed = 0;
  Pass(6);
  // The listener refers to the local counter, so it has to go before the test ends.
  Log::StopListening(listener);
  // Three in six seconds: it is repeated, but not on each step.
  EXPECT_EQ(warnings, 3);
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
