// The maker's controls as a finger meets them.
#include "engine/core/Time.h"
#include "game/services/controls/DownButton.h"
#include "game/services/controls/Instruction.h"
#include "game/services/controls/LevelComplete.h"
#include "game/services/controls/PurchaseButton.h"
#include "game/services/controls/RewardButton.h"
#include "game/services/controls/Store.h"
#include "game/services/controls/ToggleButton.h"
#include "game/services/util/SceneObjectExtensions.h"
#include "game/services/util/VectorFormatSupport.h"
#include "tests/engine/canvas/CanvasScene.h"

namespace Pelko::HyperCasual {
namespace {

// The press goes to the middle of the canvas, where other lies on the face as its child. It is
// told not to catch taps, so they reach the control that each test adds to the face.
class ControlsTest : public CanvasScene {
 protected:
  ControlsTest() : face(Make("Face").Add<Image>()), other(Make("Other", &face.Owner()).Add<Image>()) {
    other.catchesTaps = false;
  }
  // In the middle of the screen, where the face is.
  void Tap(Vec2 drag = {}) {
    // Each event gets a frame of its own, so a control sees press, drag and release one after the
    // other. Without a drag the release lands exactly where the press was.
    Input::Feed(Input::Pointer::Press, {540, 960});
    Frame();
    if (drag != Vec2()) {
      Input::Feed(Input::Pointer::Drag, Vec2(540, 960) + drag);
      Frame();
    }
    Input::Feed(Input::Pointer::Release, Vec2(540, 960) + drag);
    Frame();
  }
  Image &face, &other;
};

TEST_F(ControlsTest, ADownButtonRemembersOnePress) {
  auto& button = face.Owner().Add<DownButton>();
  button.graphic = &face;
  Tap();
  Tap();
  // Two taps came before this and the second pop is already false: presses are held as a flag, not
  // counted. A tap on a button that isn't interactable leaves nothing behind, even once it is
  // interactable again.
  EXPECT_TRUE(button.PopClicked());
  EXPECT_FALSE(button.PopClicked());
  button.SetInteractable(false);
  Tap();
  button.SetInteractable(true);
  EXPECT_FALSE(button.PopClicked());
}

TEST_F(ControlsTest, AToggleSlidesToItsState) {
  auto& toggle = face.Owner().Add<ToggleButton>();
  toggle.baseImage = &face;
  toggle.innerImage = &other;
  toggle.ManualStart(false);
  Tap();
  EXPECT_TRUE(toggle.IsOn());
  // Halfway there: x is 32 of 64, and green is 0.75 where the off state below has 0.5.
  toggle.ManualUpdate(0.125f);
  EXPECT_FLOAT_EQ(other.Area().position.x, 32);
  EXPECT_NEAR(face.color.g, 0.75f, 0.01f);
  // A step far longer than the slide must stop at 64 and not overshoot.
  toggle.ManualUpdate(1);
  EXPECT_EQ(other.Area().position.x, 64);
  Tap();
  toggle.ManualUpdate(1);
  EXPECT_EQ(other.Area().position.x, 0);
  EXPECT_NEAR(face.color.g, 0.5f, 0.01f);
}

TEST_F(ControlsTest, AnInstructionSlowsDownAndFadesAgainAndAgain) {
  auto& hint = face.Owner().Add<Instruction>();
  hint.root = &other.Owner();
  hint.fingerImage = &other;
  hint.end = {100, 0};
  hint.moveDuration = 2;
  hint.Show();
  EXPECT_EQ(other.Area().position.x, 0);
  // After 1 of 2 seconds a slowing movement has covered 1 − 0.5² = 0.75 of the way, so x is 75 and
  // alpha 0.25. The next step of 2 seconds is one whole round, which must lead to the same place.
  for (const float step : {1.0f, 2.0f}) {
    hint.ManualUpdate(step);
    EXPECT_NEAR(other.Area().position.x, 75, 1e-3f);
    EXPECT_NEAR(other.color.a, 0.25f, 1e-5f);
  }
  hint.Hide();
  EXPECT_FALSE(hint.Visible());
}

TEST_F(ControlsTest, TheBannerPopsInAsFastAsTheGameRuns) {
  auto& banner = Make("Banner").Add<LevelComplete>();
  banner.main = &face;
  banner.back = &other;
  Frame();
  EXPECT_FALSE(face.IsEnabled());
  banner.Show();
  // Ten frames of 0.01 s add up to 0.1 s, which is midway: the scales of both images and the alpha
  // of the back one are still on their way.
  for (int i = 0; i < 10; ++i) Frame(0.01f);
  EXPECT_NEAR(face.Owner().LocalScale().x, 0.798f, 0.01f);
  EXPECT_NEAR(other.Owner().LocalScale().x, 0.839f, 0.01f);
  EXPECT_NEAR(other.color.a, 0.67f, 0.01f);
  // Without animation the banner stands at full scale at once, with no frame in between, and the
  // back image stays off.
  banner.SetEnableAnimation(false);
  banner.Show();
  EXPECT_EQ(face.Owner().LocalScale().x, 1);
  EXPECT_FALSE(other.IsEnabled());
}

// Sits on the canvas behind the button and adds up the drags that are passed on to it, as a
// scrolling list would receive them.
struct List : Component, IDrag {
  Vec2 moved{};
  void OnDrag(const PointerEvent& event) override { moved += event.delta; }
};

TEST_F(ControlsTest, ARewardIsOnlyTakenWhenItCanBePaid) {
  auto& button = face.Owner().Add<RewardButton>();
  button.baseImage = &face;
  button.movieIcon = &other;
  Image& wheel = Make("Wheel", &face.Owner()).Add<Image>();
  wheel.catchesTaps = false;
  button.loadingIcon = &wheel;
  std::vector<int> fired;
  button.ManualStart([&](int id) { fired.push_back(id); }, false, "", 7, nullptr);

  // As long as the reward isn't ready the wheel shows, the face is grey and a tap calls nobody.
  button.ManualUpdate(false, 0.25f);
  EXPECT_TRUE(wheel.IsActiveAndEnabled());
  EXPECT_NEAR(face.color.r, 0.5f, 0.01f);
  Tap();
  EXPECT_TRUE(fired.empty());

  button.ManualUpdate(true, 0);
  EXPECT_FALSE(wheel.IsActiveAndEnabled());
  EXPECT_EQ(face.color, Color());
  Tap();
  EXPECT_EQ(fired.size(), 1u);
  // A button that already counts as pressed takes no second tap, so the count stays at 1.
  button.pressed = true;
  Tap();
  EXPECT_EQ(fired.size(), 1u);

  button.Reset();
  button.ToFree();
  // Not ready again, yet the last tap of this test fires: a button turned free doesn't wait for a
  // reward to be loaded.
  button.ManualUpdate(false, 0);
  button.useClick = true;
  Tap({0, 45});  // a drag, though nothing scrolls
  EXPECT_EQ(fired.size(), 1u);
  std::string drags;
  button.EnableClick([&](const PointerEvent&) { drags += "begun "; }, [&](const PointerEvent&) { drags += "ended"; });
  // From here on a drag has a receiver. It must reach the list in full, 45 upwards, and report its
  // begin and end once, without counting as a tap.
  const auto& list = canvas.Owner().Add<List>();
  Tap({0, 45});  // scrolls
  EXPECT_EQ(fired.size(), 1u);
  EXPECT_EQ(drags, "begun ended");
  EXPECT_EQ(list.moved, Vec2(0, 45));
  Tap();
  EXPECT_EQ(fired, (std::vector<int>{7, 7}));
}

// Having an item is what makes this store ready. The plain Store beside it has none.
struct OpenStore : Store {
  OpenStore() { items_["gems"] = {.id = "gems", .priceString = "¥120"}; }
};

TEST_F(ControlsTest, APurchaseWaitsForTheStore) {
  auto& button = face.Owner().Add<PurchaseButton>();
  button.priceText = &Make("Price", &other.Owner()).Add<Text>();
  button.priceText->catchesTaps = false;
  int fired = 0;
  // The cast gives both elements the type Store*, without which the braced list has no common
  // type. The same button is started anew with each store; the first round must leave fired at 0,
  // or the 3 of the second wouldn't match.
  for (Store* store : {&Make("Store").Add<Store>(), static_cast<Store*>(&Make("Open").Add<OpenStore>())}) {
    button.ManualStart([&](int index) { fired += index; }, store, "gems", 3, nullptr);
    button.ManualUpdate(0);
    Tap();
    EXPECT_EQ(fired, store->ItemsReady() ? 3 : 0);
    EXPECT_EQ(button.priceText->text, store->ItemsReady() ? "¥120" : "");
  }
}

TEST_F(ControlsTest, PlacesAndVectorsReadWell) {
  // The path of a nested object starts below the canvas, while the canvas itself still gets its
  // own name.
  EXPECT_EQ(SceneObjectExtensions::GetHierarchyPath(other.Owner()), "Face/Other");
  EXPECT_EQ(SceneObjectExtensions::GetHierarchyPath(canvas.Owner()), "Canvas");
  EXPECT_EQ(VectorFormatSupport::ToString(Vec2(1.5f, 2), ".2f"), "(1.50, 2.00)");
  // Quat takes w first, but the text puts it last: 1, 0, 0.5, 0 reads as x 0, y 0.5, z 0, w 1.
  EXPECT_EQ(VectorFormatSupport::ToString(Quat(1, 0, 0.5f, 0), ".1f"), "(0.0, 0.5, 0.0, 1.0)");
}

}  // namespace
}  // namespace Pelko::HyperCasual
