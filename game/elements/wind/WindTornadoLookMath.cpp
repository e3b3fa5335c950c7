/*
 * Nothing here keeps state: callers pass elapsed time and get the look at that moment, or pass a
 * measured spin and get its correction. Appear and Vanish split the clamped time into overlapping
 * eased windows. ClusterSpinBias sums the error over time into the bias that ClusterSpinStep
 * takes.
 */
#include "game/elements/wind/WindTornadoLookMath.h"

namespace Doduva::Bola {

WindTornadoLookState WindTornadoLookMath::Appear(float elapsed, float seconds) {
  if (seconds <= 0) return {};
  const float t = Clamp01(elapsed / seconds);
  // At t = 0.4 the dust is nearly whole, half the funnel shows and its width is still 0.12.
  return {
      .Reveal = Ease(2 * (t - 0.15f)), .Width = Lerp(CoreWidth, 1.0f, Ease(2 * (t - 0.5f))), .Skirt = Ease(t / 0.45f)};
}

WindTornadoLookState WindTornadoLookMath::AppearQuick(float elapsed, float seconds) {
  if (seconds <= 0) return {};
  const float t = Clamp01(elapsed / seconds);
  return {.Reveal = Lerp(QuickRevealFrom, 1.0f, Ease(t / 0.7f)),
          .Width = Lerp(QuickWidthFrom, 1.0f, Ease((t - 0.15f) / 0.85f)),
          .Skirt = Lerp(QuickSkirtFrom, 1.0f, Ease(2 * t))};
}

WindTornadoLookState WindTornadoLookMath::Vanish(float elapsed, float seconds) {
  const float t = seconds <= 0 ? 1 : Clamp01(elapsed / seconds), writhe = Ease(t / 0.4f);
  return {.Reveal = 1,
          .Width = Lerp(1.0f, RopeWidth, writhe),
          .Erosion = Ease((t - 0.3f) / 0.7f),
          .Skirt = 1 - Ease((t - 0.1f) / 0.7f),
          .Writhe = writhe};
}

float WindTornadoLookMath::ClusterSpinStep(float measured, float target, float gain, float maxStepPerSec, float dt,
                                           float biasPerSec) {
  if (gain <= 0 || dt <= 0) return 0;
  const float most = std::max(maxStepPerSec, 0.0f) * dt;
  // Gain 12 and dt 0.02 s close 0.24 of the gap; the share stops at 1, so a long frame can't
  // overshoot by it.
  return Clamp((target - measured) * Clamp01(gain * dt) + dt * biasPerSec, -most, most);
}

float WindTornadoLookMath::ClusterSpinBias(float bias, float measured, float target, float ki, float maxBias,
                                           float dt) {
  if (ki > 0 && dt > 0) bias += (target - measured) * ki * dt;
  return Clamp(bias, 0.0f, std::max(maxBias, 0.0f));  // it never brakes
}

float WindTornadoLookMath::ClusterSpinCap(float holdAccel, float rmsRadius, float safety) {
  constexpr float minRadius = 0.1f;  // m
  // Turning at w needs a pull of w² times the radius: 10 m/s² at 0.4 m holds 5 rad/s, before the
  // safety share.
  return holdAccel > 0 && safety > 0 ? std::sqrt(holdAccel / std::max(rmsRadius, minRadius)) * safety : 0;
}

Vec3 WindTornadoLookMath::DebrisReleaseVelocity(Vec3 localPosition, float angularSpeed, float outwardSpeed,
                                                float upSpeed) {
  const Vec3 offset(localPosition.x, 0, localPosition.z);
  const float radius = Length(offset);
  if (radius < 1e-4f) return Up * upSpeed;
  // Outward speed is the same at any radius, while orbit speed grows with it: 6 rad/s at 0.5 gives
  // 3.
  return offset * (outwardSpeed / radius) + Cross(Up, offset) * angularSpeed + Up * upSpeed;
}

}  // namespace Doduva::Bola
