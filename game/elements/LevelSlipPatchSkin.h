// What the slippery patches of element bolas look like in this level. It stands on the level's root.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Engine {
class Material;
}

namespace Doduva {

class LevelSlipPatchSkin : public Component {
 public:
  static constexpr bool Single = true;
  using Kind = Bola::BolaElementKind;

  struct Entry {
    Kind kind{};                         // of whose patches
    std::shared_ptr<Material> material;  // none: they stay as they are
    FIELDS(kind, material)
  };
  std::vector<Entry> entries;  // of several for one element the first with a material counts
  FIELDS(entries)

  std::shared_ptr<Material> Resolve(Kind kind) const;  // null when there is none
  static void Apply(SceneObject& patch, Kind kind);    // to be told of every new patch
};

}  // namespace Doduva
