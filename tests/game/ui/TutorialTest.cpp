// The finger icon, and the first stroke that it draws for new players.
#include "engine/core/Time.h"
#include "game/levels/Level.h"
#include "game/ui/FirstStrokeHint.h"
#include "game/ui/TutorialHand.h"
#include "tests/engine/canvas/CanvasScene.h"
#include "tests/engine/core/NewWorld.h"
#include "tests/game/throw/Yard.h"

namespace Doduva {
namespace {

// Coarser than a game frame; the expected times below are multiples of it or leave room for one
// tick.
constexpr float Tick = 0.05f;  // s of real time
void Pass(float seconds) { NewWorld::Pass(seconds, Tick); }

std::shared_ptr<Sprite> Picture(int width, int height) { return Sprite::Of(std::make_shared<Texture>(width, height)); }

class HandTest : public CanvasScene {
 protected:
  HandTest() : hand(Make("Hand").Add<TutorialHand>()) {
    hand.image = &hand.Owner().Add<Image>();
    // The three pictures differ in size, so the area of the image shows which one it was fitted
    // to.
    hand.tapSprite1 = Picture(40, 40);
    hand.tapSprite2 = Picture(60, 40);
    hand.dragSprite = Picture(40, 80);
    Time::SetScale(0);  // it moves all the same
  }
  ~HandTest() override { Time::SetScale(1); }
  Vec2 Place() const { return Vec2(hand.Owner().Position()); }

  TutorialHand& hand;
};

TEST_F(HandTest, TapsOnceAndIsGone) {
  int taps = 0;
  hand.PlayTapOnce({300, 400}, [&] { ++taps; });
  EXPECT_EQ(hand.image->sprite, hand.tapSprite1);
  EXPECT_EQ(Place(), Vec2(300, 400));
  Pass(0.05f);
  EXPECT_EQ(taps, 0);
  // The tap comes between 0.05 and 0.15 s, together with the second picture. By 0.45 s the hand is
  // hidden.
  Pass(0.1f);
  EXPECT_EQ(taps, 1);
  EXPECT_EQ(hand.image->sprite, hand.tapSprite2);
  EXPECT_EQ(hand.image->Area().size, Vec2(60, 40));
  Pass(0.3f);
  EXPECT_FALSE(hand.IsShown());
  // Only the picture goes; the object stays active, so the hand can be played again.
  EXPECT_TRUE(hand.Owner().IsActive());
  Pass(1);
  EXPECT_EQ(taps, 1);
}

TEST_F(HandTest, DrawsAndTapsUntilToldOtherwise) {
  hand.PlayDrag({100, 200}, {500, 400});
  EXPECT_EQ(Place(), Vec2(100, 200));
  // A way takes 1.8 s, so at 0.9 s the hand is half way, at x = 300 between 100 and 500. Another
  // 1.8 s later it is in the middle again, with y = 300 between 200 and 400.
  Pass(0.9f);
  EXPECT_NEAR(Place().x, 300, 1);
  Pass(1.8f);
  EXPECT_NEAR(Place().y, 300, 1) << "once more from the start";

  // A new motion replaces the running one; if the drag went on, it would carry the hand away from
  // (50, 60). The pictures alternate: the second shows at 0.7 s and the first again at 1.2 s.
  hand.PlayTap({50, 60});
  Pass(0.7f);
  EXPECT_EQ(Place(), Vec2(50, 60)) << "one motion at a time";
  EXPECT_EQ(hand.image->sprite, hand.tapSprite2);
  Pass(0.5f);
  EXPECT_EQ(hand.image->sprite, hand.tapSprite1);
  hand.Stop();
  Pass(1);
  EXPECT_FALSE(hand.IsShown());
}

// ---- The first stroke ----------------------------------------------------------------------------------

struct FirstStrokeTest : testing::Test, Bola::Yard {
  FirstStrokeTest() {
    auto& level = *new SceneObject("Level");
    level.Add<Level>();
    // The person and the hint are children of the same level, as they are in play.
    somebody = &AddPost({0.5f, 0, 0}, &level);
    auto& object = *new SceneObject("Hint", &level);
    object.Add<Canvas>();
    hand = &(new SceneObject("Hand", &object))->Add<TutorialHand>();
    hand->image = &hand->Owner().Add<Image>();
    hint = &object.Add<FirstStrokeHint>();
    hint->hand = hand;
  }
  // Feeds the event and runs one tick, so the hint has already seen the touch when this returns.
  static void Touch(Input::Pointer what) { Input::Feed(what, {10, 10}), World::Frame(Tick); }

  Bola::Post* somebody;
  TutorialHand* hand;
  FirstStrokeHint* hint;
};

TEST_F(FirstStrokeTest, IsShownWhileNobodyDraws) {
  Pass(1);
  EXPECT_FALSE(hand->IsShown());
  // The hint needs more than 1 s of idleness, and has begun by 1.4 s.
  Pass(0.4f);
  ASSERT_TRUE(hand->IsShown());
  const float middle = camera->WorldToScreen(somebody->Owner().Position()).x;
  const float first = hand->Owner().Position().x;
  EXPECT_LT(first, middle);
  Pass(1.5f);
  // The hand started to the left of the body, and after 1.5 s must be about as far to its right,
  // give or take 40 pixels.
  EXPECT_NEAR(middle - first, hand->Owner().Position().x - middle, 40) << "across the body";

  Touch(Input::Pointer::Press);
  EXPECT_FALSE(hand->IsShown());
  // A finger that rests on the glass keeps the hint away however long it stays.
  Pass(4);
  EXPECT_FALSE(hand->IsShown());
  Touch(Input::Pointer::Release);
  // After a release the wait is longer than at the start: still nothing at 2.5 s, but shown by 3.5
  // s.
  Pass(2.5f);
  EXPECT_FALSE(hand->IsShown()) << "the throw is on its way";
  Pass(1);
  EXPECT_TRUE(hand->IsShown());

  somebody->Bind();
  Pass(Tick);
  EXPECT_FALSE(hand->IsShown());
  Pass(5);
  EXPECT_FALSE(hand->IsShown());
}

TEST_F(FirstStrokeTest, WhoeverHasBoundAnybodyKnowsHow) {
  // The first person stays free here. One bound neighbour is enough to keep the hint away for
  // good.
  auto& neighbour = AddPost({2, 0, 0}, hint->Owner().Parent());
  Pass(Tick);
  neighbour.Bind();
  Pass(5);
  EXPECT_FALSE(hand->IsShown());
}

TEST_F(FirstStrokeTest, IsUprightAcrossThoseWhoLie) {
  // A quarter turn about z lays the body along x, so a stroke across it has to run down the
  // screen: more than 300 pixels in y and less than 100 to the side.
  somebody->Owner().SetRotation(Euler(0, 0, 90));
  Pass(1.4f);
  const Vec3 first = hand->Owner().Position();
  Pass(1.5f);
  const Vec3 way = hand->Owner().Position() - first;
  EXPECT_LT(way.y, -300);
  EXPECT_LT(std::abs(way.x), 100);
}

}  // namespace
}  // namespace Doduva
