// Finds whose rough bounds overlap.
#pragma once

#include <BulletCollision/BroadphaseCollision/btDbvtBroadphase.h>

#include <unordered_map>

#include "engine/physics/Bullet.h"

namespace Engine {

// What isn't dynamic touches only what is. People who move by their animation have a dozen parts each that overlap one
// another all the time; they aren't held against the world unless somebody dynamic is near.
class BroadPhase final : public btDbvtBroadphase {
 public:
  enum Group : int { Dynamic = 1, Still = 2 };

  BroadPhase() { m_fupdates = 0; }  // one leaf at a time

  btBroadphaseProxy* createProxy(const btVector3& from, const btVector3& to, int shape, void* object, int group,
                                 int mask, btDispatcher* dispatcher) override;
  void destroyProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) override;
  void setAabb(btBroadphaseProxy* proxy, const btVector3& from, const btVector3& to, btDispatcher* dispatcher) override;

  static bool Overlap(const btBroadphasePair& pair) {  // by their own bounds, not the rough ones
    return TestAabbAgainstAabb2(pair.m_pProxy0->m_aabbMin, pair.m_pProxy0->m_aabbMax, pair.m_pProxy1->m_aabbMin,
                                pair.m_pProxy1->m_aabbMax);
  }

 private:
  bool IsNearDynamic(const btDbvtVolume& rough);
  static void Refit(btDbvtNode& leaf, const btDbvtVolume& rough);

  btDbvt dynamic_;  // the bounds of all that is
  std::unordered_map<const btBroadphaseProxy*, btDbvtNode*> leaves_;
  btNodeStack stack_;
};

}  // namespace Engine
