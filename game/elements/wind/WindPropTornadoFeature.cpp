/*
 * Tells whether what a bola has bound calls for a standing tornado.
 */
#include "game/elements/wind/WindPropTornadoFeature.h"

#include "game/things/BindableProp.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/IStaticBindAnchor.h"

namespace Doduva::Bola {

bool WindPropTornadoFeature::ShouldPlace(const BolaView& bola) {
  return IsPropOnly(bola.BoundMembers()) && ResolveOn(&bola);
}

bool WindPropTornadoFeature::IsPropOnly(std::span<const Ref<IBindable>> members) {
  const auto isThere = [](const Ref<IBindable>& member) { return member != nullptr; };
  const auto isProp = [](const Ref<IBindable>& member) {
    return !member || dynamic_cast<const BindableProp*>(member.get()) ||
           dynamic_cast<const IStaticBindAnchor*>(member.get());
  };
  // An empty list passes all_of, and a null member counts as a prop, so any_of is what turns down
  // {} and {null}, while {null, prop} passes.
  return std::ranges::any_of(members, isThere) && std::ranges::all_of(members, isProp);
}

}  // namespace Doduva::Bola
