// The finer wrap. BolaLauncher::ResolveWrapFxV2 tells whether it is on. Metres and seconds.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct WrapFxTuning {
  bool wrapFxV2 = false;
  float wrapFxJitterRadius = 0.015f;  // untidiness from turn to turn
  float wrapFxJitterPhaseDeg = 8;
  float wrapFxJitterPitchFrac = 0.15f;  // below 1.06
  float wrapFxCoilCinchDistance = 0.03f;
  float wrapFxCoilCinchDuration = 0.25f;

  // ---- Coils of a bundle that has landed fit themselves anew
  float wrapFxRefitSpeedThreshold = 0.3f;  // m/s; a slower one has landed
  int wrapFxRefitSettleFrames = 5;
  float wrapFxRefitTimeout = 3;
  float wrapFxRefitBlendDuration = 0.3f;
  float wrapFxRefitMaxInward = 0.35f;
  float wrapFxRefitMaxOutward = 0.05f;

  // ---- or follow its shape
  bool wrapFxClusterFollowEnabled = true;
  int wrapFxFollowHullInterval = 1;   // physics steps
  float wrapFxFollowShrinkRate = 2;   // m/s
  float wrapFxFollowGrowRate = 0.6f;  // m/s
  float wrapFxFollowMaxBias = 0.35f;
  float wrapFxFollowContactFalloff = 0.03f;
  float wrapFxInheritRetightenDuration = 0.4f;
  float wrapFxClusterCinchDepth = 0.03f;
  float wrapFxClusterCinchDuration = 0.3f;

  // ---- Surfaces of lying, curled and bent bodies
  float wrapFxLyingMemberAxisDeg = 45;  // from upright; such a member isn't stood up again
  bool wrapFxCurledAxisEnabled = true;
  float wrapFxCurledAxisMinSpan = 0.3f;
  bool wrapFxCurledBoundClusterReject = true;
  bool wrapFxBodyCurveSurface = true;
  float wrapFxBodyCurveBendThreshold = 0.45f;
  int wrapFxBodyCurveRows = 12;
  float wrapFxBodyCurveHitRadiusMax = 0.6f;
  int wrapFxBodyCurveInterval = 1;  // physics steps
  FIELDS(wrapFxV2, wrapFxJitterRadius, wrapFxJitterPhaseDeg, wrapFxJitterPitchFrac, wrapFxCoilCinchDistance,
         wrapFxCoilCinchDuration, wrapFxRefitSpeedThreshold, wrapFxRefitSettleFrames, wrapFxRefitTimeout,
         wrapFxRefitBlendDuration, wrapFxRefitMaxInward, wrapFxRefitMaxOutward, wrapFxClusterFollowEnabled,
         wrapFxFollowHullInterval, wrapFxFollowShrinkRate, wrapFxFollowGrowRate, wrapFxFollowMaxBias,
         wrapFxFollowContactFalloff, wrapFxInheritRetightenDuration, wrapFxClusterCinchDepth,
         wrapFxClusterCinchDuration, wrapFxLyingMemberAxisDeg, wrapFxCurledAxisEnabled, wrapFxCurledAxisMinSpan,
         wrapFxCurledBoundClusterReject, wrapFxBodyCurveSurface, wrapFxBodyCurveBendThreshold, wrapFxBodyCurveRows,
         wrapFxBodyCurveHitRadiusMax, wrapFxBodyCurveInterval)
};

}  // namespace Doduva::Bola
