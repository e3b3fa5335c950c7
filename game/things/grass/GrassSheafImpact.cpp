/*
 * Reports the first contact with another layer, begun or continuing, at which the body isn't
 * rising.
 */
#include "game/things/grass/GrassSheafImpact.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace Doduva::Bola {

COMPONENT(GrassSheafImpact);

void GrassSheafImpact::Touch(const Contact& contact) {
  constexpr float rising = 0.5f;  // m/s: it is only leaving the ground
  if (landed_ || !contact.other || contact.other->Owner().Layer() == Owner().Layer()) return;
  // Ground contact during take-off would otherwise count as the landing.
  if (const auto* body = Owner().Get<Rigidbody>(); body && body->Velocity().y > rising) return;
  landed_ = true;
  LandedEvent();
}

}  // namespace Doduva::Bola
