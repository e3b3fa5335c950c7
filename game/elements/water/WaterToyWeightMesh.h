// What floats in the clear weights of a bola full of water: an orange toy with yellow and red rings and a nozzle.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Engine {
class Mesh;
}

namespace Doduva::Bola {

class WaterToyWeightMesh {
 public:
  static std::shared_ptr<Mesh> Shared();  // one for all, for a ball of diameter 1; its top is the end with the red cap
};

}  // namespace Doduva::Bola
