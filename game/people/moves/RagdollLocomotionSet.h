// How people of one kind walk, run and stand, and the poses that they know.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/moves/Gait.h"
#include "game/people/moves/GaitDefinition.h"

namespace Doduva::ActiveRagdoll {

class RagdollLocomotionSet : public Asset {
 public:
  GaitDefinition walk{0.8f}, run{2.4f}, idle{0};
  // In the order of the animator's "FightIdle" state. 0 is the fighting stance; from 4 on some are dances.
  std::vector<std::shared_ptr<Clip>> poses;
  bool preserveIdleMotion = false;  // its idle is a business of its own (barbell, treadmill): emotions leave it alone,
  bool allowZapPoseOverride = false;       // but electricity may stiffen it all the same,
  bool allowZapCollapse = false;           // or let it collapse
  std::vector<int> zapHandsUpPoseIndices;  // poses in place of the stiff one, with allowZapPoseOverride
  FIELDS(walk, run, idle, poses, preserveIdleMotion, allowZapPoseOverride, allowZapCollapse, zapHandsUpPoseIndices)

  const GaitDefinition& For(Gait gait) const { return gait == Gait::Idle ? idle : gait == Gait::Run ? run : walk; }
};

}  // namespace Doduva::ActiveRagdoll
