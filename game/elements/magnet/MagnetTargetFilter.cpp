/*
 * Decides by layer, components and parents what a magnet may pull, and what may be joined to it.
 * The functions keep no state, and each looks the answer up afresh. Parents are searched even
 * where they are inactive.
 */
#include "game/elements/magnet/MagnetTargetFilter.h"

#include "engine/core/Layers.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/magnet/MagneticMetal.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/BindableProp.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

bool MagnetTargetFilter::ShouldSweepProp(const Rigidbody& body) {
  const SceneObject& object = body.Owner();
  // Each test leaves out something that isn't loose or is dealt with elsewhere: fixed bodies,
  // debris, metal, parts of people, bolas, and what is already tied up.
  return !body.IsKinematic() && object.Layer() != Layers::Named("Debris") && !object.Get<MagneticMetal>() &&
         !object.InParents<RagdollBindable>(Search::IncludeInactive) &&
         !object.InParents<BolaView>(Search::IncludeInactive) && !IsClusterBound(body);
}

// Whom a rope has hit is that rope's; who sits in a hut, a carton or a cannon stays there.
bool MagnetTargetFilter::ShouldSweepEnemy(const RagdollBindable& person) {
  return !person.IsCaught() && !person.IsWrapHidden() && person.MayDrift();
}

bool MagnetTargetFilter::IsClusterBound(const Component& thing) {
  if (thing.Owner().InParents<BindCluster>(Search::IncludeInactive)) return true;
  // Something outside a cluster's hierarchy may still be bound, which only the registry knows.
  const auto* target = thing.Owner().InParents<IBindable>(Search::IncludeInactive);
  return target && BindClusterRegistry::TryGetBoundCluster(target);
}

bool MagnetTargetFilter::IsBoundBy(const Component& target, const BolaView& bola) {
  const auto* own = target.Owner().InParents<IBindable>(Search::IncludeInactive);
  // Compares identity, so only this very object counts as bound; a thing without an IBindable
  // never does.
  return own && std::ranges::any_of(bola.BoundMembers(), [&](const auto& member) { return member.get() == own; });
}

bool MagnetTargetFilter::AllowWeld(const Rigidbody& body) {
  const auto* prop = body.Owner().InParents<BindableProp>(Search::IncludeInactive);
  // Things that aren't a BindableProp may always be joined.
  return !prop || !BolaGameController::CountsForClear(*prop);
}

}  // namespace Doduva::Bola
