/*
 * Works out the speed of the water and the shape of its dip from the arguments alone, keeping no
 * state. Distances are taken flat, and points too near the middle for a direction get a fixed
 * answer, so nothing is divided by zero.
 */
#include "game/gimmicks/water/WaterCurrentMath.h"

namespace Doduva {

float WaterFunnel::Dip(float distance) const {
  if (depth <= 0 || distance >= radius) return 0;
  const float core2 = std::max(core * core, 1e-4f);
  const float rim = core2 / (core2 + radius * radius);
  return Clamp01((core2 / (core2 + distance * distance) - rim) / (1 - rim)) * depth;
}

float WaterFunnel::DipAt(Vec3 point) const { return Dip(FlatDistance(point, center)); }

Vec3 WaterFunnel::NormalAt(Vec3 point) const {
  constexpr float reach = 0.01f;  // m
  const Vec3 out = Flat(point - center);
  const float distance = Length(out);
  if (distance < 1e-4f) return Up;
  // Positive where the surface rises outward, which leans the normal toward the middle.
  const float slope = (Dip(std::max(distance - reach, 0.0f)) - Dip(distance + reach)) / (2 * reach);
  return Normalize(Up - out / distance * slope);
}

Vec3 WaterCurrentMath::FlowVelocityAt(const Bounds& water, Vec3 point, Vec3 direction, float speed,
                                      float bankSlowdown) {
  const Vec3 way = DirectionOr(Flat(direction), Zero);
  const float halfWidth = std::abs(way.z) * water.extents.x + std::abs(way.x) * water.extents.z;
  const float side = std::abs(Dot(point - water.center, Cross(Up, way)));
  const float toBank = halfWidth > 1e-4f ? Clamp01(side / halfWidth) : 0;
  // The loss grows with the square: at 1.2 m/s and a slowdown of 0.6 it runs 1.02 m/s half way to
  // the bank and 0.48 at it.
  return way * (std::max(speed, 0.0f) * (1 - Clamp01(bankSlowdown) * toBank * toBank));
}

Vec3 WaterCurrentMath::VortexVelocityAt(Vec3 center, Vec3 point, float swirl, float core, float inflow,
                                        bool clockwise) {
  const Vec3 out = Flat(point - center);
  const float distance = Length(out);
  if (distance < 1e-4f) return Zero;
  const float cores = distance / std::max(core, 0.05f);
  const Vec3 around = Cross(Up, out / distance) * (clockwise ? 1.0f : -1.0f);
  // The smaller of the two ratios peaks at 1 on the core's edge: twice as far out, a swirl of 1.6
  // is down to 0.8 m/s. The inflow stays full outside the core.
  return around * (swirl * std::min(cores, 1 / cores)) - out / distance * (inflow * std::min(cores, 1.0f));
}

Vec3 WaterCurrentMath::VortexHoldAccel(Vec3 center, Vec3 point, Vec3 waterVelocity) {
  constexpr float leastRadius = 0.3f;  // m
  const Vec3 out = Flat(point - center);
  const float distance = Length(out);
  if (distance < 1e-4f) return Zero;
  const Vec3 way = out / distance, around = Flat(waterVelocity) - way * Dot(way, waterVelocity);
  // Speed squared over radius, without the inflow; leastRadius keeps it from growing without bound
  // near the middle.
  return -way * (LengthSquared(around) / std::max(distance, leastRadius));
}

}  // namespace Doduva
