// The catalogue of all motions by category and action.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

// A declaration is enough here, because a shared_ptr member can hold a type that is still
// incomplete.
class MotionLeaf;

enum class MotionCategory : int { Locomotion = 0, Idle = 1, Work = 2, Play = 3, Reaction = 4 };

struct MotionActionNode {
  std::string id;  // letters and digits
  std::string displayName;
  // Shared, so the same leaf may hang under several actions.
  std::vector<std::shared_ptr<MotionLeaf>> leaves;
  FIELDS(id, displayName, leaves)
};

struct MotionCategoryNode {
  MotionCategory category{};
  std::string displayName;
  std::vector<MotionActionNode> actions;
  FIELDS(category, displayName, actions)
};

class MotionTree : public Asset {
 public:
  static constexpr std::string_view AssetPath = "Motions";

  std::vector<MotionCategoryNode> categories;
  FIELDS(categories)

  std::vector<std::shared_ptr<MotionLeaf>> AllLeaves() const;
  // The action pointer leads into the tree's own vectors. A Place is good only while the tree
  // lives and its categories and actions are not added to, removed or reassigned.
  struct Place {
    MotionCategory category;
    const MotionActionNode* action;
  };
  std::optional<Place> TryLocate(const MotionLeaf* leaf) const;  // the first one that lists it
  static std::string CategoryDisplayName(MotionCategory category);
};

}  // namespace Doduva::ActiveRagdoll
