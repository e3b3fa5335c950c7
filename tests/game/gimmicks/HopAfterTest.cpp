/*
 * Moves a goal, or completes the level, and checks that the object with HopAfter ends up where it
 * should. The tests step the frames themselves, 0.02 s each, and leave it enough of them to arrive
 * before its place is measured.
 */
#include <gtest/gtest.h>

#include "game/gimmicks/HopAfter.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct HopAfterTest : testing::Test, NewWorld {};

TEST_F(HopAfterTest, HopsToWhereItsGoalHasJumpedAndStandsUpright) {
  SceneObject &goal = *new SceneObject("Goal"), &stop = *new SceneObject("Stop");
  stop.Add<HopAfter>().goal = &goal;
  // One frame runs while both are at the origin, so the goal's move afterwards is a jump the
  // component can notice.
  World::Frame(0.02f);
  goal.SetPosition({2, 0, 1});
  float highest = 0;
  for (int i = 0; i < 60; ++i) {
    World::Frame(0.02f);
    // The height is sampled in each frame, because the arc is over by the time the loop ends.
    highest = std::max(highest, stop.Position().y);
  }
  EXPECT_GT(highest, 0.2f);
  EXPECT_LT(Distance(stop.Position(), goal.Position()), 0.01f);
  EXPECT_GT(Dot(stop.Rotation() * Up, Up), 0.999f);
}

TEST_F(HopAfterTest, HasSomewhereElseToGoOnceTheLevelIsCleared) {
  SceneObject &scenery = *new SceneObject("Level"), &stop = *new SceneObject("Stop", &scenery),
              &goal = *new SceneObject("Goal", &scenery), &road = *new SceneObject("Road", &scenery);
  auto& level = scenery.Add<Level>();
  road.SetPosition({4, 0, 2});
  auto& hops = stop.Add<HopAfter>();
  hops.goal = &goal;
  hops.clearGoal = &road;
  // Stop and goal share the origin, so this shows that it doesn't set off for the road before the
  // level is complete.
  for (int i = 0; i < 10; ++i) World::Frame(0.02f);
  EXPECT_LT(Distance(stop.Position(), goal.Position()), 0.01f);
  level.ForceComplete();
  for (int i = 0; i < 80; ++i) World::Frame(0.02f);
  EXPECT_LT(Distance(stop.Position(), road.Position()), 0.01f);
}

}  // namespace
}  // namespace Doduva
