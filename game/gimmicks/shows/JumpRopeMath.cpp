/*
 * Stateless formulas for the rope's phase, the hands' circle, the jumper's clip, the launch and
 * the rope's length.
 */
#include "game/gimmicks/shows/JumpRopeMath.h"

namespace Doduva {

float JumpRopeMath::Phase01(float seconds, float period, float startPhase01) {
  return Repeat(startPhase01 + (period > 1e-6f ? seconds / period : 0), 1);
}

Vec3 JumpRopeMath::AnchorPosition(Vec3 center, Vec3 spinAxis, float radius, float phase01) {
  const Vec3 axis = DirectionOr(spinAxis, Right);
  // For a vertical axis the projection of Up vanishes, and Forward takes its place.
  const Vec3 up = DirectionOr(ProjectOnPlane(Up, axis), DirectionOr(ProjectOnPlane(Forward, axis), Up));
  const float turn = 2 * Pi * phase01;
  return center + radius * (Cross(axis, up) * std::sin(turn) - up * std::cos(turn));
}

float JumpRopeMath::JumperPhase(float ropePhase01, float ropeBottomPhase01, float clipAirborne01) {
  // With the rope at its bottom phase this is clipAirborne01: 0.13 + 0.5 - 0.13 = 0.5.
  return Repeat(ropePhase01 + clipAirborne01 - ropeBottomPhase01, 1);
}

Vec3 JumpRopeMath::LaunchVelocity(Vec3 ropeVelocity, Vec3 fallback, float minSpeed, float maxSpeed, float upSpeed) {
  constexpr float slow = 0.01f;  // m/s
  const Vec3 level = Flat(ropeVelocity), aside = Flat(fallback);
  Vec3 way = Length(level) >= slow ? level : aside;
  if (Length(way) < slow) way = -Forward;
  // The speed comes from the rope even when the direction is a fallback, so it is then minSpeed.
  return Up * upSpeed + Normalize(way) * Clamp(Length(level), minSpeed, maxSpeed);
}

// Of a parabola.
float JumpRopeMath::RequiredRestLength(float span, float handHeight, float groundClearance) {
  const float sag = std::max(handHeight - groundClearance, 0.0f);
  // A span of 4 m and a sag of 1 m need about 4.67 m; with the hands together the rope just goes
  // down and up again.
  return span <= 1e-4f ? 2 * sag : span * (1 + 8.0f / 3 * (sag / span) * (sag / span));
}

}  // namespace Doduva
