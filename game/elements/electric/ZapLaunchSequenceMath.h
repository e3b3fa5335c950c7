// When somebody who is shot up hangs in the air, drops and has landed, and how they tremble there.
#pragma once

#include "game/elements/electric/ZapConvulsionMath.h"

namespace Doduva::Bola {

class ZapLaunchSequenceMath {
 public:
  // At that height, at the top of the flight, or when it has taken too long. m, m/s, s; a height or time-out of 0 never
  // counts.
  static bool ShouldFreeze(float risen, float verticalVelocity, float elapsed, float freezeRiseHeight,
                           float apexGraceSeconds, float timeoutSeconds) {
    return (timeoutSeconds > 0 && elapsed >= timeoutSeconds) || (freezeRiseHeight > 0 && risen >= freezeRiseHeight) ||
           (elapsed >= apexGraceSeconds && verticalVelocity <= 0);
  }
  static bool ShouldResumeFall(float frozenElapsed, float shockDuration) { return frozenElapsed >= shockDuration; }
  static bool HasLanded(float risen, float landMargin, float fallElapsed, float fallTimeoutSeconds) {
    return risen <= landMargin || (fallTimeoutSeconds > 0 && fallElapsed >= fallTimeoutSeconds);
  }

  static Vec3 FreezeJitterEuler(float t, float hz, float ampDeg, float phase) {
    if (ampDeg <= 0) return Zero;
    return {ampDeg * ZapConvulsionMath::Torque01(t, hz, phase), 0,
            ampDeg * ZapConvulsionMath::Torque01(t, 1.3f * hz, phase + 1.1f)};
  }
};

}  // namespace Doduva::Bola
