/*
 * Kicks a body about at random intervals between Begin and Stop. The physics step counts down to
 * the next kick, checks the height above the ground and then lets Flop push either a ragdoll or a
 * single rigid body. FlopMath supplies the numbers.
 */
#include "game/animals/fish/FlopMotion.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/animals/fish/FlopMath.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva {

COMPONENT(FlopMotion);

using ActiveRagdoll::RagdollPartId;

void FlopMotion::OnCreate() {
  controller_ = Owner().InChildren<ActiveRagdoll::ActiveRagdollController>(Search::IncludeInactive);
  // The plain body serves just where there is no ragdoll below this object.
  if (!controller_) body_ = Owner().Get<Rigidbody>();
}

void FlopMotion::Begin() {
  elapsed_ = 0;
  running_ = true;
  timer_ = FlopMath::NextInterval(interval, intervalJitter, Random::Value());
  // Drift is measured from here, so Begin has to come when the body is where it should stay.
  anchor_ = Probe();
}

Rigidbody* FlopMotion::Hips() const {
  const auto* part = controller_ ? controller_->Part(RagdollPartId::Hips) : nullptr;
  return part ? part->body.get() : nullptr;
}

Vec3 FlopMotion::Probe() const {
  if (heightProbe) return heightProbe->Position();
  const Rigidbody* hips = Hips();
  return hips ? hips->Position() : Owner().Position();
}

void FlopMotion::OnPhysicsStep() {
  if (!running_) return;
  const float dt = Time::Delta();
  elapsed_ += dt;
  timer_ -= dt;
  if (durationSeconds > 0 && elapsed_ >= durationSeconds) return Stop();
  if (timer_ > 0) return;
  const float height = Probe().y;
  if (FlopMath::HasFallenOff(height, groundY, fallStopDepth)) return Stop();
  // The timer isn't wound up again here, so a kick that falls due in the air comes on the first
  // step low enough.
  if (height - groundY > maxHeight) return;
  timer_ = FlopMath::NextInterval(interval, intervalJitter, Random::Value());
  Flop();
}

void FlopMotion::Flop() {
  const Vec3 bias = FlopMath::ResolveBias(Probe(), anchor_, biasDirection, maxDrift);
  const Vec3 kick = FlopMath::Impulse(upSpeed, lateralSpeed, bias, lateralSpread, Random::Value());
  const Vec3 spin = Random::OnUnitSphere() * (std::max(spinDegPerSec, 0.0f) * DegToRad);
  if (controller_) {
    controller_->Nudge(kick);
    if (Rigidbody* hips = Hips()) hips->AddTorque(spin, Push::VelocityChange);
  } else if (body_) {
    // Added to the present velocity, so a kick doesn't stop a slide or a fall.
    body_->SetVelocity(body_->Velocity() + kick);
    body_->SetAngularVelocity(body_->AngularVelocity() + spin);
  }
}

}  // namespace Doduva
