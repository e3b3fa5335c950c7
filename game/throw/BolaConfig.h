// The tuning of everything about a throw: stroke, rope, flight, wrap, misses, bundles, drop-outs and the effects
// around them. The launcher, the drag line and the game controller of every level share one.
//
// Lengths are metres, times seconds; real seconds are never slowed. A pair is least and greatest.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Assets.h"
#include "engine/core/Layers.h"
#include "game/Names.h"
#include "game/throw/bola/BolaWeightEmissionWave.h"
#include "game/rope/coil/ChiralityMode.h"
#include "game/rope/coil/WrapAxisMode.h"

namespace Engine {
class AudioClip;
class Material;
}  // namespace Engine

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaElementGrantPolicy;
class BolaOfferSchedule;

class BolaConfig : public Asset {
 public:
  // ---- Rope ----
  int ropePointCount = 33;    // of the simulated rope, both ends included
  float cordLengthMin = 2;    // of the shortest stroke
  float cordLengthMax = 3.5f; // of the longest
  float ropeRadius = 0.015f;
  float renderWidth = 0.03f;  // of the drawn rope and of the drag line

  // ---- Rare rope colours ----
  bool rareRopeTintEnabled = false;
  int rareRopeIntervalMin = 20;  // throws from one to the next
  int rareRopeIntervalMax = 30;
  std::vector<Color> rareRopeTints{{1, 0, 0, 1}, {0, 0, 1, 1}, {0, 1, 0, 1}};  // times the style's colour

  // ---- Weights ----
  float weightScale = 0.1f;  // diameter
  Color weightTint;          // times the style's colour

  bool weightTrailEnabled = true;
  float weightTrailTime = 0.25f;  // until a point has faded
  float weightTrailStartWidth = 0.06f;
  float weightTrailEndWidth = 0;
  Color weightTrailColorStart{1, 1, 1, 0.8f};
  Color weightTrailColorEnd{1, 1, 1, 0};
  float weightTrailMinVertexDistance = 0.05f;
  std::shared_ptr<Material> weightTrailMaterial;  // a plain one unless set

  // ---- Blinking while an element burns on the ground ----
  float ropeBlinkFrequency = 4;  // Hz; 0: always at its brightest
  float ropeBlinkMinIntensity = 0.45f;
  float ropeBlinkMaxIntensity = 1.35f;  // 1 is the plain rope

  // ---- Glow of the weights after the bind ----
  bool weightEmissionEnabled = true;
  Color weightEmissionColor{3, 2.6f, 1.6f, 1};
  float weightEmissionColorBlend = 1;  // 0..1 of that colour; 0 pulses the brightness alone
  float weightEmissionMinIntensity = 0.25f;
  float weightEmissionMaxIntensity = 1;
  float weightEmissionFrequency = 3.5f;        // Hz; 0: stands still
  float weightEmissionFrequencyJitter = 0.2f;  // share that bolas differ by
  BolaWeightEmissionWave weightEmissionWave = BolaWeightEmissionWave::Sine;
  Curve weightEmissionCurve;            // one pulse over 0..1, instead of the wave
  float weightEmissionDuration = 1.6f;  // real seconds until it has died down; 0: never
  bool weightEmissionEndColorEnabled = false;  // then it ends in the next colour, not in the material's own
  Color weightEmissionEndColor{0.6f, 0.5f, 0.3f, 1};

  // ---- The stroke ----
  float drawPlaneDistance = 1.2f;  // of drag line and thrown bola, in front of the camera
  float minDrawPixels = 40;        // a shorter stroke is a tap
  float samplePixelSpacing = 8;    // unused
  float drawLenNormMin = 0.15f;    // share of the screen's height that gives the shortest cord
  float drawLenNormMax = 0.8f;     // and the longest

  // ---- Flight ----
  float flightSpeed = 12;        // m/s
  float spinTipSpeed = 14;       // m/s
  float spinRadiusCap = 1.2f;    // longer cords spin no slower than this radius would
  float spinPlaneTiltDeg = 10;   // shows the spinning disk a little from above
  float straightenRate = 0.12f;  // share of the way that the rope is drawn straight, a step
  float straightenRampTime = 0.25f;
  float maxFlightDistance = 25;
  int maxLiveBolas = 3;          // in the air or wrapping; 0: no limit. A level may say otherwise
  float rapidFireWrapSlowMinInterval = 0.9f;  // real seconds between slow motions, where more are allowed than here
  float rapidFireSpinSeMinInterval = 0.2f;    // real seconds between the swishes of all bolas, likewise

  // ---- Rope in motion ----
  int verletIterations = 8;
  int verletSubsteps = 2;
  float damping = 0.96f;
  float gravityFree = 9.81f;  // m/s², on loose rope

  // ---- Shape of the wrap ----
  Sim::WrapAxisMode wrapAxisMode = Sim::WrapAxisMode::Continuous;
  Sim::ChiralityMode chiralityMode = Sim::ChiralityMode::Physical;
  float pitchMin = 0.0053f;      // m climbed per radian
  float pitchMaxFactor = 0.35f;  // of the wrap's radius
  float pitchMaxAbs = 0.012f;    // 0: no such limit
  float dangleReserve = 0.25f;   // cord that stays hanging at each side
  float maxTurnsPerSide = 4;
  float wrapCordScale = 4.5f;    // wraps as if the cord were this much longer

  bool fullBodyWrap = true;      // covers the whole target with coils, however short the cord
  float coilSpacing = 0.1f;      // of such a wrap, for a target of half a metre radius
  int maxWrapTurnsPerSide = 12;
  float minSideLength = 0.35f;   // cord at each side of the hit, at least
  float tangentialSpeedFloor = 4;               // m/s
  Vec2 wrapDurationClamp{0.15f, 0.6f};
  float commitBlendTime = 0.06f;                // in which a point of the rope slides onto the coil
  float freeTailSteer = 0.15f;                  // share of the way that loose rope is led toward the coil, a step
  float whipCrackAngularSpeed = 45;             // rad/s
  float flightMomentumResidual = 0.25f;         // share of the forward speed that the rope keeps at the hit

  // ---- Strokes along the target ----
  bool bounceEnabled = true;      // they don't wrap it
  float bounceTiltDeg = 55;       // from this angle between the stroke's axis and the target's
  float bounceSpeedFactor = 0.35f;
  float bounceSpinFactor = 0.3f;
  float bounceUpSpeed = 3.5f;     // m/s
  float bounceGravity = 5;        // m/s²
  float bounceLifetime = 1.2f;
  float verticalStrokeClampTiltDeg = 44;  // or they wrap it leaned across, this far from its axis,
  float downedAlignTiltDeg = 30;          // a lying body this far,
  bool verticalLoopBoundRagdoll = true;   // or lengthwise; the person then hangs limp but for head and shins

  // Slanted coils with tangled ends
  float tiltBlendCleanDeg = 10;     // none up to here
  float tiltBlendFullDeg = 45;      // full from here
  float tiltBlendTurnTiltDeg = 25;  // of single turns
  float tiltBlendJitterScale = 2;   // on the untidiness of the coils
  float tiltBlendCatchMinW = 0.7f;  // 0..1: from here the ends catch on a limb; above 1 never
  float clusterTiltBlendScale = 1;  // 0..1, on bundles
  float clusterTiltBlendMaxSwing = 0.15f;
  int clusterTiltBlendMaxLoops = 2;

  // ---- Whom the stroke was drawn over ----
  float aimIntentLineMarginNorm = 0.02f;   // share of the screen's height that it may pass beside
  float aimIntentOnScreenMin = 0;          // a person counts as seen when a larger share of the body is
  float aimIntentRapidFireSeconds = 0.5f;  // real seconds after a throw in which the next one wraps whom it meets

  // ---- Loose bodies in the way ----
  bool obstacleHitEnabled = true;
  LayerMask obstacleHitMask{Layers::All};
  float obstacleHitRadius = 0.25f;  // of the bola
  float obstacleHitImpulse = 2;     // N·s

  // ---- Special bolas ----
  // Levels and tables store places in these lists, counted from 1: only ever append.
  std::vector<std::shared_ptr<BolaElementDefinition>> bolaElements;
  int bolaElementIndex = 0;  // of every shot; 0: none
  std::vector<std::shared_ptr<BolaElementGrantPolicy>> bolaGrantPolicies;  // which shots are special
  int bolaGrantPolicyIndex = 0;      // 0: all or none
  bool bolaWeightAnchorFix = false;  // the weights snap onto the wrap when the bind completes

  bool bolaEquipModeEnabled = false;  // offers after clears hand out bolas that stay equipped
  std::shared_ptr<BolaOfferSchedule> bolaOfferSchedule;  // none: no offers

  bool bolaAmmoEnabled = false;
  int bolaAmmoInitial = 5;
  int bolaAmmoMax = 99999;
  int bolaAmmoRewardGrant = 5;  // for the first advert, one more for each further one
  int bolaAmmoUnlimitedBindThreshold = 10000;
  bool bolaAmmoRewardDevBypass = false;  // for developers: refills without adverts
  float bolaUiSlowScale = 0.2f;          // time scale while the menu of bolas is open
  float bolaUiSlowRamp = 0.15f;

  // ---- Misses ----
  bool bolaMissPhysics = false;  // a missed bola falls as a rope and stays on the floor
  float envHitRadius = 0.05f;    // of the bola against floors and walls: small, so that only its middle touches
  LayerMask envHitMask{Layers::All};
  bool bolaFloorGrace = false;         // a bola that touches the floor slides on and may still wrap
  float envFloorGraceDistance = 1.2f;  // so far
  float envBounceRestitution = 0.45f;
  float envBounceMinNormalSpeed = 0.8f;  // m/s
  float missedFallEndDragPerSec = 0.2f;
  float missedFallRopeDragPerSec = 1.2f;
  float missedFallEndConstraintMass = 12;  // a weight against a point of the rope
  float missedFallFloorRestitution = 0.65f;
  float missedFallFloorBounceMinSpeed = 1.8f;  // m/s; a slower weight slides
  float missedFallBounceNoise = 0.25f;         // share of the speed thrown aside
  float envBounceNoise = 0.35f;
  float missedFallSettleSpeed = 0.2f;  // m/s; slower is still
  int missedFallSettleFrames = 10;
  float missedFallMaxDuration = 6;
  float missedWeightScale = 0.6f;  // that the weights shrink to
  float missedWeightShrinkTime = 0.15f;
  int missedFallSubsteps = 8;
  float missedFallReleaseSpeedScale = 1;
  float missedFallOffscreenCullMargin = 0.15f;  // share of the screen beyond which it vanishes; negative: never
  float missedFallCullDepthBelowCamera = 25;    // 0: never
  float missedFallCullBelowFloor = 2;           // 0: never
  float missedFallAirborneEndConstraintMass = 0.25f;
  float missedFallReleaseNoise = 0.3f;
  float missedFallEndDragAsymmetry = 0;
  float missedFallEndConvergeSpeed = 0;  // m/s
  float missedFallAirborneCompression = 0;
  bool missedFallSagOnBounce = true;
  float missedFallSagFloorApproach = 0;
  float missedFallSagFloorLookahead = 0.12f;
  bool missedFallSagBetweenBounces = true;
  int missedFallSagContactHoldSubsteps = 8;
  bool missedFallFloorProbeSticky = true;  // where no floor is found, the last one counts
  float missedFallFloorProbeDistance = 60;

  // ---- The bind ----
  float hitstopDuration = 0.04f;
  float cinchAmountFactor = 2.5f;  // rope radii that the coils tighten
  Curve cinchCurve{{0, 0}, {0.15f, -0.2f}, {0.45f, 1.2f}, {0.7f, 0.9f}, {1, 1}};  // how, over the settle
  float settleDuration = 0.3f;
  float boundToCompleteDelay = 1;  // from the last bind to the end of the level
  float toppleImpulse = 4;         // on a bound cylinder, N·s

  // ---- People who leave the play ----
  float offscreenForfeitSeconds = 3;       // out of sight, once they have been seen
  float offscreenForfeitMargin = 0.1f;     // share of the screen beyond its edges that counts as seen
  float offscreenForfeitFallDepth = 30;    // below the camera
  float offscreenForfeitFallSeconds = 1;
  float offscreenForfeitFarDistance = 30;  // from the camera; 0: never too far
  float offscreenForfeitFarSeconds = 2;

  float downedForfeitSeconds = 4;           // lying down
  float downedForfeitNoRecoverSeconds = 0;  // for those who can't get up any more; negative: never
  float downedForfeitTiltDeg = 60;          // from upright, that counts as lying
  float downedForfeitBindGraceSeconds = 3;  // after a wrap has begun, in which it doesn't
  Ref<SceneObject> downedForfeitStunFx;     // stars over their heads; none: no stars
  float downedForfeitStunHeight = 0.3f;
  float downedForfeitStunScale = 0.45f;

  // ---- Loose ends of a bound rope ----
  bool boundTailSwayEnabled = true;
  float boundTailDamping = 0.95f;

  // ---- Sounds ----
  std::shared_ptr<AudioClip> spinSe;
  float spinSeVolume = 1;
  int spinSePulsesPerRev = 1;
  bool spinSeAutoPitch = true;         // higher the faster it spins
  float spinSeReferenceRevPerSec = 2;  // swishes a second at pitch 1
  float spinSePitchMul = 1;
  Vec2 spinSePitchClamp{0.5f, 3};
  float spinSePitchJitter = 0.05f;
  float spinSeMinInterval = 0;
  std::shared_ptr<AudioClip> wrapSe;
  float wrapSeVolume = 1;
  int wrapSePulsesPerTurn = 2;
  float wrapSePitchStart = 1;
  float wrapSePitchEnd = 2;
  float wrapSePitchJitter = 0;
  std::shared_ptr<AudioClip> bounceSe;
  float bounceSeVolume = 1;
  Ref<SceneObject> bounceEffectPrefab;
  float bounceEffectLifetime = 2;
  std::shared_ptr<AudioClip> purchaseSe;
  float purchaseSeVolume = 1;
  std::shared_ptr<AudioClip> shopSwitchSe;
  float shopSwitchSeVolume = 1;
  std::shared_ptr<AudioClip> shopOpenSe;
  float shopOpenSeVolume = 1;

  // ---- Effects while drawing ----
  float drawFxArmDelay = 0.15f;    // real seconds that the finger is down before they set in; swipes stay without
  float drawFxArmMinDragRatio = 0; // share of the screen's height that it must have moved, too

  bool drawSlowEnabled = true;
  float drawSlowScale = 0.4f;
  float drawSlowRampTime = 0.08f;  // real seconds, like all ramps here
  bool wrapSlowEnabled = true;     // and once more when a wrap begins
  float wrapSlowScale = 0.35f;
  float wrapSlowDuration = 0.5f;   // real seconds, without its ramps
  float wrapSlowRampInTime = 0.05f;
  float wrapSlowRampOutTime = 0.15f;
  bool slowMoEmphasisEnabled = true;  // zoom and dark corners
  float slowMoZoomFovDelta = 6;       // degrees
  float slowMoVignetteAlpha = 0.45f;
  float slowMoEmphasisRampInTime = 0.12f;
  float slowMoEmphasisRampOutTime = 0.18f;

  bool drawDimEnabled = true;  // of everything but the targets
  float drawDimAmount = 0.7f;
  Color drawDimColor{0, 0, 0, 1};
  float drawDimRampInTime = 0.12f;
  float drawDimRampOutTime = 0.18f;
  bool drawOutlineEnabled = true;     // round the targets
  float drawOutlineWidthPx1080 = 3;   // pixels on a screen 1080 high
  Color drawOutlineColor{1, 1, 1, 1};
  float drawOutlineAlpha = 1;
  float drawOutlineDepthBias = 0;     // negative: toward the camera

  bool drawCameraLeanEnabled = true;  // toward the side at which the finger is held
  float drawLeanMaxYaw = 6;           // degrees
  float drawLeanMaxPitch = 0;         // degrees
  float drawLeanEdgeZone = 0.75f;     // from here on, 0 the middle and 1 the edge of the screen
  float drawLeanPanSpeed = 12;        // degrees/s
  float drawLeanReturnTime = 0.2f;    // real seconds
  float drawTrackMaxOffset = 1.5f;    // where the camera slides along instead
  float drawTrackFollowTime = 0.18f;
  float drawTrackStartAnchorDepth = 10;  // at which the stroke's start stays put in the scene meanwhile

  // ---- Bundles: several targets bound by one throw ----
  bool clusterBindEnabled = true;
  float clusterRadiusFactor = 1.2f;            // reach, in half cords
  float clusterHitHeightMargin = 0.35f;        // that the hit may lie above or below a body
  float clusterMemberAxisToleranceDeg = 50;    // a body leaning further from the bundle's axis is left out
  float clusterAnchorVerticalEpsDeg = 20;      // pillars lean less than this, beams more
  float clusterAnchorMemberAxisToleranceDeg = 90;  // as above, for beams
  float clusterAnchorGrabRadius = 1.2f;        // reach round a beam, at most

  // Bound to a beam
  float clusterAnchorAlignKp = 60;  // 1/s², turns the bodies along it; 0: not
  float clusterAnchorAlignKd = 12;  // 1/s
  float clusterAnchorAlignMaxAccel = 30;  // rad/s²
  float clusterAnchorAlignConvergeDeg = 15;
  float clusterAnchorCenterOffset = 0.12f;  // of the wrap's middle, toward the side that was hit
  float clusterAnchorCoilSpacing = 0.25f;
  float clusterAnchorBodyRadiusScale = 0.6f;
  float clusterAnchorJointSlack = 0.05f;

  // The pull together
  float clusterRadiusMargin = 0.04f;  // of the coils round the members
  float clusterMinRadius = 0.2f;
  float clusterPullKp = 60;        // 1/s²
  float clusterPullKd = 8;         // 1/s
  float clusterPullMaxAccel = 40;  // m/s²
  Curve clusterPullCurve{{0, 0}, {0.5f, 1}, {1, 1}};  // strength over the wrap's progress
  float clusterBalanceDuringPull = 0.25f;  // of the members, 0..1
  float clusterBalanceDuringSettle = 0.55f;
  float clusterJointSlack = 0.15f;
  float clusterWrapTurns = 3;  // of both sides together; 0: as many as the cord gives
  float clusterCoilSpacing = 0.032f;
  float clusterSettleDuration = 0.85f;  // at most; negative: like single targets
  float clusterSettleMinDuration = 0.3f;
  float clusterSettleConvergeSpeed = 0.15f;  // m/s; slower members have come to rest

  // Bound to a pillar
  float clusterPillarConvergeKp = 30;  // 1/s², gathers the bodies at the side that was hit; 0: not
  float clusterPillarAngularSlackDeg = 15;
  float clusterPillarHoldGain = 0.35f;  // share of the pull that stays
  float clusterPillarRestStandoff = 0.05f;
  float clusterPillarHipsContactOffset = 0.24f;  // of the hips behind the pillar's surface

  // Shape of the coils
  float clusterAxisMaxTiltDeg = 25;       // toward the throw's own axis; below bounceTiltDeg
  bool clusterHullSurfaceEnabled = true;  // round the true outline, not a circle
  float clusterHullGrowRate = 0.6f;       // m/s; it shrinks at once
  bool clusterRowContourEnabled = true;   // outline of the bodies row by row, not one circle each
  int clusterHullZRows = 9;

  // Bound to each other alone
  float clusterMembersOnlyRestRadius = 0.15f;
  float clusterMembersOnlyRadiusMargin = 0.05f;
  float clusterMembersOnlyMinRadius = 0.12f;
  float clusterMembersOnlyPullBoost = 1.5f;
  float clusterMembersOnlyJointSlack = 0.05f;
  float clusterMembersOnlyAngularSlackDeg = 20;  // 0: the trunks can't turn
  float clusterMembersOnlyAnchorMass = 10;       // kg, of the body that joins them
  float clusterMembersOnlyAnchorDrag = 2;        // 1/s
  float clusterMembersOnlyAnchorAngularDrag = 3; // 1/s
  float clusterMembersOnlyAnchorInertia = 8;     // kg·m²
  float clusterMembersOnlyLimitSpring = 800;     // 0: a hard stop
  float clusterMembersOnlyLimitDamper = 80;
  float clusterMembersOnlyHoldGain = 0.35f;      // share of the pull that stays

  // Such a bundle hops and tips over when it is bound
  bool clusterMembersOnlyRollEnabled = true;
  float clusterMembersOnlyRollUpSpeed = 2;           // m/s
  float clusterMembersOnlyRollAngularSpeedDeg = 150; // degrees/s
  float clusterMembersOnlyRollSpeedJitter = 0.35f;   // share
  float clusterMembersOnlyRollSpreadDeg = 360;       // about the way of the throw; 360: anywhere

  // Wrapped below the hips it draws the legs together
  float clusterLegCinchSettleDuration = 0.9f;
  float clusterLegCinchSettleMinDuration = 0.25f;
  float clusterLegCinchShinRadius = 0.06f;
  float clusterLegCinchThighRadius = 0.085f;
  float clusterLegCinchRestRadius = 0.08f;  // of the knees round the bundle's axis
  float clusterLegCinchPullKp = 80;         // 1/s²; 0: no pull
  float clusterLegCinchPullKd = 6;          // 1/s
  float clusterLegCinchPullMaxAccel = 60;   // m/s²
  float clusterLegCinchRollBalanceFloor = 0.15f;  // negative: the person's own

  // Wrapped round the chests it waits until the hips have gathered,
  float clusterConvergeSettleDuration = 0.9f;
  float clusterConvergeSettleMinDuration = 0.4f;
  float clusterConvergeHipsRadius = 0.5f;
  float clusterConvergeDwell = 0.1f;
  float clusterConvergeSpeed = 0.3f;  // m/s
  float clusterConvergeBalanceDuringSettle = 0.25f;

  // or is bound at once and gathers afterwards
  float clusterBoundConvergeDuration = 0.5f;
  float clusterBoundConvergeMargin = 0;
  float clusterBoundLegPullDuration = 0.9f;
  float clusterBoundLegSettleDuration = 0.25f;

  // ---- The finer wrap: BolaLauncher::ResolveWrapFxV2 tells whether it is on ----
  bool wrapFxV2 = false;
  float wrapFxLyingMemberAxisDeg = 45;  // from upright; such a member isn't stood up again
  float wrapFxRefitSpeedThreshold = 0.3f;  // m/s; a slower bundle has landed, and its coils fit themselves anew
  int wrapFxRefitSettleFrames = 5;
  float wrapFxRefitTimeout = 3;
  float wrapFxRefitBlendDuration = 0.3f;
  float wrapFxRefitMaxInward = 0.35f;
  float wrapFxRefitMaxOutward = 0.05f;

  // The coils of a bundle follow its shape
  bool wrapFxClusterFollowEnabled = true;
  int wrapFxFollowHullInterval = 1;  // physics steps
  float wrapFxFollowShrinkRate = 2;  // m/s
  float wrapFxFollowGrowRate = 0.6f; // m/s
  float wrapFxFollowMaxBias = 0.35f;
  float wrapFxFollowContactFalloff = 0.03f;
  float wrapFxInheritRetightenDuration = 0.4f;
  float wrapFxClusterCinchDepth = 0.03f;
  float wrapFxClusterCinchDuration = 0.3f;
  float wrapFxJitterRadius = 0.015f;  // untidiness from turn to turn
  float wrapFxJitterPhaseDeg = 8;
  float wrapFxJitterPitchFrac = 0.15f;  // below 1.06
  float wrapFxCoilCinchDistance = 0.03f;
  float wrapFxCoilCinchDuration = 0.25f;

  // Surfaces of curled and bent bodies
  bool wrapFxCurledAxisEnabled = true;
  float wrapFxCurledAxisMinSpan = 0.3f;
  bool wrapFxCurledBoundClusterReject = true;
  bool wrapFxBodyCurveSurface = true;
  float wrapFxBodyCurveBendThreshold = 0.45f;
  int wrapFxBodyCurveRows = 12;
  float wrapFxBodyCurveHitRadiusMax = 0.6f;
  int wrapFxBodyCurveInterval = 1;  // physics steps

  // ---- Lights of element effects, by the level's brightness ----
  float elementFxDarkAnchor = 0.12f;  // ambient luminance
  float elementFxBrightAnchor = 0.7f;
  float elementFxBrightIntensityMul = 0.85f;
  float elementFxBrightRangeMul = 0.85f;
  float elementFxDarkIntensityMul = 1.6f;
  float elementFxDarkRangeMul = 1.35f;
  FIELDS(ropePointCount, cordLengthMin, cordLengthMax, ropeRadius, renderWidth, rareRopeTintEnabled, rareRopeIntervalMin,
         rareRopeIntervalMax, rareRopeTints, weightScale, weightTint, weightTrailEnabled, weightTrailTime,
         weightTrailStartWidth, weightTrailEndWidth, weightTrailColorStart, weightTrailColorEnd,
         weightTrailMinVertexDistance, weightTrailMaterial, ropeBlinkFrequency, ropeBlinkMinIntensity,
         ropeBlinkMaxIntensity, weightEmissionEnabled, weightEmissionColor, weightEmissionColorBlend,
         weightEmissionMinIntensity, weightEmissionMaxIntensity, weightEmissionFrequency, weightEmissionFrequencyJitter,
         weightEmissionWave, weightEmissionCurve, weightEmissionDuration, weightEmissionEndColorEnabled,
         weightEmissionEndColor, drawPlaneDistance, minDrawPixels, samplePixelSpacing, drawLenNormMin, drawLenNormMax,
         flightSpeed, spinTipSpeed, spinRadiusCap, spinPlaneTiltDeg, straightenRate, straightenRampTime,
         maxFlightDistance, maxLiveBolas, rapidFireWrapSlowMinInterval, rapidFireSpinSeMinInterval, verletIterations,
         verletSubsteps, damping, gravityFree, wrapAxisMode, chiralityMode, pitchMin, pitchMaxFactor, pitchMaxAbs,
         dangleReserve, maxTurnsPerSide, wrapCordScale, fullBodyWrap, coilSpacing, maxWrapTurnsPerSide, minSideLength,
         tangentialSpeedFloor, wrapDurationClamp, commitBlendTime, freeTailSteer, whipCrackAngularSpeed,
         flightMomentumResidual, bounceEnabled, bounceTiltDeg, bounceSpeedFactor, bounceSpinFactor, bounceUpSpeed,
         bounceGravity, bounceLifetime, verticalStrokeClampTiltDeg, downedAlignTiltDeg, verticalLoopBoundRagdoll,
         tiltBlendCleanDeg, tiltBlendFullDeg, tiltBlendTurnTiltDeg, tiltBlendJitterScale, tiltBlendCatchMinW,
         clusterTiltBlendScale, clusterTiltBlendMaxSwing, clusterTiltBlendMaxLoops, aimIntentLineMarginNorm,
         aimIntentOnScreenMin, aimIntentRapidFireSeconds, obstacleHitEnabled, obstacleHitMask, obstacleHitRadius,
         obstacleHitImpulse, bolaElements, bolaElementIndex, bolaGrantPolicies, bolaGrantPolicyIndex,
         bolaWeightAnchorFix, bolaEquipModeEnabled, bolaOfferSchedule, bolaAmmoEnabled, bolaAmmoInitial, bolaAmmoMax,
         bolaAmmoRewardGrant, bolaAmmoUnlimitedBindThreshold, bolaAmmoRewardDevBypass, bolaUiSlowScale, bolaUiSlowRamp,
         bolaMissPhysics, envHitRadius, envHitMask, bolaFloorGrace, envFloorGraceDistance, envBounceRestitution,
         envBounceMinNormalSpeed, missedFallEndDragPerSec, missedFallRopeDragPerSec, missedFallEndConstraintMass,
         missedFallFloorRestitution, missedFallFloorBounceMinSpeed, missedFallBounceNoise, envBounceNoise,
         missedFallSettleSpeed, missedFallSettleFrames, missedFallMaxDuration, missedWeightScale, missedWeightShrinkTime,
         missedFallSubsteps, missedFallReleaseSpeedScale, missedFallOffscreenCullMargin, missedFallCullDepthBelowCamera,
         missedFallCullBelowFloor, missedFallAirborneEndConstraintMass, missedFallReleaseNoise,
         missedFallEndDragAsymmetry, missedFallEndConvergeSpeed, missedFallAirborneCompression, missedFallSagOnBounce,
         missedFallSagFloorApproach, missedFallSagFloorLookahead, missedFallSagBetweenBounces,
         missedFallSagContactHoldSubsteps, missedFallFloorProbeSticky, missedFallFloorProbeDistance, hitstopDuration,
         cinchAmountFactor, cinchCurve, settleDuration, boundToCompleteDelay, toppleImpulse, offscreenForfeitSeconds,
         offscreenForfeitMargin, offscreenForfeitFallDepth, offscreenForfeitFallSeconds, offscreenForfeitFarDistance,
         offscreenForfeitFarSeconds, downedForfeitSeconds, downedForfeitNoRecoverSeconds, downedForfeitTiltDeg,
         downedForfeitBindGraceSeconds, downedForfeitStunFx, downedForfeitStunHeight, downedForfeitStunScale,
         boundTailSwayEnabled, boundTailDamping, spinSe, spinSeVolume, spinSePulsesPerRev, spinSeAutoPitch,
         spinSeReferenceRevPerSec, spinSePitchMul, spinSePitchClamp, spinSePitchJitter, spinSeMinInterval, wrapSe,
         wrapSeVolume, wrapSePulsesPerTurn, wrapSePitchStart, wrapSePitchEnd, wrapSePitchJitter, bounceSe,
         bounceSeVolume, bounceEffectPrefab, bounceEffectLifetime, purchaseSe, purchaseSeVolume, shopSwitchSe,
         shopSwitchSeVolume, shopOpenSe, shopOpenSeVolume, drawFxArmDelay, drawFxArmMinDragRatio, drawSlowEnabled,
         drawSlowScale, drawSlowRampTime, wrapSlowEnabled, wrapSlowScale, wrapSlowDuration, wrapSlowRampInTime,
         wrapSlowRampOutTime, slowMoEmphasisEnabled, slowMoZoomFovDelta, slowMoVignetteAlpha, slowMoEmphasisRampInTime,
         slowMoEmphasisRampOutTime, drawDimEnabled, drawDimAmount, drawDimColor, drawDimRampInTime, drawDimRampOutTime,
         drawOutlineEnabled, drawOutlineWidthPx1080, drawOutlineColor, drawOutlineAlpha, drawOutlineDepthBias,
         drawCameraLeanEnabled, drawLeanMaxYaw, drawLeanMaxPitch, drawLeanEdgeZone, drawLeanPanSpeed, drawLeanReturnTime,
         drawTrackMaxOffset, drawTrackFollowTime, drawTrackStartAnchorDepth, clusterBindEnabled, clusterRadiusFactor,
         clusterHitHeightMargin, clusterMemberAxisToleranceDeg, clusterAnchorVerticalEpsDeg,
         clusterAnchorMemberAxisToleranceDeg, clusterAnchorGrabRadius, clusterAnchorAlignKp, clusterAnchorAlignKd,
         clusterAnchorAlignMaxAccel, clusterAnchorAlignConvergeDeg, clusterAnchorCenterOffset, clusterAnchorCoilSpacing,
         clusterAnchorBodyRadiusScale, clusterAnchorJointSlack, clusterRadiusMargin, clusterMinRadius, clusterPullKp,
         clusterPullKd, clusterPullMaxAccel, clusterPullCurve, clusterBalanceDuringPull, clusterBalanceDuringSettle,
         clusterJointSlack, clusterWrapTurns, clusterCoilSpacing, clusterSettleDuration, clusterSettleMinDuration,
         clusterSettleConvergeSpeed, clusterPillarConvergeKp, clusterPillarAngularSlackDeg, clusterPillarHoldGain,
         clusterPillarRestStandoff, clusterPillarHipsContactOffset, clusterAxisMaxTiltDeg, clusterHullSurfaceEnabled,
         clusterHullGrowRate, clusterRowContourEnabled, clusterHullZRows, clusterMembersOnlyRestRadius,
         clusterMembersOnlyRadiusMargin, clusterMembersOnlyMinRadius, clusterMembersOnlyPullBoost,
         clusterMembersOnlyJointSlack, clusterMembersOnlyAngularSlackDeg, clusterMembersOnlyAnchorMass,
         clusterMembersOnlyAnchorDrag, clusterMembersOnlyAnchorAngularDrag, clusterMembersOnlyAnchorInertia,
         clusterMembersOnlyLimitSpring, clusterMembersOnlyLimitDamper, clusterMembersOnlyHoldGain,
         clusterMembersOnlyRollEnabled, clusterMembersOnlyRollUpSpeed, clusterMembersOnlyRollAngularSpeedDeg,
         clusterMembersOnlyRollSpeedJitter, clusterMembersOnlyRollSpreadDeg,
         clusterLegCinchSettleDuration, clusterLegCinchSettleMinDuration,
         clusterLegCinchShinRadius, clusterLegCinchThighRadius, clusterLegCinchRestRadius, clusterLegCinchPullKp,
         clusterLegCinchPullKd, clusterLegCinchPullMaxAccel, clusterLegCinchRollBalanceFloor,
         clusterConvergeSettleDuration, clusterConvergeSettleMinDuration, clusterConvergeHipsRadius,
         clusterConvergeDwell, clusterConvergeSpeed, clusterConvergeBalanceDuringSettle, clusterBoundConvergeDuration,
         clusterBoundConvergeMargin, clusterBoundLegPullDuration, clusterBoundLegSettleDuration, wrapFxV2,
         wrapFxLyingMemberAxisDeg, wrapFxRefitSpeedThreshold, wrapFxRefitSettleFrames, wrapFxRefitTimeout,
         wrapFxRefitBlendDuration, wrapFxRefitMaxInward, wrapFxRefitMaxOutward, wrapFxClusterFollowEnabled,
         wrapFxFollowHullInterval, wrapFxFollowShrinkRate, wrapFxFollowGrowRate, wrapFxFollowMaxBias,
         wrapFxFollowContactFalloff, wrapFxInheritRetightenDuration, wrapFxClusterCinchDepth, wrapFxClusterCinchDuration,
         wrapFxJitterRadius, wrapFxJitterPhaseDeg, wrapFxJitterPitchFrac, wrapFxCoilCinchDistance,
         wrapFxCoilCinchDuration, wrapFxCurledAxisEnabled, wrapFxCurledAxisMinSpan, wrapFxCurledBoundClusterReject,
         wrapFxBodyCurveSurface, wrapFxBodyCurveBendThreshold, wrapFxBodyCurveRows, wrapFxBodyCurveHitRadiusMax,
         wrapFxBodyCurveInterval, elementFxDarkAnchor, elementFxBrightAnchor, elementFxBrightIntensityMul,
         elementFxBrightRangeMul, elementFxDarkIntensityMul, elementFxDarkRangeMul)
};

}  // namespace Doduva::Bola
