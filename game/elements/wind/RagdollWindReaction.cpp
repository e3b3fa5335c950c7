#include "game/elements/wind/RagdollWindReaction.h"

#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

COMPONENT(RagdollWindReaction);

// Nobody whirls yet.
void RagdollWindReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>&, Vec3) {}

}  // namespace Doduva::Bola
