/*
 * Keeps one shared set of hooks, built on the first call.
 */
#include "game/ragdoll/RagdollHooks.h"

namespace Doduva::ActiveRagdoll {

RagdollHooks& RagdollHooks::Get() {
  static RagdollHooks hooks;
  return hooks;
}

}  // namespace Doduva::ActiveRagdoll
