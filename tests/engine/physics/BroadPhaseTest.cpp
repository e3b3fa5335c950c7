// Who is near whom, held against trying everybody with everybody.
#include "engine/physics/BroadPhase.h"

#include "engine/base/Random.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

// The proxy spans at - size to at + size, so size is half the extent. Drift is added to at once
// per step, and Zero means the box rests.
struct Box {
  btBroadphaseProxy* proxy;
  Vec3 at, size, drift;
};

TEST(BroadPhaseTest, MissesNobodyHoweverTheyMoveRestAndChange) {
  Random::Seed(7);
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher(&configuration);
  BroadPhase phase;
  const auto anywhere = [] {
    return Vec3(Random::Range(-4.0f, 4.0f), Random::Range(0.0f, 2.0f), Random::Range(-4.0f, 4.0f));
  };
  // Still boxes look only for dynamic ones while dynamic boxes look for both, so two still boxes
  // never make a pair.
  const auto enter = [&](Box& box, bool dynamic) {
    using enum BroadPhase::Group;
    box.proxy = phase.createProxy(ToBullet(box.at - box.size), ToBullet(box.at + box.size), 0, nullptr,
                                  dynamic ? Dynamic : Still, dynamic ? Dynamic | Still : Dynamic, &dispatcher);
  };
  const auto chance = [](float share) { return Random::Value() < share; };
  std::vector<Box> boxes(80);
  for (Box& box : boxes) {
    box.at = anywhere();
    box.size = Vec3(Random::Range(0.05f, 0.3f));
    enter(box, chance(0.1f));
  }

  int near = 0;
  for (int step = 0; step < 2000; ++step) {
    for (Box& box : boxes) {
      if (chance(0.01f)) {  // turns dynamic, or is animated again
        // Read before destroyProxy, because the group lives in the proxy.
        const bool dynamic = box.proxy->m_collisionFilterGroup == BroadPhase::Dynamic;
        phase.destroyProxy(box.proxy, &dispatcher);
        // A dynamic box always comes back still and a still one turns dynamic one time in five,
        // which keeps the dynamic ones few.
        enter(box, !dynamic && chance(0.2f));
      }
      if (chance(0.02f)) box.drift = chance(0.5f) ? Zero : (anywhere() - box.at) * Random::Range(0.0f, 0.05f);
      // A resting box skips setAabb, so its pairs must last without any word from it.
      if (chance(0.002f))
        box.at = anywhere();
      else if (box.drift == Zero)
        continue;
      box.at += box.drift;
      phase.setAabb(box.proxy, ToBullet(box.at - box.size), ToBullet(box.at + box.size), &dispatcher);
    }
    phase.calculateOverlappingPairs(&dispatcher);
    for (const Box& a : boxes)
      for (const Box& b : boxes) {
        btBroadphasePair pair;
        pair.m_pProxy0 = a.proxy;
        pair.m_pProxy1 = b.proxy;
        // Only missing pairs fail here; pairs kept beyond need go unnoticed.
        if (a.proxy->m_collisionFilterGroup != BroadPhase::Dynamic || &a == &b || !BroadPhase::Overlap(pair)) continue;
        ++near;
        ASSERT_TRUE(phase.getOverlappingPairCache()->findPair(a.proxy, b.proxy)) << "in step " << step;
      }
  }
  // Without enough real overlaps the loop above would prove nothing.
  EXPECT_GT(near, 1000);
  for (const Box& box : boxes) phase.destroyProxy(box.proxy, &dispatcher);
}

}  // namespace
}  // namespace Engine
