/*
 * Works out which way a bound body leans and the turn about the level axis up × direction that
 * carries it over; a zero direction gives no turn and no correction.
 */
#include "game/people/bound/LevelBindPopBoost.h"

namespace Doduva::Bola {

COMPONENT(LevelBindPopBoost);

Vec3 LevelBindPopBoost::LeanDirection(Vec3 from, Vec3 target) {
  const Vec3 way = Flat(target - from);
  return LengthSquared(way) <= 1e-6f ? Zero : Normalize(way);
}

Vec3 LevelBindPopBoost::LeanSpin(Vec3 direction, float spinDegPerSec) {
  return Cross(Up, direction) * (spinDegPerSec * DegToRad);
}

Vec3 LevelBindPopBoost::LeanSpinCorrection(Vec3 direction, float spinDegPerSec, Vec3 currentAngularVelocity) {
  const Vec3 axis = Cross(Up, direction);
  if (LengthSquared(axis) < 1e-6f) return Zero;
  const Vec3 unit = Normalize(axis);
  // Wanted 80 deg/s, about 1.4 rad/s: a body turning at 1.0 gets 0.4 more.
  return unit * (spinDegPerSec * DegToRad - Dot(unit, currentAngularVelocity));
}

Vec3 LevelBindPopBoost::WithoutLeanAxis(Vec3 spin, Vec3 direction) {
  const Vec3 axis = Cross(Up, direction);
  if (LengthSquared(axis) < 1e-6f) return spin;
  const Vec3 unit = Normalize(axis);
  return spin - unit * Dot(unit, spin);
}

}  // namespace Doduva::Bola
