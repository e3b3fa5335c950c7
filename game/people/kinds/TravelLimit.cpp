/*
 * Measures once how far the body is from the anchor over the ground, then takes a share of the
 * outward speed from every non-kinematic part alike. Height, sideways motion and the way back stay
 * untouched.
 */
#include "game/people/kinds/TravelLimit.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva::Bola {

bool TravelLimit::Step(const RagdollBindable& person, Vec3 anchor, float maxTravel, float stopRate) {
  const Vec3 offset = Flat(GimmickRagdoll::BodyPoint(&person) - anchor);
  if (maxTravel <= 0 || Length(offset) <= maxTravel || !person.controller) return false;
  // Exponential, so the braking doesn't depend on the step's length: a rate of 10 over 0.02 s
  // takes 1 - e^-0.2, about 18 % of the outward speed.
  const float stopFraction = 1 - std::exp(-std::max(stopRate, 0.0f) * Time::Delta());
  for (const auto& part : person.controller->Parts())
    if (part.body && !part.body->IsKinematic())
      part.body->SetVelocity(LimitOutward(part.body->Velocity(), offset, maxTravel, stopFraction));
  return true;
}

Vec3 TravelLimit::LimitOutward(Vec3 velocity, Vec3 offset, float maxTravel, float stopFraction) {
  offset = Flat(offset);
  if (Length(offset) <= std::max(maxTravel, 1e-4f)) return velocity;
  const Vec3 outward = Normalize(offset);
  return velocity - outward * (std::max(Dot(velocity, outward), 0.0f) * Clamp01(stopFraction));
}

}  // namespace Doduva::Bola
