#include "game/elements/water/RagdollWaterJetReaction.h"

namespace Doduva::Bola {

COMPONENT(RagdollWaterJetReaction);

// Nobody spouts yet.
void RagdollWaterJetReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>&, Vec3) {}

}  // namespace Doduva::Bola
