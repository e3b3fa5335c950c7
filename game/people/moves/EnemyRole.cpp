/*
 * Tells which places and motions suit a role; LeafFitsGait is the one test for counting and for
 * picking, so both agree.
 */
#include "game/people/moves/EnemyRole.h"

#include "engine/animation/Animator.h"
#include "game/people/moves/MotionJitterProfile.h"
#include "game/people/moves/MotionLeaf.h"
#include "game/people/moves/RagdollLocomotionSet.h"

namespace Doduva::ActiveRagdoll {

ASSET(EnemyRole);
ASSET(MotionLeaf);
ASSET(RagdollLocomotionSet);

bool EnemyRole::AcceptsSpot(std::string_view kind) const {
  // Without spotKinds even an unnamed place will do; with them an empty kind is refused.
  return spotKinds.empty() || (!kind.empty() && std::find(spotKinds.begin(), spotKinds.end(), kind) != spotKinds.end());
}

bool EnemyRole::LeafFitsGait(const MotionLeaf* leaf, Gait gait) {
  return leaf && leaf->slot == gait && leaf->overrideController;
}

int EnemyRole::CountLeavesFor(Gait gait) const {
  return static_cast<int>(
      std::count_if(leaves.begin(), leaves.end(), [gait](const auto& leaf) { return LeafFitsGait(leaf.get(), gait); }));
}

}  // namespace Doduva::ActiveRagdoll
