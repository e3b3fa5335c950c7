/*
 * Turns a person's animated twin about the vertical until he is bound, or until the wrap gets to
 * stopAtProgress01 if that is below 1. StopSpin then hands the spin over to his body, and
 * OnPhysicsStep drives its parts on towards boundSpinDegPerSec. Both events may call StopSpin;
 * stopped_ lets the first one through.
 */
#include "game/gimmicks/launchers/EnemyTopSpinner.h"

#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(EnemyTopSpinner);

using Bola::RagdollBindable;

void EnemyTopSpinner::OnEnable() {
  auto* person = Owner().Get<RagdollBindable>();
  if (!person) return;
  person->BoundEvent().Add(this, &EnemyTopSpinner::StopSpin);
  person->BindProgressEvent.Add(this, [this](float progress01) {
    if (stopAtProgress01 < 1 && progress01 >= stopAtProgress01) StopSpin();
  });
}

void EnemyTopSpinner::OnDisable() {
  auto* person = Owner().Get<RagdollBindable>();
  if (!person) return;
  person->BoundEvent().Remove(this);
  person->BindProgressEvent.Remove(this);
}

float EnemyTopSpinner::CurrentSpinDegPerSec() const {
  // With the defaults, 0.3 s of 0.6 give half of 540, so 270 degrees per second.
  return stopped_ ? 0 : spinDegPerSec * (spinUpSeconds > 0 ? Clamp01(spunFor_ / spinUpSeconds) : 1);
}

// The animated twin turns; the body follows.
void EnemyTopSpinner::OnFrame() {
  const auto* person = Owner().Get<RagdollBindable>();
  SceneObject* twin = person && person->controller ? person->controller->TargetRoot() : nullptr;
  if (stopped_ || !twin) return;
  spunFor_ += Time::Delta();
  twin->SetRotation(AngleAxis(CurrentSpinDegPerSec() * Time::Delta(), Up) * twin->Rotation());
}

void EnemyTopSpinner::StopSpin() {
  if (stopped_) return;
  // Read before stopped_ is set, since from then on the current spin is 0.
  const float spin = CurrentSpinDegPerSec() * DegToRad * carryOverScale;
  stopped_ = true;
  isDriven_ = boundSpinDegPerSec > 0;
  auto* person = Owner().Get<RagdollBindable>();
  person->SuppressStandingSupport();
  person->SuppressBoundBodyMotion(true, false);
  if (spin > 0) KnockDown::SpinAsOneBody(person, Up * spin);
}

Vec3 EnemyTopSpinner::RemoveComponentAlong(Vec3 v, Vec3 reference) {
  return Dot(v, reference) > 0 ? v - Project(v, reference) : v;
}

void EnemyTopSpinner::OnPhysicsStep() {
  constexpr float nearCap = 0.98f;  // of the speed that a body can have: pushed on, it would only wobble
  if (isDriven_) drivenFor_ += Time::Delta();
  if (boundSpinSeconds > 0 && drivenFor_ >= boundSpinSeconds) isDriven_ = false;
  if (!isDriven_) return;
  for (const auto& part : Owner().Get<RagdollBindable>()->controller->Parts()) {
    if (!part.body || part.body->IsKinematic()) continue;
    const Vec3 spin = part.body->AngularVelocity();
    // The further a part is from the wanted spin, the harder the push: from rest, 1080 degrees per
    // second are 18.85 rad/s, times 12 about 226 rad/s². Tumbling about other axes is braked by
    // the same term.
    Vec3 push = boundSpinGain * (Up * (boundSpinDegPerSec * DegToRad) - spin);
    if (Length(spin) >= nearCap * part.body->MaxAngularSpeed()) push = RemoveComponentAlong(push, spin);
    part.body->AddTorque(push, Push::Acceleration);
  }
}

}  // namespace Doduva
