// How whoever burns in the rope hops.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

// The rules of the hops without any state, so that the single person and the bundle share them.
class BurnBounceSequenceMath {
 public:
  // Speeds in m/s, upwards where they are vertical.
  static bool HasBounceLanded(bool fell, float verticalSpeed, float landSpeed, float elapsed, float timeoutSeconds) {
    // The timeout counts even if no fall was seen; 0 or less turns it off. With a landSpeed of
    // 0.5, a fall that has slowed from 3 to 0.4 m/s is a landing.
    return (timeoutSeconds > 0 && elapsed >= timeoutSeconds) || (fell && verticalSpeed > -std::abs(landSpeed));
  }
  static float DecayedApexHeight(float baseHeight, int bounceIndex, float decay) {  // m
    return Decayed(baseHeight, static_cast<float>(std::max(bounceIndex, 0)), decay);
  }
  static float DecayedSpeed(float baseSpeed, int bounceIndex, float decay) {  // to a height that decays so
    // Height goes with the square of the speed, hence half the exponent: at a decay of 0.25 the
    // second hop starts at 3 instead of 6 m/s and reaches a quarter of the height.
    return Decayed(baseSpeed, 0.5f * static_cast<float>(std::max(bounceIndex, 0)), decay);
  }
  static bool ShouldCutAscent(float risen, float apexLimit, float verticalSpeed) {
    // A limit of 0 or less means that no climb is cut.
    return apexLimit > 0 && verticalSpeed > 0 && risen >= apexLimit;
  }
  static bool ShouldRelaunch(float burnElapsed, float burnDuration, float nextSpeed, float minSpeed) {
    return burnDuration > 0 && burnElapsed < burnDuration && nextSpeed >= minSpeed;
  }
  static bool SequenceExpired(float totalElapsed, float burnDuration, float graceSeconds) {
    return totalElapsed >= std::max(burnDuration, 0.0f) + std::max(graceSeconds, 0.0f);
  }
  static Vec3 BundleLaunchDelta(float targetVerticalSpeed, float currentVerticalSpeed) {
    return Up * (targetVerticalSpeed - currentVerticalSpeed);
  }
  // A change to add, not a new speed: (4, -3, 2) with 0.5 gives (-2, 0, -1).
  static Vec3 BundleHorizontalDampDelta(Vec3 velocity, float factor) { return Flat(velocity) * (Clamp01(factor) - 1); }

 private:
  static float Decayed(float base, float times, float decay) {
    // Capped at 1, so hops can't grow: 2 m at 0.5 gives 2, 1, 0.5.
    return std::max(base, 0.0f) * std::pow(Clamp(decay, 0.05f, 1.0f), times);
  }
};

}  // namespace Doduva::Bola
