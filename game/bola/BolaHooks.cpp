/*
 * Holds the shared hooks, made on first use, and the camera event.
 */
#include "game/bola/BolaHooks.h"

namespace Doduva::Bola {

PerRun<Event<>> BolaHooks::CameraPoseFinalized;

BolaHooks& BolaHooks::Get() {
  static BolaHooks hooks;
  return hooks;
}

}  // namespace Doduva::Bola
