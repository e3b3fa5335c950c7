// The levels leave room for the controls: nobody who counts stands under one when the play begins.
#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/flow/GameManager.h"
#include "game/flow/LevelRun.h"
#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/targets/IBindable.h"
#include "game/ui/hud/SpecialBolaHud.h"
#include "game/ui/range/ShootingRangeController.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/engine/services/TempFolder.h"

namespace Doduva {
namespace {

// One phone to try the levels on, with the strips at the top and bottom that its safe area leaves
// out.
struct Screen {
  int width, height;
  float notchTop, notchBottom;  // pixels
};

struct LevelRoomTest : testing::TestWithParam<Screen>, Engine::TempFolder, NewWorld {};

// The share of the body, from the feet up, that lies under a button.
float Covered(const Bola::Sim::CylinderSurface& body) {
  std::vector<Button*> buttons;
  FindAll(buttons);
  constexpr int Parts = 20;
  int covered = 0;
  for (int i = 0; i < Parts; ++i) {
    // Samples the axis at the middle of 20 equal parts, so neither the very feet nor the top of
    // the head is tested. For a body of 1.8 m the first point is at 0.045 m and the last at 1.755
    // m.
    const Vec2 pixel(
        Camera::Main()->WorldToScreen(body.AxisPointAt(body.height * (static_cast<float>(i) + 0.5f) / Parts)));
    // A point under two overlapping buttons counts once.
    covered += std::ranges::any_of(
        buttons, [&](const Button* button) { return button->Owner().Get<UiRect>()->ContainsScreen(pixel); });
  }
  return static_cast<float>(covered) / Parts;
}

void ExpectRoom(std::string_view place) {
  std::vector<Bola::IBindable*> targets;
  FindAll(targets);
  // Without this a level that has no targets would pass, as the loop would have nothing to check.
  EXPECT_FALSE(targets.empty());
  for (Bola::IBindable* target : targets) {
    // Targets that aren't needed to clear the level may stand under a button.
    if (!Bola::BolaGameController::CountsForClear(*target)) continue;
    // The share goes in steps of 0.05, so at most 4 of the 20 points may be covered; 5 make
    // exactly 0.25 and fail. The check doesn't stop the loop, so each body in the way is named.
    EXPECT_LT(Covered(target->GetHitSurface()), 0.25f)
        << place << ": " << dynamic_cast<Component*>(target)->Owner().Name();
  }
}

TEST_P(LevelRoomTest, NobodyHidesBehindTheControls) {
  const Screen screen = GetParam();
  Graphics::SetScreenSize(screen.width, screen.height);
  // The area starts above the lower strip and loses both from its height: 2340 - 90 - 60 leaves
  // 2190 pixels on the first phone.
  Graphics::SetSafeArea({{0, screen.notchBottom},
                         {screen.width, static_cast<float>(screen.height) - screen.notchTop - screen.notchBottom}});
  for (const auto& entry : LevelTable::Load("LT_cpi")->levelMetaDataList) {
    // Each level starts in a fresh world, so neither targets nor buttons of the one before are
    // counted.
    World::Reset();
    LevelRun::PlayLevel(entry.loadPath);
    Pass(0.1f);
    // With all elements configured and all kinds unlocked the HUD has the most to show; the second
    // wait lets it lay that out before anything is measured.
    FindFirst<UI::SpecialBolaHud>()->config = Assets::Load<Bola::BolaConfig>("Tuning/BolaAllElements");
    Main::PlayData()->unlockedElementKinds = {1, 2, 3, 4, 5, 6};
    Pass(0.1f);
    ExpectRoom(entry.loadPath);
  }
  // The range is entered from the last level of the table, with everything still unlocked.
  ASSERT_TRUE(FindFirst<ShootingRangeController>()->RequestEnter());
  Pass(0.1f);
  ExpectRoom("the range");
}

// Not run for each phone: the wide layout is tried on one landscape screen only.
struct RangeRoomTest : testing::Test, Engine::TempFolder, NewWorld {};

TEST_F(RangeRoomTest, OnWideScreensItsTargetsStandTallBesideTheShop) {
  Graphics::SetScreenSize(1920, 1080);
  LevelRun::PlayLevel("Levels/Level_001_Yard");
  Pass(0.1f);
  Main::PlayData()->unlockedElementKinds = {1};
  Pass(0.1f);
  ASSERT_TRUE(FindFirst<ShootingRangeController>()->RequestEnter());
  Pass(0.1f);
  ExpectRoom("the range");
  std::vector<Bola::IBindable*> targets;
  FindAll(targets);
  for (Bola::IBindable* target : targets) {
    const Bola::Sim::CylinderSurface body = target->GetHitSurface();
    const Vec3 feet = Camera::Main()->WorldToScreen(body.AxisPointAt(0)),
               head = Camera::Main()->WorldToScreen(body.AxisPointAt(body.height));
    // A quarter of the screen's height is 270 pixels, measured from feet to head along the axis.
    EXPECT_GT(head.y - feet.y, 1080 * 0.25f);
    EXPECT_GT(feet.x, 0);
  }
}

// A tall phone with strips at both ends, a plain 9 by 16 one, and a broad 3 by 4 one, on which the
// controls take a different share of the picture.
INSTANTIATE_TEST_SUITE_P(Phones, LevelRoomTest,
                         testing::Values(Screen{1080, 2340, 90, 60}, Screen{1080, 1920, 0, 0},
                                         Screen{1200, 1600, 0, 0}));

}  // namespace
}  // namespace Doduva
