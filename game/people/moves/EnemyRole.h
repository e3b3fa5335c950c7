// What a person does in a level: worker, jogger, dancer. Each one gets one of the role's motions.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/moves/Gait.h"

namespace Doduva::ActiveRagdoll {

class MotionJitterProfile;
class MotionLeaf;

enum class RoleHoldHand : int { None = 0, Right = 1, Left = 2, Both = 3 };
enum class RoleHoldStyle : int { InHand = 0, BesideHandIk = 1 };

class EnemyRole : public Asset {
 public:
  std::string displayName;
  std::vector<std::shared_ptr<MotionLeaf>> leaves;

  // For whoever builds levels.
  Ref<SceneObject> heldItemPrefab;
  RoleHoldHand holdHand = RoleHoldHand::None;
  RoleHoldStyle holdStyle = RoleHoldStyle::InHand;  // BesideHandIk: with one hand only
  std::vector<std::string> spotKinds;               // of the RoleSpots where it may stand; none: anywhere

  std::shared_ptr<MotionJitterProfile> jitter;  // Subtle unless set
  FIELDS(displayName, leaves, heldItemPrefab, holdHand, holdStyle, spotKinds, jitter)

  bool AcceptsSpot(std::string_view kind) const;
  static bool LeafFitsGait(const MotionLeaf* leaf, Gait gait);
  int CountLeavesFor(Gait gait) const;
};

}  // namespace Doduva::ActiveRagdoll
