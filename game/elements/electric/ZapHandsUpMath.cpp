/*
 * Works out where raised hands go and how a forearm twists to show its palm. Nothing is stored:
 * the same seed gives the same direction every time.
 */
#include "game/elements/electric/ZapHandsUpMath.h"

#include "game/elements/electric/ZapVibrationRandomMath.h"

namespace Doduva::Bola {

int ZapHandsUpMath::Seed(int instanceId, int eventId, int side) {
  constexpr std::uint32_t spread = 7919;
  // Unsigned, so the product and the offset may wrap around. The two sides end up 15838 apart and
  // get different directions.
  const std::uint32_t seed =
      static_cast<std::uint32_t>(instanceId) ^ (static_cast<std::uint32_t>(eventId) * 0x9E3779B1u);
  return static_cast<int>(side < 0 ? seed - spread : seed + spread);
}

Vec3 ZapHandsUpMath::HandDirection(int seed, int side) {
  const float forward = Lerp(-0.5f, 0.7f, ZapVibrationRandomMath::Hash01(seed + 1));
  // The arm leans 15 to 60 degrees outward from straight up; a hash of 0.5 gives 37.5 degrees and
  // 0.1 forward.
  const float tilt = Lerp(15, 60, ZapVibrationRandomMath::Hash01(seed)) * DegToRad;
  return std::cos(tilt) * Up + std::sin(tilt) * Normalize(Vec3(side < 0 ? -1 : 1, 0, forward));
}

Vec3 ZapHandsUpMath::PalmNormal(int side, Vec3 fingerDir, Vec3 thumbDir) {
  // The order is swapped for the left hand because the two hands mirror each other. Parallel
  // directions give Zero, which TryPalmTwistDeg then turns down.
  const Vec3 normal = side < 0 ? Cross(thumbDir, fingerDir) : Cross(fingerDir, thumbDir);
  return LengthSquared(normal) <= 1e-8f ? Zero : Normalize(normal);
}

std::optional<float> ZapHandsUpMath::TryPalmTwistDeg(Quat boneRotation, Vec3 axisLocal, Vec3 palmLocal,
                                                     Vec3 targetDirWorld, float maxDeg) {
  constexpr float leastTarget = 0.2f;  // m off the forearm's line
  if (LengthSquared(axisLocal) < 1e-8f) return std::nullopt;
  const Vec3 axis = Normalize(boneRotation * axisLocal);
  const auto across = [&](Vec3 v) { return v - axis * Dot(v, axis); };
  const Vec3 palm = across(boneRotation * palmLocal), target = across(targetDirWorld);
  if (LengthSquared(palm) < 1e-6f || LengthSquared(target) < leastTarget * leastTarget) return std::nullopt;
  // The signed angle about the forearm, from −180 to 180, before the limit: 120 with a maxDeg of
  // 90 becomes 90.
  const float degrees = std::atan2(Dot(axis, Cross(palm, target)), Dot(palm, target)) * RadToDeg;
  return Clamp(degrees, -maxDeg, maxDeg);
}

float ZapHandsUpMath::PalmTwistWeight(float elapsed, float duration) {
  constexpr float fadeIn = 0.15f, fadeOut = 0.25f;  // s
  if (elapsed < 0 || elapsed >= duration) return 0;
  // Over 2 s the weight is 0.5 at 0.075 s, 1 from 0.15 s to 1.75 s, and 0.5 again at 1.875 s.
  return Clamp01(elapsed / fadeIn) * Clamp01((duration - elapsed) / fadeOut);
}

}  // namespace Doduva::Bola
