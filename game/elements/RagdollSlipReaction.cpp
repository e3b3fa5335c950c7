/*
 * Registers the component; Trip answers false for every target and leaves it alone.
 */
#include "game/elements/RagdollSlipReaction.h"

namespace Doduva::Bola {

COMPONENT(RagdollSlipReaction);

// Nobody slips yet.
bool RagdollSlipReaction::Trip(RagdollBindable*, float, float, int, int, bool, bool, Vec3) { return false; }
void RagdollSlipReaction::HoldDown() {}

}  // namespace Doduva::Bola
