/*
 * Keeps a body still on its stand until Wake lets it go, which happens once. An impact, a moving
 * stand, a bola or a magnet leads there; until then collisions between the two are off. Waking
 * turns them on, frees the body and disables the component.
 */
#include "game/gimmicks/towers/SleepingLooseBody.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"

namespace Doduva {

COMPONENT(SleepingLooseBody);

void SleepingLooseBody::OnEnable() {
  enabledAt_ = Time::Now();
  Bola::ElementFieldHub::Register(this);
  if (!woken_) MeetHolder(false);
}

void SleepingLooseBody::OnDisable() { Bola::ElementFieldHub::Unregister(this); }

void SleepingLooseBody::MeetHolder(bool meet) const {
  if (!holder) return;
  const auto own = Owner().AllInChildren<Collider>(Search::IncludeInactive);
  for (Collider* other : holder->Owner().AllInChildren<Collider>(Search::IncludeInactive)) {
    // This object sits below the stand, so the search finds its own colliders as well.
    if (other->Owner().IsBelow(Owner())) continue;
    for (Collider* collider : own) Physics::IgnorePair(*collider, *other, !meet);
  }
}

void SleepingLooseBody::OnPhysicsStep() {
  if (!holder || holder->IsKinematic() || Time::Now() - enabledAt_ < holderSettleTime) return;
  if (Length(holder->Velocity()) >= holderSpeedThreshold) Wake();
}

void SleepingLooseBody::OnContactBegin(const Contact& contact) {
  if (holder && holder == contact.otherBody) return;
  if (Length(contact.relativeVelocity) >= minImpactSpeed) Wake();
}

void SleepingLooseBody::OnElementBindReaction(Bola::BolaView&, Vec3,
                                              const std::shared_ptr<Bola::BolaElementDefinition>& element) {
  if (element->kind == Bola::BolaElementKind::Magnet) Wake();
}

void SleepingLooseBody::Wake() {
  if (std::exchange(woken_, true)) return;
  auto& body = *Owner().Get<Rigidbody>();
  MeetHolder(true);
  if (holder && detachOnWake) Owner().SetParent(holder->Owner().Parent());
  // With collisions back on, a body that overlaps the stand gets pushed out; the limit on that
  // speed is set before it can move.
  body.SetMaxPushOutSpeed(maxDepenetrationVelocity);
  body.SetKinematic(false);
  // Taken at the body's own centre of mass, so the turning of a toppling stand is passed on too.
  if (inheritHolderVelocity && holder && !holder->IsKinematic())
    body.SetVelocity(holder->VelocityAt(body.WorldCenterOfMass()));
  SetEnabled(false);
}

}  // namespace Doduva
