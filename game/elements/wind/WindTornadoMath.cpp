/*
 * Each formula here works from its arguments alone. The pull and orbit forces take the parts of
 * offset and velocity that lie across up, then steer by spring, damping or wanted speed. On the
 * axis, where no outward direction exists, they return a defined value instead of dividing by
 * zero.
 */
#include "game/elements/wind/WindTornadoMath.h"

namespace Doduva::Bola {

namespace {

constexpr float AtCenter = 1e-4f;  // m: nearer than that there is no outward

Vec3 Across(Vec3 v, Vec3 up) {
  const float square = LengthSquared(up);
  // Dividing by the square lets up have other lengths than 1.
  return square < 1e-10f ? v : v - up * (Dot(v, up) / square);
}

Vec3 Shortened(Vec3 v, float most) {
  const float length = Length(v);
  return length > most ? v * (std::max(most, 0.0f) / length) : v;
}

}  // namespace

float WindTornadoMath::ScaleIn01(float elapsed, float seconds) {
  const float rest = 1 - Ramp01(elapsed, seconds);
  // Half the time gives 1 - 0.25 = 0.75.
  return 1 - rest * rest;
}

bool WindTornadoMath::ShouldReprobe(std::optional<Vec3> lastProbeCenter, Vec3 center, float thresholdMeters) {
  if (!lastProbeCenter) return true;
  const Vec3 way = center - *lastProbeCenter;
  // Height is left out, so a centre that only rises or sinks asks for no new probe.
  return way.x * way.x + way.z * way.z >= thresholdMeters * thresholdMeters;
}

float WindTornadoMath::ColumnLiftAccel(float y, float verticalVelocity, float surfaceY, float targetHeight, float kp,
                                       float kd, float gravity, float maxAccel) {
  // At the target height and at rest this is just gravity, so the body hovers; the lower limit of
  // 0 lets it fall but never pushes it down.
  return Clamp(gravity + kp * (surfaceY + targetHeight - y) - kd * verticalVelocity, 0.0f, std::max(maxAccel, 0.0f));
}

Vec3 WindTornadoMath::PullAcceleration(Vec3 position, Vec3 velocity, Vec3 center, Vec3 up, const Pull& pull,
                                       float ramp01) {
  const Vec3 offset = Across(position - center, up), flat = Across(velocity, up);
  const float radius = Length(offset), ramp = Clamp01(ramp01);
  if (radius <= AtCenter) return Shortened(flat * -pull.kd, pull.maxAccel) * ramp;
  const Vec3 outward = offset / radius;
  // A spring about the rest radius: inside it the push is outward, beyond it inward.
  const float radial = -pull.kp * (radius - pull.restRadius) - pull.kd * Dot(outward, flat);
  return Shortened(outward * radial + Cross(up, outward) * pull.swirlAccel, pull.maxAccel) * ramp;
}

Vec3 WindTornadoMath::OrbitAcceleration(Vec3 position, Vec3 velocity, Vec3 center, Vec3 up, float orbitDegPerSec,
                                        float gain, float ramp01) {
  const Vec3 offset = Across(position - center, up);
  const float radius = Length(offset);
  if (gain <= 0 || radius <= AtCenter) return Zero;
  const Vec3 along = Cross(up, offset / radius);
  // 90 degrees/s at 2 m asks for 3.14 m/s at full ramp.
  const float speed = orbitDegPerSec * DegToRad * Clamp01(ramp01) * radius;
  return along * (gain * (speed - Dot(along, Across(velocity, up))));
}

float WindTornadoMath::HorizontalFalloff(Vec3 position, Vec3 center, Vec3 up, float radius) {
  return Falloff(Length(Across(position - center, up)), radius);
}

Vec3 WindTornadoMath::OutwardHorizontal(Vec3 position, Vec3 center, Vec3 up, Vec3 fallback) {
  // The fallback counts only for a position on the axis, and Forward only when the fallback has
  // nothing across up either.
  for (const Vec3 way : {Across(position - center, up), Across(fallback, up)})
    if (LengthSquared(way) > 1e-6f) return Normalize(way);
  return Forward;
}

}  // namespace Doduva::Bola
