// Two things, with all that belongs to them, that don't push each other: a dog and its owner, a fish and its angler.
#pragma once

#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

class PassThrough {
 public:
  static void Between(const SceneObject& a, const SceneObject& b, bool pass = true);
};

}  // namespace Doduva
