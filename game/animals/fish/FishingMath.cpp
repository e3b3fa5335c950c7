/*
 * Stateless arithmetic for a fish on a line: which phase follows, where it should swim and how
 * fast it may turn, plus the random dealing of catches and looks. HookedFish and HeavyCatch keep
 * the state, pass it in and act on the result. Negative clearances and counts are taken as zero,
 * and directions too short to normalize fall back to a fixed one or to zero.
 */
#include "game/animals/fish/FishingMath.h"

#include <numeric>

#include "engine/base/Random.h"

namespace Doduva {

namespace {
// Over the ground, unit; zero when it has none.
Vec3 Level(Vec3 v) { return LengthSquared(Flat(v)) < 1e-6f ? Zero : Normalize(Flat(v)); }
Vec3 LevelOrForward(Vec3 v) { return Level(v) == Zero ? Forward : Level(v); }
// A negative count would turn into a huge size here, so it becomes an empty list instead.
std::size_t Places(int count) { return static_cast<std::size_t>(std::max(count, 0)); }
}  // namespace

// Goes at most one phase further per call and looks just at the signal that the current phase
// waits for; DragDone during PullOut changes nothing. Landed and Submerged are final.
HookedFishPhase FishingMath::NextPhase(HookedFishPhase phase, FishKind kind, PhaseSignals signals) {
  using enum HookedFishPhase;
  switch (phase) {
    case Swimming:
      return !signals.FishermanBound ? phase : kind == FishKind::Heavy ? PullOut : Reeling;
    case Reeling:
      return signals.ReelDone ? Landed : phase;
    case PullOut:
      return signals.PastShore ? DragSurface : phase;
    case DragSurface:
      return signals.DragDone ? DiveDown : phase;
    case DiveDown:
      return signals.Submerged ? Submerged : phase;
    default:
      return phase;
  }
}

float FishingMath::ReelLength(float t01, float from, float to) { return std::max(SmoothStep(from, to, t01), 0.05f); }

Vec3 FishingMath::CircleSwimPoint(Vec3 center, float radius, float azimuthRad, float y) {
  return {center.x + std::cos(azimuthRad) * radius, y, center.z + std::sin(azimuthRad) * radius};
}

// The derivative of CircleSwimPoint by the azimuth, so it fits an azimuth that grows. At 0 the
// point lies toward +x and the tangent is +z; clockwise turns it round.
Vec3 FishingMath::CircleSwimTangent(float azimuthRad, bool clockwise) {
  return Vec3{-std::sin(azimuthRad), 0, std::cos(azimuthRad)} * (clockwise ? -1.0f : 1.0f);
}

// The normal has to be level and of unit length, or the push off the shore would miss its distance
// and change the height.
Vec3 FishingMath::ClampSwimPoint(Vec3 point, Vec3 shoreNormal, float shoreDistance, float shoreClearance,
                                 float waterSurfaceY, float surfaceClearance, float waterFloorY, float floorClearance) {
  const float least = shoreDistance + std::max(shoreClearance, 0.0f);
  point += shoreNormal * std::max(least - Dot(point, shoreNormal), 0.0f);
  const float bottom = waterFloorY + std::max(floorClearance, 0.0f);
  const float top = waterSurfaceY - std::max(surfaceClearance, 0.0f);
  // Shallow water can leave no room between the clearances. With the surface at 0, the floor at
  // -0.4 and 0.3 for both, top is -0.3 and bottom -0.1, so it swims at -0.2.
  point.y = bottom > top ? (top + bottom) / 2 : Clamp(point.y, bottom, top);
  return point;
}

Vec3 FishingMath::LandingSteerDirection(Vec3 position, Vec3 landingPoint, float deadZone) {
  const Vec3 way = Flat(landingPoint - position);
  const float distance = Length(way);
  return distance < 1e-4f || distance <= deadZone ? Zero : way / distance;
}

float FishingMath::ShockFloatY(float fromY, float waterSurfaceY, float clearance, float t01) {
  const float target = waterSurfaceY - std::max(clearance, 0.0f);
  return fromY >= target ? fromY : SmoothStep(fromY, target, t01);
}

float FishingMath::DivePitchDeg(float currentY, float targetY, float horizontalSpeed, float maxPitchDeg) {
  // Speed stands in for the level distance, so the pitch would reach the depth in about a second:
  // 1 m down at 2.5 m/s gives some 22°.
  return Clamp(std::atan2(currentY - targetY, std::max(horizontalSpeed, 0.01f)) * RadToDeg, -maxPitchDeg, maxPitchDeg);
}

// Turns by at most maxDegPerSec * dt, 5.2° at 260°/s and 0.02 s. The angle returned is the one
// before this turn, which TurnSpeedScale takes to slow down in bends.
FishingMath::Steering FishingMath::SteerHeading(Vec3 heading, Vec3 desired, float maxDegPerSec, float dt) {
  const Vec3 from = LevelOrForward(heading), to = Level(desired);
  if (to == Zero) return {from, 0};
  const float angle = SignedAngle(from, to, Up);
  const float most = std::max(maxDegPerSec, 0.0f) * std::max(dt, 0.0f);
  return {Normalize(AngleAxis(Clamp(angle, -most, most), Up) * from), angle};
}

float FishingMath::TurnSpeedScale(float signedAngleDeg, float minScale) {
  return Lerp(1.0f, Clamp01(minScale), std::abs(signedAngleDeg) / 90);
}

// The drift is a slope: 0.3 gives a unit lane of about 0.96 along and 0.29 out to sea. Should the
// two cancel out, it runs straight along.
Vec3 FishingMath::EscapeLaneDir(Vec3 alongDir, Vec3 offshoreDir, float offshorePerAlong) {
  const Vec3 along = LevelOrForward(alongDir);
  if (std::abs(offshorePerAlong) < 1e-6f) return along;
  const Vec3 lane = along + Level(offshoreDir) * offshorePerAlong;
  return Length(lane) < 1e-3f ? along : Normalize(lane);
}

Vec3 FishingMath::EscapeLaneWeavePoint(Vec3 center, Vec3 laneDir, float s, float amplitude, float wavelength,
                                       float phaseArc) {
  const Vec3 point = EscapeLanePoint(center, laneDir, s);
  if (amplitude <= 0 || wavelength < 0.001f) return point;
  // The sine is zero at phaseArc, so a weave begun there starts on the lane's middle. With a
  // wavelength of 6 it is at full amplitude 1.5 m later.
  return point + Normalize(Cross(Up, Flat(laneDir))) * (amplitude * std::sin(2 * Pi / wavelength * (s - phaseArc)));
}

float FishingMath::WeaveLateralAccel(float speed, float amplitude, float wavelength) {
  if (amplitude <= 0 || wavelength < 0.001f) return 0;
  const float turns = 2 * Pi / wavelength * speed;
  // The peak of a sine's second derivative: 2.4 m/s, 0.5 m and a wavelength of 6 m need about 3.2
  // m/s².
  return turns * turns * amplitude;
}

float FishingMath::EscapeLaneOffshoreAt(Vec3 laneDir, Vec3 offshoreDir, float s) {
  return Dot(Level(offshoreDir), Flat(laneDir)) * s;
}

std::vector<bool> FishingMath::AssignCatchKinds(int spotCount, RandomStream& rng) {
  std::vector<bool> heavy(Places(spotCount));
  // Elements of vector<bool> are proxies, which a plain auto& can't bind to.
  for (auto&& one : heavy) one = rng.Below(2) == 1;
  return heavy;
}

std::vector<int> FishingMath::AssignSmallVariants(int spotCount, int variantCount, RandomStream* rng) {
  std::vector<int> variants(Places(spotCount));
  if (variantCount <= 1) return variants;
  // Nothing is drawn from this one when the caller passes a generator, so a seeded caller gets
  // repeatable results.
  RandomStream own(rng ? 0 : Random::ClockSeed());
  for (int& variant : variants) variant = (rng ? *rng : own).Below(variantCount);
  return variants;
}

// Deals from shuffled decks: 5 out of a pool of 3 take one whole deck and two cards of a second.
// The same type can still meet itself where two decks join.
std::vector<int> FishingMath::AssignBodyTypes(int count, int poolSize, RandomStream* rng) {
  std::vector<int> types(Places(count));
  if (poolSize <= 0) return types;
  RandomStream own(rng ? 0 : Random::ClockSeed());
  std::vector<int> deck(Places(poolSize));
  for (std::size_t dealt = 0; dealt < types.size(); dealt += deck.size()) {
    std::iota(deck.begin(), deck.end(), 0);
    // Fisher-Yates: Below(k) may pick the last card itself, which keeps the orders equally likely.
    for (int k = poolSize; k > 1; --k)
      std::swap(deck[static_cast<std::size_t>(k - 1)], deck[static_cast<std::size_t>((rng ? *rng : own).Below(k))]);
    std::copy_n(deck.begin(), std::min(deck.size(), types.size() - dealt), types.begin() + static_cast<long>(dealt));
  }
  return types;
}

}  // namespace Doduva
