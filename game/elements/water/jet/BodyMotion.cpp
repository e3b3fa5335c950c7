/*
 * Sums up a ragdoll's parts, weighted by mass, into one centre, velocity and spin. Parts of 3 kg
 * at 2 m/s and 1 kg at 6 m/s give 3 m/s.
 */
#include "game/elements/water/jet/BodyMotion.h"

#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

std::optional<BodyMotion> BodyMotion::Of(const RagdollBindable& person) {
  if (!person.controller) return std::nullopt;
  BodyMotion whole;
  float mass = 0;
  for (const ActiveRagdoll::RagdollPart& part : person.controller->Parts()) {
    if (!part.body) continue;
    mass += part.body->Mass();
    whole.center += part.body->WorldCenterOfMass() * part.body->Mass();
    whole.velocity += part.body->Velocity() * part.body->Mass();
    // A mean of the parts' own spins; their motion around the common centre isn't in it.
    whole.spin += part.body->AngularVelocity() * part.body->Mass();
  }
  if (mass <= 0) return std::nullopt;
  return BodyMotion{whole.center / mass, whole.velocity / mass, whole.spin / mass};
}

}  // namespace Doduva::Bola
