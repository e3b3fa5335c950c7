/*
 * Keeps the one set of hooks, built at the first call, so they can be filled while the program
 * loads.
 */
#include "game/flow/FlowHooks.h"

namespace Doduva {

FlowHooks& FlowHooks::Get() {
  static FlowHooks hooks;
  return hooks;
}

}  // namespace Doduva
