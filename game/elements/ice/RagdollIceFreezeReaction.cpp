#include "game/elements/ice/RagdollIceFreezeReaction.h"

namespace Doduva::Bola {

COMPONENT(RagdollIceFreezeReaction);

// Nobody freezes yet.
void RagdollIceFreezeReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>&, Vec3) {}

}  // namespace Doduva::Bola
