// A thing in a bundle: one body, which is pulled, carried and thrown with the people round it.
#include "engine/physics/Rigidbody.h"
#include "game/things/BindableProp.h"

namespace Doduva::Bola {

// Lets a bundle handle a prop as one member with a single body. Its outline comes from Surface(),
// either as it lies or as an upright cylinder round it. Pulls and carrying go through LooseBody()
// and are dropped while nothing can push it, whereas the launch takes Body() and undoes the locks
// first. A prop without a body weighs 0 and has its centre at its own position.
float BindableProp::ClusterTotalMass() const { return Body() ? Body()->Mass() : 0; }
Vec3 BindableProp::ClusterCenterOfMass() const { return Body() ? Body()->WorldCenterOfMass() : Owner().Position(); }

// ---- How it lies ---------------------------------------------------------------------------------

bool BindableProp::AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const {
  // Two lines without direction are at most 90 degrees apart, so that tolerance takes them all; an
  // axis of no length gives nothing to compare.
  if (toleranceDeg >= 90 || LengthSquared(axis) < 1e-8f) return true;
  const float angle = Angle(axis, WorldWrapAxis());
  // Either end may point up: 170 degrees counts as 10.
  return std::min(angle, 180 - angle) <= toleranceDeg;
}

std::optional<IClusterBindMember::BodyAxis> BindableProp::TryGetClusterBodyAxis() {
  const Sim::CylinderSurface surface = Surface();
  return BodyAxis{surface.axis, surface.height};
}

Sim::CylinderSurface BindableProp::UprightSurface() const {
  const Sim::CylinderSurface body = Surface();
  const Vec3 foot = body.basePoint, top = body.AxisPointAt(body.height), middle = (foot + top) * 0.5f;
  const float low = std::min(foot.y, top.y) - body.radius, high = std::max(foot.y, top.y) + body.radius;
  // What the tilted axis covers on the floor. Lying flat, 1 m long with a radius of 0.3 m, it
  // becomes a cylinder of radius 0.8 and height 0.6.
  const float spread = Length(ProjectOnPlane(top - foot, Up));
  return {{middle.x, low, middle.z}, Up, body.radius + spread / 2, std::max(high - low, 0.01f)};
}

std::optional<IClusterBindMember::Circle> BindableProp::TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) {
  constexpr float reach = 0.08f;  // m that a row may pass beyond its ends
  const Sim::CylinderSurface body = Surface();
  const float rise = Dot(body.axis, rowAxis) * body.height;
  // Square to the row's axis there is no single crossing point, so one circle round the middle
  // takes in its half length.
  if (std::abs(rise) < 1e-4f) return Circle{body.AxisPointAt(body.height / 2), std::max(body.radius, body.height / 2)};
  const float share = Dot(rowPoint - body.basePoint, rowAxis) / rise, within = Clamp01(share);
  // For an upright body 1 m high, a row 1.05 m above its base still gets the circle at the top;
  // one at 1.1 m gets none.
  if (std::abs(rise * (share - within)) > reach) return std::nullopt;
  return Circle{body.AxisPointAt(body.height * within), body.radius};
}

// ---- What moves it -------------------------------------------------------------------------------

void BindableProp::AddClusterAcceleration(Vec3 acceleration) {
  if (Rigidbody* body = LooseBody()) body->AddForce(acceleration, Push::Acceleration);
}

void BindableProp::ApplyClusterRigidField(Vec3 velocity, Vec3 angularVelocity, Vec3 center) {
  Rigidbody* body = LooseBody();
  if (!body) return;
  // The speed that a point at its centre of mass has when the whole bundle turns about center as
  // one rigid piece.
  body->AddForce(velocity + Cross(angularVelocity, body->WorldCenterOfMass() - center), Push::VelocityChange);
  body->AddTorque(angularVelocity, Push::VelocityChange);
}

void BindableProp::OnClusterCaptured() {
  inCluster_ = true;
  SetLoose();
}

void BindableProp::ReleaseBindAndLaunch(Vec3 velocity) {
  Rigidbody* body = Body();
  if (!body) return;
  // Locks come off before the push, since a locked body would not take it up.
  body->SetLockRotation(false);
  body->SetLockMotion(false);
  SetLoose();
  body->AddForce(velocity, Push::VelocityChange);
}

}  // namespace Doduva::Bola
