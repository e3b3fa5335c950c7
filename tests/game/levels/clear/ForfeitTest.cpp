/*
 * Checks when people drop out of a level without being bound: off the screen, fallen far below, or
 * lying down for too long. The tests move or tilt one person, let time pass just short of a limit
 * and then just beyond it, and ask the controller. The clocks run only while the state lasts, and
 * being seen or standing up starts them anew. Each rule is switched on at the level, so a test has
 * to do that before time passes.
 */
#include <gtest/gtest.h>

#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/DownedForfeitMath.h"
#include "game/levels/clear/ForfeitReasonLog.h"
#include "game/levels/clear/OffscreenForfeitMath.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

struct ForfeitTest : testing::Test, Yard {
  ForfeitTest() {
    root = new SceneObject("Level");
    level = &root->Add<Level>();
    person = &AddPost<PersonPost>({0, 0, 0}, root);
    controller = &root->Add<BolaGameController>();
    controller->config = config;
  }
  void Move(Vec3 position) const { person->Owner().SetPosition(position); }
  void Lay(bool down) const { person->Owner().SetRotation(Euler(down ? 90.0f : 0, 0, 0)); }
  bool IsOut() const { return controller->IsForfeited(person); }

  SceneObject* root;
  Level* level;
  PersonPost* person;
  BolaGameController* controller;
  std::shared_ptr<BolaConfig> config = std::make_shared<BolaConfig>();
};

TEST_F(ForfeitTest, WhoLeavesTheScreenIsOut) {
  level->offscreenForfeitEnabled = true;
  Move({40, 0, 0});
  config->offscreenForfeitFarDistance = 0;
  Pass(5);
  EXPECT_FALSE(IsOut()) << "nobody has seen this person yet";
  // One short moment in view is enough to start the rule. From then on 2.8 seconds off screen are
  // too few and 3.2 are enough.
  Move({0, 0, 0});
  Pass(0.1f);
  Move({40, 0, 0});
  Pass(2.8f);
  EXPECT_FALSE(IsOut());
  Pass(0.4f);
  EXPECT_TRUE(IsOut());
  EXPECT_EQ(controller->ForfeitReasonList(), std::vector<std::string>{"offscreen"});
}

TEST_F(ForfeitTest, WhoFallsOutOfTheLevelIsOut) {
  level->offscreenForfeitEnabled = true;
  Move({0, -40, 0});
  // Half a second below, then a moment back in view. Had the clock kept that half second, the
  // person would be out before the next 0.9 seconds are over.
  Pass(0.5f);
  Move({0, 0, 0});
  Pass(0.1f);
  Move({0, -40, 0});
  Pass(0.9f);
  EXPECT_FALSE(IsOut()) << "the clock began anew";
  Pass(0.2f);
  EXPECT_TRUE(IsOut());
}

TEST_F(ForfeitTest, WithoutTheSwitchesNobodyIsOut) {
  Move({0, -40, 0});
  Lay(true);
  Pass(10);
  EXPECT_FALSE(IsOut());
}

TEST_F(ForfeitTest, WhoStaysDownIsOut) {
  level->levelFeatureKeys = {"DownedForfeit"};
  Lay(true);
  Pass(5);
  EXPECT_FALSE(IsOut()) << "lay there from the start";
  // Only someone who has stood can go down. Standing for 0.1 seconds also wipes out the 3.9
  // seconds that follow, so the second fall needs its full 4 seconds.
  Lay(false);
  Pass(0.1f);
  Lay(true);
  Pass(3.9f);
  Lay(false);
  Pass(0.1f);
  Lay(true);
  Pass(3.9f);
  EXPECT_FALSE(IsOut());
  Pass(0.2f);
  EXPECT_TRUE(IsOut());
}

TEST_F(ForfeitTest, WhoIsBeingWrappedHasAMomentToFall) {
  level->levelFeatureKeys = {"DownedForfeit"};
  // Someone who can't get up would be out as soon as they lie down. A bind that has just started
  // delays this by about 3 seconds: at 2.9 they are still in, at 3.1 they are out.
  person->cannotStand = true;
  Pass(0.1f);
  person->bindStarted();
  Lay(true);
  Pass(2.9f);
  EXPECT_FALSE(IsOut());
  Pass(0.2f);
  EXPECT_TRUE(IsOut()) << "at once for those who can't get up again";
}

TEST(ForfeitMath, SeesABitBeyondTheScreen) {
  const struct {
    Vec3 viewport;
    bool isSeen;
  } cases[] = {
      {{0.5f, 0.5f, 3}, true}, {{-0.09f, 1.09f, 3}, true}, {{1.11f, 0.5f, 3}, false}, {{0.5f, 0.5f, -1}, false}};
  for (const auto& [viewport, isSeen] : cases)
    EXPECT_EQ(OffscreenForfeitMath::IsOnScreen(viewport, 0.1f), isSeen) << ToText(viewport);
  // An up direction of zero length has no angle, and must not count as lying down.
  EXPECT_FALSE(DownedForfeitMath::IsDown(Zero, 60));
}

}  // namespace
}  // namespace Doduva::Bola
