/*
 * Stands three kinds of people on their own physics, one after the other, and checks that for
 * twenty seconds they neither tremble nor come apart at the joints.
 */
#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "tests/game/ragdoll/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

struct PeopleTest : testing::Test, Stage {
  ActiveRagdollController& Add(const char* name) { return *Instantiate(*Assets::Template(name)).Get<ActiveRagdollController>(); }
};

TEST_F(PeopleTest, StandCalmlyOnTheirOwnFeet) {
  for (const char* name : {"People/Stickman", "People/Builder", "People/Girl"}) {
    auto& person = Add(name);
    Pass(0.5f);
    person.EnsureDynamicMode();
    // The switch to dynamic mode may jolt the body, so these two seconds are not measured.
    Pass(2);
    // The worst of all steps is kept, so a single twitch is enough to fail.
    float fastest = 0, error = 0, stretch = 0;
    Pass(20, [&] {
      error = std::max(error, person.AverageJointErrorDeg());
      stretch = std::max(stretch, WorstStretch(person));
      for (const RagdollPart& part : person.Parts()) fastest = std::max(fastest, Length(part.body->AngularVelocity()));
    });
    EXPECT_LT(error, 10) << name;
    EXPECT_LT(stretch, 0.03f) << name;
    EXPECT_LT(fastest, 1.5f) << name;
    fmt::print("{}: error {:.1f}, stretch {:.4f}, turns {:.2f} rad/s\n", name, error, stretch, fastest);
    // Each person is made without a place of its own, so the last must go before the next one
    // stands there.
    DestroyNow(&person.Owner());
  }
}

}  // namespace
}  // namespace Doduva::ActiveRagdoll
