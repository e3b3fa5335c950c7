/*
 * Sets the tilt limit for upright hits on matching swimmers, if the feature is on in their level.
 */
#include "game/people/kinds/PoolSwimmerUprightAxisFeature.h"

#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"

namespace Doduva::Bola {

void PoolSwimmerUprightAxisFeature::ApplyIfOn(RagdollBindable& person) {
  if (Who.Have(person) && ResolveOn(&person)) person.shape.uprightHitBelowTiltDeg = UprightBelowTiltDeg;
}

}  // namespace Doduva::Bola
