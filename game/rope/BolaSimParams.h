// How the rope of one throw behaves. The launcher fills it from the bola's tuning and the level's rules.
// Metres, seconds, degrees; damping is the share of the velocity kept in 0.01 s.
#pragma once

#include "engine/base/Curve.h"
#include "engine/base/Maths.h"
#include "game/rope/coil/ChiralityMode.h"
#include "game/rope/loop/DownedWrapArm.h"
#include "game/rope/coil/WrapAxisMode.h"

namespace Doduva::Bola::Sim {

struct BolaSimParams {
  static constexpr float ReferenceSubDt = 0.01f;  // s, the step for which the dampings are given

  // ---- Flight ----
  float flightSpeed = 12.0f;
  float spinTipSpeed = 14.0f;        // of the weights, as long as half the cord is within the cap
  float spinRadiusCap = 1.2f;        // longer cords spin no slower than this radius would
  int spinPulsesPerRev = 1;          // swishes heard in a turn
  int wrapPulsesPerTurn = 1;         // and slaps in a turn of the wrap
  float straightenRate = 0.12f;      // share of the way that the rope is drawn straight, a substep
  float straightenRampTime = 0.25f;  // until it is drawn that hard
  float maxFlightDistance = 25.0f;

  // ---- Rope ----
  int verletIterations = 8;  // twice as many while wrapping
  int verletSubsteps = 2;
  float damping = 0.96f;
  float gravityFree = 9.81f;  // on loose rope; the flight itself is straight
  float boundTailDamping = 0.95f;
  float ropeRadius = 0.015f;

  // ---- Shape of the wrap ----
  ChiralityMode chirality = ChiralityMode::Physical;
  float pitchMin = 0.0053f;      // m climbed per radian
  float pitchMaxFactor = 0.35f;  // of the wrap's radius
  float pitchMaxAbs = 0.012f;    // 0: no such limit
  float dangleReserve = 0.25f;   // cord left hanging at each side, for a target of half a metre radius
  float maxTurnsPerSide = 3.0f;
  float wrapCordScale = 1.0f;    // wraps as if the cord were this much longer
  float minSideLength = 0.35f;   // cord at each side of the hit, at least
  bool fullBodyWrap = true;      // covers the whole target with coils, however short the cord
  float coilSpacing = 0.1f;      // of such a wrap, for a target of half a metre radius
  int maxWrapTurnsPerSide = 12;  // and its limit

  // ---- Course of the wrap ----
  float tangentialSpeedFloor = 4.0f;
  Engine::Vec2 wrapDurationClamp{0.15f, 0.6f};  // shortest, longest
  float commitBlendTime = 0.06f;                // in which a point of the rope slides onto the coil
  bool weightAnchorFix = false;                 // puts every coil exactly in place in the end
  float freeTailSteer = 0.15f;                  // share of the way that loose rope is led toward the coil, a substep
  float whipCrackAngularSpeed = 45.0f;          // rad/s of the end whipping round
  float hitstopDuration = 0.04f;
  float cinchAmount = 0.0075f;  // that the coils tighten
  Engine::Curve cinchCurve;     // how, over the settle 0..1; fast first when unset
  float settleDuration = 0.5f;
  float flightMomentumResidual = 0.25f;  // share of the forward speed that the rope keeps at the hit
  WrapAxisMode wrapAxisMode = WrapAxisMode::Continuous;

  // ---- Bounces ----
  bool bounceEnabled = false;   // a stroke along the target doesn't wrap it
  float bounceTiltDeg = 55.0f;  // from this angle between the stroke's axis and the target's
  float bounceSpeedFactor = 0.35f;
  float bounceSpinFactor = 0.3f;
  float bounceUpSpeed = 3.5f;
  float bounceGravity = 5.0f;
  float bounceLifetime = 1.2f;
  float clusterRadiusFactor = 1.2f;  // reach for a better target beside, in half cords

  // ---- Untidy coils ----
  float jitterRadius = 0;
  float jitterPhaseRad = 0;   // radians
  float jitterPitchFrac = 0;  // share of the pitch

  // ---- Rules of the level ----
  bool envHitEnabled = false;            // walls and floor stop the flight; the view looks for them
  bool physicsFallEnabled = false;       // a rope that missed falls to the floor instead of vanishing
  float envFloorGraceDistance = 0;       // that it may skim along a floor before it bounces; 0: none
  bool singleWrapBand = false;           // one compact band of coils, round the hit
  bool verticalStrokeClampWrap = false;  // a stroke along the target wraps it all the same: leaned across
  bool verticalStrokeLoopWrap = false;   // or lengthwise, in a vertical loop
  bool verticalLoopTangle = false;       // whose ends tangle round the limbs
  bool tiltBlendTangle = false;          // slanted strokes leave slanted coils and tangled ends

  // ---- Slanted coils ----
  float tiltBlendCleanDeg = 10.0f;  // none up to here
  float tiltBlendFullDeg = 45.0f;   // full from here
  float tiltBlendTurnTiltDeg = 25.0f;
  float tiltBlendJitterScale = 2.0f;
  float tiltBlendCatchMinW = 0.7f;  // from this weight the ends catch on a limb
  float clusterTiltBlendScale = 1.0f;
  float clusterTiltBlendMaxSwing = 0.15f;
  int clusterTiltBlendMaxLoops = 2;

  // ---- Strokes along the target ----
  float clampWrapTiltDeg = 44.0f;  // from the target's axis
  DownedWrapArm downedWrap = DownedWrapArm::None;
  float downedAlignTiltDeg = 30.0f;  // from a lying body's axis

  // ---- The fall of a rope that missed ----
  float envBounceRestitution = 0.45f;
  float envBounceMinNormalSpeed = 0.8f;
  float missedFallEndDrag = 0.2f;             // 1/s, of the weights
  float missedFallRopeDrag = 1.2f;            // 1/s, of the rope between
  float missedFallEndConstraintMass = 12.0f;  // a weight against a point of the rope
  float missedFallFloorRestitution = 0.65f;
  float missedFallFloorBounceMinSpeed = 1.8f;  // a slower weight slides
  float missedFallBounceNoise = 0.25f;         // share of the speed thrown aside
  float envBounceNoise = 0.35f;
  float noiseSeed = 0;
  float missedFallSettleSpeed = 0.2f;  // slower is still
  int missedFallSettleFrames = 10;     // steps of stillness until it freezes
  float missedFallMaxDuration = 6.0f;
  int missedFallSubsteps = 8;
  float missedFallReleaseSpeedScale = 1.0f;
  float missedFallAirborneEndConstraintMass = 0.25f;  // a weight while the rope sags
  float missedFallReleaseNoise = 0.3f;
  float missedFallEndDragAsymmetry = 0;     // 0..0.95: one weight is held back more
  float missedFallEndConvergeSpeed = 0;     // of the weights toward each other
  float missedFallAirborneCompression = 0;  // 0..1, how far a sagging rope resists being pushed together
  bool missedFallSagOnBounce = true;
  float missedFallSagFloorApproach = 0;   // above the floor, where the sagging ends
  float missedFallSagFloorLookahead = 0;  // or this long before the weights touch it
  bool missedFallSagBetweenBounces = true;
  int missedFallSagContactHoldSubsteps = 8;  // stiff for so long after each touch
};

}  // namespace Doduva::Bola::Sim
