/*
 * Drags a body along x for a second at a given height and speed, on land or with water set up, and
 * counts the puffs it leaves against a range for each case.
 */
#include <gtest/gtest.h>

#include "engine/core/Assets.h"
#include "game/gimmicks/DragDustEmitter.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct DragDustEmitterTest : testing::Test, NewWorld {
  // Puffs within a second of being dragged along x.
  static int Puffs(Vec3 from, float speed, bool inWater) {
    // Called once for each case, so puffs and bodies of the last one must be gone.
    World::Reset();
    SceneObject &body = *new SceneObject("Body"), &puff = *new SceneObject("Puff");
    auto& emitter = body.Add<DragDustEmitter>();
    emitter.dustPrefab = &puff;
    // Longer than the second simulated, so no puff vanishes before it is counted.
    emitter.dustLifetime = 9;
    if (inWater) emitter.ConfigureWaterSplash(&body, &puff, 0, Right, 2, 1, 0.14f, 1.5f, 0.45f);
    for (int i = 0; i < 50; ++i) {
      // At speed 2 this is 0.04 a frame.
      body.SetPosition(from + Right * (speed * 0.02f * static_cast<float>(i)));
      World::Frame(0.02f);
    }
    int puffs = 0;
    while (SceneObject* made = FindObject("Puff(Clone)")) {
      // Destroyed at once, or the next search would find the same puff and the loop would not end.
      DestroyNow(made);
      ++puffs;
    }
    return puffs;
  }
};

TEST_F(DragDustEmitterTest, PuffsOnlyUnderWhoeverIsDraggedOverTheRightGround) {
  struct {
    Vec3 from;
    float speed;
    bool inWater;
    int least, most;
  } cases[] = {{{0, 0.2f, 0}, 2, false, 6, 8},
               {{0, 0.2f, 0}, 1.4f, false, 0, 0},  // too slowly
               {{0, 0.9f, 0}, 2, false, 0, 0},     // on his feet
               {{0, 0.2f, 0}, 1.9f, true, 0, 0},
               {{1, 0.2f, 0}, 2, true, 2, 4}};  // ashore, and half of the way at sea
  for (const auto& [from, speed, inWater, least, most] : cases) {
    const int puffs = Puffs(from, speed, inWater);
    EXPECT_TRUE(puffs >= least && puffs <= most) << puffs << " from " << ToText(from) << " at " << speed;
  }
}

}  // namespace
}  // namespace Doduva
