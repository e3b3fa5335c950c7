// A person as the bola's target. Wrapped, it stiffens where the rope is and thrashes where it isn't; bound, it hops,
// falls and goes on struggling. Whatever binds it, it is bound once. PersonShape is what the rope meets of it,
// LoopedBody what a rope over head and legs meets, BoundHop how it hops, BoundMotion how it struggles.
//
// One source a behaviour: RagdollBindable (set-up, the bind from hit to bound, every physics step), ...Levels (what the
// coils hold), ...Coil (what a bound rope hangs on), ...Member (in a bundle), ...Loop (ropes over head and legs),
// ...Holds (who else moves its body).
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/bound/BindCompletionAction.h"
#include "game/people/bound/BodyHold.h"
#include "game/people/bound/HopSettings.h"
#include "game/people/bound/StruggleSettings.h"
#include "game/people/shape/BodyMeasures.h"
#include "game/throw/bundle/IClusterBindMember.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/ICoilFollowSource.h"
#include "game/throw/targets/IPersonTarget.h"
#include "game/throw/targets/IRopedPerson.h"
#include "game/throw/targets/IWrapCoverageReceiver.h"
#include "game/throw/targets/IWrapTargetGate.h"

namespace Doduva::Bola {

class IFallReaction;
class PersonShape;

// What templates set, in records of those who use them.
class BoundPersonSettings : public BodyMeasures, public HopSettings, public StruggleSettings {
 public:
  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    BodyMeasures::VisitFields(visitor);
    HopSettings::VisitFields(visitor);
    StruggleSettings::VisitFields(visitor);
  }
};

class RagdollBindable : public Component,
                        public BoundPersonSettings,
                        public IBindable,
                        public ICoilFollowSource,
                        public IWrapCoverageReceiver,
                        public IClusterBindMember,
                        public IWrapTargetGate,
                        public IPersonTarget,
                        public IRopedPerson {
 public:
  using PartId = ActiveRagdoll::RagdollPartId;
  using Controller = ActiveRagdoll::ActiveRagdollController;
  static constexpr bool Single = true;
  using Companions = With<Controller>;

  // Lengths are metres of a person of scale 1, times seconds, angles degrees, unless a remark says otherwise.
  Ref<Controller> controller;  // the one beside it unless set

  // ---- The bound rope
  bool enableCoilFollow = true;  // bends with the body
  float coilRecenterWeight = 1;  // 0..1: how far a badly wound coil is pulled straight
  float coilRecenterBlendTime = 0.25f;

  // ---- Standing to attention
  float attentionWeight = 1;      // 0..1: how firmly wrapped arms and legs are held to the body
  float attentionTiming = 0.15f;  // 0..1 of the wrap at which the whole body does, without partial binding

  // ---- Coils round the head
  bool headBindSphereFix = false;     // measured on the ball of the head; the level decides
  bool headBindReleaseFix = false;    // a coil that meets no part holds the nearest; the level decides
  float headReleaseFullLevel = 0.7f;  // 0.4..1: so firmly held by the head nobody stands, with that fix
  float headBindFullFraction = 0.5f;  // 0.2..0.8 of the head's height that a full hold covers

  // ---- Partial binding: only what the coils cover is bound
  bool partialBind = true;
  float bindCoverageMargin = 0.06f;       // added to the coils' band at both ends
  float bindLevelRampRate = 5;            // per second
  float boundMuscleBoost = 1.5f;          // muscles of a fully bound part, 1 = as ever
  float terminalHalfExtent = 0.12f;       // head and feet reach so far from their bones
  float attentionLimbThreshold = 0.35f;   // 0..1: limbs held less stay free
  float fallRelease = 1;                  // 0..1: how much a full hold takes of the ability to stand
  float clusterBoundBalanceFloor = 0.3f;  // 0..1 that people in a bundle keep of it,
  float clusterRollBalanceFloor = 0;      // also while the bundle rolls
  float poseFreezeThreshold = 0.6f;       // 0..1: parts held so firmly stop walking and struggling

  FIELDS_AFTER(BoundPersonSettings, controller, enableCoilFollow, coilRecenterWeight, coilRecenterBlendTime,
               attentionWeight, attentionTiming, headBindSphereFix, headBindReleaseFix, headReleaseFullLevel,
               headBindFullFraction, partialBind, bindCoverageMargin, bindLevelRampRate, boundMuscleBoost,
               terminalHalfExtent, attentionLimbThreshold, fallRelease, clusterBoundBalanceFloor,
               clusterRollBalanceFloor, poseFreezeThreshold)

  // Somebody is there, dressed and with all settings of level and template. What changes people by a key or by their
  // names listens from the run's start on:
  //   const AfterFirstScene install([] { RagdollBindable::Started->Add(&OfficeJump::ApplyIfOn); });
  static PerRun<Event<RagdollBindable&>> Started;

  // ---- What happens to it, in this order. BoundEvent and BindReactionEvent come once in a person's life.
  Event<> BindStartedEvent;                  // every hit
  Event<Vec3, Vec3> BindStartedDetailEvent;  // right after: hit point, the bola's velocity
  Event<float> BindProgressEvent;            // 0..1 of the wrap, every physics step
  Event<IBindable&> BindReactionEvent;       // wrapped up: time to scream, blush and drop things
  Event<IBindable&>& BoundEvent() override;
  Event<> ClusterExplodedEvent;  // one of its bundle blew up
  Event<>& BindStarted() override { return BindStartedEvent; }

  // ---- How it is
  bool IsBound() const override;
  bool IsCaught() const;      // by a rope that has hit it, bound or not yet
  bool IsBeingWound() const;  // by that rope, or once more by the rope of another bundle
  bool BindReleased() const;  // blown out of its rope again
  bool InCluster() const;
  bool StandingSupportSuppressed() const override { return !May().stands; }
  bool ZapConvulsionActive() const;
  bool AcceptsWrap() const override;
  bool HasParts() const;                        // it has a whole body; without one it can be bound but never moves
  float BindScale() const override;             // its size, 1 for an ordinary person
  float BindSpeedScale() const;                 // larger people hop faster and struggle more slowly
  float GetBindTargetLevel(PartId part) const;  // 0..1 of a part that the coils hold
  float ClusterScreamOrder01() const;
  bool ExplosionScreamPending() const;
  Vec3 GlareGazeAxis() const { return glareGazeAxis; }
  IFallReaction* FallReaction() const;  // null without one

  // ---- Whoever moves its body says what it may still do meanwhile, and takes back only his own. Once nobody holds it
  // and it can stand, somebody without a rope gets up and returns to its animation by itself.
  void Hold(const Component& owner, BodyHold may = {});
  void LetGo(const Component& owner);
  BodyHold May(const Component* apartFrom = nullptr) const;  // what it may do now, were that one not there
  bool MayDrift() const override;                            // nobody carries off it, or anybody who is tied up with it

  // ---- What level features and gimmicks ask of it
  void OverrideBindPop(float upSpeed, float horizSpeed, float tumbleDeg, float supportHoldSeconds);
  void OverrideBindPopLean(SceneObject* target, float speed, float spinDeg);
  void OverrideBlowAway(float speed, float upSpeed, float tumbleSpeed, float tumbleRandomDeg, float dirRandomDeg);
  void OverrideStruggle(float headAmplitudeDeg, float legAmplitudeDeg, float frequencyHz);
  void SetStruggleEnabled(bool enabled) { enableStruggle = enabled; }
  void SetGlareHeadAim(bool enabled) { enableGlareHeadAim = enabled; }
  void SetFallReaction(IFallReaction* reaction);
  void ExcludeFromWrapTargeting();  // for good: eaten, frozen, carried off; the level no longer waits for him
  bool IsWrapHidden() const;        // somebody holds it with BodyHold::Hidden()
  void MarkBoundExternally();       // bound without a rope; whoever does it moves the body from then on
  void SuppressBindPopOnce();       // neither hops nor flies at the coming bind
  // For good, or until the next call.
  void SuppressBoundBodyMotion(bool suppress, bool keepAttentionPoseSuppressed);
  void SuppressStandingSupport();                                              // never stands again
  void TriggerZapConvulsion(float duration, float frequencyHz, float torque);  // s, Hz, rad/s²

  // ---- The bind, step by step
  void OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) override;
  void OnBindProgress(float wrapProgress01) override;
  void OnWrapCoverage(const Sim::WrapCoverage& coverage) override;
  void OnLoopOverHead() override;
  void OnBindReactionCue() override;
  void OnBound(Vec3 hitPoint, Vec3 impactVelocity, Vec3 wrapSpinWorld) override;
  void TriggerAttention();  // the whole body stands to attention

  // ---- In a bundle: what happens to it
  void OnClusterCaptured() override;
  void OnClusterRoll() override;
  void OnClusterExploded() override { ClusterExplodedEvent(); }
  void SetPendingExplosionScream(bool pending) override;
  void SetClusterScreamOrder(float order01) override;
  void SetClusterRollBalanceFloor(float floor) override;
  void RealignAnimToBody() override;
  void HoldSupportForClusterLaunch(float seconds) override;
  void ReleaseBindAndLaunch(Vec3 velocity) override;

  // ---- In a bundle: its body
  Rigidbody* ClusterAnchorBody() const override;
  float ClusterTotalMass() const override;
  Vec3 ClusterCenterOfMass() const override;
  Vec3 AverageAngularVelocity() const;  // rad/s, heavy parts count for more
  bool AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const override;
  float ClusterBodyRadius() const override;
  std::optional<BodyAxis> TryGetClusterBodyAxis() override;
  Sim::CylinderSurface ClusterBodySurface() override;
  std::optional<Circle> TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) override;
  void AddClusterAcceleration(Vec3 acceleration) override;
  void ApplyClusterRigidField(Vec3 velocity, Vec3 angularVelocity, Vec3 center) override;
  float ClusterRollUpSpeedOverride() const override;
  void SetClusterPullBalance(float target, float gain) override;
  std::optional<Legs> TryGetClusterLegBodies() const override;
  void AddClusterLegAcceleration(bool left, Vec3 acceleration) override;
  float ClusterLegChainMass(bool left) const override;
  std::optional<std::array<Circle, 2>> TryGetClusterLegRowCircles(Vec3 rowPoint, Vec3 rowAxis, float shinRadius,
                                                                  float thighRadius) override;

 private:
  struct Inside;  // what only its own sources touch
  std::unique_ptr<Inside> inside_;

 public:
  // ---- The body's shape
  PersonShape& shape;
  Sim::CylinderSurface GetHitSurface() override;
  HitLine GetHitLine() override;
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery& query) override;

  // ---- What a bound rope hangs on
  SceneObject* AttachRoot() override;
  bool CoilFollowEnabled() const override;
  BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) override;  // feet, knees, hips, chest, head
  Quat CoilRollReference() const override;
  float CoilRecenterWeight() const override { return coilRecenterWeight; }
  float CoilRecenterBlendTime() const override { return coilRecenterBlendTime; }
  std::shared_ptr<ICoilFollowSource> ResolveCoilFollowSource(bool verticalLoop) override;

  // ---- Ropes over head and legs
  LoopSection TryBuildVerticalLoopSection(Vec3 wrapAxis, float ropeRadius, std::optional<Vec3> pivot) override;
  LoopSection TryBuildTiltBlendFrame(Vec3 drawnAxis, Vec3 fallbackLateral, float ropeRadius) override;
  LoopSection TryBuildClusterTiltBlendFrame(const Sim::CylinderSurface& cluster, Vec3 drawnAxis, Vec3 fallbackLateral,
                                            float ropeRadius) override;
  std::shared_ptr<const Sim::IVerticalLoopBoneSource> LoopBones() override;
  int CollectVerticalLoopCatchCapsules(int armPick, bool thighs,
                                       std::span<VerticalLoopCatchCapsule> into) const override;
  int CollectVerticalLoopSkinBones(bool leftArm, bool rightArm, std::span<VerticalLoopSkinBone> into) const override;
  std::optional<Pose> TryGetPartPose(int part) const override;
  void PrepareVerticalLoopBound(bool limp, bool tangled) override;
  bool OnHorizontalRewrap() override;
  void SetVerticalLoopCaught(bool leftArm, bool rightArm, bool thighs) override;
  bool IsVerticalLoopCaught(int part) const override;
  void AddBodyShapes(std::vector<BodyShape>& into) const override;
  SeenBody* Seen() override;
  void SuppressStartScream() override;

  // ---- Rules by themselves
  static BindCompletionAction ResolveBindCompletionAction(bool suppressOnce, bool blowAwayEnabled, bool bindPopEnabled);
  static bool ResolveLyingForRecapture(bool bodyAxisResolved, float bodyAxisAngleFromUpDeg, bool isBound,
                                       float lyingThresholdDeg);
  static float ResolveClusterBalanceFloor(bool rolling, float boundFloor, float rollFloor, float rollFloorOverride);
  // The part nearest to a band that meets none; parts are spans on the same axis. Nothing when one is met.
  static std::optional<int> ResolveBandFallbackPart(std::span<const float> partLo, std::span<const float> partHi,
                                                    float bandLo, float bandHi);
  static float ResolveHeadAttention(float level, float threshold, float fullLevel, bool releaseFix);
  static float DynamicMass(const Rigidbody* body);        // kg; 0 of what can't be pushed
  static float VerticalLoopFlailPartWeight(PartId part);  // the trunk hangs limp

  RagdollBindable();
  ~RagdollBindable() override;
  void OnCreate() override;
  void OnStart() override;
  void OnPhysicsStep() override;
};

}  // namespace Doduva::Bola
