#include "game/elements/wind/RagdollWindReaction.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/wind/RagdollWindTornadoSequence.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

COMPONENT(RagdollWindReaction);

void RagdollWindReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3) {
  if (!element || element->kind != BolaElementKind::Wind || !element->windTornadoEnabled) return;
  if (TakeEvent() && IsSingleTarget()) Owner().GetOrAdd<RagdollWindTornadoSequence>().Begin(element);
}

}  // namespace Doduva::Bola
