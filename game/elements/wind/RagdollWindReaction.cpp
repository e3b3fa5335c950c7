/*
 * Picks the tornado for somebody hit by a bola of wind: their own if they are a single target and
 * tied to nobody, otherwise one on the bundle's owner, shared by its members through GetOrAdd.
 */
#include "game/elements/wind/RagdollWindReaction.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/look/ElementFxWrapEndStartFeature.h"
#include "game/elements/wind/ClusterWindTornadoSequence.h"
#include "game/elements/wind/RagdollWindTornadoSequence.h"
#include "game/elements/wind/WindTuning.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RagdollWindReaction);

void RagdollWindReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3) {
  // TakeEvent comes last, so a hit by another element, or with tornadoes off, doesn't call it.
  if (!element || element->kind != BolaElementKind::Wind || !element->wind.windTornadoEnabled || !TakeEvent()) return;
  const bool isTiedToOthers = BindClusterRegistry::TryGetBoundCluster(Owner().Get<RagdollBindable>());
  if (IsSingleTarget() && !isTiedToOthers)
    Owner().GetOrAdd<RagdollWindTornadoSequence>().Begin(element);
  else
    WhirlWithBundle(element);
}

void RagdollWindReaction::WhirlWithBundle(const std::shared_ptr<BolaElementDefinition>& element) {
  auto* person = Owner().Get<RagdollBindable>();
  if (!person) return;
  if (pendingCluster && ElementFxWrapEndStartFeature::ResolveOn(this))
    pendingCluster->Owner().GetOrAdd<ClusterWindTornadoSequence>().BeginEarlyFx(*pendingCluster, element);
  // The bundle is looked up again once the person is tied, as it may not be registered yet; the
  // captured pointer keeps the element alive until then.
  OnceTied(*person, [person, element] {
    if (BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(person))
      bundle->Owner().GetOrAdd<ClusterWindTornadoSequence>().Begin(*bundle, element);
  });
}

}  // namespace Doduva::Bola
