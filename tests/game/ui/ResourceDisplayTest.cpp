/*
 * Checks a counter that climbs to a new number while icons fly to it, and that can be interrupted
 * on the way. The fixture builds the text, the icon and an inactive template for the flying ones,
 * then starts the counter at 3. Tests start an animation, step real time in frames of 0.01 s, and
 * read the shown number and the active children of the icon. Game time stands still throughout, so
 * the animations must not depend on it.
 */
#include "game/ui/ResourceDisplay.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "tests/engine/canvas/CanvasScene.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

class ResourceDisplayTest : public CanvasScene {
 protected:
  ResourceDisplayTest() : counter(Make("Counter").Add<ResourceDisplay>()) {
    (new SceneObject("Camera"))->Add<Camera>();
    counter.text = &Make("Number").Add<Text>();
    counter.iconTransform = &Make("Icon").Add<UiRect>();
    counter.iconTransform->Place({0, 1}, {0.5f, 0.5f}, {200, -100}, {80, 80});
    counter.iconPrefab = &Make("Flying icon");
    counter.iconPrefab->Add<Image>();
    counter.iconPrefab->SetActive(false);
    counter.Initialize(3);
    counter.UpdateNumber(3);
    Time::SetScale(0);  // it counts all the same
  }
  ~ResourceDisplayTest() override { Time::SetScale(1); }

  static void Pass(float seconds) { NewWorld::Pass(seconds, 0.01f); }
  // Icons that have landed may stay as inactive children, so only active ones are counted.
  int Flying() const {
    const auto& icons = counter.iconTransform->Owner().Children();
    return static_cast<int>(
        std::count_if(icons.begin(), icons.end(), [](const SceneObject* icon) { return icon->IsActive(); }));
  }

  ResourceDisplay& counter;
};

TEST_F(ResourceDisplayTest, RisesWhileIconsLand) {
  const Color shortage = counter.text->color;
  counter.Start(counter.PlayIncreaseAnimation(8, {0, 0, 10}));
  Pass(0.1f);
  EXPECT_EQ(Flying(), 1);
  // At 0.5 s icons have left at 0, 0.15, 0.30 and 0.45 s, which makes four. By 0.58 s the first
  // has landed and the fifth, due at 0.60 s, has not left, so three remain.
  Pass(0.4f);
  EXPECT_EQ(Flying(), 4) << "one every 0.15 s";
  EXPECT_EQ(counter.Number(), 3) << "none has landed";
  Pass(0.08f);
  EXPECT_EQ(Flying(), 3) << "the first one has";
  Pass(0.4f);
  EXPECT_GT(counter.Number(), 4);
  EXPECT_LT(counter.Number(), 8);
  EXPECT_FALSE(SameColor(counter.text->color, shortage));
  Pass(0.4f);
  EXPECT_EQ(counter.text->text, "8");
  EXPECT_EQ(Flying(), 0);
  // From 3 to 8 takes five icons, and no more than that may be left as children.
  EXPECT_LE(counter.iconTransform->Owner().Children().size(), 5u);
}

TEST_F(ResourceDisplayTest, CountsFromWhatShows) {
  counter.Start(counter.PlayIncreaseAnimation(103, {0, 0, 10}));
  Pass(0.9f);
  const int shown = counter.Number();
  EXPECT_GT(shown, 20);
  // The new count starts from the number on show, not from 3, and keeps the goal of 103.
  counter.PlayCountUpAnimation(0.5f, 0);
  Pass(0.07f);
  EXPECT_GE(counter.Number(), shown);
  Pass(0.6f);
  EXPECT_EQ(counter.Number(), 103);

  counter.Start(counter.PlayIncreaseAnimation(50, {0, 0, 10}));  // fewer: no icons
  // Icons of the earlier rise may still be in the air, so the test asks only that no more are
  // added.
  const int flying = Flying();
  Pass(0.05f);
  EXPECT_LE(Flying(), flying);
  Pass(0.8f);
  EXPECT_EQ(counter.Number(), 50);
}

TEST_F(ResourceDisplayTest, ANumberThatIsSetWhileItCountsStays) {
  counter.Start(counter.PlayIncreaseAnimation(103, {0, 0, 10}));
  Pass(0.9f);
  // Setting a number must stop the count and make icons still on their way harmless; otherwise the
  // number would move within the next second.
  counter.UpdateNumber(counter.Number() - 10);
  const int set = counter.Number();
  for (int i = 0; i < 10; ++i) {
    Pass(0.1f);
    ASSERT_EQ(counter.Number(), set);
  }
}

TEST_F(ResourceDisplayTest, EndsAJoltAtItsUsualSize) {
  counter.UpdateNumberWithScaleAnimation(4);
  Pass(0.15f);
  EXPECT_GT(counter.text->Owner().LocalScale().x, 1.5f);
  // The second jolt starts while the text is still enlarged by the first. If it took that size for
  // the usual one, the text would stay too big.
  counter.UpdateNumberWithScaleAnimation(5);
  Pass(0.4f);
  EXPECT_EQ(counter.text->Owner().LocalScale(), Vec3(1));
}

}  // namespace
}  // namespace Doduva
