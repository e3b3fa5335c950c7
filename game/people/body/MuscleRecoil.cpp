/*
 * Each muscle push goes to its body at once and is also summed here as one force and one torque
 * about the world's origin. TakeBack spreads the opposite over all living parts as if they were
 * one rigid piece, so it leaves their motion against each other alone. It doesn't clear the sums;
 * they grow until Reset.
 */
#include "game/people/body/MuscleRecoil.h"

#include "engine/physics/Rigidbody.h"
#include "game/people/body/RagdollPart.h"

namespace Doduva::ActiveRagdoll {

namespace {
glm::mat3 WorldInertia(const Rigidbody& body) {
  const glm::mat3 axes = glm::mat3_cast(body.Rotation() * body.InertiaRotation());
  const Vec3 moments = body.Inertia();
  return glm::mat3(axes[0] * moments.x, axes[1] * moments.y, axes[2] * moments.z) * glm::transpose(axes);
}
}  // namespace

void MuscleRecoil::Turn(Rigidbody& body, Vec3 acceleration) {
  body.AddTorque(acceleration, Push::Acceleration);
  torque_ += WorldInertia(body) * acceleration;
}

void MuscleRecoil::PullAt(Rigidbody& body, Vec3 acceleration, Vec3 point) {
  body.AddForceAt(acceleration, point, Push::Acceleration);
  const Vec3 force = acceleration * body.Mass();
  force_ += force;
  torque_ += Cross(point, force);
}

void MuscleRecoil::TakeBack(std::span<const RagdollPart> parts) const {
  float mass = 0;
  Vec3 center{};
  for (const RagdollPart& part : parts) {
    if (!part.body) continue;
    mass += part.body->Mass();
    center += part.body->WorldCenterOfMass() * part.body->Mass();
  }
  if (mass <= 0) return;
  center /= mass;

  glm::mat3 inertia(0.0f);
  for (const RagdollPart& part : parts) {
    if (!part.body) continue;
    const Vec3 arm = part.body->WorldCenterOfMass() - center;
    // Parallel axis theorem: a part's own inertia plus that of its mass at its distance from the
    // common center.
    inertia += WorldInertia(*part.body) + part.body->Mass() * (glm::mat3(Dot(arm, arm)) - glm::outerProduct(arm, arm));
  }
  // Subtracting center × force moves the torque from the world's origin to the center of mass,
  // where the inertia was taken.
  const Vec3 spin = -(glm::inverse(inertia) * (torque_ - Cross(center, force_)));
  for (const RagdollPart& part : parts) {
    if (!part.body) continue;
    part.body->AddForce(Cross(spin, part.body->WorldCenterOfMass() - center) - force_ / mass, Push::Acceleration);
    part.body->AddTorque(spin, Push::Acceleration);
  }
}

}  // namespace Doduva::ActiveRagdoll
