// How things spin up, turn and stay within their limits: in tornadoes, behind a water jet.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WindTornadoMath {
 public:
  static float Ramp01(float elapsed, float rampSeconds) { return rampSeconds <= 0 ? 1 : Clamp01(elapsed / rampSeconds); }
  static Vec3 TargetOmega(Vec3 up, float degPerSec, float ramp01) { return up * (degPerSec * DegToRad * ramp01); }  // rad/s
  static Vec3 SpinAcceleration(Vec3 targetOmega, Vec3 currentOmega, float gain) { return (targetOmega - currentOmega) * gain; }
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
};

}  // namespace Doduva::Bola
