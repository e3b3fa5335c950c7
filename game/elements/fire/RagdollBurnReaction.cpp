/*
 * Gives the reaction empty handlers, so none of them sets the burning flag and IsBurning keeps
 * answering false.
 */
#include "game/elements/fire/RagdollBurnReaction.h"

namespace Doduva::Bola {

COMPONENT(RagdollBurnReaction);

// Nobody burns yet.
void RagdollBurnReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>&, Vec3) {}
void RagdollBurnReaction::Extinguish(bool, bool) {}
void RagdollBurnReaction::ExtinguishByWater(WaterBody*, Vec3) {}

}  // namespace Doduva::Bola
