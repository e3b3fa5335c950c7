// The clips and the speed of one gait.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Engine {
class AnimatorController;
class Clip;
}  // namespace Engine

namespace Doduva::ActiveRagdoll {

struct GaitDefinition {
  float moveSpeed = 0.8f;       // m/s; a person may have its own
  float animPlaybackSpeed = 1;  // of the legs, so that feet don't slide at that speed
  std::vector<std::shared_ptr<Clip>> clips;
  std::vector<std::shared_ptr<AnimatorController>> overrideControllers;  // one for each clip: puts it into its state
  int randomSelectableCount = 0;  // how many of the first clips chance may pick; 0: all. The others are picked by index
  FIELDS(moveSpeed, animPlaybackSpeed, clips, overrideControllers, randomSelectableCount)

  int RandomUpperBound() const {
    const int count = static_cast<int>(clips.size());
    return randomSelectableCount > 0 && randomSelectableCount < count ? randomSelectableCount : count;
  }
};

}  // namespace Doduva::ActiveRagdoll
