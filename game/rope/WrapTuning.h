// How a rope winds round what it has hit, and settles there. Metres and seconds.
#pragma once

#include "engine/base/Curve.h"
#include "engine/base/FieldList.h"
#include "engine/base/Maths.h"
#include "game/rope/coil/ChiralityMode.h"
#include "game/rope/coil/WrapAxisMode.h"

namespace Doduva::Bola::Sim {

struct WrapTuning {
  // ---- Shape
  WrapAxisMode wrapAxisMode = WrapAxisMode::Continuous;
  ChiralityMode chiralityMode = ChiralityMode::Physical;
  float pitchMin = 0.0053f;      // m climbed per radian
  float pitchMaxFactor = 0.35f;  // of the wrap's radius
  float pitchMaxAbs = 0.012f;    // 0: no such limit
  float dangleReserve = 0.25f;   // cord that stays hanging at each side
  float maxTurnsPerSide = 4;
  float wrapCordScale = 4.5f;  // wraps as if the cord were this much longer

  bool fullBodyWrap = true;  // covers the whole target with coils, however short the cord
  float coilSpacing = 0.1f;  // of such a wrap, for a target of half a metre radius
  int maxWrapTurnsPerSide = 12;
  float minSideLength = 0.35f;  // cord at each side of the hit, at least

  // ---- Course
  float tangentialSpeedFloor = 4;  // m/s
  Engine::Vec2 wrapDurationClamp{0.15f, 0.6f};
  float commitBlendTime = 0.06f;         // in which a point of the rope slides onto the coil
  float freeTailSteer = 0.15f;           // share of the way that loose rope is led toward the coil, a step
  float whipCrackAngularSpeed = 45;      // rad/s
  float flightMomentumResidual = 0.25f;  // share of the forward speed that the rope keeps at the hit
  float hitstopDuration = 0.04f;
  float cinchAmountFactor = 2.5f;  // rope radii that the coils tighten
  Engine::Curve cinchCurve{{0, 0}, {0.15f, -0.2f}, {0.45f, 1.2f}, {0.7f, 0.9f}, {1, 1}};  // how, over the settle
  float settleDuration = 0.3f;
  float clusterRadiusFactor = 1.2f;  // reach for a better target beside the one that was hit, in half cords
  FIELDS(wrapAxisMode, chiralityMode, pitchMin, pitchMaxFactor, pitchMaxAbs, dangleReserve, maxTurnsPerSide,
         wrapCordScale, fullBodyWrap, coilSpacing, maxWrapTurnsPerSide, minSideLength, tangentialSpeedFloor,
         wrapDurationClamp, commitBlendTime, freeTailSteer, whipCrackAngularSpeed, flightMomentumResidual,
         hitstopDuration, cinchAmountFactor, cinchCurve, settleDuration, clusterRadiusFactor)
};

}  // namespace Doduva::Bola::Sim
