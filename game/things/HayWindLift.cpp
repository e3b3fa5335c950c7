/*
 * Listens to the element hub while enabled and turns a nearby wind into one sudden change of
 * velocity and spin. Lift() holds all the conditions, and only a lift that passes them starts the
 * cooldown and raises the count that HayBurst reads.
 */
#include "game/things/HayWindLift.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"

namespace Doduva::Bola {

COMPONENT(HayWindLift);

bool HayWindLift::ShouldLift(const BolaElementDefinition* element, Vec3 point, Vec3 position, float radius) {
  return element && element->kind == BolaElementKind::Wind && IgniteOnElement::WithinCircleXZ(point, position, radius);
}

Vec3 HayWindLift::LiftVelocity(Vec3 point, Vec3 position, float upSpeed, float pushSpeed) {
  const Vec3 away = Flat(position - point);
  // With the wind right above or below there is no way to normalize, so it goes along +Z.
  return Up * upSpeed + (LengthSquared(away) > 1e-6f ? Normalize(away) : Vec3(0, 0, 1)) * pushSpeed;
}

void HayWindLift::OnEnable() { ElementFieldHub::Register(this); }
void HayWindLift::OnDisable() { ElementFieldHub::Unregister(this); }

void HayWindLift::Lift(Vec3 point, const BolaElementDefinition* element) {
  const Vec3 position = Owner().Position();
  if (!body_ || body_->IsKinematic() || !ShouldLift(element, point, position, radius) || Time::Now() < nextLiftTime_)
    return;
  nextLiftTime_ = Time::Now() + cooldown;
  body_->AddForce(LiftVelocity(point, position, upSpeed, pushSpeed), Push::VelocityChange);
  if (const float spin = spinDegPerSec * DegToRad; spin > 0) {
    // The body would cut the spin down to its limit, so the limit is raised first, and never
    // lowered. 360 degrees/s are about 6.28 rad/s.
    body_->SetMaxAngularSpeed(std::max(body_->MaxAngularSpeed(), spin));
    body_->AddTorque(Random::OnUnitSphere() * spin, Push::VelocityChange);
  }
  ++liftCount_;
}

}  // namespace Doduva::Bola
