/*
 * Swings an object about the rotation it had when created, by three sines of one phase that
 * depends on where it stood.
 */
#include "game/gimmicks/belts/AmbientSway.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(AmbientSway);

Vec3 AmbientSway::SwayEuler(float time, float phase, float period, Vec3 amplitude) {
  if (period <= 0) return Zero;
  const float p = phase + 2 * Pi / period * time;
  // With the factors 1.3, 1 and 0.7 the axes drift apart, and the whole motion repeats only after
  // ten periods.
  return amplitude * Vec3{std::sin(1.1f + 1.3f * p), std::sin(p), std::sin(2.3f + 0.7f * p)};
}

void AmbientSway::OnCreate() {
  rest_ = Owner().LocalRotation();
  phase_ = PhaseFromPosition(Owner().Position());
}

void AmbientSway::OnFrame() {
  Owner().SetLocalRotation(rest_ * Euler(SwayEuler(Time::Now(), phase_, periodSeconds, amplitudeDeg)));
}

}  // namespace Doduva
