/*
 * Covers the developers' tools and the pointer tracking: the hidden tap code, the debug menu, the
 * frame rate view, the bitmap text and the handler that follows fingers. Menu and view live under
 * the hub's canvas, which must exist before they are shown. Most tests call a component or button
 * directly and check the visible state, while the last one feeds raw input and steps the frames by
 * hand.
 */
#include "engine/picture/Graphics.h"
#include "game/services/developers/DebugMenuBase.h"
#include "game/services/developers/DebugText.h"
#include "game/services/developers/FpsView.h"
#include "game/services/developers/HiddenCommand.h"
#include "game/services/screen/FullScreenInputHandler.h"
#include "tests/game/services/HubTest.h"

namespace Pelko::HyperCasual {
namespace {

class DeveloperMenuTest : public HubTest {
 protected:
  SceneObject* MakeCanvas() {
    hub->canvasTransform = new SceneObject("Canvas");
    hub->canvas = &hub->canvasTransform->Add<Canvas>();
    return hub->canvasTransform.get();
  }
  // The canvas and the prefab have to be set before the menu is shown. The reference stays good
  // after the menu closes, since closing only hides it.
  DebugMenuBase& OpenMenu() {
    MakeCanvas();
    hub->debugMenuPrefab = Assets::Template("Pelko/Prefabs/DebugMenu");
    hub->ShowDebugMenu();
    return *FindFirst<DebugMenuBase>(Search::IncludeInactive);
  }
  // Calls the button's handler without any pointer, so it works whatever covers the button.
  static void Click(const Ref<Button>& button) { button->Clicked(); }
};

TEST_F(DeveloperMenuTest, OnlyTheTapCodeOpens) {
  struct Case {
    const char *code, *taps;
    int opened;
  };
  // A wrong digit in front does no harm, and a code entered twice opens twice. Wrong order or a
  // missing digit opens nothing, and an empty code can never match.
  for (const Case& c : {Case{"7913", "57913", 1}, Case{"7913", "79137913", 2}, Case{"7913", "7931", 0},
                        Case{"7913", "791", 0}, Case{"", "123456789", 0}}) {
    auto* object = new SceneObject("Code", nullptr);
    auto& command = object->Add<HiddenCommand>();
    command.password = c.code;
    command.OnCreate();
    int opened = 0;
    command.onMatch = [&] { ++opened; };
    // The command watches touches by being asked for a target. It must answer with none each time,
    // so that the touch goes on to whatever lies beneath.
    const auto tell = [&](Vec2 share, bool isTap) {
      EXPECT_EQ(command.PointerTarget({.position = share * Graphics::ScreenSize(), .eligibleForClick = isTap}),
                nullptr);
    };
    for (const char* tap = c.taps; *tap; ++tap) {
      const int digit = *tap - '1';
      // The screen is a grid of three by three, and the tap goes to the middle of a cell. For '7'
      // the digit is 6, which is column 0 and row 2, so the share is (1/6, 5/6).
      const Vec2 share{(static_cast<float>(digit % 3) + 0.5f) / 3, (static_cast<float>(digit / 3) + 0.5f) / 3};
      // Three frames of one touch must count as a single digit.
      for (int frame = 0; frame < 3; ++frame) tell(share, true);  // held
      tell({0.5f, 0.5f}, false);                                  // became a drag
      // A share of 1 is already past the last cell, and NaN belongs to none. Neither may enter a
      // digit or upset the code typed so far.
      for (const Vec2 outside : {Vec2(1, 1), Vec2(NaN, 0)}) tell(outside, true), tell(outside, false);
    }
    EXPECT_EQ(opened, c.opened) << c.taps;
  }
}

TEST_F(DeveloperMenuTest, ShowsWhatThereIsAndDoesWhatItSays) {
  Texts done;
  // Keeps a reference to done, which therefore has to outlive the hub's handlers in this test.
  const auto note = [&](const char* what) { return [&done, what] { done.emplace_back(what); }; };
  hub->OnReloadButton = note("reload");
  hub->OnSimulateNewInstallButton = note("new player");
  hub->OnOfferPreviewButton = note("offer");
  hub->DebugUnlimitedAmmoGetter = [] { return true; };
  hub->OnToggleUnlimitedAmmo = [&](bool on) { done.emplace_back(on ? "endless" : "counted"); };
  hub->DebugLevelInfoProvider = [] { return "Lv: Yard"; };
  Start({AbTestEntry(0, "LT", {"a"})});
  DebugMenuBase& menu = OpenMenu();
  EXPECT_TRUE(menu.Visible());
  EXPECT_EQ(menu.levelInfoText->text, "Lv: Yard");
  // Six rows are written whatever the number of tests, and those without an entry stay blank.
  EXPECT_EQ(menu.testGroupText->text, "0: LT_a\n1: \n2: \n3: \n4: \n5: \n");
  EXPECT_TRUE(menu.unlimitedAmmoToggle->on);
  EXPECT_EQ(done, Texts{});  // first states are no taps

  Click(menu.reloadAbTestButton);
  menu.unlimitedAmmoToggle->Set(false);
  menu.unlimitedAmmoToggle->Set(true);
  // Simulating a new player also switches the endless ammo off, which is why "counted" follows
  // "new player" in the list below.
  Click(menu.simulateNewInstallButton);
  EXPECT_FALSE(menu.unlimitedAmmoToggle->on);
  menu.adStopToggle->Set(true);
  EXPECT_TRUE(hub->InterstitialTimerPaused());
  Click(menu.inAppReviewButton);
  Frame();
  EXPECT_EQ(review->requests, 1);
  Click(menu.offerPreviewButton);
  EXPECT_FALSE(menu.Visible());
  EXPECT_EQ(done, (Texts{"reload", "counted", "endless", "new player", "counted", "offer"}));

  hub->ShowDebugMenu();
  EXPECT_TRUE(menu.Visible());
  // Showing the menu again must reuse the first one and not add another under the canvas.
  EXPECT_EQ(hub->canvasTransform->Children().size(), 1u);
  Click(menu.closeButton);
  Frame();
  EXPECT_FALSE(hub->canvas->IsEnabled());
}

TEST_F(DeveloperMenuTest, FrameRatesAreSmoothButShowSpikes) {
  Start();
  MakeCanvas();
  hub->SetEnableFpsView(true);
  FpsView& view = *FindFirst<FpsView>(Search::IncludeInactive);
  const auto shown = [&](std::size_t line) {
    // Both labels are five characters long, so adding 5 to their position leads to the number.
    return std::stof(view.text->text.substr(view.text->text.find(line ? "SPK: " : "AVG: ") + 5));
  };
  for (int i = 0; i < 60; ++i) Frame(1.0f / 60);
  EXPECT_NEAR(shown(0), 60, 0.1f);
  EXPECT_NEAR(shown(1), 60, 0.1f);
  // One frame of 0.1 s is 10 frames a second. The average barely gives way, but the spike line has
  // to drop below 20.
  Frame(0.1f);
  EXPECT_GT(shown(0), 45);
  EXPECT_LT(shown(1), 20);
  hub->SetEnableFpsView(false);
  EXPECT_FALSE(view.Visible());
}

TEST_F(DeveloperMenuTest, DebugTextBeginsInItsUpperLeftCorner) {
  auto& text = (new SceneObject("Text", MakeCanvas()))->Add<DebugText>();
  for (const Vec2 pivot : {Vec2(0.5f, 0.5f), Vec2(0, 1)}) {
    // The upper left corner must hold for a middle pivot as well as for one in the corner itself.
    text.Area().Place({0.5f, 0.5f}, pivot, {}, {200, 100});
    text.SetText("A \n Bé漢");
    UiMesh mesh;
    text.Build(mesh);
    // Four vertices to each quad. Spaces and the line break move the pen but draw nothing.
    ASSERT_EQ(mesh.vertices.size(), 4u * 4);  // the background and three letters
    const Vec2 corner = text.Area().Local().min + Vec2(0, 100);
    EXPECT_EQ(mesh.vertices[1].position, corner);
    EXPECT_EQ(mesh.vertices[0].uv, Vec2(31.0f / 32, 17.0f / 32));
    // Vertex 1 of a quad is its upper left, so 5 is that of the first letter, set 8 in from both
    // edges. Y grows upwards, hence the minus.
    EXPECT_EQ(mesh.vertices[5].position, corner + Vec2(8, -8));
    // The font has 16 by 16 cells counted from the top: 65 is row 4, column 1, so v is 1 - 4/16 =
    // 12/16.
    EXPECT_EQ(mesh.vertices[5].uv, Vec2(1.0f / 16, 12.0f / 16));  // A is 65
    // B stands in the second line after one space, so it is one advance of 17 to the right and one
    // line of 36 down.
    EXPECT_EQ(mesh.vertices[9].position, corner + Vec2(8 + 17, -8 - 36));
  }
}

TEST_F(DeveloperMenuTest, EveryFingerIsFollowedUntilItLeaves) {
  auto& screen = (new SceneObject("Screen"))->Add<FullScreenInputHandler>();
  // Both steps are needed, as the handler takes in new and lifted fingers in its late update.
  const auto frame = [&] {
    World::Frame(0.1f);
    screen.ManualLateUpdate();
  };
  const Vec2 size = Graphics::ScreenSize();
  Input::SetMultiTouch(true);
  Input::Feed(Input::Pointer::Press, {10, 20}, 0);
  Input::Feed(Input::Pointer::Press, size - Vec2(1), 1);
  // Valid positions end below the width, so this finger is not followed and two remain.
  Input::Feed(Input::Pointer::Press, {size.x, 5}, 2);  // beside the screen
  frame();
  ASSERT_EQ(screen.GetPointers().size(), 2u);
  Input::Feed(Input::Pointer::Drag, {40, 20}, 0);
  frame();
  // Measured from where the finger went down: 40 - 10 = 30.
  EXPECT_EQ(screen.GetPointer(0)->DownScreenPositionDelta(), Vec2(30, 0));
  // Divided by the shorter side, so the same distance counts alike in both directions.
  EXPECT_NEAR(screen.GetPointer(0)->NormalizedScreenPosition().x, 40 / std::min(size.x, size.y), 1e-5f);
  EXPECT_TRUE(screen.MainPointer().Down());
  Input::Feed(Input::Pointer::Release, {40, 20}, 0);
  // Without the late update the lifted finger is still listed but no longer down, which gives
  // callers a chance to see the release. The next full step removes it.
  World::Frame(0.1f);
  EXPECT_FALSE(screen.GetPointer(0)->Down());
  frame();
  EXPECT_EQ(screen.GetPointer(0), nullptr);
  EXPECT_TRUE(screen.AnyDown());
  Input::Feed(Input::Pointer::Release, {40, 20}, 1);
  // The first step shows the release, the second clears the finger away.
  frame();
  frame();
  EXPECT_TRUE(screen.GetPointers().empty());
  // A global setting, turned off again for the tests that follow.
  Input::SetMultiTouch(false);
}

}  // namespace
}  // namespace Pelko::HyperCasual
