/*
 * Computes field lines between two opposite poles in a plane, and the angles and cut radius for
 * drawing them. Trace starts a little way from the north pole and follows Direction in short
 * steps, stopping at x = 0 because the south half mirrors the north one. EmitAngle spreads the
 * starting angles evenly, and ResolveCutRadius brings a reach in metres into the same units.
 */
#include "game/elements/magnet/MagnetFieldLineMath.h"

namespace Doduva::Bola {

namespace {

constexpr float StartRadius = 0.05f, Step = 0.01f;
constexpr int MostSteps = 10000;
const Vec2 North(-1, 0), South(1, 0);

Vec2 Direction(Vec2 point, float falloff) {
  const auto pull = [&](Vec2 pole) {
    const Vec2 way = point - pole;
    // The pull weakens as distance to the power falloff - 1, so 3 gives an inverse square. The
    // floor avoids dividing by zero on a pole.
    return way / std::pow(std::max(Dot(way, way), 1e-10f), falloff / 2);
  };
  const Vec2 field = pull(North) - pull(South);
  return Length(field) > 1e-12f ? Normalize(field) : Vec2(-1, 0);
}

}  // namespace

MagnetFieldLineMath::HalfLine MagnetFieldLineMath::Trace(float emitRadians, float spacing, float maxRadius,
                                                         float falloff) {
  Vec2 point = North + Vec2(std::cos(emitRadians), std::sin(emitRadians)) * StartRadius;
  HalfLine line{{point}};
  float travelled = 0;
  for (int i = 0; i < MostSteps; ++i) {
    // Uses the direction half a step ahead, which follows a curve more closely than the direction
    // at the point itself.
    const Vec2 next = point + Direction(point + Direction(point, falloff) * (Step / 2), falloff) * Step;
    if (next.x >= 0) {
      // Put exactly on x = 0, so that the mirrored half joins without a gap.
      line.points.emplace_back(0, Lerp(point.y, next.y, InverseLerp(point.x, next.x, 0)));
      line.closed = true;
      return line;
    }
    if (Length(next) >= maxRadius) {
      line.points.push_back(next);
      return line;
    }
    point = next;
    travelled += Step;
    // Steps stay short for accuracy, while only points about a spacing apart are kept.
    if (travelled < std::max(spacing, Step)) continue;
    line.points.push_back(point);
    travelled = 0;
  }
  return line;
}

float MagnetFieldLineMath::EmitAngle(int index, int count, float minDegrees, float maxDegrees) {
  const float share = count > 1 ? static_cast<float>(index) / static_cast<float>(count - 1) : 0.5f;
  return Lerp(minDegrees, maxDegrees, share) * DegToRad;
}

float MagnetFieldLineMath::ResolveCutRadius(float halfLength, float ratio, float minReach, float maxReach,
                                            float limit) {
  if (halfLength <= 1e-5f) return 1;
  const float reach = Clamp(halfLength * ratio, minReach, std::max(minReach, maxReach));
  // The reach is counted from the pole, hence the 1: with a half length of 2 m and a reach of 1 m
  // the cut is at 1.5.
  return std::min(limit, reach / halfLength + 1);
}

}  // namespace Doduva::Bola
