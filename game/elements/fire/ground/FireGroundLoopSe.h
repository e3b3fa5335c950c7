// The crackling of all that burns on the ground: one loop, however many fires there are, from the first to the last.
// Every fire that has got a share gives it back when it goes out.
#pragma once

#include "game/Names.h"

namespace Engine {
class Component;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class FireGroundLoopSe {
 public:
  // False, and nothing to give back, for an element without that sound and in levels without FireGroundLoopSe.
  static bool TryAcquire(const BolaElementDefinition* element, const Component& fire);
  static void Release(const BolaElementDefinition* element);
  static int UserCount();
};

}  // namespace Doduva::Bola
