// Three strokes at a person, in the packaged level for trying them.
#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "game/flow/GameManager.h"
#include "game/flow/LevelRun.h"
#include "game/flow/Main.h"
#include "game/levels/Level.h"
#include "game/rope/BolaSimulation.h"
#include "tests/game/throw/Yard.h"

namespace Doduva::Bola {
namespace {

struct ThrowTest : testing::Test, WholeGame {
  ThrowTest() { Begin(); }

  static void Begin() {
    LevelRun::PlayLevel("Dev/Throw");
    Yard::Pass(0.5f);
  }
  // Over these places in the level, as they are seen; the person's feet are at (-0.2, 0, -2).
  static void Throw(Vec3 from, Vec3 to) {
    const Vec2 start(Camera::Main()->WorldToScreen(from)), end(Camera::Main()->WorldToScreen(to));
    Input::Feed(Input::Pointer::Press, start);
    Input::Feed(Input::Pointer::Drag, end);
    Input::Feed(Input::Pointer::Release, end);
    World::Frame(Yard::Step);
  }
  static bool IsClear() { return Main::GameManager()->currentLevel->CurrentState() == Level::State::Completed; }
};

TEST_F(ThrowTest, ALevelStrokeBindsAndClearsTheLevel) {
  Throw({-0.9f, 1.1f, -2}, {0.5f, 1.1f, -2});
  Yard::Pass(2.6f);
  EXPECT_TRUE(IsClear());
}

// As people draw who have never played: of any length, crooked, and not quite over the middle.
TEST_F(ThrowTest, AnyStrokeAcrossSomebodyWillDo) {
  RandomStream hand(1);
  int bound = 0;
  for (int i = 0; i < 10; ++i) {
    const Vec3 middle{-0.2f + hand.Range(-0.2f, 0.2f), hand.Range(0.6f, 1.4f), -2};
    const Vec3 half = AngleAxis(hand.Range(-20.0f, 20.0f), Forward) * Right * hand.Range(0.4f, 1.1f);
    if (i % 2 == 0)
      Throw(middle - half, middle + half);
    else
      Throw(middle + half, middle - half);
    Yard::Pass(2.6f);
    bound += IsClear();
    World::Reset();
    Begin();
  }
  EXPECT_GE(bound, 9);
}

TEST_F(ThrowTest, ASteepOneBouncesOff) {
  Throw({-0.25f, 0.2f, -2}, {-0.2f, 1.9f, -2});
  const Ref<BolaView> bola = FindFirst<BolaView>();
  Yard::Pass(0.7f);
  EXPECT_EQ(bola->Sim()->State(), Sim::BolaState::MissedFall);
  Yard::Pass(6);
  EXPECT_FALSE(IsClear());
}

TEST_F(ThrowTest, OneBesideFallsToTheFloorAndRests) {
  Throw({-2.3f, 1.1f, -2}, {-1.9f, 1.1f, -2});
  const Ref<BolaView> bola = FindFirst<BolaView>();
  Yard::Pass(9);
  ASSERT_TRUE(bola);
  EXPECT_TRUE(bola->IsBaked());
  for (const Vec3 point : bola->Sim()->Rope().cur) EXPECT_NEAR(point.y, 0, 0.2f);
  EXPECT_FALSE(IsClear());
}

}  // namespace
}  // namespace Doduva::Bola
