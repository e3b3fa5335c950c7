/*
 * Holds the program's one set of hooks, built on the first call, so code that runs at load finds
 * it ready.
 */
#include "game/bola/BolaViewHooks.h"

namespace Doduva::Bola {

BolaViewHooks& BolaViewHooks::Get() {
  static BolaViewHooks hooks;
  return hooks;
}

}  // namespace Doduva::Bola
