/*
 * Builds small scenes by hand, clears their level, and lets frames pass to see what the clear sets
 * off: a ball that flies to its goal, and a surprise that shows and starts things after a delay.
 */
#include <gtest/gtest.h>

#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/ClearFlight.h"
#include "game/gimmicks/ClearSurprise.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct ClearFlightTest : testing::Test, NewWorld {};

TEST_F(ClearFlightTest, ArrivesAtItsGoalWhenItsOwnLevelIsCleared) {
  SceneObject &scenery = *new SceneObject("Level"), &ball = *new SceneObject("Ball", &scenery),
              &corner = *new SceneObject("Corner", &scenery);
  auto& level = scenery.Add<Level>();
  auto& other = (new SceneObject("Other"))->Add<Level>();
  ball.Add<Rigidbody>().SetUseGravity(true);
  corner.SetPosition({-1, 1.5f, 5});
  auto& flight = ball.Add<ClearFlight>();
  flight.goal = &corner;
  // Another level's clear must not launch the ball; checked before any frame, so gravity hasn't
  // moved it yet.
  other.ForceComplete();
  EXPECT_EQ(ball.Get<Rigidbody>()->Velocity(), Zero);

  level.ForceComplete();
  // 40 frames of 0.02 s are 0.8 s, by which time the ball has to be there.
  for (int i = 0; i < 40; ++i) World::Frame(0.02f);
  EXPECT_LT(Distance(ball.Position(), corner.Position()), 0.2f);
}

TEST_F(ClearFlightTest, ASurpriseWaitsForTheLastBind) {
  SceneObject &scenery = *new SceneObject("Level"), &lamp = *new SceneObject("Lamp", &scenery);
  auto& level = scenery.Add<Level>();
  lamp.SetActive(false);
  auto& boat = scenery.Add<Animator>();
  boat.SetEnabled(false);
  auto& surprise = scenery.Add<ClearSurprise>();
  surprise.appear = {&lamp};
  surprise.start = {&boat};
  SceneObject &far = *new SceneObject("Far", &scenery), &near = *new SceneObject("Near", &scenery);
  far.SetPosition({3, 0, 0});
  for (SceneObject* seat : {&far, &near}) seat->SetActive(false);
  surprise.appearNearest = {nullptr, &far, &near};  // one has been destroyed
  surprise.place = &scenery;
  (*Level::Won)(level);
  // Nothing may show after 0.1 s, but everything by 0.9 s. Of the seats only the one closest to
  // place appears: near is 0 away, far is 3, and the null entry is passed over.
  World::Frame(0.1f);
  EXPECT_FALSE(lamp.IsActive() || boat.IsEnabled());
  for (int i = 0; i < 8; ++i) World::Frame(0.1f);
  EXPECT_TRUE(lamp.IsActive() && boat.IsEnabled());
  EXPECT_TRUE(near.IsActive() && !far.IsActive());
}

}  // namespace
}  // namespace Doduva
