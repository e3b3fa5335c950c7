/*
 * Tells where a person's bones are and treats all the physics bodies as one. Places of single
 * parts go through PartPosition and BonePose, which switch between the simulated and the drawn
 * pose. What is summed over the bodies goes through EachBody, which visits none without
 * HasParts(); the means then fall back to the owner's position or to zero. PartPosition and
 * HeadCenter index the parts unchecked, so HasParts() must hold before they are called.
 */
#include "game/people/shape/PersonBones.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace Doduva::Bola {

bool PersonBones::HasParts() const {
  return controller_ && controller_->Parts().size() >= ActiveRagdoll::RagdollPartCount;
}

float PersonBones::BindScale() const {
  // The largest axis by size, so a mirrored or uneven scale still gives one positive factor; next
  // to no scale counts as 1.
  const Vec3 size = glm::abs(Owner().Scale());
  const float largest = std::max({size.x, size.y, size.z});
  return largest > 1e-4f ? largest : 1;
}

Vec3 PersonBones::PartPosition(PartId part) const {
  const SceneObject* bone = PartOf(part).physBone.get();
  return bone ? BonePose(*bone).position : Owner().Position();
}

Pose PersonBones::BonePose(const SceneObject& bone) {
  const Rigidbody* body = Time::InStep() ? bone.Get<Rigidbody>() : nullptr;
  return body && !body->IsKinematic() ? Pose{body->Position(), body->Rotation()}
                                      : Pose{bone.Position(), bone.Rotation()};
}

// By its collider, or a little beyond the neck.
Vec3 PersonBones::HeadCenter() const {
  const float scale = BindScale();
  const Vec3 head = PartPosition(PartId::Head);
  const SceneObject* bone = PartOf(PartId::Head).physBone.get();
  // A collider centred within 0.03 m of the joint, times the scale, is passed over, and the centre
  // is then set 0.12 m beyond the joint, away from the torso.
  if (const auto* collider = bone ? bone->Get<Collider>() : nullptr)
    if (const Vec3 center = collider->WorldBounds().center; Distance(center, head) > 0.03f * scale) return center;
  return head + DirectionOr(head - PartPosition(PartId::Torso), Up) * (0.12f * scale);
}

bool PersonBones::IsCurledUp() const {
  constexpr float folded = 85;  // degrees between trunk and thighs
  if (!HasParts()) return false;
  const Vec3 hips = PartPosition(PartId::Hips);
  const Vec3 knees = (PartPosition(PartId::LeftLowerLeg) + PartPosition(PartId::RightLowerLeg)) * 0.5f;
  // Measured at the hips: about 180 degrees for somebody standing, about 90 sitting upright.
  return Angle(PartPosition(PartId::Head) - hips, knees - hips) < folded;
}

// ---- All its bodies as one ---------------------------------------------------------------------

Rigidbody* PersonBones::Hips() const { return HasParts() ? PartOf(PartId::Hips).body.get() : nullptr; }

namespace {
template <class Value>
std::optional<Vec3> Weighed(const PersonBones& person, Value&& value) {
  Vec3 sum{};
  float mass = 0;
  person.EachBody([&](const Rigidbody& body) {
    sum += value(body) * body.Mass();
    mass += body.Mass();
  });
  // Bodies of 10 kg at 1 m/s and 30 kg at 3 m/s give 100 / 40 = 2.5 m/s.
  return mass > 0 ? std::optional(sum / mass) : std::nullopt;
}
}  // namespace

Vec3 PersonBones::CenterOfMass() const {
  return Weighed(*this, [](const Rigidbody& body) { return body.WorldCenterOfMass(); }).value_or(Owner().Position());
}
Vec3 PersonBones::AverageVelocity() const {
  return Weighed(*this, [](const Rigidbody& body) { return body.Velocity(); }).value_or(Zero);
}
Vec3 PersonBones::AverageAngularVelocity() const {
  return Weighed(*this, [](const Rigidbody& body) { return body.AngularVelocity(); }).value_or(Zero);
}

void PersonBones::AddMotion(Vec3 velocity, Vec3 angularVelocity, Vec3 center) const {
  EachBody([&](Rigidbody& body) {
    // Each body also gets the speed that its distance from the centre asks for, so the person
    // turns as one rigid whole and not every part on its own spot.
    body.AddForce(velocity + Cross(angularVelocity, body.WorldCenterOfMass() - center), Push::VelocityChange);
    body.AddTorque(angularVelocity, Push::VelocityChange);
  });
}

}  // namespace Doduva::Bola
