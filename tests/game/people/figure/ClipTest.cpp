/*
 * Plays animation clips on a person and measures the resulting bones and joints against what the
 * physics and the gaits expect. It also checks that the animator and the locomotion set number
 * their poses alike, since code elsewhere picks poses by number.
 */
#include <set>

#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

struct ClipTest : testing::Test, Stage {
  // Has to stay above the animator, which is looked up on this person.
  ActiveRagdollController& person = AddPerson();
  Animator& animator = *person.TargetRoot()->Get<Animator>();

  // Wraps the clip in a controller with a single state, so that nothing blends into it, and
  // restarts so that measuring begins at the clip's start.
  void Play(const std::shared_ptr<Clip>& clip) {
    auto controller = std::make_shared<AnimatorController>();
    controller->states = {{.name = "Only", .clip = clip}};
    animator.SetController(controller);
    animator.Restart();
  }
};

// What everybody does most of the time, the muscles must be able to follow.
TEST_F(ClipTest, AllJointsOfIdleWalkAndStanceLieInsideTheirLimits) {
  for (const char* path : {"Clips/Idle", "Clips/Walk", "Clips/Poses/Guard"}) {
    const auto clip = Assets::Load<Clip>(path);
    ASSERT_TRUE(clip) << path;
    Play(clip);
    // Keeps one entry for each part, so a joint that is out of bounds for many frames is reported
    // once per clip, with its latest angles.
    std::map<RagdollPartId, std::string> faults;
    Pass(clip->length, [&] {
      for (const RagdollPart& part : person.Parts()) {
        // A part without a joint has no limits to keep.
        if (!part.joint) continue;
        const ConfigurableJoint& joint = *part.joint;
        const Vec3 angles = joint.Angles();  // bend, twist, sideways
        if (angles.x < joint.lowAngularX || angles.x > joint.highAngularX || std::abs(angles.y) > joint.angularYLimit ||
            std::abs(angles.z) > joint.angularZLimit)
          faults[part.id] = fmt::format("{:.0f} {:.0f} {:.0f}", angles.x, angles.y, angles.z);
      }
    });
    for (const auto& [id, fault] : faults) ADD_FAILURE() << path << ", " << ToText(id) << ": " << fault;
  }
}

// At the speed of its gait a foot that carries somebody stays where it is.
TEST_F(ClipTest, FeetDontSlide) {
  std::set<std::shared_ptr<Clip>> seen;
  for (const char* set : {"Normal", "Panic", "Sneaky", "Undead"}) {
    const auto locomotion = Assets::Load<RagdollLocomotionSet>(fmt::format("People/Locomotion/{}", set));
    ASSERT_TRUE(locomotion) << set;
    for (const GaitDefinition* gait : {&locomotion->walk, &locomotion->run})
      for (const auto& clip : gait->clips) {
        // Sets may share clips; each is measured once, at the speed of the gait that names it
        // first.
        if (!seen.insert(clip).second) continue;
        Play(clip);
        constexpr int Moments = 100;
        const float step = clip->length / Moments;
        float slid = 0, carried = 0;  // m from where it came down, s
        std::optional<Vec3> cameDown[2];
        for (int i = 0; i <= Moments; ++i) {
          // The first evaluation only poses the start; a hundred steps then cover the clip exactly
          // once.
          animator.Evaluate(i == 0 ? 0 : step);
          for (int side = 0; side < 2; ++side) {
            // The clip walks on the spot, so the way the body would have gone is added. At 1 m/s,
            // half a second in, that is 0.5 m, which a planted foot must have moved backwards in
            // the clip.
            const Vec3 ball = animator.Bone(side == 0 ? "Left_Toes" : "Right_Toes")->Position() +
                              Forward * (gait->moveSpeed * step * static_cast<float>(i));
            // Both the toes and the ankle must be low, so a foot rolling off over its toes no
            // longer counts as planted.
            const bool isDown =
                ball.y < 0.046f && animator.Bone(side == 0 ? "Left_Foot" : "Right_Foot")->Position().y < 0.055f;
            if (!isDown)
              cameDown[side].reset();
            else if (!cameDown[side])
              cameDown[side] = ball;
            else
              carried += step, slid = std::max(slid, Length(Flat(ball - *cameDown[side])));
          }
        }
        // Without this a clip whose feet never come down would pass the sliding check with nothing
        // measured. The time of both feet is added up.
        EXPECT_GT(carried, 0.2f * clip->length) << clip->path;
        EXPECT_LT(slid, 0.02f) << clip->path;
      }
  }
}

TEST_F(ClipTest, TheAnimatorKnowsThePosesOfEveryLocomotionSet) {
  const auto controller = Assets::Load<AnimatorController>("Animators/Person");
  const auto& known = controller->states.back().blend;
  const auto poses = Assets::Load<RagdollLocomotionSet>("People/Locomotion/Normal")->poses;
  // The order counts as well as the content: the position in this list is the number by which a
  // pose is asked for.
  EXPECT_EQ(known, poses);
  EXPECT_GT(poses.size(), 25u);
  for (const auto& [index, name] :
       {std::pair(0, "Guard"), {4, "DanceTaunt"}, {12, "Cower"}, {20, "ShowHang"}, {23, "Zapped"}, {24, "PanicStamp"}})
    EXPECT_EQ(poses[static_cast<std::size_t>(index)]->name, name);
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
