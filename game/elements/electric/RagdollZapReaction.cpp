#include "game/elements/electric/RagdollZapReaction.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapReaction);

// Nobody is shocked yet.
void RagdollZapReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>&, Vec3) {}

}  // namespace Doduva::Bola
