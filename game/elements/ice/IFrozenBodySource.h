// On whoever or whatever is frozen in a crystal: the bodies that fly off with it.
#pragma once

#include <vector>

#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class IFrozenBodySource {
 public:
  virtual ~IFrozenBodySource() = default;
  virtual void CollectFrozenBodies(std::vector<Rigidbody*>& into) = 0;  // replaces what is in it
};

}  // namespace Doduva::Bola
