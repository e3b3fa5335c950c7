// The second generation of the HUD's icons, which carry their own colours.
#pragma once

#include <memory>

#include "game/elements/BolaElementDefinition.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/LevelTable.h"

namespace Doduva::UI {

class BolaHudIconV2Feature {
 public:
  using Picture = std::shared_ptr<Sprite>;
  static constexpr Color V2Tint{1, 1, 1, 1};

  static bool ResolveOn(const LevelTable* table) {
    return table && table->HasFeatureKey(LevelFeatureKeys::BolaHudIconV2);
  }

  // Null: the older one is shown. Dim ones are for elements that are locked or have no shots.
  static Picture TryResolveIcon(bool on, const Bola::BolaElementDefinition* element, const Picture& normalIconV2,
                                bool dim) {
    if (!on) return nullptr;
    if (!element) return normalIconV2;
    return dim ? element->hudIconV2Empty : element->hudIconV2;
  }
};

}  // namespace Doduva::UI
