/*
 * Plays the common clips on a person and checks at every step that no joint is bent beyond the
 * limits its muscles work in. One person serves all clips, and each clip replaces the controller
 * of the one before.
 */
#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "game/ragdoll/ActiveRagdollBuilder.h"
#include "tests/game/ragdoll/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

struct ClipTest : testing::Test, Stage {
  ActiveRagdollController& person = AddPerson();

  // A controller with a single state has nowhere else to go, so the clip runs undisturbed, and
  // Restart begins it at its start.
  void Play(const std::shared_ptr<Clip>& clip) {
    auto controller = std::make_shared<AnimatorController>();
    controller->states = {{.name = "Only", .clip = clip}};
    person.TargetRoot()->Get<Animator>()->SetController(controller);
    person.TargetRoot()->Get<Animator>()->Restart();
  }
};

// What everybody does most of the time, the muscles must be able to follow.
TEST_F(ClipTest, AllJointsOfIdleWalkAndStanceLieInsideTheirLimits) {
  for (const char* path : {"Clips/Idle", "Clips/Walk", "Clips/Poses/Guard"}) {
    const auto clip = Assets::Load<Clip>(path);
    ASSERT_TRUE(clip) << path;
    Play(clip);
    // Keyed by part, so a joint that is out of bounds for many steps is reported once, with its
    // latest angles.
    std::map<RagdollPartId, std::string> faults;
    Pass(clip->length, [&] {
      for (const RagdollPart& part : person.Parts()) {
        // A part without a joint hangs on nothing and has no angles to check.
        if (!part.joint) continue;
        const JointLimitSet& limits = ActiveRagdollBuilder::LimitsFor(part.id, *person.Config());
        const Vec3 angles = part.joint->Angles();  // bend, twist, sideways
        // Bending has a low and a high limit of its own, while twist and sideways are the same
        // both ways.
        if (angles.x < limits.flexLow || angles.x > limits.flexHigh || std::abs(angles.y) > limits.twist || std::abs(angles.z) > limits.side)
          faults[part.id] = fmt::format("{:.1f} {:.1f} {:.1f}", angles.x, angles.y, angles.z);
      }
    });
    for (const auto& [id, fault] : faults) ADD_FAILURE() << path << ", " << ToText(id) << ": " << fault;
  }
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
