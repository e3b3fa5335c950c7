// Which shape a speaking mouth has at which moment.
#pragma once

#include <array>

#include "game/Names.h"

namespace Doduva {

class LipSyncCueSheet;

using LipSyncWeights = std::array<float, 6>;  // by LipSyncViseme, 0..100

class LipSyncTimeline {
 public:
  static LipSyncWeights Evaluate(const LipSyncCueSheet* sheet, float seconds);  // null: the mouth is closed
};

}  // namespace Doduva
