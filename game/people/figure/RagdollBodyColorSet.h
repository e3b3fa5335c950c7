// The colours that plain people come in.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Engine {
class Material;
}

namespace Doduva::ActiveRagdoll {

class RagdollBodyColorSet : public Asset {
 public:
  std::vector<std::shared_ptr<Material>> variants;  // known by their numbers
  FIELDS(variants)

  int Count() const { return static_cast<int>(variants.size()); }
  std::shared_ptr<Material> Get(int index) const;  // counts round from both ends; null when it is empty
};

}  // namespace Doduva::ActiveRagdoll
