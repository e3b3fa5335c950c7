/*
 * Turns a rotor from its rest rotation by one accumulated angle, then sets what hangs from it or
 * stands on it. OnCreate must have stored the rest poses, because each frame is worked out from
 * them and so no error builds up. The speed multiplier moves towards its target bit by bit unless
 * set immediately.
 */
#include "game/gimmicks/rides/RideSpinner.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(RideSpinner);

void RideSpinner::OnCreate() {
  if (!rotor) rotor = &Owner();
  rotorRest_ = rotor->LocalRotation();
  // Empty entries get a filler, so that both lists keep the same indices.
  for (const auto& child : uprightChildren) upright_.push_back(child ? child->Rotation() : Quat());
  for (const auto& bobber : bobbers) bobberRest_.push_back(bobber ? bobber->LocalPosition() : Zero);
}

Vec3 RideSpinner::WorldAngularVelocity() const {
  return rotor ? rotor->Rotation() * DirectionOr(localAxis, Zero) * (CurrentDegPerSecond() * DegToRad) : Zero;
}

float RideSpinner::SwingAngle(float time, float amplitudeDeg, float periodSeconds, float phaseDeg) {
  return periodSeconds > 0 ? amplitudeDeg * std::sin((phaseDeg + time / periodSeconds * 360) * DegToRad) : 0;
}

float RideSpinner::BobOffset(float rotorAngleDeg, float amplitude, float cyclesPerTurn, float phaseDeg) {
  return amplitude * std::sin((phaseDeg + rotorAngleDeg * cyclesPerTurn) * DegToRad);
}

void RideSpinner::OnFrame() {
  if (!rotor) return;
  // From 1 to 6 at 3 per second takes about 1.7 s.
  multiplier_ = MoveTowards(multiplier_, target_, std::max(speedRampPerSecond, 0.0f) * Time::Delta());
  // The wrap at 360 doesn't show in the bobbing as long as bobCyclesPerTurn is a whole number.
  angleDeg_ = Repeat(angleDeg_ + CurrentDegPerSecond() * Time::Delta(), 360);
  rotor->SetLocalRotation(rotorRest_ * AngleAxis(angleDeg_, localAxis));

  const Vec3 axis = rotor->Rotation() * localAxis;
  for (std::size_t i = 0; i < uprightChildren.size(); ++i) {
    // Spreads the swings: four gondolas start at 0, 90, 180 and 270 degrees.
    const float phase = 360 * static_cast<float>(i) / static_cast<float>(uprightChildren.size());
    const float swing = SwingAngle(Time::Now(), swingAmplitudeDeg, swingPeriodSeconds, phase);
    // In world space and after the rotor has turned, which undoes the turn they inherit from it.
    if (uprightChildren[i]) uprightChildren[i]->SetRotation(AngleAxis(swing, axis) * upright_[i]);
  }
  for (std::size_t i = 0; i < bobbers.size(); ++i) {
    const float height = BobOffset(angleDeg_, bobAmplitude, bobCyclesPerTurn, i % 2 == 0 ? 0.0f : 180.0f);
    if (bobbers[i]) bobbers[i]->SetLocalPosition(bobberRest_[i] + Up * height);
  }
}

}  // namespace Doduva
