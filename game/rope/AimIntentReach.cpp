/*
 * Finds how near a disk in straight flight comes to a cylinder's axis, by two nested searches:
 * over the points along the axis, and for each of them over the distance flown. Golden section
 * needs a value that falls and then rises, as the distance to a convex shape does along a straight
 * line.
 */
#include "game/rope/AimIntentReach.h"

#include <algorithm>
#include <cmath>

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

// The least value over 0..length of a function that falls, then rises, by golden section.
template <class Function>
float LeastOver(float length, Function valueAt) {
  constexpr int Steps = 28;
  constexpr float Golden = 0.618034f;
  float low = 0, high = length;
  // The golden ratio lets one probe serve again in the next step, so a step costs one new value;
  // 28 steps narrow the range to about a millionth.
  float a = high - (high - low) * Golden, b = low + (high - low) * Golden;
  float valueA = valueAt(a), valueB = valueAt(b);
  for (int step = 0; step < Steps; ++step) {
    if (valueA <= valueB) {
      high = b;
      b = a;
      valueB = valueA;
      a = high - (high - low) * Golden;
      valueA = valueAt(a);
    } else {
      low = a;
      a = b;
      valueA = valueB;
      b = low + (high - low) * Golden;
      valueB = valueAt(b);
    }
  }
  // The search only closes in on an end, so both ends are tried as well.
  return std::min({valueA, valueB, valueAt(0.0f), valueAt(length)});
}

}  // namespace

bool AimIntentReach::CanReach(Vec3 center, Vec3 flightDir, Vec3 spinAxis, float spinRadius, float remaining,
                              const CylinderSurface& target, float ropeRadius) {
  return SweptDistance(center, flightDir, spinAxis, spinRadius, remaining, target) <= target.radius + ropeRadius;
}

float AimIntentReach::SweptDistance(Vec3 center, Vec3 flightDir, Vec3 spinAxis, float spinRadius, float remaining,
                                    const CylinderSurface& target) {
  const Vec3 forward = DirectionOr(flightDir, Forward), axis = DirectionOr(spinAxis, Up);
  const float radius = std::max(spinRadius, 0.0f), distance = std::max(remaining, 0.0f);
  return LeastOver(1.0f, [&](float t) {
    return MinOverFlight(target.AxisPointAt(target.height * t), center, forward, axis, radius, distance);
  });
}

float AimIntentReach::MinOverFlight(Vec3 point, Vec3 center, Vec3 flightDir, Vec3 spinAxis, float spinRadius,
                                    float remaining) {
  const auto distanceAfter = [&](float flown) {
    return DistanceToDisk(point, center + flightDir * flown, spinAxis, spinRadius);
  };
  return remaining <= 1e-5f ? distanceAfter(0.0f) : LeastOver(remaining, distanceAfter);
}

float AimIntentReach::DistanceToDisk(Vec3 point, Vec3 center, Vec3 axis, float radius) {
  // With radius 0.5, a point 0.8 m out and 0.4 m up is 0.3 m past the rim: sqrt(0.09 + 0.16) = 0.5
  // m. Within the rim only the height counts.
  const Vec3 away = point - center;
  const float height = Dot(away, axis);
  const float beyondRim = std::max(Length(away - axis * height) - radius, 0.0f);
  return std::sqrt(beyondRim * beyondRim + height * height);
}

}  // namespace Doduva::Bola::Sim
