#include "game/gimmicks/water/Buoyancy.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/gimmicks/GimmickRagdoll.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"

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
    for (const RagdollPart& part : person->controller->Parts())
      if (part.body) Lift(part, surfaceY);
    if (shiverHz > 0 && !person->ZapConvulsionActive())
      person->TriggerZapConvulsion(shiverSeconds, shiverHz, shiverStrength);
  }
}

void Buoyancy::FindSwimmers() {
  const Bounds box = Owner().Get<WaterBody>()->WorldBounds();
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

void Buoyancy::Float(Rigidbody& ice, float surfaceY) {
  constexpr float height = 1, lift = 1.7f;  // m; share of gravity
  constexpr float drag = 2.5f;              // 1/s
  const float wet = Clamp01(0.5f + (surfaceY - ice.WorldCenterOfMass().y) / height);
  ice.AddForce(wet * (-lift * Physics::Gravity() - drag * ice.Velocity()), Push::Acceleration);
  ice.AddTorque(-wet * drag * ice.AngularVelocity(), Push::Acceleration);
}

// The deeper it is, up to its own thickness, the more the water carries it and slows it down.
void Buoyancy::Lift(const RagdollPart& part, float surfaceY) {
  constexpr float thickness = 0.25f;              // m
  constexpr float upperLift = 2.1f, lift = 0.9f;  // shares of gravity: people float upright
  constexpr float drag = 3;                       // 1/s
  const float wet = Clamp01(0.5f + (surfaceY - part.body->WorldCenterOfMass().y) / thickness);
  const bool isUpper = part.id == RagdollPartId::Head || part.id == RagdollPartId::Torso;
  const Vec3 push = (isUpper ? upperLift : lift) * -Physics::Gravity() - drag * part.body->Velocity();
  part.body->AddForce(wet * push, Push::Acceleration);
}

}  // namespace Doduva
