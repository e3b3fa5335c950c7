// The face of a person, on an object at or below it. Its parts get no outline, and without one nobody speaks.
#pragma once

#include "game/Names.h"

namespace Engine {
class SkinnedMeshRenderer;
}

namespace Doduva {

struct IPersonFace {
  virtual ~IPersonFace() = default;
  virtual SkinnedMeshRenderer* Mouth() const = 0;  // may be missing
};

}  // namespace Doduva
