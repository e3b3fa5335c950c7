// The waits of the level cycle, and two switches for making adverts of the game.
#pragma once

#include <optional>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

enum class HandDisplayMode : int { Never = 0, DragOnly = 1, Always = 2 };  // when the finger icon shows

class GameSettings : public Asset {
 public:
  bool recordMode = false;  // hides what adverts must not show
  HandDisplayMode handDisplayMode = HandDisplayMode::Never;
  float levelCompleteDelay = 0.6f;     // s from the clear to its panel
  float levelCompleteDuration = 1.6f;  // s that the panel shows
  float levelFailedDuration = 1.6f;    // s from a failure to the next attempt
  FIELDS(recordMode, handDisplayMode, levelCompleteDelay, levelCompleteDuration, levelFailedDuration)

  bool RecordMode() const;
  HandDisplayMode HandDisplay() const;
  // For the run, over whatever the asset says; unset: as the asset says.
  static void OverrideForCapture(std::optional<HandDisplayMode> hand, std::optional<bool> record);
};

}  // namespace Doduva
