/*
 * Answers each of the two advert switches from the override when one is set, otherwise from the
 * asset's own field, which the override leaves unchanged.
 */
#include "game/flow/GameSettings.h"

#include "engine/core/PerRun.h"

namespace Doduva {

ASSET(GameSettings);

namespace {
PerRun<std::optional<HandDisplayMode>> handDisplayOverride;
PerRun<std::optional<bool>> recordModeOverride;
}  // namespace

bool GameSettings::RecordMode() const { return recordModeOverride->value_or(recordMode); }
HandDisplayMode GameSettings::HandDisplay() const { return handDisplayOverride->value_or(handDisplayMode); }

// Both are replaced together: an unset argument drops an earlier override.
void GameSettings::OverrideForCapture(std::optional<HandDisplayMode> hand, std::optional<bool> record) {
  *handDisplayOverride = hand;
  *recordModeOverride = record;
}

}  // namespace Doduva
