// Whom a jet of water hits and how hard, how it drives whoever spouts it, and where it lands.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

// up: across it is "horizontal". Gravity is m/s² straight down.
class WaterJetMath {
 public:
  // ---- Aim
  // 0..1, less farther away; 0 outside the cone.
  static float ConeWeight(Vec3 origin, Vec3 dir, Vec3 target, float range, float cosHalfAngle) {
    const Vec3 way = target - origin;
    const float distance = Length(way);
    if (range <= 0 || distance > range) return 0;
    if (distance <= 1e-4f) return 1;
    return Dot(way / distance, DirectionOr(dir, Zero)) < cosHalfAngle ? 0 : 1 - distance / range;
  }
  static Vec3 TiltDown(Vec3 dir, Vec3 up, float degrees);
  static bool ShouldCapture(float exposureSeconds, float thresholdSeconds) {
    return thresholdSeconds <= 0 || exposureSeconds >= thresholdSeconds;
  }
  // m within which a jet that turns once in that time captures whoever stands still.
  static float SweepCaptureRadius(float range, float coneHalfAngleDeg, float duration, float captureSeconds);

  // ---- What it does to whoever spouts it, m/s²
  static Vec3 RecoilDirection(Vec3 jetDir, Vec3 up, Vec3 fallback);  // unit, away from the jet
  // Toward a speed; it never brakes to a stand.
  static Vec3 HorizontalThrustAccel(Vec3 velocity, Vec3 dirH, Vec3 up, float targetSpeed, float gain, float maxAccel);
  static float HopAccel(float currentVy, float targetVy, float gain, float headroom01);  // never down
  // m/s; no limit for a step of 0.
  static Vec3 VelocityStepToward(Vec3 current, Vec3 target, float maxStepPerSec, float dt);

  // ---- A thin stream, thrown in an arc
  static Vec3 JetPointAt(Vec3 origin, Vec3 velocity, float gravity, float t) {
    return origin + velocity * t - Up * (std::max(gravity, 0.0f) * t * t / 2);
  }
  static std::optional<float> TryLandingTime(Vec3 origin, Vec3 velocity, float gravity, float floorY);  // s
  struct Arc {
    float maxLength, segmentLength, maxDrop;  // m
  };
  // Fills both, of equal size, with points and how far along the stream each lies. Gives how many.
  static int BuildJetPath(Vec3 origin, Vec3 velocity, float gravity, const Arc& arc, std::span<Vec3> points,
                          std::span<float> lengths);
  // 0..1, less farther along; for a body that reaches from one target to the other.
  static float TubeWeight(std::span<const Vec3> points, std::span<const float> lengths, Vec3 targetA, Vec3 targetB,
                          float radius, float range);
  struct Closest {
    float squareDistance, along01;  // of the first segment
  };
  static Closest BetweenSegments(Vec3 p1, Vec3 q1, Vec3 p2, Vec3 q2);
  static bool ShouldPlaceJetPuddle(std::span<const Vec3> placed, int maxCount, Vec3 candidate, float spacing);
};

}  // namespace Doduva::Bola
