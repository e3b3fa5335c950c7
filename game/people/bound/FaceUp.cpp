/*
 * Gives a person or a bundle in the air the spin that brings it onto its back by the time it
 * lands. Of reads front and spine from the ragdoll, SecondsOfFlight estimates the time left, and
 * Spin makes an angular velocity of both. The two Turn methods apply only the difference from the
 * present spin, and do nothing without a main camera or when somebody may not drift.
 */
#include "game/people/bound/FaceUp.h"

#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

using PartId = RagdollBindable::PartId;

// By the chest; the body is turned as its animated twin would be.
FaceUp::Lie FaceUp::Of(const RagdollBindable& person) {
  // Needs the parts, which both callers check first. The root's forward goes into the space of the
  // animated chest and comes out through the physical one.
  const auto& torso = *person.controller->Part(PartId::Torso);
  const auto at = [&](PartId part) { return person.controller->Part(part)->body->Position(); };
  return {torso.body->Rotation() * (Inverse(torso.animBone->Rotation()) * person.controller->TargetRoot()->Forward()),
          Normalize(at(PartId::Head) - at(PartId::Hips))};
}

Vec3 FaceUp::Spin(const Lie& lie, Vec3 toPlayer, float seconds) {
  const Vec3 near = Normalize(Flat(toPlayer));
  // Who lies rolls over; who stands falls backward.
  const Vec3 spine = Flat(lie.spine) - lie.spine.y * Flat(lie.front), across = ProjectOnPlane(spine, near);
  const Vec3 side = LengthSquared(across) > 0.01f ? Normalize(across) : Cross(Up, near);
  // A head that would point toward the player goes to the side instead, tilted a little away from
  // him; otherwise the spine keeps its heading.
  const Vec3 spineThen = Dot(spine, near) > 0 ? Normalize(side - 0.3f * near) : DirectionOr(spine, side);
  const Quat now = LookRotation(lie.spine, lie.front), then = LookRotation(spineThen, toPlayer + Up);
  Quat turn = then * Inverse(now);
  // A quaternion and its negative are the same rotation; a positive w picks the way round of at
  // most 180 degrees.
  if (turn.w < 0) turn = -turn;
  return glm::axis(turn) * (glm::angle(turn) / seconds);
}

namespace {

float SecondsOfFlight(Vec3 center, float upSpeed) {
  constexpr float lying = 0.2f, shortest = 0.25f;  // m, s
  const float gravity = std::max(-Physics::Gravity().y, 0.01f);
  const float height = std::max(center.y - FloorProbe::Below(center).y - lying, 0.0f);
  // The later root of height + upSpeed * t - gravity * t² / 2 = 0: 1.2 m at 3 m/s upward and
  // gravity 9.81 give (3 + 5.7) / 9.81, about 0.89 s. The lower limit keeps the spin from growing
  // without bound close to the ground.
  return std::max((upSpeed + std::sqrt(std::max(upSpeed * upSpeed + 2 * gravity * height, 0.0f))) / gravity, shortest);
}

}  // namespace

void FaceUp::Turn(RagdollBindable& person) {
  const Camera* camera = Camera::Main();
  if (!camera || !person.HasParts() || !person.MayDrift()) return;
  const Vec3 center = person.ClusterCenterOfMass(), toPlayer = Normalize(camera->Owner().Position() - center);
  const float seconds = SecondsOfFlight(center, person.shape.AverageVelocity().y);
  const float askew = Random::Range(-35.0f, 35.0f) * DegToRad;  // no two lie alike
  // Divided by the flight time, so that the whole angle about the vertical is reached at landing.
  const Vec3 spin = Spin(Of(person), toPlayer, seconds) + Up * (askew / seconds);
  person.ApplyClusterRigidField(Zero, spin - person.AverageAngularVelocity(), center);
}

void FaceUp::Turn(BindCluster& bundle) {
  constexpr float agreed = 0.3f;  // of those who look in all directions one always lies on his face
  const Camera* camera = Camera::Main();
  const auto center = bundle.TryGetBundleCenterOfMass();
  if (!camera || !center) return;
  Lie all;
  float count = 0;
  for (const RagdollBindable* person : bundle.People()) {
    if (!person->HasParts()) continue;
    if (!person->MayDrift()) return;
    const Lie lie = Of(*person);
    all.front += lie.front;
    all.spine += lie.spine;
    ++count;
  }
  // Sums of unit vectors shrink as directions differ: two people face to face cancel out to 0, and
  // the bundle keeps its spin. Past this check both sums are long enough to normalize.
  if (count == 0 || Length(all.front) < agreed * count || Length(all.spine) < agreed * count) return;
  const Lie lie{Normalize(all.front), Normalize(all.spine)};
  const Vec3 toPlayer = Normalize(camera->Owner().Position() - *center);
  const float seconds = SecondsOfFlight(*center, bundle.BundleAverageVelocity().y);
  bundle.ApplyBundleRigidStep(Zero, Spin(lie, toPlayer, seconds) - bundle.BundleAngularVelocity());
}

}  // namespace Doduva::Bola
