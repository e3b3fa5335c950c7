/*
 * Keeps its object on the centre of the source's coil; without a source or centre it stays put.
 */
#include "game/bola/ElementBindFxFollower.h"

#include "game/bola/BolaView.h"

namespace Doduva::Bola {

void ElementBindFxFollower::OnLateFrame() {
  if (!source) return;
  if (const std::optional<Vec3> center = source->TryGetCoilCenter()) Owner().SetPosition(*center);
}

}  // namespace Doduva::Bola
