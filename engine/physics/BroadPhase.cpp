#include "engine/physics/BroadPhase.h"

namespace Engine {

namespace {
// Round what isn't dynamic: it moves a while until its bounds are looked at again.
constexpr float WideMargin = 0.25f;  // m

btDbvtVolume& RoughBounds(btBroadphaseProxy& proxy) { return static_cast<btDbvtProxy&>(proxy).leaf->volume; }
}  // namespace

btBroadphaseProxy* BroadPhase::createProxy(const btVector3& from, const btVector3& to, int shape, void* object,
                                           int group, int mask, btDispatcher* dispatcher) {
  btBroadphaseProxy* proxy = btDbvtBroadphase::createProxy(from, to, shape, object, group, mask, dispatcher);
  if (group == Dynamic) leaves_[proxy] = dynamic_.insert(RoughBounds(*proxy), nullptr);
  return proxy;
}

void BroadPhase::destroyProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) {
  if (const auto leaf = leaves_.find(proxy); leaf != leaves_.end()) {
    dynamic_.remove(leaf->second);
    leaves_.erase(leaf);
  }
  btDbvtBroadphase::destroyProxy(proxy, dispatcher);
}

void BroadPhase::setAabb(btBroadphaseProxy* proxy, const btVector3& from, const btVector3& to,
                         btDispatcher* dispatcher) {
  if (proxy->m_collisionFilterGroup == Dynamic) {
    btDbvtBroadphase::setAabb(proxy, from, to, dispatcher);
    btDbvtNode* leaf = leaves_.at(proxy);
    if (NotEqual(leaf->volume, RoughBounds(*proxy))) dynamic_.update(leaf, RoughBounds(*proxy));
    return;
  }
  btDbvtNode& leaf = *static_cast<btDbvtProxy*>(proxy)->leaf;
  btDbvtVolume rough = btDbvtVolume::FromMM(from, to);
  if (!leaf.volume.Contain(rough)) {
    const bool isFar = !Intersect(leaf.volume, rough);
    rough.Expand(btVector3(WideMargin, WideMargin, WideMargin));
    if (isFar || IsNearDynamic(rough)) return btDbvtBroadphase::setAabb(proxy, from, to, dispatcher);
    Refit(leaf, rough);
    m_needcleanup = true;                      // of pairs that have parted,
    m_fixedleft = m_sets[FIXED_SET].m_leaves;  // and the tree is put in order bit by bit
  }
  proxy->m_aabbMin = from;
  proxy->m_aabbMax = to;
}

bool BroadPhase::IsNearDynamic(const btDbvtVolume& rough) {
  struct Any final : btDbvt::ICollide {
    bool found = false;
    void Process(const btDbvtNode*) override { found = true; }
  } any;
  dynamic_.collideTVNoStackAlloc(dynamic_.m_root, rough, stack_, any);
  return any.found;
}

// A person's parts stay together, so they may stay where they are in the tree, too.
void BroadPhase::Refit(btDbvtNode& leaf, const btDbvtVolume& rough) {
  leaf.volume = rough;
  for (btDbvtNode* above = leaf.parent; above; above = above->parent) {
    btDbvtVolume both;
    Merge(above->childs[0]->volume, above->childs[1]->volume, both);
    if (!NotEqual(both, above->volume)) return;
    above->volume = both;
  }
}

}  // namespace Engine
