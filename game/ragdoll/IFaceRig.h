// A cartoon face with eyes, lids and a mouth, on the object that holds them.
#pragma once

#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class IFaceRig {
 public:
  virtual ~IFaceRig() = default;
};

}  // namespace Doduva::ActiveRagdoll
