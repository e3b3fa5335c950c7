/*
 * Breaks a bicycle apart once and sends its parts flying. The part colliders are off while it is
 * whole; a hard enough contact, or a direct call to BreakAt, swaps them for the others, gives each
 * part a body of its own with the speed of the whole, and then adds burst and spin. BrokenEvent
 * goes out last, so its listeners find IsBroken set and the part bodies in place.
 */
#include "game/animals/bicycles/BicycleShatter.h"

#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(BicycleShatter);

void BicycleShatter::OnCreate() {
  for (const Ref<Collider>& part : partColliders)
    if (part) part->SetEnabled(false);
}

bool BicycleShatter::IsPart(const Collider& collider) const {
  return std::any_of(partColliders.begin(), partColliders.end(),
                     [&](const Ref<Collider>& part) { return part.get() == &collider; });
}

// However fast it rides over a floor, only how hard it comes down on it counts, and it rides over what has come off
// others.
void BicycleShatter::OnContactBegin(const Contact& contact) {
  if (isBroken_ || breakRelativeSpeed <= 0) return;
  // Loose things up to the mass of one part, 3 kg by default, do not break it; parts shed by a
  // bicycle with the same partMass weigh just that.
  if (contact.otherBody && !contact.otherBody->IsKinematic() && contact.otherBody->Mass() <= partMass) return;
  // A normal within 60° of straight up makes it a floor. Rolling at 3.77 m/s while sinking at 0.2
  // m/s then counts as 0.2, well below the default 3.
  const bool isFloor = !contact.points.empty() && contact.points.front().normal.y > 0.5f;
  const float speed = isFloor ? std::abs(contact.relativeVelocity.y) : Length(contact.relativeVelocity);
  if (speed >= breakRelativeSpeed)
    BreakAt(contact.points.empty() ? Owner().Position() : contact.points.front().position);
}

void BicycleShatter::BreakAt(Vec3 epicentre, float forceScale, Vec3 spinAxisWorld) {
  // Set before anything else, so that a contact or call during the break cannot start a second
  // one.
  if (std::exchange(isBroken_, true)) return;
  auto* whole = Owner().Get<Rigidbody>();
  for (Collider* collider : Owner().AllInChildren<Collider>(Search::IncludeInactive))
    if (!IsPart(*collider)) collider->SetEnabled(false);
  // Read while the whole still moves; further down it turns kinematic, and the parts need this
  // speed.
  const Vec3 velocity = whole ? whole->Velocity() : Zero;
  const int layer = DebrisLayer();
  for (const Ref<Collider>& part : partColliders)
    if (part) LetFly(*part, velocity, layer);
  if (whole) whole->SetKinematic(true);

  AddExplosiveForceByAttack(epicentre, forceScale);
  if (spinAlongAxis > 0 && LengthSquared(spinAxisWorld) >= 1e-6f)
    for (const Ref<Rigidbody>& body : partBodies_) body->SetAngularVelocity(Normalize(spinAxisWorld) * spinAlongAxis);
  SeManager::Instance().PlayVaried(breakSe, 0.8f, 1.1f, 1.3f);
  BrokenEvent(epicentre);
}

int BicycleShatter::DebrisLayer() const {
  const int layer = debrisLayerName.empty() ? -1 : Layers::Named(debrisLayerName);
  if (layer < 0 && !debrisLayerName.empty())
    Log::Warning(fmt::format("[BicycleShatter] レイヤー '{}' が未定義（破片を退避できない）", debrisLayerName), this);
  return layer;
}

void BicycleShatter::LetFly(Collider& part, Vec3 velocity, int layer) {
  SceneObject& object = part.Owner();
  part.SetEnabled(true);
  object.SetParent(&Owner());
  if (layer >= 0) object.SetLayerInChildren(layer);
  auto& body = object.GetOrAdd<Rigidbody>();
  body.SetMass(partMass);
  body.SetDamping(partLinearDamping);
  body.SetAngularDamping(partAngularDamping);
  body.SetKinematic(false);
  body.SetVelocity(velocity);
  partBodies_.emplace_back(&body);
}

void BicycleShatter::AddExplosiveForceByAttack(Vec3 epicentre, float forceScale) {
  for (const Ref<Rigidbody>& body : partBodies_)
    if (body) body->AddExplosion(explosionForce * forceScale, epicentre, explosionRadius, explosionUpwardsModifier);
}

}  // namespace Doduva
