// Where things lie on a canvas.
#include <gtest/gtest.h>

#include "tests/engine/canvas/CanvasScene.h"

namespace Engine {
namespace {

class LayoutTest : public CanvasScene {};

TEST_F(LayoutTest, CanvasIsAsWideOrAsHighAsItsScreenSays) {
  // The width is 1080 units and the height follows, as in 1080 * 2532 / 1170 = 2337.23. On the
  // wide screen that would be too low, so there the height is 1350 and the width 1350 * 1920 /
  // 1080 = 2400.
  const struct {
    Vec2 screen, canvas;
  } cases[] = {{{1080, 1920}, {1080, 1920}},
               {{540, 960}, {1080, 1920}},
               {{1170, 2532}, {1080, 2337.23f}},
               {{1600, 2000}, {1080, 1350}},
               {{1920, 1080}, {2400, 1350}}};
  for (const auto& [screen, size] : cases) {
    SetScreen(screen);
    // No frame has passed since the screen changed; the size is right at once.
    EXPECT_NEAR(canvas.Size().x, size.x, 0.01f);
    EXPECT_NEAR(canvas.Size().y, size.y, 0.01f);
    EXPECT_NEAR(canvas.UnitsPerPixel(), size.x / screen.x, 1e-5f);
  }
}

TEST_F(LayoutTest, AnchorsPivotAndInsetsPlaceARectangle) {
  // A parent of 400 × 200 units with its lower left corner at (340, 860) of a screen with two pixels a unit.
  SetScreen({2160, 3840});
  // The anchor is the canvas's centre (540, 960) and the pivot the upper left corner, which lands
  // at (340, 1060).
  UiRect& parent = Make("Parent").Add<UiRect>().Place({0.5f, 0.5f}, {0, 1}, {-200, 100}, {400, 200});
  const auto pixelOf = [](Vec2 unit) { return unit * 2.0f; };
  EXPECT_EQ(parent.ScreenPosition(), pixelOf({340, 1060}));

  // The parent's lower right corner is (740, 860), and (-30, 10) from there is (710, 870).
  UiRect& corner = Make("Corner", &parent.Owner()).Add<UiRect>().Place({1, 0}, {0.5f, 0.5f}, {-30, 10}, {40, 20});
  EXPECT_EQ(corner.ScreenPosition(), pixelOf({710, 870}));
  EXPECT_EQ(corner.Local().min, Vec2(-20, -10));

  UiRect& inset = Make("Inset", &parent.Owner()).Add<UiRect>();
  inset.pivot = {0.25f, 1};
  // The insets go left, bottom, right, top. They leave 400 - 10 - 30 = 360 by 200 - 20 - 40 = 140,
  // with the left edge at 350 and the upper edge at 1020.
  inset.Stretch(10, 20, 30, 40);
  EXPECT_EQ(inset.Size(), Vec2(360, 140));
  // The pivot lies a quarter of the width from the left, 0.25 * 360 = 90, and at the upper edge.
  EXPECT_EQ(inset.ScreenPosition(), pixelOf({350 + 90, 1020}));
  EXPECT_TRUE(inset.ContainsScreen(pixelOf({351, 881})));
  EXPECT_FALSE(inset.ContainsScreen(pixelOf({349, 881})));

  parent.size = {800, 200};  // what is stretched grows with it
  EXPECT_EQ(inset.Size(), Vec2(760, 140));
}

TEST_F(LayoutTest, TurnsAndScalesActAboutThePivot) {
  // Scaled by two and turned about its lower left corner, it covers x from 0 to 100 and y from 100
  // to 500. The second point below would be inside only without the turn.
  UiRect& area = Make("Sign").Add<UiRect>().Place({0, 0}, {0, 0}, {100, 100}, {200, 50});
  area.Owner().SetLocalRotation(Euler(0, 0, 90));  // its right side points up
  area.Owner().SetLocalScale(2);
  EXPECT_EQ(area.ScreenPosition(), Vec2(100, 100));
  EXPECT_TRUE(area.ContainsScreen({50, 480}));
  EXPECT_FALSE(area.ContainsScreen({150, 110}));
}

TEST_F(LayoutTest, MovingTheObjectMovesItsRectangle) {
  // Two units a pixel, so units and pixels cannot be mixed up unnoticed.
  SetScreen({540, 960});
  UiRect& hand = Make("Hand").Add<UiRect>().Place({0, 0}, {0.5f, 0.5f}, {10, 10}, {50, 50});
  hand.SetScreenPosition({270, 480});
  EXPECT_EQ(hand.position, Vec2(540, 960));

  // The object and its rectangle both hold the place. Whichever was changed since the last frame
  // is carried over to the other in the next one, in both directions.
  hand.Owner().SetPosition({100, 200, 0});  // as a tween does
  Frame();
  EXPECT_EQ(hand.position, Vec2(200, 400));

  hand.position = {20, 40};
  Frame();
  EXPECT_EQ(Vec2(hand.Owner().Position()), Vec2(10, 20));

  SceneObject& copy = Instantiate(hand.Owner(), &canvas.Owner());
  EXPECT_EQ(copy.Get<UiRect>()->ScreenPosition(), Vec2(10, 20));
}

TEST_F(LayoutTest, ObjectsWithoutARectangleGetOne) {
  SceneObject& folder = Make("Folder");
  SceneObject& picture = Make("Picture", &folder);
  picture.Add<Image>();
  // Adding an image gives a rectangle to its own object and also to the plain folder above it,
  // without a frame.
  EXPECT_NE(folder.Get<UiRect>(), nullptr);
  EXPECT_EQ(picture.Get<UiRect>()->ScreenPosition(), Vec2(540, 960));
  SceneObject& late = Make("Late", &picture);
  // An object that is only put under a canvas, with no part that asks for a rectangle, gets one in
  // the next frame.
  Frame();
  EXPECT_NE(late.Get<UiRect>(), nullptr);
}

TEST_F(LayoutTest, GroupsSetTheirChildrenInLines) {
  // Adding pixels to units works here because this screen has one pixel a unit.
  const auto lowerLeftOf = [](UiRect& area) { return area.ScreenPosition() + area.Local().min; };
  SceneObject& list = Make("List");
  LayoutGroup& group = list.Add<LayoutGroup>();
  list.Get<UiRect>()->Place({0, 0}, {0, 0}, {0, 0}, {300, 200});
  // Again left, bottom, right, top. The children have the space from x 10 to 270 and from y 20 to
  // 160.
  group.padding = {10, 20, 30, 40};
  group.spacing = {5, 6};
  UiRect* items[3];
  for (int i = 0; i < 3; ++i)
    items[i] = &Make("Item", &list)
                    .Add<UiRect>()
                    .Place({0.5f, 0.5f}, {0.5f, 0}, {}, {50, 20.0f + 10.0f * static_cast<float>(i)});

  // In the first row the upper edges meet at 160, so heights of 20, 30 and 40 put the lower
  // corners at 140, 130 and 120, with x growing by 50 + 5. In the grid a third cell would end at
  // 10 + 3 * 100 + 2 * 5 = 320, past 270, so it starts a second line at 160 - 50 - 6 - 50 = 54.
  const struct {
    LayoutGroup::Direction direction;
    TextAlign align;
    Vec2 corners[3];
  } cases[] = {{LayoutGroup::Direction::Horizontal, TextAlign::UpperLeft, {{10, 140}, {65, 130}, {120, 120}}},
               {LayoutGroup::Direction::Horizontal, TextAlign::LowerRight, {{110, 20}, {165, 20}, {220, 20}}},
               {LayoutGroup::Direction::Vertical, TextAlign::UpperCenter, {{115, 140}, {115, 104}, {115, 58}}},
               {LayoutGroup::Direction::Grid, TextAlign::UpperLeft, {{10, 110}, {115, 110}, {10, 54}}}};
  for (const auto& [direction, align, corners] : cases) {
    group.direction = direction;
    group.align = align;
    group.cell = {100, 50};
    Frame();
    for (int i = 0; i < 3; ++i) EXPECT_EQ(lowerLeftOf(*items[i]), corners[i]) << ToText(direction) << " " << i;
    // The grid gives the children its cell's size. Their own sizes are put back after each case,
    // as the fitted size below depends on them.
    for (int i = 0; i < 3; ++i) items[i]->size = {50, 20.0f + 10.0f * static_cast<float>(i)};
  }

  group.direction = LayoutGroup::Direction::Vertical;
  group.fitSize = true;
  Frame();
  // The width is 10 + 50 + 30 = 90, the height 20 + 20 + 30 + 40 + 2 * 6 + 40 = 162.
  EXPECT_EQ(list.Get<UiRect>()->Size(), Vec2(90, 162));
}

}  // namespace
}  // namespace Engine
