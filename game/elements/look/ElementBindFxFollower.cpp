/*
 * Moves its owner to the coil's center each late frame; without one it stays put.
 */
#include "game/elements/look/ElementBindFxFollower.h"

#include "game/throw/bola/BolaView.h"

namespace Doduva::Bola {

void ElementBindFxFollower::OnLateFrame() {
  if (!source) return;
  if (const std::optional<Vec3> center = source->TryGetCoilCenter()) Owner().SetPosition(*center);
}

}  // namespace Doduva::Bola
