// How things spin up, circle, rise and stay within their limits: in tornadoes, behind a water jet.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

// "Horizontal" is across up; a ramp goes from 0 to 1 while the tornado gathers speed.
class WindTornadoMath {
 public:
  static constexpr float SpinCapMargin = 0.98f;  // of a body's limit: from there on it isn't driven any faster

  // ---- Time
  static float Ramp01(float elapsed, float rampSeconds) {
    return rampSeconds <= 0 ? 1 : Clamp01(elapsed / rampSeconds);
  }
  static bool Expired(float elapsed, float duration) { return elapsed >= std::max(duration, 0.0f); }
  static float ScaleIn01(float elapsed, float seconds);  // fast at first

  // ---- Spin
  static Vec3 TargetOmega(Vec3 up, float degPerSec, float ramp01) {
    return up * (degPerSec * DegToRad * ramp01);
  }  // rad/s
  static Vec3 SpinAcceleration(Vec3 targetOmega, Vec3 currentOmega, float gain) {
    return (targetOmega - currentOmega) * gain;
  }
  // Without what points the same way as the reference: a body at its limit can still brake and turn.
  static Vec3 RemoveComponentAlong(Vec3 v, Vec3 reference) {
    const float square = LengthSquared(reference);
    const float share = square < 1e-8f ? 0 : Dot(v, reference) / square;
    return share <= 0 ? v : v - reference * share;
  }
  // How far a commanded rate moves on toward its target in dt; no limit for a step of 0.
  static float OpenLoopOmegaStep(float commandedOmega, float targetOmega, float maxStepOmegaPerSec, float dt) {
    const float missing = targetOmega - commandedOmega;
    const float most = maxStepOmegaPerSec * dt;
    return maxStepOmegaPerSec > 0 && dt > 0 ? Clamp(missing, -most, most) : missing;
  }
  static float NextYawDeg(float yawDeg, float spinDegPerSec, float gain, float dt) {
    return Repeat(yawDeg + spinDegPerSec * gain * dt, 360);
  }

  // ---- The floor below
  static bool ShouldReprobe(std::optional<Vec3> lastProbeCenter, Vec3 center, float thresholdMeters);

  // ---- Forces, m/s²
  static float ColumnLiftAccel(float y, float verticalVelocity, float surfaceY, float targetHeight, float kp, float kd,
                               float gravity, float maxAccel);
  struct Pull {
    float kp, kd;  // 1/s², 1/s
    float restRadius;
    float swirlAccel;
    float maxAccel;
  };
  static Vec3 PullAcceleration(Vec3 position, Vec3 velocity, Vec3 center, Vec3 up, const Pull& pull, float ramp01);
  // Toward the speed that keeps the same rate at any distance.
  static Vec3 OrbitAcceleration(Vec3 position, Vec3 velocity, Vec3 center, Vec3 up, float orbitDegPerSec, float gain,
                                float ramp01);

  // ---- The end
  static float Falloff(float distance, float radius) { return radius <= 0 ? 0 : Clamp01(1 - distance / radius); }
  static float HorizontalFalloff(Vec3 position, Vec3 center, Vec3 up, float radius);
  static Vec3 OutwardHorizontal(Vec3 position, Vec3 center, Vec3 up, Vec3 fallback);  // unit
  static float BlowUpScale(float falloff, float floor) { return Lerp(Clamp01(floor), 1.0f, Clamp01(falloff)); }
};

}  // namespace Doduva::Bola
