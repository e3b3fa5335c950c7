// What a frightened horse without a rider does on the ranch: A, one of them charges at the ranch hands; B, the whole
// herd gallops at the camera. On any other level, and without these keys, it only bolts.
#pragma once

#include <memory>

#include "game/Names.h"
#include "game/levels/ExclusiveKeys.h"
#include "game/levels/LevelFeatureKeys.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

class HorseRunner;
class RanchStampedeTuning;

class RanchStampedeFeature : public ExclusiveKeys<LevelFeatureKeys::RanchStampedeA, LevelFeatureKeys::RanchStampedeB> {
 public:
  static constexpr std::string_view LevelName = "Level_010_Ranch";
  static constexpr const char* SignNodeName = "Env_Sign";    // stands in the horses' way
  static constexpr const char* FenceNodeName = "Env_Fence";  // each child is a section
  static constexpr const char* TuningResourcePath = "Tuning/RanchStampedeTuning";

  static bool IsRanch(const Component& context);
  static FeatureArm ArmFor(const Component& context);

  static void ApplyOnStart(const HorseRunner& horse);
  static bool TryBeginStampede(HorseRunner& horse);  // false: it only bolts

 private:
  static bool TryBeginHerd(HorseRunner& horse, const std::shared_ptr<const RanchStampedeTuning>& tuning);
};

}  // namespace Doduva
