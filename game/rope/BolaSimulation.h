// The rope of one thrown bola, from the flight to the coil round its target or the fall to the floor.
//
// The thrower registers the targets, installs the hooks and listens to the events, then steps the rope once
// per physics step. The rope knows its targets only by their ids and surfaces; whatever else it has to know
// about them it asks through the hooks. A hook that isn't installed answers no.
//
// Events are raised inside Step, TryBounceOff and TryEnvContact. A handler may ask the rope anything and may
// take itself off, but must neither step nor destroy the rope.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "game/rope/AimIntentRole.h"
#include "game/rope/BolaSimParams.h"
#include "game/rope/BolaState.h"
#include "game/rope/RopeHitInfo.h"
#include "game/rope/RopeState.h"
#include "game/rope/coil/CylinderSurface.h"
#include "game/rope/coil/WrapCoverage.h"
#include "game/rope/coil/WrapOverrides.h"
#include "game/rope/coil/WrapPath.h"
#include "game/rope/coil/WrapRequest.h"
#include "game/rope/coil/WrapScheduler.h"
#include "game/rope/coil/WrapSurfaceQuery.h"

namespace Doduva::Bola::Sim {

class IVerticalLoopBoneSource;

class BolaSimulation {
 public:
  using LoopSection = std::shared_ptr<const VerticalLoopSection>;  // of a body; null when it has none
  using TargetQuery = std::function<bool(int targetId, Vec3 hitPoint, Vec3 wrapAxis)>;

  // ---- Hooks ---------------------------------------------------------------------------------

  // The surface to wrap in place of the one that was hit: a body, or a bundle of several. Asked again
  // with the same query as the target moves, and must then describe the same thing where it now is.
  std::function<std::optional<CylinderSurface>(int targetId, const WrapSurfaceQuery& query)> wrapSurfaceProvider;
  std::function<std::optional<WrapOverrides>(int targetId)> wrapOverrideProvider;
  std::function<std::optional<Vec3>(int targetId)> wrapAnchorProvider;  // what the band of coils rides along with
  std::function<bool(int targetId)> settleConvergedQuery;               // has the target come to rest?
  std::function<std::optional<float>(int targetId)> floorProvider;      // height of the floor under it
  std::function<float(int targetId)> shoeHeightProvider;                // upright, it is wrapped above its shoes

  // May a target that the stroke runs along be wrapped all the same, round this axis?
  TargetQuery clampWrapTargetQuery;
  TargetQuery downedWrapTargetQuery;
  TargetQuery verticalLoopTargetQuery;
  std::function<LoopSection(int targetId, Vec3 wrapAxis, float ropeRadius, std::optional<Vec3> pivot)>
      verticalLoopProvider;
  // The limbs that loops and tangles follow
  std::function<std::shared_ptr<const IVerticalLoopBoneSource>(int targetId)> verticalLoopBoneProvider;

  // Slanted coils, on one target and on a bundle
  TargetQuery tiltBlendTargetQuery;
  std::function<LoopSection(int targetId, Vec3 drawnAxis, Vec3 fallbackLateral, float ropeRadius)>
      tiltBlendFrameProvider;
  std::function<bool()> clusterTiltBlendQuery;
  std::function<LoopSection(int targetId, const CylinderSurface& cluster, Vec3 drawnAxis, Vec3 fallbackLateral,
                            float ropeRadius)>
      clusterTiltBlendFrameProvider;

  // ---- Events --------------------------------------------------------------------------------

  std::function<void()> OnSpinPulse;        // some times in each turn of the flight
  std::function<void()> OnHit;              // the rope begins to wrap; its target and path are known
  std::function<void()> OnWrapPulse;        // some times in each turn of the wrap
  std::function<void()> OnWhipCrack;        // the ends whip round fast; once a wrap at most
  std::function<void()> OnBindReactionCue;  // wrapped up, before the settle; once a wrap
  std::function<void()> OnBound;
  std::function<void()> OnBounced;
  std::function<void()> OnMissed;  // once a throw, at the latest when the fall begins

  // The points lie from weight A to weight B. The spin sign is +1 or −1 about the spin axis.
  BolaSimulation(const BolaSimParams& params, std::span<const Vec3> points, float cordLength, Vec3 flightDir,
                 Vec3 spinAxis, float spinSign);
  BolaSimulation(const BolaSimulation&) = delete;
  BolaSimulation& operator=(const BolaSimulation&) = delete;

  void Step(float dt);
  void RefreshWrapSurface();  // before each step: the coils follow a target that moves

  // ---- Targets -------------------------------------------------------------------------------

  // Ids are the caller's; one that is registered twice means the first, though the rope meets both.
  void RegisterTarget(const CylinderSurface& surface, int id, bool isBound, bool wrappable);
  void UpdateTargetSurface(int id, const CylinderSurface& surface, bool isBound, bool wrappable);  // in flight only
  void SetTargetPassThrough(int id, bool passThrough);
  void SetAimIntentRole(int id, AimIntentRole role);
  AimIntentRole GetAimIntentRole(int id) const;
  bool IsAimIntentLatched(int id) const;  // passed through until the rope has left it
  bool CanReachTarget(int id) const;      // within the rest of the flight
  void SpinToMeetAimed();                 // before the first step: turns the other way where the rope would miss them
  void WrapWhomeverItMeets();             // takes back all roles

  // ---- What the flight meets besides targets ---------------------------------------------------

  bool TryBounceOff(Vec3 point, Vec3 normal);  // false when not in flight or bounced already
  // A wall bounces the bola; along a floor it may skim for a while first, its centre `hover` above it.
  // True when the contact began something.
  bool TryEnvContact(Vec3 point, Vec3 normal, float hover);
  void DeadenBounce();  // after a bounce: drops where it is

  // ---- After the throw -------------------------------------------------------------------------

  // The loose ends of a bound rope hang from the two ends of its coil.
  struct BoundTail {
    int anchorIndexA = -1, anchorIndexB = -1;  // first and last point of the coil
    int freeCountA = 0, freeCountB = 0;        // points beyond them
  };
  std::optional<BoundTail> TryBeginBoundTail();  // nothing without loose ends
  // The floor may be −infinity for none; endClearance is the radius of the weights.
  void StepBoundTail(float dt, Vec3 anchorA, Vec3 anchorB, const CylinderSurface* pushSurface, float floorY,
                     float endClearance);

  // The same for a rope that missed. ends: the floor reaches no further, and beside it the next one lies lower or there
  // is none; none: it has no end.
  void SetMissedFallEnvironment(float floorY, float endClearance,
                                const std::optional<Engine::Bounds>& ends = std::nullopt,
                                float besideY = -Engine::Infinity);
  bool ResumeMissedFall();                                  // when its floor has gone
  void CarryMissed(const std::function<Vec3(Vec3)>& move);  // each point, by the floor on which it lies

  // ---- State -----------------------------------------------------------------------------------

  BolaState State() const { return state_; }
  const RopeState& Rope() const { return rope_; }
  const WrapPath* Wrap() const { return wrap_ ? &*wrap_ : nullptr; }  // from the hit on
  const WrapScheduler* Scheduler() const { return scheduler_ ? &*scheduler_ : nullptr; }
  int HitTargetId() const { return hitTargetId_; }  // −1 before the hit
  float SHit() const { return sHit_; }              // m along the rope
  Vec3 HitPoint() const { return hitPoint_; }       // of the last hit or bounce
  Vec3 BounceNormal() const { return bounceNormal_; }
  float TraveledDistance() const { return traveledDistance_; }
  Vec3 FlightVelocity() const { return flightDir_ * params_.flightSpeed; }
  Vec3 SpinAxis() const { return spinAxis_; }
  float SpinOmega() const { return hasBounced_ ? spinOmega_ * params_.bounceSpinFactor : spinOmega_; }  // rad/s
  float SpinRevPerSec() const;  // of the flight, bounced or not
  Vec3 WrapSpinWorld() const;   // axis about which the weights wind round the target
  float WrapProgress01() const;
  std::array<float, 2> LaidRope() const;                      // m of each side's rope on the coil by now
  std::optional<WrapCoverage> TryGetWrapCoverage() const;     // none for a vertical loop
  int CollectCommittedPoints(std::vector<Vec3>& into) const;  // adds the points that lie on the coil by now

  bool FloorGracePending() const { return floorGracePending_; }     // skims along a floor
  float FloorGraceTraveled() const { return floorGraceTraveled_; }  // m
  bool EnvHitEnabled() const { return params_.envHitEnabled; }
  bool PhysicsFallEnabled() const { return params_.physicsFallEnabled; }

  bool DownedAlignWrap() const { return downedAlignWrap_; }
  bool DownedLoopWrap() const { return downedLoopWrap_; }
  bool TiltBlendCluster() const { return tiltBlendCluster_; }
  float TiltBlendW() const { return tiltBlendW_; }
  float TiltBlendThetaDeg() const { return tiltBlendThetaDeg_; }

  float MissedFallTime() const { return fall_.time; }
  bool HasMissedFallFloor() const { return fall_.floorY != -Engine::Infinity; }
  bool MissedFallFromDistanceCutoff() const { return fall_.fromDistanceCutoff; }
  bool MissedFallSagging() const { return fall_.sagging; }  // hangs loosely between its weights
  bool MissedFallFloorTouched() const { return fall_.floorTouched; }
  bool MissedFallContactThisStep() const { return fall_.contactThisStep; }
  Vec3 MissedFallContactPoint() const { return fall_.contactPoint; }   // of the hardest contact, on the floor
  float MissedFallContactSpeed() const { return fall_.contactSpeed; }  // m/s downward

  // ---- Rules that others may want to ask ---------------------------------------------------------

  // The body's axis, leaned toward the desired one by so much at most.
  static Vec3 ClampWrapAxis(Vec3 desiredAxis, Vec3 bodyAxis, float maxTiltDeg);
  // By how much, so that the rope doesn't bounce all the same.
  static float EffectiveClampWrapTiltDeg(const BolaSimParams& params);
  static float EffectiveDownedAlignTiltDeg(const BolaSimParams& params);
  static float TiltBlendWeight(float thetaDeg, float cleanDeg, float fullDeg);
  static float ClusterTiltBlendWeight(bool on, float thetaDeg, float cleanDeg, float fullDeg, float scale);
  static float DownedTiltBlendThetaDeg(Vec3 drawnAxis);  // slant from the vertical

  // What a point moves in one step, thrown back off a surface, scattered, or left only its fall.
  static Vec3 ReflectFallDelta(Vec3 delta, Vec3 normal, float restitution, float minNormalSpeed, float dt);
  static Vec3 ReflectFallDeltaWithNoise(Vec3 delta, Vec3 normal, float restitution, float minNormalSpeed, float dt,
                                        float noiseFrac, float seed, float time);
  static Vec3 ScatterFallDelta(Vec3 delta, float noise, float seed);
  static Vec3 DeadenFallDelta(Vec3 delta) { return {0, delta.y < 0 ? delta.y : 0, 0}; }

 private:
  struct Target {
    CylinderSurface surface;
    int id = 0;
    bool isBound = false;
    bool wrappable = false;
    bool passThrough = false;
    AimIntentRole aimRole = AimIntentRole::None;
    bool aimLatched = false;

    bool IsSweepCandidate() const { return wrappable && !passThrough; }
  };

  // What a contact of the flying rope comes to.
  enum class TiltGateVerdict { Wrap, ClampWrap, VerticalLoop, Bounce, DownedAlign, DownedLoop };
  struct TiltGateAnswer {
    TiltGateVerdict verdict;
    Vec3 axis;  // to wrap round
  };
  struct WrapPlan {
    Vec3 axis{};
    LoopSection loopSection;  // set for a vertical loop
    bool downedAlign = false;
    bool downedLoop = false;
  };

  // Where one point of the rope belongs on the coil.
  struct CoilPoint {
    int side = 0;            // 0 toward weight A
    float sFromHit = 0;      // m along the rope
    float committedAt = -1;  // s since the wrap began; −1 while loose
    Vec3 commitFrom{};       // where it was then
  };

  // Whether the rest of the flight can reach anybody whom it is meant for.
  struct AimedReach {
    float evaluatedAt = -1;  // flight time
    bool any = false, free = false;
  };

  struct MissedFall {
    float time = 0;  // s
    int stillSteps = 0;
    float floorY = -Engine::Infinity;
    float endClearance = 0;
    float besideY = -Engine::Infinity;  // of the next floor below, past its ends
    std::optional<Engine::Bounds> floorEnds;
    bool floorTouched = false;
    bool fromDistanceCutoff = false;
    bool sagging = false;  // light weights on soft rope, until it is to land
    float lastLowestEndY = Engine::NaN;
    int contactHold = 0;  // substeps that it stays stiff after a touch
    bool contactThisStep = false;
    Vec3 contactPoint{};
    float contactSpeed = 0;
  };

  const BolaSimParams params_;
  BolaState state_ = BolaState::Flight;
  RopeState rope_;
  float lastStepDt_ = 0.02f;  // s
  float lastSubDt_ = 0;       // 0 before the first integration

  std::vector<Target> targets_;
  bool aimIntentActive_ = false;
  mutable AimedReach aimedReach_;

  // ---- Flight
  Vec3 flightDir_{};
  Vec3 spinAxis_{};
  Vec3 desiredWrapAxis_{};
  float spinSign_ = 1;
  Vec3 spinE1_{}, spinE2_{};  // across the spin axis
  float spinOmega_ = 0;       // rad/s
  float spinRadius_ = 0;
  Vec3 center_{};
  float phase_ = 0;  // radians
  int spinPulseCount_ = 0;
  float flightTime_ = 0;
  float traveledDistance_ = 0;
  std::vector<Vec3> posBefore_;  // the rope before the step

  bool hasBounced_ = false;
  Vec3 bounceVel_{};
  float bounceTime_ = 0;
  Vec3 hitPoint_{};
  Vec3 bounceNormal_{};

  bool floorGracePending_ = false;
  Vec3 floorGracePoint_{}, floorGraceNormal_{};
  float floorGraceHover_ = 0;
  float floorGraceTraveled_ = 0;

  // ---- Wrap
  std::optional<WrapPath> wrap_;
  std::optional<WrapScheduler> scheduler_;
  std::array<float, 2> laid_{};  // m of each side's rope that is seen on the coil
  int hitTargetId_ = -1;
  float sHit_ = 0;
  CylinderSurface wrapSurface_;
  WrapSurfaceQuery wrapQuery_;
  bool wrapSurfaceFromProvider_ = false;
  float settleDuration_ = 0, settleMin_ = 0;
  bool downedAlignWrap_ = false, downedLoopWrap_ = false;
  bool tiltBlendCluster_ = false;
  float tiltBlendW_ = 0, tiltBlendThetaDeg_ = 0;
  bool wrapAnchorActive_ = false;
  float wrapAnchorZ0_ = 0, wrapZHit0_ = 0;
  std::vector<CoilPoint> coil_;     // one for each point of the rope
  std::array<Vec3, 2> looseWay_{};  // in which the loose rope of each half points
  Vec3 hitGap_{};                   // from where the coil begins to where the rope was at the hit
  float hitstopRemaining_ = 0;
  float wrapTime_ = 0, settleTime_ = 0;
  bool whipCrackFired_ = false;
  int wrapPulseCount_ = 0;

  // ---- Afterwards
  int boundTailAnchorA_ = -1, boundTailAnchorB_ = -1;
  MissedFall fall_;

  float PrepareSubDt(float dt, int substeps);
  static void Raise(const std::function<void()>& event);
  static void RaisePulses(const std::function<void()>& event, int& raised, float angle, int perTurn);  // radians

  Target* FindTarget(int id);
  const Target* FindTarget(int id) const;
  bool CanReach(const Target& target) const;
  const AimedReach& ReachableAimed() const;
  const Target* NearestAimed() const;
  bool AimIntentSkips(const Target& target) const;

  void StepFlight(float dt);
  void MoveCenter(float dt);
  void PlaceWeights();
  void StepFlyingRope(float dt);
  bool SweepTargets(float dt);  // true when a contact ended the flight step
  bool SweepTargets(float dt, const Engine::Bounds& swept, bool bound);
  bool WrapOrBounce(const Target& target, const RopeHitInfo& hit, float dt);
  void EndFlightWhenDue(float dt);

  bool PassesTiltGate(const CylinderSurface& surface) const;
  float AxisTiltDeg(const CylinderSurface& surface) const;  // between the desired axis and the target's, 0..90
  Vec3 DrawnAxis() const;
  float SlantDeg(const CylinderSurface& surface) const;  // between the drawn stroke and one across the target
  TiltGateAnswer ClassifyTiltGate(const Target& target, Vec3 hitPoint) const;
  bool HasWrappableNeighbor(const Target& hitTarget, Vec3 hitPoint) const;
  void Bounce(Vec3 point, Vec3 normal);
  void ClampCenterToGracePlane();

  void BeginWrap(const Target& target, const RopeHitInfo& hit, float dt, const WrapPlan& plan);
  void ChooseWrapSurface(const CylinderSurface& hitSurface, const WrapPlan& plan);
  std::optional<CylinderSurface> AskWrapSurface() const;
  WrapOverrides AskWrapOverrides();
  WrapRequest MakeWrapRequest(const RopeHitInfo& hit, float dt, const WrapPlan& plan, const WrapOverrides& overrides);
  void LayVerticalLoop(const LoopSection& section, const WrapRequest& request);
  void LayCoil(const CylinderSurface& hitSurface, const WrapRequest& request);
  void ApplyTiltBlend(const CylinderSurface& hitSurface, const WrapRequest& request);
  void ApplyClusterTiltBlend(const CylinderSurface& hitSurface, const WrapRequest& request);
  void LoosenRope();

  void StepWrapping(float dt);
  void StepSettle(float dt);
  float SettleProgress01() const;
  void RaiseWrapPulses();
  void RaiseWhipCrack();
  void FinishWrap();
  bool RefitVerticalLoopForBound();
  bool IsCommitted(const CoilPoint& point) const;
  void UpdateCommittedPoints();
  void SnapCommittedPointsToWrap();
  void StepFreePoints(float dt);
  float ShoesAlongAxis() const;
  Vec3 LooseRopeStart(int side) const;
  void SteerFreePoints(float subDt);
  void TakeInFreePoints();
  void LayRope(float dt);

  void ClampTailToFloor(float floorY, float endClearance);
  float Clearance(int i, float endClearance) const;
  void SlideOnFloor(int i, float lowest);
  void Miss(float dt);
  void LoseTarget(float dt);  // it is out of reach now
  void BeginMissedFall(Vec3 normal, float dt);
  void ResetMissedFall(bool sagging);
  void StepMissedFall(float dt);
  float LowestEndY() const;
  bool SaggingEnds(float dt, float subDt) const;
  void FallFreely(float subDt, int substeps);
  bool KeepBesideFloor(int i);
  void BounceOrClampMissedFallFloor(float subDt);
  void RecordMissedFallContact(Vec3 at, float downSpeed);
};

}  // namespace Doduva::Bola::Sim
