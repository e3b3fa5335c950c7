// What the launcher reckons from a stroke and from the tuning; no scene needed.
#include "engine/picture/Camera.h"
#include "game/rope/BolaSimParams.h"
#include "game/rope/coil/ArcLengths.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

float BolaLauncher::MapDrawLengthToCord(float pixels, float screenHeight, const BolaConfig& config) {
  const float share = pixels / std::max(screenHeight, 1.0f);
  const float span = std::max(config.drawLenNormMax - config.drawLenNormMin, 1e-4f);
  return Lerp(config.cordLengthMin, config.cordLengthMax, (share - config.drawLenNormMin) / span);
}

Vec3 BolaLauncher::ToDrawPlane(const Camera& camera, Vec2 screenPoint, float distance) {
  const LineRay ray = camera.ScreenRay(screenPoint);
  // The distance is measured along the camera's forward, so rays off the centre must go further to
  // end on the same plane: at 60 degrees the dot is 0.5, and a distance of 10 becomes 20 along the
  // ray. The floor of 0.1 holds the stretch to ten times.
  return ray.At(distance / std::max(Dot(ray.direction, camera.Owner().Forward()), 0.1f));
}

BolaLauncher::SpinBasis BolaLauncher::ComputeSpinBasis(Vec3 flightDirection, Vec3 strokeDirection, Vec3 cameraRight,
                                                       float tiltDeg) {
  constexpr float parallel = 1e-6f;  // squared length of a cross product
  const Vec3 rope = Normalize(LengthSquared(strokeDirection) > 1e-8f ? strokeDirection : cameraRight);
  Vec3 axis = Cross(flightDirection, rope);
  // Flight along the rope leaves no cross product to normalise. Up serves instead, and Right where
  // the rope itself is vertical.
  if (LengthSquared(axis) < parallel) axis = Cross(rope, Up);
  if (LengthSquared(axis) < parallel) axis = Cross(rope, Right);
  const Vec3 tiltAxis = Dot(cameraRight, rope) < 0 ? -rope : rope;  // the same side shows, whichever way it was drawn
  // Turning about the rope keeps the axis square to it. A stroke drawn backwards negates rope and
  // axis but not tiltAxis, so the plane stays the same and just the sense of the spin changes.
  return {rope, AngleAxis(tiltDeg, tiltAxis) * Normalize(axis)};
}

std::vector<Vec3> BolaLauncher::ResampleEvenly(std::span<const Vec3> polyline, int count) {
  std::vector<Vec3> even(static_cast<std::size_t>(count), polyline.empty() ? Zero : polyline.front());
  Sim::ArcLengths arcs(polyline.size());
  for (std::size_t i = 1; i < polyline.size(); ++i) arcs.Add(Distance(polyline[i - 1], polyline[i]));
  // No length, as with an empty line or one repeated point: every place keeps the first point, or
  // Zero.
  if (arcs.Total() < 1e-6f) return even;
  for (int i = 1; i < count; ++i) {
    // Points 0, 1 and 4 m along a line, resampled to three, give 0, 2 and 4: the middle one lies a
    // third of the way into the second piece. A count of 1 skips the loop, and with it a division
    // by zero.
    const auto [piece, t] = arcs.Locate(arcs.Total() * static_cast<float>(i) / static_cast<float>(count - 1));
    const auto before = static_cast<std::size_t>(piece);
    even[static_cast<std::size_t>(i)] = Lerp(polyline[before], polyline[before + 1], t);
  }
  return even;
}

// As tuned, but for what would break the rope or hang the game.
Sim::BolaSimParams BolaLauncher::ToSimParams(const BolaConfig& config) {
  constexpr int MostRounds = 50;
  Sim::BolaSimParams params{config};
  params.spinPulsesPerRev = std::max(config.spinSePulsesPerRev, 1);
  params.wrapPulsesPerTurn = std::max(config.wrapSePulsesPerTurn, 1);
  params.cinchAmount = config.cinchAmountFactor * config.ropeRadius;
  params.weightAnchorFix = ResolveBolaWeightAnchorFix(config.bolaWeightAnchorFix);
  if (ResolveWrapFxV2(&config)) {
    params.jitterRadius = std::max(config.wrapFxJitterRadius, 0.0f);
    params.jitterPhaseRad = std::max(config.wrapFxJitterPhaseDeg, 0.0f) * DegToRad;
    params.jitterPitchFrac = std::max(config.wrapFxJitterPitchFrac, 0.0f);
  }

  // Corrected in place through pointers, after the constructor has filled the fields; negative
  // values become 0 and the others stay.
  for (float* notNegative :
       {&params.tiltBlendTurnTiltDeg, &params.clusterTiltBlendMaxSwing, &params.envBounceNoise,
        &params.missedFallEndDragPerSec, &params.missedFallRopeDragPerSec, &params.missedFallFloorRestitution,
        &params.missedFallBounceNoise, &params.missedFallReleaseSpeedScale, &params.missedFallReleaseNoise,
        &params.missedFallEndConvergeSpeed, &params.missedFallSagFloorApproach, &params.missedFallSagFloorLookahead})
    *notNegative = std::max(*notNegative, 0.0f);
  params.tiltBlendJitterScale = std::max(params.tiltBlendJitterScale, 1.0f);
  params.clusterTiltBlendScale = Clamp01(params.clusterTiltBlendScale);
  params.clusterTiltBlendMaxLoops = std::max(params.clusterTiltBlendMaxLoops, 0);

  params.missedFallEndConstraintMass = std::max(params.missedFallEndConstraintMass, 1.0f);
  params.missedFallAirborneEndConstraintMass = std::max(params.missedFallAirborneEndConstraintMass, 0.01f);
  // A tuned 0 becomes 1, and 200 becomes 50.
  params.missedFallSubsteps = Clamp(params.missedFallSubsteps, 1, MostRounds);
  params.verletSubsteps = std::min(params.verletSubsteps, MostRounds);
  params.verletIterations = std::min(params.verletIterations, MostRounds);
  params.missedFallEndDragAsymmetry = Clamp(params.missedFallEndDragAsymmetry, 0.0f, 0.95f);
  params.missedFallAirborneCompression = Clamp01(params.missedFallAirborneCompression);
  params.missedFallSagContactHoldSubsteps = std::max(params.missedFallSagContactHoldSubsteps, 0);
  // A weight that still bounces must not count as still.
  params.missedFallFloorBounceMinSpeed =
      std::max(params.missedFallFloorBounceMinSpeed, 2 * params.missedFallSettleSpeed);
  return params;
}

}  // namespace Doduva::Bola
