/*
 * Tries out a spawner that fills its slots with people made from prefabs, and a bait that moves on
 * to its next waypoint once its follower has come near. Both components do their work as they are
 * activated, so each test builds its objects switched off, fills in the fields and only then
 * switches them on.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/core/Assets.h"
#include "game/people/kinds/BeamEnemySpawner.h"
#include "game/people/kinds/WaypointCycler.h"
#include "game/people/moves/RagdollWalker.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct BeamEnemyTest : testing::Test, NewWorld {};

TEST_F(BeamEnemyTest, EveryTypeStandsThereAndStopsWhereItsPlaceSays) {
  SceneObject& level = *new SceneObject("Level");
  level.SetActive(false);
  auto& spawner = level.Add<BeamEnemySpawner>();
  for (const char* name : {"BeamEnemy_Man", "BeamEnemy_Woman"}) {
    auto& prefab = *new SceneObject(name);
    prefab.SetActive(false);
    prefab.Add<ActiveRagdoll::RagdollWalker>();
    spawner.bodyPrefabs.emplace_back(&prefab);
  }
  for (const float stop : {3.0f, 4.0f}) spawner.slots.push_back({new SceneObject("Slot", &level), stop});
  level.SetActive(true);

  std::set<std::string> names;
  for (const auto& slot : spawner.slots) {
    ASSERT_EQ(slot.anchor->Children().size(), 1u);
    const SceneObject& enemy = *slot.anchor->Children().front();
    // The spawned name has 13 characters before the type, three more than "BeamEnemy_" itself, so
    // another naming scheme breaks this line.
    names.insert(enemy.Name().substr(13));
    EXPECT_EQ(enemy.Get<ActiveRagdoll::RagdollWalker>()->CurrentStopDistance(), slot.stopDistance);
  }
  EXPECT_EQ(names, (std::set<std::string>{"Man", "Woman"}));
}

TEST_F(BeamEnemyTest, WhatTheyChaseIsElsewhereAsSoonAsTheyComeNear) {
  SceneObject &chaser = *new SceneObject("Chaser"), &place = *new SceneObject("Place");
  place.SetActive(false);
  auto& bait = (new SceneObject("Bait", &place))->Add<WaypointCycler>();
  bait.follower = &chaser;
  bait.waypoints = {{0, 0, 0}, {4, 0, 0}, {4, 0, 4}, {0, 0, 4}};
  // An index of -1 counts from the end: the bait starts at the last of the four waypoints, (0, 0,
  // 4).
  bait.startIndex = -1;
  bait.dwellRange = {0.5f, 0.5f};
  place.SetActive(true);
  EXPECT_EQ(bait.Owner().LocalPosition(), Vec3(0, 0, 4));
  chaser.SetPosition({0, 5, 3});  // heights don't count
  Pass(0.4f);
  EXPECT_EQ(bait.Owner().LocalPosition(), Vec3(0, 0, 4));
  // 0.4 s falls short of the dwell of 0.5 s and 0.6 s is past it. From the last waypoint the round
  // goes on to the first.
  Pass(0.2f);
  EXPECT_EQ(bait.Owner().LocalPosition(), Zero);
}

}  // namespace
}  // namespace Doduva
