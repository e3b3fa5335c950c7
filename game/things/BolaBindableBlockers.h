// Some bindable things still stop a flying bola, as a solid obstacle would. Nothing is looked up while a level has
// none.
#pragma once

#include "engine/core/PerRun.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class BolaBindableBlockers {
 public:
  static PerRun<int> Count;                  // alive; each raises it as it starts and lowers it as it goes
  static void ResetOnPlay() { *Count = 0; }  // as every run of the game does by itself
  static bool Blocks(const Rigidbody* body);
};

}  // namespace Doduva::Bola
