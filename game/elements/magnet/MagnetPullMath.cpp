/*
 * Works out velocity changes, scream delays and turning offsets from its arguments alone, without
 * any state. ArriveDeltaV is the whole pull: ArriveSpeed picks a speed for the distance left,
 * PullDeltaV steers toward it, and gravity is then cancelled.
 */
#include "game/elements/magnet/MagnetPullMath.h"

#include <cstdint>

namespace Doduva::Bola {

bool MagnetPullMath::Reached(Vec3 magnetCenter, Vec3 position, float stickRadius) {
  // The floor of 1 cm lets a radius of zero or less still be reached.
  return Distance(magnetCenter, position) <= std::max(stickRadius, 0.01f);
}

Vec3 MagnetPullMath::PullDeltaV(Vec3 magnetCenter, Vec3 position, Vec3 velocity, float desiredSpeed, float accel,
                                float dt) {
  const Vec3 toward = magnetCenter - position;
  const float distance = Length(toward);
  // Practically at the magnet there is no direction to divide out, so the wanted velocity is zero
  // and the body brakes.
  const Vec3 desired = distance > 1e-4f ? toward * (std::max(desiredSpeed, 0.0f) / distance) : Zero;
  // The difference also takes away sideways motion. With 20 m/s² and steps of 0.02 s it changes by
  // at most 0.4 m/s.
  return ClampLength(desired - velocity, std::max(accel, 0.0f) * dt);
}

float MagnetPullMath::ArriveSpeed(float distance, float maxSpeed, float accel) {
  // At 10 m/s², 0.2 m away allows 2 m/s and 5 m away 10 m/s, unless maxSpeed is lower.
  return std::min(std::max(maxSpeed, 0.0f), std::sqrt(2 * std::max(accel, 0.0f) * std::max(distance, 0.0f)));
}

Vec3 MagnetPullMath::ArriveDeltaV(Vec3 magnetCenter, Vec3 position, Vec3 velocity, float maxSpeed, float accel,
                                  float dt, Vec3 gravity) {
  const float speed = ArriveSpeed(Distance(magnetCenter, position), maxSpeed, accel);
  // Gravity is cancelled outside the limit, so a weak magnet still carries the full weight.
  return PullDeltaV(magnetCenter, position, velocity, speed, accel, dt) - gravity * dt;
}

float MagnetPullMath::NextScreamDelay(float interval, float jitter, float random01) {
  constexpr float least = 0.05f;  // or one person would take all the voices there are
  // An interval of 2 with a jitter of 0.5 gives 1.5 to 2.5 s.
  return std::max(interval + (2 * Clamp01(random01) - 1) * std::abs(jitter), least);
}

Vec3 MagnetPullMath::TumblePullPoint(Vec3 centerOfMass, Vec3 nearestSurface, float nearFaceBlend, Vec3 magnetization) {
  return Lerp(centerOfMass, nearestSurface, Clamp01(nearFaceBlend)) + magnetization;
}

float MagnetPullMath::TumbleWeight(float magnetY, float bottomY, float band) {
  // With a band of 0.5 m, a magnet level with the bottom or higher gives 1, one 0.25 m below it
  // 0.5, and one 0.5 m below it 0.
  return Clamp01((magnetY - bottomY) / std::max(band, 0.001f) + 1);
}

Vec3 MagnetPullMath::MagnetizationOffset(Vec3 extents, int seed, float scale) {
  return extents * Vec3(SignedHash(seed, 0), SignedHash(seed, 1), SignedHash(seed, 2)) * Clamp01(scale);
}

float MagnetPullMath::SignedHash(int seed, int axis) {
  // Unsigned, so that overflow wraps; axis + 1 keeps the second term from vanishing for axis 0.
  std::uint32_t hash =
      static_cast<std::uint32_t>(seed) * 0x9E3779B1u + static_cast<std::uint32_t>(axis + 1) * 0x85EBCA77u;
  hash = (hash ^ hash >> 16) * 0x7FEB352Du;
  hash = (hash ^ hash >> 15) * 0x846CA68Bu;
  hash ^= hash >> 16;
  return static_cast<float>(static_cast<double>(hash) / 4294967296.0 * 2 - 1);
}

}  // namespace Doduva::Bola
