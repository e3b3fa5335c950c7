// Another icon for elements that have one.
#pragma once

#include <memory>

#include "game/elements/BolaElementDefinition.h"
#include "game/levels/LevelFeatureKeys.h"
#include "game/levels/LevelTable.h"

namespace Doduva::UI {

// A level table's feature key decides which of an element's two icons is shown: ResolveOn reads
// the key, and ResolveIcon takes its answer.
class WindHudTornadoFeature {
 public:
  static bool ResolveOn(const LevelTable* table) {
    return table && table->HasFeatureKey(LevelFeatureKeys::WindHudTornado);
  }

  static std::shared_ptr<Sprite> ResolveIcon(bool on, const Bola::BolaElementDefinition* element) {
    if (!element) return nullptr;
    // An element without a keyed icon keeps its plain one even when the key is on.
    return on && element->hudIconKeyed ? element->hudIconKeyed : element->hudIcon;
  }
};

}  // namespace Doduva::UI
