// Who hears of a finger.
#include <gtest/gtest.h>

#include "tests/engine/canvas/CanvasScene.h"

namespace Engine {
namespace {

// Writes down what it is told.
class Listener : public Component, public IPointerDown, public IPointerUp, public IDrag {
 public:
  // One letter for each call, in order: d for down, m for a move, u for up.
  std::string heard;
  Vec2 at{};
  void OnPointerDown(const PointerEvent& event) override {
    heard += 'd';
    at = event.position;
  }
  void OnPointerUp(const PointerEvent& event) override {
    heard += 'u';
    at = event.position;
  }
  void OnDrag(const PointerEvent& event) override {
    heard += 'm';
    at = event.position;
  }
};

class Watcher : public Component, public IRaycaster {
 public:
  std::string eligible;
  bool hits = false;
  SceneObject* PointerTarget(const PointerEvent& event) override {
    // Notes a letter for each question, whether or not it then claims the pointer, so the length
    // of the text counts the calls.
    eligible += event.eligibleForClick ? '1' : '0';
    return hits ? &Owner() : nullptr;
  }
};

class PointerTest : public CanvasScene {
 protected:
  Image& MakeImage(Vec2 at, Vec2 size, SceneObject* parent = nullptr) {
    Image& image = Make("Image", parent).Add<Image>();
    // The pivot is the centre, so the place given is the image's middle, measured from the
    // parent's lower left.
    image.Area().Place({0, 0}, {0.5f, 0.5f}, at, size);
    return image;
  }
  Button& MakeButton(Image& image, int& clicks) {
    Button& button = image.Owner().Add<Button>();
    // The counter is held by reference and must outlive the button.
    button.Clicked.Add(&button, [&clicks] { ++clicks; });
    return button;
  }
  static void Touch(Input::Pointer what, Vec2 at, int pointer = 0) {
    // Gives each event a frame of its own. Tests that want several events in one frame call
    // Input::Feed themselves.
    Input::Feed(what, at, pointer);
    Frame();
  }
  static void Tap(Vec2 at) {
    Touch(Input::Pointer::Press, at);
    Touch(Input::Pointer::Release, at);
  }
};

TEST_F(PointerTest, TapGoesToTheTopmostImageAndFromThereUpToTheNearestButton) {
  int lower = 0, upper = 0;
  MakeButton(MakeImage({500, 500}, {400, 400}), lower);
  Image& over = MakeImage({600, 500}, {200, 200});
  MakeButton(over, upper);
  // Its centre is (700, 500) on the screen, so it reaches to 750 while its button ends at 700. A
  // tap at 740 can only get to the button by way of this child.
  Image& badge = MakeImage({200, 100}, {100, 100}, &over.Owner());  // sticks out of its button
  Image& label = MakeImage({100, 100}, {200, 200}, &over.Owner());
  // Covers the whole button, but lets taps pass to what is below.
  label.catchesTaps = false;

  Tap({400, 500});
  EXPECT_EQ(lower, 1);
  Tap({600, 500});
  EXPECT_EQ(upper, 1);
  Tap({740, 500});
  EXPECT_EQ(upper, 2);
  badge.SetEnabled(false);
  // With the badge off nothing is left at 740, since the lower button ends at 700 too.
  Tap({740, 500});
  Tap({30, 30});
  EXPECT_EQ(upper, 2);
  EXPECT_EQ(lower, 1);
}

TEST_F(PointerTest, WhatStopsATap) {
  int clicks = 0;
  SceneObject& panel = Make("Panel");
  CanvasGroup& group = panel.Add<CanvasGroup>();
  panel.Get<UiRect>()->Place({0, 0}, {0, 0}, {300, 300}, {200, 200});
  // Spans x from 350 to 650, while its panel ends at 500. The tap at 600 is on the image but
  // outside the panel, so a mask on the panel cuts it off.
  Image& image = MakeImage({200, 100}, {300, 100}, &panel);
  Button& button = MakeButton(image, clicks);
  int below = 0;
  MakeButton(MakeImage({500, 400}, {1000, 500}), below);
  // The lower button was made later and would lie on top, so the panel is moved behind it in the
  // order of children.
  panel.SetChildIndex(1);

  // Each case switches its obstacle on with true and off with false. The last number is how many
  // clicks the button underneath should get: 0 where the obstacle swallows the tap, 1 where it
  // lets it pass.
  const struct {
    const char* name;
    std::function<void(bool)> set;
    int goesBelow;
  } cases[] = {{"button", [&](bool on) { button.interactable = !on; }, 0},
               {"group takes no orders", [&](bool on) { group.interactable = !on; }, 0},
               {"group lets taps through", [&](bool on) { group.blocksTaps = !on; }, 1},
               {"cut off by a mask", [&](bool on) { panel.GetOrAdd<RectMask>().SetEnabled(on); }, 1},
               {"inactive", [&](bool on) { panel.SetActive(!on); }, 1},
               {"canvas above",
                [&](bool on) {
                  // Static, because the call that takes the cover away has to find what the
                  // earlier call made.
                  static Ref<SceneObject> cover;
                  if (!on) return DestroyNow(cover.get());
                  cover = new SceneObject("Cover");
                  cover->Add<Canvas>().sortingOrder = 5;
                  (new SceneObject("Black", cover.get()))->Add<Image>().Area().Stretch();
                },
                0}};
  for (const auto& [name, set, goesBelow] : cases) {
    clicks = below = 0;
    set(true);
    Tap({600, 400});
    EXPECT_EQ(clicks, 0) << name;
    EXPECT_EQ(below, goesBelow) << name;
    set(false);
    // The same tap works once the obstacle is gone, so nothing but the obstacle had stopped it,
    // and no state is carried into the next case.
    Tap({600, 400});
    EXPECT_EQ(clicks, 1) << name;
  }
}

TEST_F(PointerTest, ReleasedElsewhereIsNoTap) {
  int clicks = 0;
  MakeButton(MakeImage({500, 500}, {100, 100}), clicks);
  Touch(Input::Pointer::Press, {500, 500});
  Touch(Input::Pointer::Drag, {540, 500});
  // The button ends at x = 550, so this release is off it, while the one at 540 below is still on
  // it.
  Touch(Input::Pointer::Release, {800, 500});
  EXPECT_EQ(clicks, 0);
  Touch(Input::Pointer::Press, {500, 500});
  Touch(Input::Pointer::Drag, {540, 500});  // still on it, and nothing there can be dragged
  Touch(Input::Pointer::Release, {540, 500});
  EXPECT_EQ(clicks, 1);
}

TEST_F(PointerTest, OneFingerAtATimeAndOnlyTheLastMoveOfAFrame) {
  Listener& listener = MakeImage({540, 960}, {1080, 1920}).Owner().Add<Listener>();
  Touch(Input::Pointer::Press, {100, 100}, 7);
  // The second finger is ignored from press to release while the first is down: it neither moves
  // the pointer nor ends the touch.
  Touch(Input::Pointer::Press, {900, 900}, 8);
  Touch(Input::Pointer::Drag, {901, 950}, 8);
  EXPECT_EQ(listener.heard, "d");
  EXPECT_EQ(Input::PointerPosition(), Vec2(100, 100));
  Input::Feed(Input::Pointer::Drag, {150, 100}, 7);
  // Replaces the move before it in the same frame: a single m is heard, with the later place.
  Input::Feed(Input::Pointer::Drag, {200, 100}, 7);
  Frame();
  EXPECT_EQ(listener.heard, "dm");
  EXPECT_EQ(listener.at, Vec2(200, 100));
  Touch(Input::Pointer::Release, {900, 900}, 8);
  EXPECT_TRUE(Input::IsPointerDown());
  Touch(Input::Pointer::Release, {210, 100}, 7);
  EXPECT_EQ(listener.heard, "dmu");
  EXPECT_FALSE(Input::IsPointerDown());

  Input::Feed(Input::Pointer::Press, {1, 1});  // a tap within one frame
  // Press and release are not merged as moves are. Both are heard in the one frame, in their
  // order.
  Input::Feed(Input::Pointer::Release, {2, 2});
  Frame();
  EXPECT_EQ(listener.heard, "dmudu");
}

// What it had heard when its frame began.
class FrameListener : public Listener {
 public:
  std::string before;
  // Kept as it was at this moment, so the test can tell a touch heard before OnFrame from one
  // heard later in the same frame.
  void OnFrame() override { before = heard; }
};

TEST_F(PointerTest, FingersAreHeardBeforeTheFramesCallbacks) {
  FrameListener& listener = MakeImage({540, 960}, {1080, 1920}).Owner().Add<FrameListener>();
  Touch(Input::Pointer::Press, {100, 100});
  EXPECT_EQ(listener.before, "d");
}

TEST_F(PointerTest, RaycastersHearOfEveryPointerAndLieUnderTheCanvas) {
  Watcher& watcher = (new SceneObject("Watcher"))->Add<Watcher>();
  Listener& below = watcher.Owner().Add<Listener>();
  Listener& onCanvas = MakeImage({540, 960}, {200, 200}).Owner().Add<Listener>();
  watcher.hits = true;
  Frame();
  // As long as no finger has touched, the raycaster isn't asked.
  EXPECT_EQ(watcher.eligible, "");
  Touch(Input::Pointer::Press, {540, 960});
  Frame();
  Touch(Input::Pointer::Drag, {540, 1000});
  Touch(Input::Pointer::Release, {540, 1000});
  // One question for each frame of the touch, also for the one in which nothing was fed, and a
  // last one at the release, when a click is no longer possible.
  EXPECT_EQ(watcher.eligible, "1110");
  EXPECT_EQ(onCanvas.heard, "dmu");
  // The watcher claimed the pointer each time, but the image on the canvas comes before it. Only
  // the tap at (10, 10), beside the image, gets through.
  EXPECT_EQ(below.heard, "");
  Tap({10, 10});
  EXPECT_EQ(below.heard, "du");
}

TEST_F(PointerTest, DraggingAListScrollsItAndClicksNoTile) {
  SceneObject& window = Make("Window");
  window.Add<RectMask>();
  window.Get<UiRect>()->Place({0, 0}, {0, 0}, {100, 100}, {400, 200});
  SceneObject& content = Make("Content", &window);
  // 1000 units in a window of 400, so the content can move from 0 to 400 - 1000 = -600.
  UiRect& place = content.Add<UiRect>().Place({0, 0}, {0, 0}, {}, {1000, 200});
  ScrollView& view = window.Add<ScrollView>();
  view.content = &place;
  int clicks = 0;
  MakeButton(MakeImage({300, 100}, {150, 150}, &content), clicks);

  Touch(Input::Pointer::Press, {400, 200});
  Touch(Input::Pointer::Drag, {395, 200});  // a finger that slips
  EXPECT_EQ(place.position.x, 0);
  for (float x = 380; x >= 320; x -= 20) Touch(Input::Pointer::Drag, {x, 250});
  // Counted from 395, where the finger was when scrolling began: 320 - 395 = -75. The first five
  // units are not made up for. The finger also rose by 50, which moves nothing, as the content is
  // as high as its window.
  EXPECT_NEAR(place.position.x, -75, 0.01f);
  EXPECT_EQ(place.position.y, 0);
  Touch(Input::Pointer::Release, {320, 250});
  // The tile has moved along and now spans 250 to 400, so the release is on it. It is the
  // scrolling that takes the click away.
  EXPECT_EQ(clicks, 0);

  const float released = place.position.x;
  Frame();
  EXPECT_LT(place.position.x, released - 3);  // it slides on...
  // Ten seconds of frames, for the sliding to die out.
  for (int i = 0; i < 600; ++i) Frame();
  const float rest = place.position.x;
  Frame();
  EXPECT_EQ(place.position.x, rest);  // ...and comes to rest
  EXPECT_GE(rest, -600);

  // 0 is the start and 1 the far end, so the content stands at -600.
  view.SetNormalizedPosition({1, 0});
  EXPECT_EQ(place.position.x, -600);
  view.SetNormalizedPosition({0.5f, 0});
  EXPECT_NEAR(view.NormalizedPosition().x, 0.5f, 1e-5f);
  place.size.x = 300;  // shorter than its window: it stays at the left
  Frame();
  EXPECT_EQ(place.position.x, 0);
  EXPECT_EQ(view.NormalizedPosition().x, 0);
}

TEST_F(PointerTest, ToggleTellsOfTapsNotOfQuietChanges) {
  Image& box = MakeImage({500, 500}, {100, 100});
  Image& mark = MakeImage({50, 50}, {50, 50}, &box.Owner());
  Toggle& toggle = box.Owner().Add<Toggle>();
  toggle.mark = &mark;
  // Brings toggle and mark to a known state before there is a listener.
  toggle.SetQuietly(false);
  std::string told;
  toggle.Changed.Add(&toggle, [&](bool on) { told += on ? '1' : '0'; });
  toggle.SetQuietly(true);
  EXPECT_TRUE(mark.IsEnabled());
  // The mark lies over the middle of the box, so this tap meets the mark first and goes up to the
  // toggle. The next one, with the mark off, meets the box itself.
  Tap({500, 500});
  EXPECT_FALSE(mark.IsEnabled());
  Tap({500, 500});
  // The first tap turned it off and the second on; the quiet change before them is missing.
  EXPECT_EQ(told, "01");
}

TEST_F(PointerTest, KeysArePressedForOneFrameAndHeldUntilReleased) {
  Input::FeedKey(Key::V, true);
  Frame();
  EXPECT_TRUE(Input::WasPressed(Key::V));
  Frame();
  EXPECT_FALSE(Input::WasPressed(Key::V));
  EXPECT_TRUE(Input::IsHeld(Key::V));
  Input::FeedKey(Key::V, false);
  Input::FeedKey(Key::W, true);
  // Down and up again before the frame begins: the press still counts, so a quick stroke isn't
  // lost.
  Input::FeedKey(Key::W, false);
  Frame();
  EXPECT_FALSE(Input::IsHeld(Key::V));
  EXPECT_TRUE(Input::WasPressed(Key::W));
}

}  // namespace
}  // namespace Engine
