#include "game/elements/wind/RagdollWindTornadoSequence.h"

#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RagdollWindTornadoSequence);

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollPartId;

Rigidbody* RagdollWindTornadoSequence::Hips() const {
  const RagdollPart* hips = controller_ ? controller_->Part(RagdollPartId::Hips) : nullptr;
  return hips ? hips->body.get() : nullptr;
}

std::optional<Vec3> RagdollWindTornadoSequence::TryGetCenter() const {
  const Rigidbody* hips = Hips();
  return hips ? std::optional(hips->Position()) : std::nullopt;
}

float RagdollWindTornadoSequence::SpinDegPerSec() const {
  const Rigidbody* hips = Hips();
  return hips ? hips->AngularVelocity().y * RadToDeg : 0;
}

bool RagdollWindTornadoSequence::Begin(std::shared_ptr<BolaElementDefinition> definition) {
  if (!definition || CurrentPhase() != Phase::Waiting || element_) return false;
  bindable_ = Owner().Get<RagdollBindable>();
  controller_ = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  if (!bindable_ || !controller_) {
    Log::Warning(
        fmt::format(
            "[RagdollWindTornadoSequence] {}: RagdollBindable / ActiveRagdollController が無いのでシーケンスを中止する",
            Owner().Name()),
        this);
    End();
    return false;
  }
  if (definition->windTornadoDuration <= 0) {
    End();
    return false;
  }
  element_ = std::move(definition);
  bindable_->SuppressBindPopOnce();
  if (bindable_->IsBound()) StartOnceBound();
  else bindable_->BoundEvent().Add(this, [this](IBindable&) { StartOnceBound(); });
  return true;
}

void RagdollWindTornadoSequence::StartOnceBound() {
  if (CurrentPhase() != Phase::Waiting) return;
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(bindable_.get());
  if (bundle && bundle->HasPillar()) return End();  // the rope holds whoever is tied to it
  bindable_->SuppressStandingSupport();
  bindable_->SuppressBoundBodyMotion(true, false);
  StartTornado(bindable_.get(), nullptr);
}

void RagdollWindTornadoSequence::Turn(float ramp01) {
  for (const RagdollPart& part : controller_->Parts())
    WindTornadoField::SpinBody(part.body.get(), element_->windSpinDegPerSec, element_->windSpinGain, ramp01);
  if (const Rigidbody* hips = Hips())
    bindable_->AddClusterAcceleration(Up * (LiftAcceleration(hips->Position().y, hips->Velocity().y) * ramp01));
}

void RagdollWindTornadoSequence::ThrowOff() {
  controller_->LaunchBody(Up * (element_->windBlowUpSpeed * element_->windOwnerBlowUpScale));
}

void RagdollWindTornadoSequence::OnDestroy() {
  if (bindable_) bindable_->BoundEvent().Remove(this);
  WindTornadoSequence::OnDestroy();
}

}  // namespace Doduva::Bola
