/*
 * Strikes on a timer at whatever is within a flat radius of this object. A strike first offers the
 * element to active grass, then burns, shocks or trips the people, by the kind of element or its
 * absence.
 */
#include "game/dev/StrikeSampler.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/RagdollSlipReaction.h"

namespace Doduva::Bola {

COMPONENT(StrikeSampler);

void StrikeSampler::OnFrame() {
  next_ -= Time::Delta();
  if (next_ > 0) return;
  // Set anew, not added to, so a long frame brings one strike and not several to catch up.
  next_ = interval;
  const Vec3 here = Owner().Position();
  if (element)
    for (const auto& grass : InLevel::All<GrassBurnable>(*this, Search::Active))
      if (FlatDistance(grass->PatchCenter(), here) <= radius) grass->OnElementBindReaction(element, here);
  // One id for the whole strike, shared by everyone it hits.
  const int strike = ElementReactionApplier::ClaimFieldEventId();
  for (const auto& person : InLevel::People(*this)) {
    if (Length(Flat(GimmickRagdoll::BodyPoint(person.get()) - here)) > radius) continue;
    if (element && element->kind == BolaElementKind::Fire)
      ElementReactionApplier::EnsureBurn(person.get(), element, here, false, strike, false);
    else if (element)
      ElementReactionApplier::EnsureZapCollapse(person.get(), element, here, strike, downSeconds, false, 0,
                                                footKickSpeed);
    else
      RagdollSlipReaction::Trip(person.get(), downSeconds, footKickSpeed, strike);
  }
}

}  // namespace Doduva::Bola
