// The trial body in Dev/Body does what its keys say.
#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/physics/Rigidbody.h"
#include "game/flow/LevelRun.h"
#include "game/levels/Level.h"
#include "game/people/body/ActiveRagdollController.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva {
namespace {

// Plays two development levels and feeds them keys as a player would. The temporary folder is
// declared before the world and so outlives it. A press holds the key for one short pass and then
// gives the body two seconds to move: J has to shift the right forearm by more than 0.1 m, and R
// has to bring the first body part below 0.4 m.
TEST(SandboxHarness, TheTrialBodyGoesLimpAndReaches) {
  const Engine::TempFolder saved;
  const NewWorld world;
  LevelRun::PlayLevel("Dev/Body");
  NewWorld::Pass(0.5f);
  const auto& body = *FindFirst<ActiveRagdoll::ActiveRagdollController>();
  const auto Press = [](Key key) {
    Input::FeedKey(key, true);
    NewWorld::Pass(0.02f);
    Input::FeedKey(key, false);
    NewWorld::Pass(2);
  };
  const auto& arm = *body.Part(ActiveRagdoll::RagdollPartId::RightLowerArm)->body;
  const Vec3 hanging = arm.Position();
  Press(Key::J);
  EXPECT_GT(Distance(arm.Position(), hanging), 0.1f);
  Press(Key::R);
  EXPECT_LT(body.Parts().front().body->Position().y, 0.4f);
}

TEST(Player, ClearsDevelopersLevelsByKey) {
  const Engine::TempFolder saved;
  const NewWorld world;
  LevelRun::PlayLevel("Dev/Game");
  NewWorld::Pass(0.5f);
  const auto& level = *FindFirst<Level>();
  EXPECT_TRUE(level.IsPlaying());
  // The key stays down while time passes, so that the level gets to see it before it is released.
  Input::FeedKey(Key::S, true);
  NewWorld::Pass(0.04f);
  Input::FeedKey(Key::S, false);
  EXPECT_EQ(level.CurrentState(), Level::State::Completed);
}

}  // namespace
}  // namespace Doduva
