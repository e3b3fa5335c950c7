// What the launcher reckons from a stroke and from the tuning; no scene needed.
#include "engine/picture/Camera.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/rope/coil/ArcLengths.h"
#include "game/rope/BolaSimParams.h"

namespace Doduva::Bola {

float BolaLauncher::MapDrawLengthToCord(float pixels, float screenHeight, const BolaConfig& config) {
  const float share = pixels / std::max(screenHeight, 1.0f);
  const float span = std::max(config.drawLenNormMax - config.drawLenNormMin, 1e-4f);
  return Lerp(config.cordLengthMin, config.cordLengthMax, (share - config.drawLenNormMin) / span);
}

Vec3 BolaLauncher::ToDrawPlane(const Camera& camera, Vec2 screenPoint, float distance) {
  const LineRay ray = camera.ScreenRay(screenPoint);
  return ray.At(distance / std::max(Dot(ray.direction, camera.Owner().Forward()), 0.1f));
}

BolaLauncher::SpinBasis BolaLauncher::ComputeSpinBasis(Vec3 flightDirection, Vec3 strokeDirection, Vec3 cameraRight, float tiltDeg) {
  constexpr float parallel = 1e-6f;  // squared length of a cross product
  const Vec3 rope = Normalize(LengthSquared(strokeDirection) > 1e-8f ? strokeDirection : cameraRight);
  Vec3 axis = Cross(flightDirection, rope);
  if (LengthSquared(axis) < parallel) axis = Cross(rope, Up);
  if (LengthSquared(axis) < parallel) axis = Cross(rope, Right);
  const Vec3 tiltAxis = Dot(cameraRight, rope) < 0 ? -rope : rope;  // the same side shows, whichever way it was drawn
  return {rope, AngleAxis(tiltDeg, tiltAxis) * Normalize(axis)};
}

std::vector<Vec3> BolaLauncher::ResampleEvenly(std::span<const Vec3> polyline, int count) {
  std::vector<Vec3> even(static_cast<std::size_t>(count), polyline.empty() ? Zero : polyline.front());
  Sim::ArcLengths arcs(polyline.size());
  for (std::size_t i = 1; i < polyline.size(); ++i) arcs.Add(Distance(polyline[i - 1], polyline[i]));
  if (arcs.Total() < 1e-6f) return even;
  for (int i = 1; i < count; ++i) {
    const auto [piece, t] = arcs.Locate(arcs.Total() * static_cast<float>(i) / static_cast<float>(count - 1));
    const auto before = static_cast<std::size_t>(piece);
    even[static_cast<std::size_t>(i)] = Lerp(polyline[before], polyline[before + 1], t);
  }
  return even;
}

Sim::BolaSimParams BolaLauncher::ToSimParams(const BolaConfig& config) {
  const auto notNegative = [](auto value) { return std::max(value, decltype(value)(0)); };
  Sim::BolaSimParams params;

  params.flightSpeed = config.flightSpeed;
  params.spinTipSpeed = config.spinTipSpeed;
  params.spinRadiusCap = config.spinRadiusCap;
  params.spinPulsesPerRev = std::max(config.spinSePulsesPerRev, 1);
  params.wrapPulsesPerTurn = std::max(config.wrapSePulsesPerTurn, 1);
  params.straightenRate = config.straightenRate;
  params.straightenRampTime = config.straightenRampTime;
  params.maxFlightDistance = config.maxFlightDistance;

  params.verletIterations = config.verletIterations;
  params.verletSubsteps = config.verletSubsteps;
  params.damping = config.damping;
  params.gravityFree = config.gravityFree;
  params.boundTailDamping = config.boundTailDamping;
  params.ropeRadius = config.ropeRadius;

  params.chirality = config.chiralityMode;
  params.pitchMin = config.pitchMin;
  params.pitchMaxFactor = config.pitchMaxFactor;
  params.pitchMaxAbs = config.pitchMaxAbs;
  params.dangleReserve = config.dangleReserve;
  params.maxTurnsPerSide = config.maxTurnsPerSide;
  params.wrapCordScale = config.wrapCordScale;
  params.minSideLength = config.minSideLength;
  params.fullBodyWrap = config.fullBodyWrap;
  params.coilSpacing = config.coilSpacing;
  params.maxWrapTurnsPerSide = config.maxWrapTurnsPerSide;

  params.tangentialSpeedFloor = config.tangentialSpeedFloor;
  params.wrapDurationClamp = config.wrapDurationClamp;
  params.commitBlendTime = config.commitBlendTime;
  params.weightAnchorFix = ResolveBolaWeightAnchorFix(config.bolaWeightAnchorFix);
  params.freeTailSteer = config.freeTailSteer;
  params.whipCrackAngularSpeed = config.whipCrackAngularSpeed;
  params.hitstopDuration = config.hitstopDuration;
  params.cinchAmount = config.cinchAmountFactor * config.ropeRadius;
  params.cinchCurve = config.cinchCurve;
  params.settleDuration = config.settleDuration;
  params.flightMomentumResidual = config.flightMomentumResidual;
  params.wrapAxisMode = config.wrapAxisMode;

  params.bounceEnabled = config.bounceEnabled;
  params.bounceTiltDeg = config.bounceTiltDeg;
  params.bounceSpeedFactor = config.bounceSpeedFactor;
  params.bounceSpinFactor = config.bounceSpinFactor;
  params.bounceUpSpeed = config.bounceUpSpeed;
  params.bounceGravity = config.bounceGravity;
  params.bounceLifetime = config.bounceLifetime;
  params.clusterRadiusFactor = config.clusterRadiusFactor;

  if (ResolveWrapFxV2(&config)) {
    params.jitterRadius = notNegative(config.wrapFxJitterRadius);
    params.jitterPhaseRad = notNegative(config.wrapFxJitterPhaseDeg) * DegToRad;
    params.jitterPitchFrac = notNegative(config.wrapFxJitterPitchFrac);
  }

  params.tiltBlendCleanDeg = config.tiltBlendCleanDeg;
  params.tiltBlendFullDeg = config.tiltBlendFullDeg;
  params.tiltBlendTurnTiltDeg = notNegative(config.tiltBlendTurnTiltDeg);
  params.tiltBlendJitterScale = std::max(config.tiltBlendJitterScale, 1.0f);
  params.tiltBlendCatchMinW = config.tiltBlendCatchMinW;
  params.clusterTiltBlendScale = Clamp01(config.clusterTiltBlendScale);
  params.clusterTiltBlendMaxSwing = notNegative(config.clusterTiltBlendMaxSwing);
  params.clusterTiltBlendMaxLoops = notNegative(config.clusterTiltBlendMaxLoops);
  params.clampWrapTiltDeg = config.verticalStrokeClampTiltDeg;
  params.downedAlignTiltDeg = config.downedAlignTiltDeg;

  params.envBounceRestitution = config.envBounceRestitution;
  params.envBounceMinNormalSpeed = config.envBounceMinNormalSpeed;
  params.missedFallEndDrag = notNegative(config.missedFallEndDragPerSec);
  params.missedFallRopeDrag = notNegative(config.missedFallRopeDragPerSec);
  params.missedFallEndConstraintMass = std::max(config.missedFallEndConstraintMass, 1.0f);
  params.missedFallFloorRestitution = notNegative(config.missedFallFloorRestitution);
  // A weight that still bounces must not count as still.
  params.missedFallFloorBounceMinSpeed = std::max(config.missedFallFloorBounceMinSpeed, 2 * config.missedFallSettleSpeed);
  params.missedFallBounceNoise = notNegative(config.missedFallBounceNoise);
  params.envBounceNoise = notNegative(config.envBounceNoise);
  params.missedFallSettleSpeed = config.missedFallSettleSpeed;
  params.missedFallSettleFrames = config.missedFallSettleFrames;
  params.missedFallMaxDuration = config.missedFallMaxDuration;
  params.missedFallSubsteps = std::max(config.missedFallSubsteps, 1);
  params.missedFallReleaseSpeedScale = notNegative(config.missedFallReleaseSpeedScale);
  params.missedFallReleaseNoise = notNegative(config.missedFallReleaseNoise);
  params.missedFallEndConvergeSpeed = notNegative(config.missedFallEndConvergeSpeed);
  params.missedFallAirborneEndConstraintMass = std::max(config.missedFallAirborneEndConstraintMass, 0.01f);
  params.missedFallEndDragAsymmetry = Clamp(config.missedFallEndDragAsymmetry, 0.0f, 0.95f);
  params.missedFallAirborneCompression = Clamp01(config.missedFallAirborneCompression);
  params.missedFallSagOnBounce = config.missedFallSagOnBounce;
  params.missedFallSagBetweenBounces = config.missedFallSagBetweenBounces;
  params.missedFallSagFloorApproach = notNegative(config.missedFallSagFloorApproach);
  params.missedFallSagFloorLookahead = notNegative(config.missedFallSagFloorLookahead);
  params.missedFallSagContactHoldSubsteps = notNegative(config.missedFallSagContactHoldSubsteps);
  return params;
}

}  // namespace Doduva::Bola
