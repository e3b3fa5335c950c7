/*
 * Passes hard contacts of a crystal on to its knockback. AttachIfOn puts the sensor on the crystal
 * and fills it; OnContactBegin then asks in turn whether the crystal can be knocked, whether the
 * other body counts and whether it came fast enough.
 */
#include "game/elements/ice/IceImpactKnockSensor.h"

#include "engine/physics/Rigidbody.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/elements/ice/IceTuning.h"

namespace Doduva::Bola {

COMPONENT(IceImpactKnockSensor);

void IceImpactKnockSensor::AttachIfOn(IceCrystalKnockback& knock, const std::shared_ptr<BolaElementDefinition>& element,
                                      SceneObject* owner) {
  if (!IceImpactKnockFeature::ResolveOn(&knock)) return;
  auto& sensor = knock.Owner().GetOrAdd<IceImpactKnockSensor>();
  sensor.element_ = element;
  sensor.knock_ = &knock;
  sensor.owner_ = owner;
}

bool IceImpactKnockSensor::IsImpactor(const Rigidbody* other, const SceneObject* owner, float minMass) {
  return other && !other->IsKinematic() && other->Mass() >= minMass && !(owner && other->Owner().IsBelow(*owner));
}

bool IceImpactKnockSensor::IsStrongEnough(Vec3 approach, float minSpeed) {
  // The floor keeps out a contact without level motion even at a minimum of 0, so that
  // OnContactBegin has a direction to normalize.
  return Length(Flat(approach)) >= std::max(minSpeed, 0.001f);
}

void IceImpactKnockSensor::OnContactBegin(const Contact& contact) {
  if (!knock_ || !knock_->CanBeKnockedByImpact()) return;
  if (!IsImpactor(contact.otherBody, owner_.get(), element_->ice.iceImpactKnockMinMass)) return;
  if (!IsStrongEnough(contact.relativeVelocity, element_->ice.iceImpactKnockMinSpeed)) return;
  // Without contact points the crystal's centre of mass is taken.
  const Vec3 point =
      contact.points.empty() ? Owner().Get<Rigidbody>()->WorldCenterOfMass() : contact.points[0].position;
  knock_->OnExternalImpact(point, Normalize(Flat(contact.relativeVelocity)));
}

}  // namespace Doduva::Bola
