/*
 * Makes one bound person the middle of a tornado. Begin checks and stores the element,
 * StartOnceBound takes hold of the person when the rope is on, and the overrides then spin, lift,
 * throw and release them through person_. The hips stand for the whole body wherever a centre,
 * height or speed is needed.
 */
#include "game/elements/wind/RagdollWindTornadoSequence.h"

#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/wind/WindTuning.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RollsOver.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RagdollWindTornadoSequence);

using ActiveRagdoll::RagdollPart;

std::optional<Vec3> RagdollWindTornadoSequence::TryGetCenter() const {
  const Rigidbody* hips = person_.Hips();
  return hips ? std::optional(hips->Position()) : std::nullopt;
}

float RagdollWindTornadoSequence::SpinDegPerSec() const {
  const Rigidbody* hips = person_.Hips();
  return hips ? hips->AngularVelocity().y * RadToDeg : 0;
}

bool RagdollWindTornadoSequence::Begin(std::shared_ptr<BolaElementDefinition> definition) {
  // The phase is still Waiting between Begin and the binding, so element_ is what turns away a
  // second call in that time.
  if (!definition || CurrentPhase() != Phase::Waiting || element_) return false;
  if (!person_.Find(*this) || definition->wind.windTornadoDuration <= 0) {
    End();
    return false;
  }
  element_ = std::move(definition);
  person_.BeginOnceBound(*this, [this] { StartOnceBound(); });
  return true;
}

void RagdollWindTornadoSequence::StartOnceBound() {
  // Time may have passed since Begin, and the sequence may have ended meanwhile.
  if (CurrentPhase() != Phase::Waiting) return;
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(person_.bindable.get());
  if (bundle && bundle->HasPillar()) return End();  // the rope holds whoever is tied to it
  person_.bindable->SuppressStandingSupport();
  Owner().GetOrAdd<RollsOver>();
  person_.bindable->Hold(*this);
  StartTornado(person_.bindable.get(), nullptr);
}

void RagdollWindTornadoSequence::Turn(float ramp01) {
  // Every part gets the spin on its own, while the lift goes to the person as one acceleration,
  // reckoned from the hips.
  for (const RagdollPart& part : person_.controller->Parts())
    WindTornadoField::SpinBody(part.body.get(), element_->wind.windSpinDegPerSec, element_->wind.windSpinGain, ramp01);
  if (const Rigidbody* hips = person_.Hips())
    person_.bindable->AddClusterAcceleration(Up * (LiftAcceleration(hips->Position().y, hips->Velocity().y) * ramp01));
}

void RagdollWindTornadoSequence::ThrowOff() {
  person_.controller->LaunchBody(Up * (element_->wind.windBlowUpSpeed * element_->wind.windOwnerBlowUpScale));
}

void RagdollWindTornadoSequence::LetGo() {
  if (person_.bindable) person_.bindable->LetGo(*this);
}

bool RagdollWindTornadoSequence::IsTiedAnew() const { return person_.bindable && person_.bindable->IsBeingWound(); }

}  // namespace Doduva::Bola
