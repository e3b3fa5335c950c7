// Values that glide by themselves.
#include "engine/core/Time.h"
#include "engine/core/Tween.h"
#include "tests/engine/core/Telling.h"

using namespace Engine;

namespace {

class TweenTest : public SceneTest {
 protected:
  static void Frames(int count) {
    for (int i = 0; i < count; ++i) World::Frame(0.05f);
  }
};

TEST_F(TweenTest, GlidesFromWhereItStandsToItsEnd) {
  // In frames of 0.05 seconds the delay takes two and the move four. The start is read when the
  // delay ends, at x = 2, so after four frames the move is half done: 2 + 8 / 2 = 6.
  auto& object = Make("A");
  int ended = 0;
  const Tween move = Tween::LocalMove(
      object, {10, 0, 0}, {.seconds = 0.2f, .ease = Ease::Linear, .delay = 0.1f, .ended = [&] { ++ended; }});
  Frames(1);
  object.SetLocalPosition({2, 0, 0});  // before its delay is over
  Frames(3);
  Near({6, 0, 0}, object.LocalPosition());
  EXPECT_TRUE(move.IsRunning());
  Frames(2);
  Near({10, 0, 0}, object.LocalPosition());
  EXPECT_FALSE(move.IsRunning());
  // Frames after the end, to see that ended isn't called again.
  Frames(2);
  EXPECT_EQ(ended, 1);
}

TEST_F(TweenTest, LoopsInItsOwnTime) {
  float value = -1;
  Time::SetScale(0);
  const auto set = [&](float now) { value = now; };
  Tween tween = Tween::Value(
      nullptr, 0, 1, set, {.seconds = 0.2f, .ease = Ease::Linear, .realTime = true, .loops = -1, .backAndForth = true});
  Tween::Value(nullptr, 0, 1, [](float now) { EXPECT_EQ(now, 0); },
               {.ease = Ease::Linear});  // stands while the game does
  // One frame is a quarter of the 0.2 seconds, so the value climbs by 0.25, turns at 1, and turns
  // again at 0. Real time runs on although the scale is 0.
  for (const float expected : {0.25f, 0.5f, 0.75f, 1.0f, 0.75f, 0.5f, 0.25f, 0.0f, 0.25f}) {
    Frames(1);
    EXPECT_NEAR(value, expected, 1e-4f);
  }
  tween.Kill();
  Frames(1);
  // Kill leaves the value where it is and doesn't take it to its end.
  EXPECT_NEAR(value, 0.25f, 1e-4f);
}

TEST_F(TweenTest, PunchesSwingToBothSidesAndComeBack) {
  auto& object = Make("A");
  object.SetLocalScale(2);
  Tween::PunchScale(object, {1, 0, 0}, 1, 2, 0.5f);
  float largest = 0, smallest = 9;
  // Twenty frames make one second, the whole length of the punch. It goes up by the full 1 to 3,
  // then only 0.25 below 2, and ends exactly where it began.
  for (int i = 0; i < 20; ++i) {
    Frames(1);
    largest = std::max(largest, object.LocalScale().x);
    smallest = std::min(smallest, object.LocalScale().x);
  }
  EXPECT_NEAR(largest, 3, 0.02f);
  EXPECT_NEAR(smallest, 1.75f, 0.02f);
  Near({2, 2, 2}, object.LocalScale());
}

TEST_F(TweenTest, EndsWithItsTarget) {
  auto &a = Make("A"), &b = Make("B");
  Tween::LocalScale(a, {5, 5, 5});
  Tween::LocalScale(b, {5, 5, 5});
  const Tween turn = Tween::LocalRotate(b, Euler(0, 90, 0));
  Tween::KillAll(&b);
  EXPECT_FALSE(turn.IsRunning());
  // The tween of a is still running here, and has to end with its object rather than write to it
  // in the frames that follow.
  Destroy(&a);
  Frames(4);
  Near({1, 1, 1}, b.LocalScale());
}

}  // namespace
