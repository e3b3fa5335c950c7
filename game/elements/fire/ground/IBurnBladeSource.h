// On something that burns: which of its meshes shrink away once it has burnt out, blades of grass for example.
#pragma once

#include <vector>

#include "game/Names.h"

namespace Engine {
class MeshRenderer;
}

namespace Doduva::Bola {

class IBurnBladeSource {
 public:
  virtual ~IBurnBladeSource() = default;
  virtual void CollectRemainingBladeRenderers(std::vector<MeshRenderer*>& into) = 0;  // adds them
};

}  // namespace Doduva::Bola
