/*
 * Walks a nested catalogue, in which categories hold actions and actions hold leaves, to flatten
 * it or to find where one leaf belongs. Both walks follow the stored order, so that order shapes
 * the result. A separate switch turns a category into its Japanese caption.
 */
#include "game/people/moves/MotionTree.h"

#include "game/people/moves/MotionLeaf.h"
#include "game/people/moves/RoleSpot.h"

namespace Doduva::ActiveRagdoll {

ASSET(MotionTree);
COMPONENT(RoleSpot);  // waits for a level that casts its people

std::vector<std::shared_ptr<MotionLeaf>> MotionTree::AllLeaves() const {
  // A leaf listed under two actions comes out twice, as duplicates are kept.
  std::vector<std::shared_ptr<MotionLeaf>> all;
  for (const MotionCategoryNode& category : categories)
    for (const MotionActionNode& action : category.actions)
      all.insert(all.end(), action.leaves.begin(), action.leaves.end());
  return all;
}

// Compares addresses, not contents, so an equal copy of a leaf isn't found.
std::optional<MotionTree::Place> MotionTree::TryLocate(const MotionLeaf* leaf) const {
  if (!leaf) return std::nullopt;
  for (const MotionCategoryNode& category : categories)
    for (const MotionActionNode& action : category.actions)
      for (const auto& one : action.leaves)
        if (one.get() == leaf) return Place{category.category, &action};
  return std::nullopt;
}

std::string MotionTree::CategoryDisplayName(MotionCategory category) {
  switch (category) {
    case MotionCategory::Locomotion:
      return "移動";
    case MotionCategory::Idle:
      return "待機";
    case MotionCategory::Work:
      return "作業";
    case MotionCategory::Play:
      return "運動・遊び";
    case MotionCategory::Reaction:
      return "反応";
  }
  return ToText(category);
}

}  // namespace Doduva::ActiveRagdoll
