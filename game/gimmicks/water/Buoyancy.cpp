/*
 * Accelerates ragdoll parts and ice upward against gravity at each physics step. The lists of
 * people and ice are refilled about ten times a second, and the steps between work with the old
 * ones, so entries are tested again before use. PostureOf picks one posture per person, Lift turns
 * it into a force for each part, and those on their backs also get a torque that turns their front
 * up.
 */
#include "game/gimmicks/water/Buoyancy.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva {

COMPONENT(Buoyancy);

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollPartId;

void Buoyancy::OnPhysicsStep() {
  constexpr float searchInterval = 0.1f, shiverSeconds = 1.5f;
  constexpr float shiverStrength = 12;  // rad/s²
  if (Time::Now() >= nextSearchTime_) {
    nextSearchTime_ = Time::Now() + searchInterval;
    FindSwimmers();
    FindIce();
  }
  const float surfaceY = Owner().Get<WaterBody>()->SurfaceY();
  for (const auto& ice : ice_)
    if (ice && !ice->IsKinematic()) Float(*ice, surfaceY);
  for (const auto& person : swimmers_) {
    if (!person || !person->controller) continue;
    const Posture posture = PostureOf(*person);
    for (const RagdollPart& part : person->controller->Parts())
      if (part.body) Lift(part, surfaceY, posture);
    if (posture == OnBack) TurnFaceUp(*person);
    // Started again only when the last one is over, so the shivering goes on for as long as he is
    // in the list.
    if (shiverHz > 0 && !person->ZapConvulsionActive())
      person->TriggerZapConvulsion(shiverSeconds, shiverHz, shiverStrength);
  }
}

void Buoyancy::FindSwimmers() {
  Bounds box = Owner().Get<WaterBody>()->WorldBounds();
  box.Include(box.Max() + Vec3(0, 0.3f, 0));  // who lies on the water is still in it
  swimmers_ = InLevel::People(*this, Search::Active);
  std::erase_if(swimmers_, [&](const auto& person) {
    const Rigidbody* hips = GimmickRagdoll::HipsOf(person.get());
    const bool swims = person->IsBound() || person->StandingSupportSuppressed();
    return !swims || !hips || hips->IsKinematic() || !box.Contains(hips->Position());
  });
}

void Buoyancy::FindIce() {
  const Bounds box = Owner().Get<WaterBody>()->WorldBounds();
  std::vector<Bola::IceCrystalPresenter*> crystals;
  FindAll(crystals);
  ice_.clear();
  for (const auto* crystal : crystals)
    if (Rigidbody* body = crystal->Body(); body && box.Contains(body->WorldCenterOfMass())) ice_.push_back(body);
}

// People float upright where the water is deep enough. Bundles lie on it everywhere.
Buoyancy::Posture Buoyancy::PostureOf(const Bola::RagdollBindable& person) const {
  constexpr float standingDepth = 1;  // m
  if (headFirst) return HeadFirst;
  const auto& water = *Owner().Get<WaterBody>();
  // This is the depth of the whole box, not of the place where he is: at 0.8 m everybody in it
  // lies on his back, unless headFirst is set.
  const bool isShallow = water.SurfaceY() - water.WorldBounds().Min().y < standingDepth;
  return isShallow || person.InCluster() ? OnBack : Upright;
}

void Buoyancy::Float(Rigidbody& ice, float surfaceY) {
  constexpr float height = 1, lift = 1.7f;  // m; share of gravity
  constexpr float drag = 2.5f;              // 1/s
  // Half wet with its centre at the surface, fully wet from 0.5 m below. It rests where 1.7 × wet
  // = 1, so wet is 0.59 and the centre about 0.09 m under.
  const float wet = Clamp01(0.5f + (surfaceY - ice.WorldCenterOfMass().y) / height);
  ice.AddForce(wet * (-lift * Physics::Gravity() - drag * ice.Velocity()), Push::Acceleration);
  ice.AddTorque(-wet * drag * ice.AngularVelocity(), Push::Acceleration);
}

// The deeper it is, up to its own thickness, the more the water carries it and slows it down.
void Buoyancy::Lift(const RagdollPart& part, float surfaceY, Posture posture) {
  constexpr float thickness = 0.25f;    // m
  constexpr float shinsAboveIt = 0.3f;  // m, of who stands on his head
  constexpr float drag = 3;             // 1/s
  const bool isUpper = part.id == RagdollPartId::Head || part.id == RagdollPartId::Torso;
  const bool isShin = part.id == RagdollPartId::LeftLowerLeg || part.id == RagdollPartId::RightLowerLeg;
  // Less than gravity, so limbs without a case below sink slowly and hang.
  float lift = 0.9f;  // shares of gravity
  if (posture == OnBack) lift = 3.2f;
  if (posture == Upright && isUpper) lift = 2.1f;
  if (posture == HeadFirst && isUpper) lift = 0.3f;
  if (posture == HeadFirst && isShin) {
    lift = 5;
    // Changes only this call's copy: the shins float as if the water were 0.3 m higher.
    surfaceY += shinsAboveIt;
  }
  // From 0 with the centre 0.125 m above the surface to 1 at 0.125 m below. With a lift of 3.2 a
  // part by itself balances at wet 0.31, its centre some 5 cm above the surface.
  const float wet = Clamp01(0.5f + (surfaceY - part.body->WorldCenterOfMass().y) / thickness);
  part.body->AddForce(wet * (-lift * Physics::Gravity() - drag * part.body->Velocity()), Push::Acceleration);
}

// Nobody lies with his face in the water.
void Buoyancy::TurnFaceUp(const Bola::RagdollBindable& person) {
  constexpr float stiffness = 40, damping = 4;  // 1/s², 1/s
  const auto part = [&](RagdollPartId id) {
    const RagdollPart* found = person.controller->Part(id);
    return found ? found->body.get() : nullptr;
  };
  Rigidbody *torso = part(RagdollPartId::Torso), *head = part(RagdollPartId::Head),
            *left = part(RagdollPartId::LeftUpperArm), *right = part(RagdollPartId::RightUpperArm);
  if (!torso || !head || !left || !right) return;
  const Vec3 axis = Normalize(head->Position() - torso->Position()),
             front = Normalize(Cross(right->Position() - left->Position(), axis));
  // For a level spine this is the sine of the angle from front to Up: 0 when he faces up, 1 or -1
  // when he lies on his side, with the sign that turns him the short way.
  const float turn = Dot(Cross(front, Up), axis);
  torso->AddTorque(axis * (turn * stiffness) - torso->AngularVelocity() * damping, Push::Acceleration);
}

}  // namespace Doduva
