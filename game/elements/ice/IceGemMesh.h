// The crystal that a frozen bola has for a weight: a small core with nine spires of ice.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Engine {
class Mesh;
}

namespace Doduva::Bola {

class IceGemMesh {
 public:
  // One for all, as large as a ball of diameter 1, beyond which its spires reach a little.
  static const std::shared_ptr<Mesh>& Shared();
};

}  // namespace Doduva::Bola
