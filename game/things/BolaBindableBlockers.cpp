/*
 * Finds a receiver through the body's owner and lets it decide; a null body, or one without a
 * receiver, blocks nothing.
 */
#include "game/things/BolaBindableBlockers.h"

#include "engine/physics/Rigidbody.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva::Bola {

PerRun<int> BolaBindableBlockers::Count;

bool BolaBindableBlockers::Blocks(const Rigidbody* body) {
  if (*Count < 1 || !body) return false;
  const auto* receiver = body->Owner().InParents<IBolaObstacleHitReceiver>();
  return receiver && receiver->BlocksBolaEvenIfBindable();
}

}  // namespace Doduva::Bola
