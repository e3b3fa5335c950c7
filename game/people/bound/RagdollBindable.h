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

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "engine/core/PerRun.h"
#include "game/Names.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/bound/BindCompletionAction.h"
#include "game/people/bound/BodyHold.h"
#include "game/people/bound/BoundHop.h"
#include "game/people/bound/BoundMotion.h"
#include "game/people/shape/LoopedBody.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/IClusterBindMember.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/ICoilFollowSource.h"
#include "game/throw/targets/IPersonTarget.h"
#include "game/throw/targets/IRopedPerson.h"
#include "game/throw/targets/IWrapCoverageReceiver.h"
#include "game/throw/targets/IWrapTargetGate.h"
#include "game/throw/targets/WrapFxSettings.h"

namespace Doduva::Bola {

class IFallReaction;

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
  Event<IBindable&>& BoundEvent() override { return boundEvent_; }
  Event<> ClusterExplodedEvent;  // one of its bundle blew up
  Event<>& BindStarted() override { return BindStartedEvent; }

  // ---- How it is
  bool IsBound() const override { return isBound_; }
  bool IsCaught() const { return isCaught_; }          // by a rope that has hit it, bound or not yet
  bool IsBeingWound() const;                           // by that rope, or once more by the rope of another bundle
  bool BindReleased() const { return bindReleased_; }  // blown out of its rope again
  bool InCluster() const { return inCluster_; }
  bool StandingSupportSuppressed() const override { return !May().stands; }
  bool ZapConvulsionActive() const { return motion.ConvulsionActive(); }
  bool AcceptsWrap() const override { return !wrapExcluded_ && !wrapHidden_; }
  bool HasParts() const {
    return shape.HasParts();
  }  // it has a whole body; without one it can be bound but never moves
  float BindScale() const override { return shape.BindScale(); }  // its size, 1 for an ordinary person
  float BindSpeedScale() const;                                   // larger people hop faster and struggle more slowly
  float GetBindTargetLevel(PartId part) const {
    return bindTargetLevels_[Index(part)];
  }  // 0..1 of a part that the coils hold
  float ClusterScreamOrder01() const { return clusterScreamOrder01_; }
  bool ExplosionScreamPending() const { return explosionScreamPending_; }
  Vec3 GlareGazeAxis() const { return glareGazeAxis; }
  IFallReaction* FallReaction() const { return fallReaction_.get(); }  // null without one

  // ---- Whoever moves its body says what it may still do meanwhile, and takes back only his own. Once nobody holds it
  // and it can stand, somebody without a rope gets up and returns to its animation by itself.
  void Hold(const Component& owner, BodyHold may = {});
  void LetGo(const Component& owner);
  BodyHold May(const Component* apartFrom = nullptr) const;  // what it may do now, were that one not there

  // ---- What level features and gimmicks ask of it
  void OverrideBindPop(float upSpeed, float horizSpeed, float tumbleDeg, float supportHoldSeconds);
  void OverrideBindPopLean(SceneObject* target, float speed, float spinDeg);
  void OverrideBlowAway(float speed, float upSpeed, float tumbleSpeed, float tumbleRandomDeg, float dirRandomDeg);
  void OverrideStruggle(float headAmplitudeDeg, float legAmplitudeDeg, float frequencyHz);
  void SetStruggleEnabled(bool enabled) { enableStruggle = enabled; }
  void SetGlareHeadAim(bool enabled) { enableGlareHeadAim = enabled; }
  void SetFallReaction(IFallReaction* reaction);
  void ExcludeFromWrapTargeting();  // for good: eaten, frozen, carried off; the level no longer waits for him
  void SetWrapHidden(bool hidden) { wrapHidden_ = hidden; }
  bool IsWrapHidden() const { return wrapHidden_; }
  void MarkBoundExternally();  // bound without a rope; whoever does it moves the body from then on
  void SuppressBindPopOnce() { suppressBindPopOnce_ = true; }  // neither hops nor flies at the coming bind
  // For good, or until the next call.
  void SuppressBoundBodyMotion(bool suppress, bool keepAttentionPoseSuppressed);
  void SuppressStandingSupport();                                               // never stands again
  void TriggerZapConvulsion(float duration, float frequencyHz, float torque) {  // s, Hz, rad/s²
    motion.StartConvulsion(duration, frequencyHz, torque);
  }

  // ---- The bind, step by step
  void OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) override;
  void OnBindProgress(float wrapProgress01) override;
  void OnWrapCoverage(const Sim::WrapCoverage& coverage) override;
  void OnLoopOverHead() override { bindTargetLevels_[Index(PartId::Head)] = 1; }
  void OnBindReactionCue() override;
  void OnBound(Vec3 hitPoint, Vec3 impactVelocity, Vec3 wrapSpinWorld) override;
  void TriggerAttention();  // the whole body stands to attention

  // ---- In a bundle: what happens to it
  void OnClusterCaptured() override;
  void OnClusterRoll() override;
  void OnClusterExploded() override { ClusterExplodedEvent(); }
  void SetPendingExplosionScream(bool pending) override { explosionScreamPending_ = pending; }
  void SetClusterScreamOrder(float order01) override { clusterScreamOrder01_ = Clamp01(order01); }
  void SetClusterRollBalanceFloor(float floor) override;
  void RealignAnimToBody() override;
  void HoldSupportForClusterLaunch(float seconds) override;
  void ReleaseBindAndLaunch(Vec3 velocity) override;

  // ---- In a bundle: its body
  Rigidbody* ClusterAnchorBody() const override { return shape.Hips(); }
  float ClusterTotalMass() const override;
  Vec3 ClusterCenterOfMass() const override { return shape.CenterOfMass(); }
  Vec3 AverageAngularVelocity() const { return shape.AverageAngularVelocity(); }  // rad/s, heavy parts count for more
  bool AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const override;
  float ClusterBodyRadius() const override { return shape.Radius(); }
  std::optional<BodyAxis> TryGetClusterBodyAxis() override;
  Sim::CylinderSurface ClusterBodySurface() override { return shape.GetUprightHitSurface(); }
  std::optional<Circle> TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) override {
    return shape.TryGetClusterRowCircle(rowPoint, rowAxis);
  }
  void AddClusterAcceleration(Vec3 acceleration) override;
  void ApplyClusterRigidField(Vec3 velocity, Vec3 angularVelocity, Vec3 center) override {
    shape.AddMotion(velocity, angularVelocity, center);
  }
  float ClusterRollUpSpeedOverride() const override;
  void SetClusterPullBalance(float target, float gain) override;
  std::optional<Legs> TryGetClusterLegBodies() const override;
  void AddClusterLegAcceleration(bool left, Vec3 acceleration) override;
  float ClusterLegChainMass(bool left) const override;
  std::optional<std::array<Circle, 2>> TryGetClusterLegRowCircles(Vec3 rowPoint, Vec3 rowAxis, float shinRadius,
                                                                  float thighRadius) override {
    return shape.TryGetClusterLegRowCircles(rowPoint, rowAxis, shinRadius, thighRadius);
  }

  // ---- The body's shape
  PersonShape shape{*this, controller, *this};
  BoundMotion motion{*this, controller, *this};
  BoundHop hop{*this, controller, *this};
  Sim::CylinderSurface GetHitSurface() override { return shape.GetHitSurface(); }
  HitLine GetHitLine() override { return shape.GetHitLine(); }
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery& query) override {
    return shape.GetWrapSurface(query);
  }

  // ---- What a bound rope hangs on
  SceneObject* AttachRoot() override;
  bool CoilFollowEnabled() const override;
  BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) override;  // feet, knees, hips, chest, head
  Quat CoilRollReference() const override;
  float CoilRecenterWeight() const override { return coilRecenterWeight; }
  float CoilRecenterBlendTime() const override { return coilRecenterBlendTime; }
  std::shared_ptr<ICoilFollowSource> ResolveCoilFollowSource(bool verticalLoop) override;

  // ---- Ropes over head and legs
  LoopedBody looped{*this, controller, *this, shape};
  LoopSection TryBuildVerticalLoopSection(Vec3 wrapAxis, float ropeRadius, std::optional<Vec3> pivot) override {
    return looped.BuildSection(wrapAxis, ropeRadius, pivot);
  }
  LoopSection TryBuildTiltBlendFrame(Vec3 drawnAxis, Vec3 fallbackLateral, float ropeRadius) override {
    return looped.BuildTiltFrame(drawnAxis, fallbackLateral, ropeRadius);
  }
  LoopSection TryBuildClusterTiltBlendFrame(const Sim::CylinderSurface& cluster, Vec3 drawnAxis, Vec3 fallbackLateral,
                                            float ropeRadius) override {
    return looped.BuildTiltFrame(cluster, drawnAxis, fallbackLateral, ropeRadius);
  }
  std::shared_ptr<const Sim::IVerticalLoopBoneSource> LoopBones() override;
  int CollectVerticalLoopCatchCapsules(int armPick, bool thighs,
                                       std::span<VerticalLoopCatchCapsule> into) const override {
    return looped.CollectCatchCapsules(armPick, thighs, into);
  }
  int CollectVerticalLoopSkinBones(bool leftArm, bool rightArm, std::span<VerticalLoopSkinBone> into) const override {
    return looped.CollectSkinBones(leftArm, rightArm, into);
  }
  std::optional<Pose> TryGetPartPose(int part) const override { return looped.TryGetPartPose(part); }
  void PrepareVerticalLoopBound(bool limp, bool tangled) override;
  bool OnHorizontalRewrap() override;
  void SetVerticalLoopCaught(bool leftArm, bool rightArm, bool thighs) override {
    motion.SetCaught(leftArm, rightArm, thighs);
  }
  bool IsVerticalLoopCaught(int part) const override { return motion.IsCaught(part); }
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
  static float DynamicMass(const Rigidbody* body);  // kg; 0 of what can't be pushed
  static std::span<const PartId> ResolveLegChainParts(bool left) {
    return left ? PersonBones::LeftLegChain : PersonBones::RightLegChain;
  }
  static float VerticalLoopFlailPartWeight(PartId part);  // the trunk hangs limp

  RagdollBindable();
  ~RagdollBindable() override;
  void OnCreate() override;
  void OnStart() override;
  void OnPhysicsStep() override;

 private:
  static constexpr int PartCount = ActiveRagdoll::RagdollPartCount;
  using PartLevels = std::array<float, PartCount>;

  static constexpr std::size_t Index(PartId part) { return static_cast<std::size_t>(part); }
  const ActiveRagdoll::RagdollPart& PartOf(PartId part) const { return shape.PartOf(part); }  // HasParts()
  Vec3 PartPosition(PartId part) const { return shape.PartPosition(part); }

  // ---- The bind (RagdollBindable.cpp)
  void TakeLevelFixes();
  void TakeLevelPopBoost();
  void KeepPose();
  void EndWalk();
  void StartBoundBody();
  bool IsLyingForClusterRecapture();
  void DropSupport();  // nothing holds the hips up at present

  // ---- What the coils hold (RagdollBindableLevels.cpp)
  void UpdateBindTargets(const Sim::WrapCoverage& coverage);
  std::optional<Vec3> TryGetDistalPoint(PartId part) const;  // the far end of a limb; none of head and feet
  Vec3 HandPoint(ActiveRagdoll::RagdollEffectorId hand, PartId fallback) const;
  struct HeadSphere {
    float axialRadius = 0, centerOffset = 0;
  };
  std::optional<HeadSphere> ResolveHeadFixSphere() const;
  void ApplySphereHeadBindTarget(const Sim::WrapCoverage& coverage, float bandLo, float bandHi);
  void StepBindLevels(float dt);
  bool HasFallenOver() const;
  bool HasFallenDeep() const;
  void FreezeHeldParts();
  float HandAtBody(ActiveRagdoll::RagdollEffectorId hand, PartId arm, float side) const;
  void ApplyBindLevels();
  float LimbAttention(std::initializer_list<PartId> parts) const;

  // ---- Who holds its body (RagdollBindableHolds.cpp)
  void Obey();
  void StandUp(float dt);

  // ---- Every physics step (RagdollBindable.cpp)
  void StepBoundMotion(float dt);
  BoundMotion::Shares FreeShares() const;  // 0..1 that each part can still struggle

  // ---- Hop and launch (RagdollBindable.cpp)
  void BindPop(Vec3 impactVelocity);
  void BlowAway(Vec3 impactVelocity);
  Routine LaunchAfter(float delay, Vec3 velocity);
  void DoLaunch(Vec3 velocity);

  std::shared_ptr<ICoilFollowSource> CostumeCurveSource();  // (RagdollBindableCoil.cpp)
  std::unique_ptr<SeenBody> seen_;                          // from its first rope on

  // ---- In a bundle (RagdollBindableMember.cpp)
  template <class Each>
  void EachLegBody(bool left, Each&& each) const;

  // ---- Ropes over head and legs (RagdollBindableLoop.cpp)
  void StartVerticalLoopFlail();

  Event<IBindable&> boundEvent_;
  Ref<IFallReaction> fallReaction_;
  Ref<Component> fallReactionComponent_;

  // The bind
  bool isCaught_ = false;          // a rope has hit it, or it is in a bundle; never ends
  bool isBound_ = false;           // nor does this
  bool bindReactionCued_ = false;  // nor this
  bool attentionTriggered_ = false;
  bool coverageReceived_ = false;  // the coils told what they cover
  bool partialBindActive_ = false;
  bool staysCurledUp_ = false;  // as the rope caught it: neither struggles nor stretches out
  bool suppressBindPopOnce_ = false;
  bool bindReleased_ = false;
  bool bindPopSupportHeld_ = false;    // can't stand for now,
  float bindPopSupportHoldTimer_ = 0;  // s
  bool wrapExcluded_ = false, wrapHidden_ = false;

  // Who holds its body
  BodyHolds holds_;  // itself among them: what is so for good
  BodyHold obeyed_ = BodyHold::Free();
  bool standsUp_ = false;     // on its way back to its animation
  float standUpElapsed_ = 0;  // s

  // Its bundle
  bool inCluster_ = false, clusterRolling_ = false;
  float clusterRollBalanceFloorOverride_ = -1;  // negative: none
  float clusterScreamOrder01_ = 0;
  bool explosionScreamPending_ = false;

  // How firmly each part is held, 0..1
  PartLevels bindTargetLevels_{};                   // by the coils as they lie,
  PartLevels bindLevels_{};                         // and so far
  float leftHandAtBody_ = 1, rightHandAtBody_ = 1;  // 0..1: were at its sides at the bind
  PartLevels bandPartLo_{}, bandPartHi_{};          // where each part lies along the coils' axis

  bool verticalLoopRagdollPending_ = false;  // the coming bind starts the flail,
  bool verticalLoopTangledPending_ = false;  // with arms that wave freely

  // The body's shape
  Ref<SceneObject> attachRoot_;
  mutable float clusterTotalMassCache_ = -1;  // kg; negative: not yet weighed
  std::shared_ptr<const Sim::IVerticalLoopBoneSource> loopBones_;
};

}  // namespace Doduva::Bola
