// Elements that do nothing to the people of this level, where elements act on the surroundings at all. It stands on the
// level's root.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Doduva {

class LevelElementInsulation : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Bola::BolaElementKind> insulatedKinds;
  FIELDS(insulatedKinds)

  bool IsInsulated(Bola::BolaElementKind kind) const;
  static bool IsInsulated(const Component* context, Bola::BolaElementKind kind);  // in the level that it stands in
};

}  // namespace Doduva
