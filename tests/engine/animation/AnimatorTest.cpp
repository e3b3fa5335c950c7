/*
 * Runs Animators on small figures and checks the poses, states, times and signs that come out.
 * Clips are written inline as JSON and wrapped in controllers, either of a single state or the
 * larger one from Person with parameters, transitions and blends. The fixture has a fresh world
 * with one figure, to which Play adds the Animator. Tests let time pass with World::Frame, or jump
 * to a time with Play or Restart and pose at once with Evaluate. The results are then read from
 * the bones, mostly as degrees about z.
 */
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "tests/engine/core/NewWorld.h"

namespace Engine {
namespace {

// Read throws on text that it can't take, so a slip in a test's clip ends that test instead of
// playing something else.
std::shared_ptr<Clip> ClipOf(std::string_view text) {
  auto clip = std::make_shared<Clip>();
  clip->Read(text);
  return clip;
}

// The single state is also the first, in which an Animator starts, so the clip plays without a
// call of Play.
std::shared_ptr<AnimatorController> Only(std::shared_ptr<Clip> clip) {
  auto controller = std::make_shared<AnimatorController>();
  controller->states = {{.name = "Only", .clip = std::move(clip)}};
  return controller;
}

// One figure: Figure / Spine / Left_Arm, Right_Arm.
class AnimatorTest : public testing::Test {
 protected:
  // Adds a new Animator at each call. A test calls it once and changes controllers through
  // SetController afterwards.
  Animator& Play(std::shared_ptr<AnimatorController> controller) {
    Animator& animator = figure.Add<Animator>();
    animator.SetController(std::move(controller));
    return animator;
  }
  // Degrees that the bone is turned about its own z from rest.
  static float Bend(const SceneObject& bone, Quat rest = {}) {
    // Taking off the rest first leaves only what the clip added. Angles above 180 are brought
    // below zero, so 330 reads as -30 and can be compared with the numbers in the clips.
    const float degrees = EulerAngles(Inverse(rest) * bone.LocalRotation()).z;
    return degrees > 180 ? degrees - 360 : degrees;
  }

  // Members are built in this order, so the new world is there before the objects and a parent
  // before its children. The references own nothing, and a test that destroys an object must not
  // use its reference again.
  NewWorld world;
  SceneObject& figure = *new SceneObject("Figure");
  SceneObject& spine = *new SceneObject("Spine", &figure);
  SceneObject& left = *new SceneObject("Left_Arm", &spine);
  SceneObject& right = *new SceneObject("Right_Arm", &spine);
};

// Compares by distance, so the tolerance holds for the three axes together.
void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-4f) {
  EXPECT_LT(Distance(a, b), tolerance) << fmt::format("({}, {}, {}) and ({}, {}, {})", a.x, a.y, a.z, b.x, b.y, b.z);
}

TEST_F(AnimatorTest, WritesItsBonesOverRestEveryFrame) {
  const Quat rest = Euler(10, 80, 0);
  // Set before the first frame, because the Animator takes the pose it finds for rest. The
  // rotation isn't the identity, so that rest * turn can be told from turn * rest.
  spine.SetLocalPose({0, 1, 0}, rest);
  left.SetLocalPosition({1, 0, 0});
  // Rotations turn the bone from rest and positions are added to it: (1, 0, 0) and (0, 0.5, 0)
  // give (1, 0.5, 0). A bone that the figure doesn't have, such as Nobody, is passed over.
  Play(Only(ClipOf(
      R"({ "bones": { "Spine": [0,0,30], "Figure": [0,90,0], "Nobody": [1,1,1] }, "positions": { "Left_Arm": [0,0.5,0] } })")));
  // The second round shows that rest is remembered and not read again: added to the zero written
  // below, the arm's position would come out as (0, 0.5, 0).
  for (int frame = 0; frame < 2; ++frame) {
    World::Frame(0.02f);
    EXPECT_LT(Angle(spine.LocalRotation(), rest * Euler(0, 0, 30)), 0.1f);
    ExpectNear(spine.LocalPosition(), {0, 1, 0});
    ExpectNear(left.LocalPosition(), {1, 0.5f, 0});
    EXPECT_EQ(figure.LocalRotation(), Quat()) << "its own object is never posed";
    EXPECT_EQ(spine.LocalScale(), One);
    // What others write between frames: gone for what the clip poses, kept for the rest.
    spine.SetLocalRotation(Quat());
    spine.SetLocalPosition({0, 1, 0});
    left.SetLocalPosition(Zero);
  }
  spine.SetLocalScale(2);
  right.SetLocalRotation(Euler(0, 45, 0));
  World::Frame(0.02f);
  EXPECT_EQ(spine.LocalScale(), Vec3(2)) << "no clip has a scale for it";
  EXPECT_LT(Angle(right.LocalRotation(), Euler(0, 45, 0)), 0.1f) << "no clip has it";
}

TEST_F(AnimatorTest, EasesBetweenKeys) {
  struct Case {
    const char* clip;
    std::vector<std::pair<float, float>> bends;  // at a time in lengths
  };
  // In the first case 0.375 of 4 s is 1.5 s, midway between 0 and 60 degrees, so 30; 1.5 lengths
  // are 6 s, which wraps to 2 s and so to 60. In the third, 0.875 of 2 s is 315 degrees, which
  // Bend gives as -45.
  const Case cases[] = {
      // Rests between equal keys, never beyond them, and closes its loop.
      {R"({ "length": 4, "bones": { "Spine": [[0, 0,0,0], [1, 0,0,0], [2, 0,0,60], [3, 0,0,0]] } })",
       {{0, 0}, {0.125f, 0}, {0.25f, 0}, {0.375f, 30}, {0.5f, 60}, {0.625f, 30}, {0.9f, 0}, {1, 0}, {1.5f, 60}}},
      // Half of it is on the way from the last key to the first one.
      {R"({ "length": 2, "bones": { "Spine": [[0.5, 0,0,20], [1.5, 0,0,-20]] } })",
       {{0, 0}, {0.25f, 20}, {0.5f, 0}, {0.75f, -20}, {1, 0}}},
      // A full turn runs evenly through the loop.
      {R"({ "length": 2, "bones": { "Spine": [[0, 0,0,0], [2, 0,0,360]] } })",
       {{0.125f, 45}, {0.25f, 90}, {0.375f, 135}, {0.875f, -45}, {1, 0}, {1.125f, 45}}},
      // Once, and holding its end.
      {R"({ "length": 2, "loop": false, "bones": { "Spine": [[0, 0,0,0], [1, 0,0,50]] } })",
       {{0, 0}, {0.25f, 25}, {0.5f, 50}, {1, 50}, {7.3f, 50}}}};
  // Starts with no controller; each case brings its own, and the one Animator must take up the new
  // clip without anything left of the old.
  Animator& animator = Play(nullptr);
  for (const Case& one : cases) {
    animator.SetController(Only(ClipOf(one.clip)));
    for (const auto& [time, bend] : one.bends) {
      animator.Play("Only", time);
      // Poses without letting time pass, so the bend belongs to exactly the time asked for.
      animator.Evaluate();
      EXPECT_NEAR(Bend(spine), bend, 0.05f) << one.clip << " at " << time;
    }
  }
}

// The same clip on bones that lie along the figure's axes and on bones that each have axes of their own.
TEST_F(AnimatorTest, MirrorsWhateverTheBonesAxesAre) {
  struct Case {
    Quat spine, left, right;
  };
  const Case cases[] = {{Quat(), Quat(), Quat()},
                        // −x along the bone, z to the figure's side: an upright spine and two hanging arms.
                        {LookRotation(Right, Forward), AngleAxis(170, Forward), AngleAxis(170, Forward)}};
  // Right_Arm is left out on purpose: in a clip with mirrorHalf it takes its motion from Left_Arm,
  // half a cycle apart. The spine has a single key and must still lean to the other side in the
  // second half.
  const auto clip = ClipOf(R"({ "length": 1, "mirrorHalf": true, "bones": {
    "Spine": [[0, 5,10,15]], "Left_Arm": [[0, 10,20,30], [0.25, -20,5,60], [0.5, 0,-30,-10]] },
    "positions": { "Left_Arm": [[0, 0.1,0.2,0.3], [0.5, 0,0,0]] } })");
  for (const Case& one : cases) {
    // Built anew for each case, since the rest pose differs and has to be in place before the
    // Animator is added.
    SceneObject& root = *new SceneObject("Root");
    SceneObject& back = *new SceneObject("Spine", &root);
    back.SetLocalRotation(one.spine);
    SceneObject* arms[2] = {new SceneObject("Left_Arm", &back), new SceneObject("Right_Arm", &back)};
    for (int side = 0; side < 2; ++side) {
      // Places are given in the world after the spine was turned, so the arms stand at x = -1 and
      // x = 1 in both cases and x = 0 is the mirror plane.
      arms[side]->SetPosition({side == 0 ? -1.0f : 1.0f, 0.5f, 0.2f});
      arms[side]->SetLocalRotation(side == 0 ? one.left : one.right);
    }
    Animator& animator = root.Add<Animator>();
    // The offset has no x part and both arms rest at the same rotation, so at rest the two tips
    // are mirror images of each other. An offset to one side would break the comparison below.
    const Vec3 tip = Inverse(arms[0]->Rotation()) * Vec3(0, -1, 0.3f);  // one place on both arms
    // Gives back points, not bones, because the next call poses the same arms anew.
    const auto look = [&](float time, bool mirrored) {
      animator.SetController(Only(mirrored ? clip->Mirrored() : clip));
      animator.Play("Only", time);
      animator.Evaluate();
      return std::pair(arms[0]->PointToWorld(tip), arms[1]->PointToWorld(tip));
    };
    const auto flip = [](Vec3 point) { return Vec3(-point.x, point.y, point.z); };
    // 0.7 goes past the end of the loop once half a cycle is added: 1.2 has to look like 0.2.
    for (const float time : {0.0f, 0.1f, 0.25f, 0.4f, 0.7f}) {
      const auto [l, r] = look(time, false);
      // Half a cycle later each arm must be where the other one was, seen in the mirror. The clip
      // from Mirrored has to show the same at the unshifted time.
      const auto [laterL, laterR] = look(time + 0.5f, false);
      ExpectNear(laterL, flip(r));
      ExpectNear(laterR, flip(l));
      const auto [mirroredL, mirroredR] = look(time, true);
      ExpectNear(mirroredL, flip(r));
      ExpectNear(mirroredR, flip(l));
    }
  }
}

// An arm that carries something doesn't swing.
TEST_F(AnimatorTest, InAMirroredClipBothSidesCanBeWritten) {
  SceneObject& root = *new SceneObject("Root");
  // These names hide the fixture's arms, which take no part here.
  const SceneObject *left = new SceneObject("Left_Arm", &root), *right = new SceneObject("Right_Arm", &root);
  Animator& animator = root.Add<Animator>();
  // Left_Arm swings from 20 to -20 while Right_Arm is held at 80. Its own track goes before the
  // mirrored one, so it must read 80 at both times.
  animator.SetController(Only(ClipOf(R"({ "length": 1, "mirrorHalf": true, "bones": {
    "Left_Arm": [[0, 0,0,20], [0.5, 0,0,-20]], "Right_Arm": [0, 0, 80] } })")));
  for (const auto& [time, bend] : {std::pair(0.0f, 20.0f), std::pair(0.5f, -20.0f)}) {
    animator.Play("Only", time);
    animator.Evaluate();
    EXPECT_LT(Angle(left->LocalRotation(), AngleAxis(bend, Forward)), 0.1f);
    EXPECT_LT(Angle(right->LocalRotation(), AngleAxis(80, Forward)), 0.1f);
  }
}

// Builds a new controller at each call, so a test may change its copy freely. Idle comes first and
// is where the figure starts. The seven parameters are counted by a test below.
std::shared_ptr<AnimatorController> Person() {
  auto controller = std::make_shared<AnimatorController>();
  controller->parameters = {{"Speed"},
                            {"LocoSpeedMul", AnimatorController::Kind::Float, 1},
                            {"Fight", AnimatorController::Kind::Bool},
                            {"PoseBlend"},
                            {"PoseW0"},
                            {"PoseW1"},
                            {"PoseW2"}};
  // The doubled braces are how fmt writes single ones; only the innermost pair is filled with the
  // bend.
  const auto held = [](float bend) { return ClipOf(fmt::format(R"({{ "bones": {{ "Spine": [0,0,{}] }} }})", bend)); };
  using Compare = AnimatorController::Compare;
  // Fight chooses among its clips by one number, where 1.25 lies a quarter of the way from the
  // second to the third. Pose takes a weight for each clip, from the parameters whose names are
  // PoseW and the clip's index.
  controller->states = {
      {.name = "Idle",
       .clip = held(0),
       .transitions = {{.to = "Walk", .conditions = {{"Speed", Compare::Above, 0.1f}}, .seconds = 0.2f}}},
      {.name = "Walk",
       .clip = ClipOf(R"({ "length": 0.5, "bones": { "Spine": [0,0,40], "Left_Arm": [0,0,20] } })"),
       .rate = "LocoSpeedMul",
       .transitions = {{.to = "Idle", .conditions = {{"Speed", Compare::Below, 0.1f}}, .seconds = 0}}},
      {.name = "Fight", .blend = {held(10), held(20), held(60)}, .blendIndex = "PoseBlend"},
      {.name = "Pose", .blend = {held(10), held(20), held(60)}, .blendWeights = "PoseW"},
      {.name = "Bark",
       .clip = ClipOf(R"({ "length": 0.5, "loop": false, "bones": { "Spine": [0,0,-50] } })"),
       .transitions = {{.to = "Idle", .atEnd = true, .seconds = 0}}}};
  // Tried from whichever state is playing. The condition names only the parameter, which is enough
  // for a Bool to be asked whether it is true.
  controller->fromAny = {{.to = "Fight", .conditions = {{"Fight"}}, .seconds = 0}};
  return controller;
}

TEST_F(AnimatorTest, WalksOnFromWhereItStoodInItsCycle) {
  const auto controller = Person();
  // Changes the step from Idle to Walk, the first transition of the first state.
  controller->states[0].transitions[0].keepsPhase = true;
  Animator& animator = Play(controller);
  // The whole rounds are dropped and the phase is kept: 2.6 in Idle becomes 0.6 in Walk. Evaluate
  // takes the transition without time passing, so nothing is added.
  animator.Restart(2.6f);
  animator.SetFloat("Speed", 1);
  animator.Evaluate();
  EXPECT_EQ(animator.StateName(), "Walk");
  EXPECT_NEAR(animator.NormalizedTime(), 0.6f, 1e-3f);
}

TEST_F(AnimatorTest, FollowsItsParametersAndFades) {
  Animator& animator = Play(Person());
  World::Frame(0.05f);
  EXPECT_EQ(animator.StateName(), "Idle");
  // Above 0.1, so the next frame enters Walk and starts its fade of 0.2 s.
  animator.SetFloat("Speed", 1);
  World::Frame(0.05f);
  EXPECT_EQ(animator.StateName(), "Walk");
  float last = Bend(spine);
  EXPECT_NEAR(last, 0, 0.05f) << "a fade begins where the figure is";
  // Four frames of 0.05 s are just the length of the fade. The bend has to grow in each of them
  // and arrive at Walk's 40.
  for (int frame = 0; frame < 4; ++frame) {
    World::Frame(0.05f);
    EXPECT_GT(Bend(spine), last);
    last = Bend(spine);
  }
  EXPECT_NEAR(last, 40, 0.05f);
  // The way back has a fade of 0 s, so a single frame is enough to arrive.
  animator.SetFloat("Speed", 0);
  World::Frame(0.05f);
  EXPECT_EQ(animator.StateName(), "Idle");
  EXPECT_NEAR(Bend(spine), 0, 0.05f);
  EXPECT_NEAR(Bend(left), 0, 0.05f) << "what the new clip hasn't goes back to rest";

  animator.SetBool("Fight", true);
  // A quarter of the way from 20 to 60 is 30. Only the two clips on either side count as playing;
  // the third has no share.
  animator.SetFloat("PoseBlend", 1.25f);
  World::Frame(0.05f);
  EXPECT_EQ(animator.StateName(), "Fight");
  EXPECT_NEAR(Bend(spine), 30, 0.3f);
  EXPECT_EQ(animator.PlayingClips().size(), 2u);
}

TEST_F(AnimatorTest, FadesThroughABoneThatTremblesAboutAHalfTurn) {
  auto controller = std::make_shared<AnimatorController>();
  controller->parameters = {{"Afraid", AnimatorController::Kind::Bool}};
  controller->states = {
      {.name = "Point",
       .clip = ClipOf(R"({ "bones": { "Left_Arm": [0,0,-60] } })"),
       .transitions = {{.to = "Cower",
                        .conditions = {{"Afraid", AnimatorController::Compare::Is, 1}},
                        .seconds = 0.6f}}},
      {.name = "Cower",
       .clip = ClipOf(R"({ "length": 0.2, "bones": { "Left_Arm": [[0, 0,0,-172], [0.1, 0,0,-184]] } })")}};
  // Cower trembles between -172 and -184 degrees, and -184 is the same pose as 176. A blend that
  // chose the shorter way anew in each frame could change sides there.
  Animator& animator = Play(controller);
  World::Frame(0.02f);
  animator.SetBool("Afraid", true);
  // 40 frames of 0.02 s are 0.8 s, which covers the fade of 0.6 s and a full round of the
  // trembling after it.
  for (int frame = 0; frame < 40; ++frame) {
    const Quat before = left.LocalRotation();
    World::Frame(0.02f);
    // The arm has up to 124 degrees to go in about 30 frames, some 4 degrees in each, so 15 leaves
    // room for easing and trembling but not for a jump to the other side.
    EXPECT_LT(Angle(before, left.LocalRotation()), 15) << "it never swings round the other way, frame " << frame;
  }
}

TEST_F(AnimatorTest, BlendsByWeightsAndLeavesAtTheEnd) {
  Animator& animator = Play(Person());
  // PoseW1 stays at 0. The weights are divided by their sum: (10 + 60) / 2 = 35.
  animator.SetFloat("PoseW0", 1);
  animator.SetFloat("PoseW2", 1);
  animator.Play("Pose");
  animator.Evaluate();
  EXPECT_NEAR(Bend(spine), 35, 0.3f);
  animator.Play("Bark");
  // Four frames reach 0.4 s of the clip's 0.5 s, so Bark must still be playing.
  for (int frame = 0; frame < 4; ++frame) {
    World::Frame(0.1f);
    EXPECT_EQ(animator.StateName(), "Bark") << frame;
    EXPECT_NEAR(Bend(spine), -50, 0.05f);
  }
  // The fifth frame only comes to the clip's end and the sixth is past it, so it doesn't matter on
  // which of them Bark is left.
  World::Frame(0.1f);
  World::Frame(0.1f);
  EXPECT_EQ(animator.StateName(), "Idle");
}

TEST_F(AnimatorTest, AnswersBeforeItsFirstFrameAndWhileInactive) {
  // Switched off before the Animator is added, so everything up to SetActive(true) is answered
  // without a frame.
  figure.SetActive(false);
  Animator& animator = Play(Person());
  EXPECT_TRUE(animator.HasParameter("Fight"));
  EXPECT_FALSE(animator.HasParameter("isAttacking"));
  // Setting a parameter that the controller doesn't have changes nothing and adds none: the count
  // stays at 7.
  animator.SetBool("isAttacking", true);
  EXPECT_EQ(animator.Parameters().size(), 7u);
  animator.SetFloat("LocoSpeedMul", 2);
  // Keeps the figure in Walk, which goes back to Idle when Speed is below 0.1.
  animator.SetFloat("Speed", 1);
  animator.Play("Walk", 0.25f);
  figure.SetActive(true);
  World::Frame(0.1f);
  EXPECT_EQ(animator.StateName(), "Walk");
  EXPECT_NEAR(animator.NormalizedTime(), 0.65f, 1e-4f) << "0.1 s at double speed of a clip of 0.5 s";

  // Without a controller there is no state and so no time: NaN is the answer, which differs from
  // 0, the start of a clip.
  animator.SetController(nullptr);
  World::Frame(0.1f);
  EXPECT_TRUE(std::isnan(animator.NormalizedTime()));
  EXPECT_EQ(animator.StateName(), "");
  EXPECT_TRUE(animator.Parameters().empty());
}

TEST_F(AnimatorTest, ChangesItsClipsAndKeepsTheRest) {
  const auto person = Person();
  auto zombie = std::make_shared<AnimatorController>();
  // A controller with a base takes over its states and parameters and replaces only the clips
  // listed by state name.
  zombie->base = person;
  zombie->clips = {{"Walk", ClipOf(R"({ "bones": { "Spine": [0,0,75] } })")}};
  Animator& animator = Play(person);
  animator.SetFloat("Speed", 1);
  animator.Play("Walk", 2.25f);
  // A frame of no length poses the figure and leaves the time at 2.25.
  World::Frame(0);
  // Both controllers share their states, so the swap keeps parameters, state and time, whole
  // rounds included. Only the clip is another.
  animator.SetController(zombie);
  EXPECT_EQ(animator.GetFloat("Speed"), 1);
  EXPECT_EQ(animator.StateName(), "Walk");
  EXPECT_FLOAT_EQ(animator.NormalizedTime(), 2.25f);
  EXPECT_EQ(animator.PlayingClips().at(0), zombie->clips["Walk"]);
  EXPECT_EQ(zombie->ClipNamed("Idle"), person->states[0].clip);
  EXPECT_EQ(zombie->ClipNamed("Swim"), nullptr);
  World::Frame(0);
  EXPECT_NEAR(Bend(spine), 75, 0.05f);
  animator.SetController(person);
  World::Frame(0);
  EXPECT_NEAR(Bend(spine), 40, 0.05f);
}

TEST_F(AnimatorTest, KeepsTimeAsItIsTold) {
  Animator& animator = Play(Only(ClipOf(R"({ "length": 0.5, "bones": { "Spine": [0,0,1] } })")));
  // 2.5 s of a clip of 0.5 s are five rounds. The time goes on counting beyond 1 and isn't
  // wrapped.
  for (int frame = 0; frame < 250; ++frame) World::Frame(0.01f);
  EXPECT_NEAR(animator.NormalizedTime(), 5, 1e-3f);
  animator.speed = 0;
  World::Frame(0.1f);
  EXPECT_NEAR(animator.NormalizedTime(), 5, 1e-3f);
  // 0.1 s at 2.5 times the speed is 0.25 s, half of the clip's length, so 5 becomes 5.5.
  animator.speed = 2.5f;
  World::Frame(0.1f);
  EXPECT_NEAR(animator.NormalizedTime(), 5.5f, 1e-3f);
  animator.Restart(0.5f);
  EXPECT_EQ(animator.NormalizedTime(), 0.5f);

  // Switching off and on starts from the beginning unless keepStateWhenDisabled is set. Then the
  // time stands still meanwhile, even though a frame passes.
  animator.SetEnabled(false);
  animator.SetEnabled(true);
  EXPECT_EQ(animator.NormalizedTime(), 0);
  animator.keepStateWhenDisabled = true;
  animator.Restart(0.5f);
  animator.SetEnabled(false);
  World::Frame(0.1f);
  animator.SetEnabled(true);
  EXPECT_EQ(animator.NormalizedTime(), 0.5f);

  animator.SetController(Only(ClipOf(R"({ "length": 0.5, "bones": { "Spine": [[0,0,0,0], [0.2,0,0,9]] } })")));
  // The time handed over is NaN, which Restart has to take as 0. The speed is still 2.5, so 0.1 s
  // then leads to 0.5; a NaN let through would stay in every later sum.
  animator.Restart((new SceneObject("Other"))->Add<Animator>().NormalizedTime());  // which plays nothing
  World::Frame(0.1f);
  EXPECT_NEAR(animator.NormalizedTime(), 0.5f, 1e-3f);
}

TEST_F(AnimatorTest, CanRunWithPhysicsSteps) {
  Animator& animator = Play(Only(ClipOf(R"({ "length": 1, "bones": { "Spine": [0,0,30] } })")));
  animator.updateWithPhysics = true;
  World::Frame(0.05f);
  // The clip lasts 1 s, so its time is in seconds and, divided by the step, must be a whole
  // number. At least 1.5 then means two steps or more.
  const float steps = animator.NormalizedTime() / Time::Step();
  EXPECT_NEAR(steps, std::round(steps), 1e-3f);
  EXPECT_GE(steps, 1.5f);
  const float before = animator.NormalizedTime();
  spine.SetLocalRotation(Quat());
  // With the scale at 0 the frame has no physics step. The scale is shared by everything that uses
  // Time, so it is set back right after the frame.
  Time::SetScale(0);
  World::Frame(0.05f);
  Time::SetScale(1);
  EXPECT_EQ(animator.NormalizedTime(), before);
  EXPECT_NEAR(Bend(spine), 30, 0.05f) << "also posed in frames without a step";
}

TEST_F(AnimatorTest, ResizesOnlyWithAClipThatDoes) {
  auto controller = Only(ClipOf(R"({ "scales": { "Spine": [1.5, 1, 1] } })"));
  controller->states.push_back({.name = "Still", .clip = ClipOf(R"({ "bones": { "Spine": [0,0,10] } })")});
  // This is the rest scale, by which the clip's scale is multiplied: 2 * (1.5, 1, 1) = (3, 2, 2).
  spine.SetLocalScale(2);
  Animator& animator = Play(controller);
  World::Frame(0.02f);
  ExpectNear(spine.LocalScale(), {3, 2, 2});
  // Still has no scale, so the spine goes back to its rest scale once. After that the scale is
  // left alone, and the 5 set from outside stays.
  animator.Play("Still");
  World::Frame(0.02f);
  ExpectNear(spine.LocalScale(), {2, 2, 2});
  spine.SetLocalScale(5);
  World::Frame(0.02f);
  ExpectNear(spine.LocalScale(), {5, 5, 5});
}

// Keeps the signs in the order in which they come. On Fall it destroys its own object while the
// Animator is still telling the sign, which the Animator has to survive.
struct Listener : Component, IClipSignReceiver {
  std::vector<std::string> heard;
  void OnClipSign(std::string_view name) override {
    heard.emplace_back(name);
    if (name == "Fall") Destroy(&Owner());
  }
};

TEST_F(AnimatorTest, TellsItsSignsOnceEachRound) {
  Animator& animator =
      Play(Only(ClipOf(R"({ "length": 1, "mirrorHalf": true, "signs": [[0, "Start"], [0.2, "LeftStep"]] })")));
  World::Frame(0.1f);  // nobody answers yet
  // Back to 0, so that Start, which passed unheard in the first frame, is told again.
  animator.Restart();
  Listener& listener = figure.Add<Listener>();
  // Eleven frames run to 1.1 s. Start comes at 0 and LeftStep at 0.2; the mirrored half repeats
  // them at 0.5 and 0.7, there as RightStep; the next round begins at 1.0 with Start.
  for (int frame = 0; frame < 11; ++frame) World::Frame(0.1f);
  EXPECT_EQ(listener.heard, (std::vector<std::string>{"Start", "LeftStep", "Start", "RightStep", "Start"}));

  listener.heard.clear();
  animator.SetController(Only(ClipOf(R"({ "length": 0.1, "loop": false, "signs": [[0.05, "Fall"]] })")));
  animator.Restart();
  // The sign falls in the first frame. The others show that the world runs on once the figure is
  // gone.
  for (int frame = 0; frame < 3; ++frame) World::Frame(0.1f);
  EXPECT_FALSE(Ref<SceneObject>(FindObject("Figure")));
}

TEST_F(AnimatorTest, IsWrittenAsText) {
  // The root is shared by everything that loads assets, so the old one is kept and set back at the
  // end.
  const std::string folder = testing::TempDir() + "animator-assets/", before = Assets::Root();
  const auto write = [&](const char* file, std::string_view text) {
    std::filesystem::create_directories(std::filesystem::path(folder + file).parent_path());
    std::ofstream(folder + file) << text;
  };
  write("Clips/Stand.json", R"({ "bones": { "Spine": [0,0,5] } })");
  // Adds 10 degrees to the 5 of Stand, so this Walk bends the spine by 15.
  write("Clips/Walk.json", R"({ "base": "Clips/Stand", "add": { "Spine": [0,0,10] } })");
  write("Clips/Limp.json", R"({ "bones": { "Spine": [0,0,-30] } })");
  write("Animators/Person.json", R"({
    "parameters": [{ "name": "Speed" }, { "name": "Hurt", "kind": "Bool" }],
    "states": [{ "name": "Idle", "clip": "Clips/Stand", "transitions": [
                 { "to": "Walk", "conditions": [{ "parameter": "Speed", "compare": "Above", "value": 0.1 }], "seconds": 0 }] },
               { "name": "Walk", "clip": "Clips/Walk" }],
    "fromAny": [{ "to": "Idle", "conditions": [{ "parameter": "Hurt" }] }] })");
  // Replaces Walk's clip, so the same state bends by -30 under this controller and by 15 under
  // Person.
  write("Animators/Limping.json", R"({ "base": "Animators/Person", "clips": { "Walk": "Clips/Limp" } })");
  write("People/One.json",
        R"({ "Animator": { "controller": "Animators/Limping", "speed": 2 }, "children": [{ "name": "Spine" }] })");
  Assets::SetRoot(folder);

  const SceneObject* person = Assets::Template("People/One");
  ASSERT_TRUE(person);
  SceneObject& one = Instantiate(*person);
  Animator& animator = *one.Get<Animator>();
  World::Frame(0.02f);
  EXPECT_NEAR(Bend(*one.Child("Spine")), 5, 0.05f);
  // The transition has 0 seconds, so one frame shows the full pose of the new state.
  animator.SetFloat("Speed", 1);
  World::Frame(0.02f);
  EXPECT_EQ(animator.StateName(), "Walk");
  EXPECT_NEAR(Bend(*one.Child("Spine")), -30, 0.05f);
  animator.SetController(Assets::Load<AnimatorController>("Animators/Person"));
  World::Frame(0.02f);
  EXPECT_NEAR(Bend(*one.Child("Spine")), 15, 0.05f);

  // Destroyed before the root and the files go, so nothing made from them is left in the world.
  DestroyNow(&one);
  Assets::SetRoot(before);
  std::filesystem::remove_all(folder);
}

TEST_F(AnimatorTest, KnowsRestInCopiesAndAfterChangesOfTheBody) {
  const auto clip = ClipOf(R"({ "bones": { "Spine": [0,0,30] } })");
  Play(Only(clip));
  World::Frame(0.02f);
  // The spine is already bent when it is copied. Were that taken for rest, the copy would turn by
  // another 30 and show 60.
  SceneObject& copy = Instantiate(figure);
  World::Frame(0.02f);
  EXPECT_NEAR(Bend(*copy.Child("Spine")), 30, 0.05f) << "a copy of a moving figure doesn't take its pose for rest";

  // From here on the spine reference is dead. The new object has the same name, by which the
  // Animator has to find it.
  DestroyNow(&spine);
  SceneObject& other = *new SceneObject("Spine", &figure);
  World::Frame(0.02f);
  // A second frame, because a rest read again from the posed bone would show only now, as 60.
  World::Frame(0.02f);
  EXPECT_NEAR(Bend(other), 30, 0.05f);
}

}  // namespace
}  // namespace Engine
