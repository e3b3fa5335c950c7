/*
 * Works out the flight of a struck car from its arguments alone, chance included, so the same
 * input gives the same flight. ArmA goes by where on the box the hit lies, ArmB by an impulse at
 * that point. Cap and KeepInView then trim the result of either.
 */
#include "game/gimmicks/traffic/CarBlastMath.h"

#include "game/gimmicks/traffic/CarBlastConfig.h"

namespace Doduva {

// The axis must be a unit vector. For half extents of (1, 0.7, 2) turned 45 degrees about Up, the
// world's x gives 0.707 * 1 + 0.707 * 2, about 2.12.
float CarBlastMath::Box::HalfSizeAlong(Vec3 axis) const {
  const Vec3 local = Inverse(rotation) * axis;
  return Dot(glm::abs(local), halfExtents);
}

Vec2 CarBlastMath::HitOffsets(const Box& car, Vec3 hitPoint, Vec3 flatDir) {
  constexpr float thin = 0.05f;  // m
  const Vec3 offset = hitPoint - car.center, side = Cross(Up, flatDir);
  return {Clamp(Dot(offset, side) / std::max(car.HalfSizeAlong(side), thin), -1.0f, 1.0f),
          Clamp(offset.y / std::max(car.HalfSizeAlong(Up), thin), -1.0f, 1.0f)};
}

CarLaunch CarBlastMath::ArmA(const Box& car, Vec3 hitPoint, Vec3 direction, const CarBlastConfig& config,
                             const Chance& chance) {
  const Vec3 ahead = FlatDir(direction), side = Cross(Up, ahead);
  const Vec2 offsets = HitOffsets(car, hitPoint, ahead);
  // 0.5 means no change. With a speed of 8 and a share of 0.15, 0 gives 6.8 and 1 gives 9.2.
  const auto jitter = [](float value01) { return 2 * Clamp01(value01) - 1; };
  const Vec3 way = AngleAxis(jitter(chance.yaw01) * config.directionJitterDeg, Up) * ahead;
  const float speed = config.speed * (1 + jitter(chance.speed01) * config.speedJitter);

  // A hit in line with the centre has no lever and so no axis; the car then rolls forward about
  // its side axis.
  const Vec3 axis = DirectionOr(Cross(hitPoint - car.center, ahead), side);
  const Vec3 mixed = DirectionOr(glm::mix(axis, chance.axis, Clamp01(config.axisRandomMix)), axis);
  const float spin = std::lerp(config.centerSpinScale, 1.0f, std::min(Length(offsets), 1.0f)) * config.spinRadPerSec;
  // Struck on one side it goes to the other. With the defaults a hit at the bottom edge gives 4 *
  // 1.6 = 6.4 m/s up, one at the top 4 * 0.4 = 1.6.
  return {way * speed - side * (offsets.x * config.lateralSpeed) +
              Up * (config.upSpeed * (1 - config.heightUpGain * offsets.y)),
          mixed * spin};
}

CarLaunch CarBlastMath::ArmB(Vec3 center, Vec3 hitPoint, Vec3 direction, const Weight& weight,
                             const CarBlastConfig& config) {
  const Vec3 push = FlatDir(direction) * config.impulseSpeed + Up * config.impulseUpSpeed;
  const Vec3 lever = (hitPoint - center) * std::max(config.leverScale, 0.0f);
  // The angular momentum is turned into the principal axes, where each part can be divided by its
  // own inertia, and the spin is then turned back. An axis with next to no inertia gets no spin,
  // which avoids a division by zero.
  Vec3 spin = Inverse(weight.inertiaRotation) * Cross(lever, push * std::max(weight.mass, 1e-4f));
  for (int i = 0; i < 3; ++i) spin[i] = weight.inertia[i] > 1e-6f ? spin[i] / weight.inertia[i] : 0;
  return {push, weight.inertiaRotation * spin};
}

CarLaunch CarBlastMath::Cap(CarLaunch launch, const CarBlastConfig& config) {
  const Vec3 level = ClampLength(Flat(launch.velocity), std::max(config.maxSpeed, 0.0f));
  // Only the way up is capped; a fall keeps its speed.
  const float up = std::min(launch.velocity.y, std::max(config.maxUpSpeed, 0.0f));
  return {level + Up * up, ClampLength(launch.angularVelocity, std::max(config.maxSpinRadPerSec, 0.0f))};
}

Vec3 CarBlastMath::KeepInView(Vec3 center, Vec3 velocity, float seconds, const View& view, float margin) {
  if (seconds <= 0) return velocity;
  const Vec3 ahead = FlatDir(view.forward), side = Cross(Up, ahead);
  const Vec3 offset = center - view.position, then = offset + velocity * seconds;
  // At a depth of 10 m, a width of 1 per metre and a margin of 1 the limit is 9 m. A car in the
  // middle going 11 m/s aside would be 13.2 m out after 1.2 s, so it is slowed to 7.5. Behind the
  // camera the limit is 0, the middle line.
  const float limit = std::max(Dot(then, ahead) * view.halfWidthPerDepth - margin, 0.0f);
  const float aside = Dot(then, side);
  if (std::abs(aside) <= limit) return velocity;
  const float wanted = (Clamp(aside, -limit, limit) - Dot(offset, side)) / seconds;
  return velocity + side * (wanted - Dot(velocity, side));
}

}  // namespace Doduva
