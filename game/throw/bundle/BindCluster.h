// A bundle: several targets that one throw binds together, round each other or against a pillar or a beam.
//
// It forms when the rope begins to wind, draws its members together while it winds, joins them at the bind, and may
// then hop, roll or be carried as one body. It lives below the level's root until its last member has left it.
#pragma once

#include <array>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/rope/coil/ClusterHullBuilder.h"
#include "game/rope/coil/ClusterWrapFrame.h"
#include "game/rope/coil/CylinderSurface.h"
#include "game/throw/bundle/ClusterPunchFeature.h"
#include "game/throw/bundle/ClusterWishes.h"
#include "game/throw/bundle/IClusterBindMember.h"
#include "game/throw/bundle/IStaticBindAnchor.h"

namespace Engine {
class ConfigurableJoint;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class BolaConfig;
class BolaView;
class RagdollBindable;

class BindCluster : public Component {
 public:
  using MemberList = std::vector<Ref<IClusterBindMember>>;
  struct Plan {
    std::shared_ptr<const BolaConfig> config;
    IStaticBindAnchor* pillar = nullptr;
    MemberList members;  // in the order of capture
    Vec3 axisBase{};     // foot of the bundle on its axis
    Vec3 axis{0, 1, 0};
    Vec3 convergeDirection{};  // across the axis, to the side of the pillar that was hit; zero without a pillar
    Sim::ClusterWrapFrame wrapFrame;
    ClusterWishes wishes;  // what the bundle makes of them it tells below
  };
  static BindCluster& Create(const Plan& plan);  // below the level's root

  // ---- What it is --------------------------------------------------------------------------------

  bool LegCinch() const { return legCinch_; }
  bool ConvergeBind() const { return convergeBind_; }
  bool BoundAtWrapEnd() const { return boundAtWrapEnd_; }
  bool HasPillar() const { return static_cast<bool>(pillar_); }
  bool IsAnchored() const { return pillar_ && pillar_->IsStaticAnchor(); }  // its pillar stands firm
  bool SharesPillarWith(const BindCluster& other) const { return pillar_ && pillar_ == other.pillar_; }
  bool UsesBeamAnchor() const;  // its pillar isn't upright
  bool IsVerticalAxis(Vec3 axis) const { return IsVerticalAxis(axis, *config_); }
  static bool IsVerticalAxis(Vec3 axis, const BolaConfig& config);
  SceneObject& AttachRoot() const { return Owner(); }          // bound ropes hang below it
  Rigidbody* AnchorBody() const { return anchorBody_.get(); }  // joins members that have no pillar
  const Sim::ClusterWrapFrame& WrapFrame() const { return wrapFrame_; }
  bool JointsCreated() const { return jointsCreated_; }
  float JointsCreatedTime() const { return jointsCreatedTime_; }  // game time; −1 before the bind
  bool Rolling() const { return rolling_; }                       // it moves freely
  float PullProgress() const { return progress01_; }
  void SetProgress(float progress01);                                     // never goes back
  static Rigidbody* TryGetAnchor(const Ref<IClusterBindMember>& member);  // null also for a member that is gone

  // ---- The surface that the rope is wound on (BindClusterSurface.cpp) -----------------------------

  Sim::CylinderSurface ComposeSurface();       // once a physics step, from the first wrap step to the bind
  bool ReplaceWrapRows(Sim::SharedRow zRows);  // false once a surface has been composed of them
  bool AlignmentConverged();                   // the bodies lie along their beam

  // ---- Pull and bind (BindClusterPull.cpp, BindClusterJoints.cpp) -----------------------------------

  bool IsSettleConverged();  // drawn together and at rest
  void SetBoundShot(Vec3 flightVelocity, bool elementShot);
  void CreateJoints();  // at the bind, once

  // ---- Members (BindClusterMembers.cpp) -----------------------------------------------------------

  const MemberList& Members() const { return members_; }
  std::vector<RagdollBindable*> People() const;  // among them
  bool Has(const IClusterBindMember* member) const;
  void ReleaseMember(IClusterBindMember& member,
                     SceneObject* inheritRoot = nullptr);  // the last one leaves its ropes to that
  MemberList ReleaseAllMembers();                          // those that were in it
  void TransferAttachedCoils(SceneObject* inheritRoot);

  // ---- Ropes on a bound bundle (BindClusterFollow.cpp) --------------------------------------------

  bool RegisterFollowCoil(BolaView& view);  // false: it doesn't keep ropes on its outline
  bool AdoptInheritedCoil(BolaView& view);  // of a bundle whose members it took over
  void RegisterRefitCoil(BolaView& view);   // laid anew once, when the bundle has come to rest
  struct FollowTables {
    Sim::ClusterWrapFrame frame;     // as the bundle lies now, also between two physics steps
    std::span<const float> radii;    // ClusterHullBuilder::ThetaBins a row
    std::span<const float> weights;  // 1 where the outline touches a body
  };
  std::optional<FollowTables> TryGetFollowTables() const;
  float ResolveFollowCinchDepth() const;  // m that such ropes sink in by now
  static bool StepSettleDetector(float speed, float speedThreshold, int requiredFrames, int& consecutiveFrames);

  // ---- The bundle as one body (BindClusterMotion.cpp) ---------------------------------------------

  void BeginFreeMotion();
  void ApplyBundleRigidStep(Vec3 deltaVelocity, Vec3 deltaAngularVelocity);  // m/s, rad/s, about its centre of mass
  void SetAnchorDamping(float damping, float angularDamping);                // 1/s
  void RestoreAnchorDamping();
  bool IsCarried() const { return rigidCarry_; }
  Rigidbody* BeginRigidCarry();  // from now on whoever moves this body carries the bundle; null: can't be
  void SetSustainSpin(Vec3 axis, float omega);  // rad/s; 0 ends it
  float SustainSpinOmega() const { return sustainSpinOmega_; }
  float SustainHoldAccel() const;  // m/s², the strongest with which members are held
  std::optional<Vec3> TryGetBundleCenterOfMass() const;
  float BundleTotalMass() const;
  Vec3 BundleVelocity() const;
  Vec3 BundleAngularVelocity() const;
  Vec3 BundleAverageVelocity() const;
  int AliveMemberCount() const;

  // ---- Rules by themselves -------------------------------------------------------------------------

  static bool IsLegBand(const Sim::ClusterWrapFrame& frame, std::span<const Vec3> hips, float margin);
  static bool ResolveBoundAtWrapEnd(bool keyOn, bool hasPillar) { return keyOn && !hasPillar; }
  static bool ResolveConvergeBind(bool keyOn, bool hasPillar, bool legCinch) {
    return keyOn && !hasPillar && !legCinch;
  }
  static bool ResolveBoundLegPull(bool legCinch, bool boundAtWrapEnd, float elapsed, float duration);
  static float BoundConvergeGoalRadius(float bodyRadius, int memberCount, float margin);
  static Vec3 BoundConvergeTarget(Vec3 from, Vec3 localAxis, float goalRadius);
  static float BoundConvergeProgress(float elapsed, float duration);
  static float ResolvePullBalanceTarget(bool settling, bool convergeBind, float duringPull, float duringSettle,
                                        float convergeDuringSettle);
  static float StepConvergeCalmTime(float calmTime, float maxRadialSpeed, float maxHipsRadius, float speedThreshold,
                                    float radiusThreshold, float dt);
  static Vec3 ResolveLegPullAccel(Vec3 radial, Vec3 radialVelocity, float rest, float kp, float kd, float maxAccel);
  static float ResolveRollBalanceFloor(bool legCinch, float legCinchRollBalanceFloor);
  static void ResetPunchStopClock();  // the next punch may stop time again; every run begins so

  BindCluster();
  ~BindCluster() override;
  void OnPhysicsStep() override;
  void OnDestroy() override;

 private:
  using Circle = Sim::ClusterHullBuilder::Circle;
  using Row = std::shared_ptr<std::vector<float>>;      // shared with the surfaces given to the rope
  static constexpr float LegBandMargin = 0.05f;         // m that a band must lie below the hips to draw legs together
  static constexpr float RollLaunchAnchorDrag = 0.05f;  // 1/s, while the bundle hops
  static constexpr float SpinAnchorMaxAngularVelocity = 50;  // rad/s
  static constexpr float RefitMaxAxisTiltDeg = 45;           // a bundle that lies keeps its rope as it was wound

  void Take(const Plan& plan);
  void AddAnchorBody();
  void DestroyPillarRopes(const IClusterBindMember& last) const;  // with the last who was tied there
  Pose RidingPose() const;  // of the people together; of its things when there are none
  void RememberTurns();
  Pose FollowedPose() const;
  Sim::ClusterWrapFrame PresentFrame() const;  // the wrap frame, carried along by them

  // ---- BindClusterSurface.cpp
  void KeepAboveFeet();
  Sim::CylinderSurface ComposeUniformSurface();
  Sim::CylinderSurface ComposeHullSurface(bool inheritEmptyRows = false);
  float BodyShare() const;
  void AddRowCircles(Vec3 rowPoint);
  void AddMemberRowCircles(std::vector<Circle>& circles, IClusterBindMember& member, Vec3 rowPoint, Vec3 rowAxis,
                           float margin) const;

  // ---- BindClusterPull.cpp
  struct Pull;  // one physics step's
  bool AnyMemberAlive() const;
  void StepPull();
  bool IsBoundLegPullActive() const;
  Pull PreparePull(float strength);
  Vec3 PullAcceleration(const Pull& pull, Vec3 position, Vec3 velocity);
  Vec3 HoldInRope(const Pull& pull, const Rigidbody& body, Vec3 caughtAt) const;
  void AlignToBeam(IClusterBindMember& member, const Rigidbody& body, float strength) const;
  void ToppleTogether() const;
  void TurnToward(IClusterBindMember& member, const Rigidbody& body, Vec3 from, Vec3 to, float strength) const;
  void SupportWhilePulled(IClusterBindMember& member, float strength) const;
  float ApplyLegCinchPull(IClusterBindMember& member, const Pull& pull) const;
  Vec3 ApplyBoundLegPull(IClusterBindMember& member, Vec3 axis, float gain) const;
  Vec3 LegPullAccel(Vec3 radial, Vec3 radialVelocity) const;

  // ---- BindClusterJoints.cpp
  void FreeAnchorBody();
  ConfigurableJoint& AddJoint(Rigidbody& body) const;
  Vec3 WorldJointPoint(Vec3 position) const;
  void StepTautness();
  void StepBoundConverge();
  void MoveKeepingChildrenWorld(Vec3 position);

  void LeanHeadsApart() const;  // BindClusterHeads.cpp

  // ---- BindClusterFollow.cpp
  bool MayFollow() const;
  bool TakeFollowCoil(BolaView& view, std::optional<float> retightenDuration);
  bool UpdateFollowSurface();
  void SmoothFollowSurface();
  void StepFollowSurface();
  void TryPerformSettleRefit();

  // ---- BindClusterMotion.cpp
  void ApplyRollLaunch();
  bool IsPropped() const;
  Vec3 LevelLean() const;  // m/s
  float ResolveRollUpSpeedOverride() const;
  void PlayPunchImpact();
  Routine PunchImpactAfterStop(std::shared_ptr<const ClusterPunchTuning> tuning, int count, float delayReal);
  static void SpawnPunchFx(const SceneObject* effect, Vec3 position, float scale);

  std::shared_ptr<const BolaConfig> config_;
  Ref<IStaticBindAnchor> pillar_;
  MemberList members_;
  Vec3 axisBase_{};
  Vec3 axis_{0, 1, 0};  // along which the bodies stand; the coil's own may lean, see wrapFrame_
  Sim::ClusterWrapFrame wrapFrame_;
  Pose framePose_;      // of the members when the frame lay there
  Vec3 convergeDir_{};  // zero without a pillar
  bool legCinch_ = false;
  bool convergeBind_ = false;
  bool boundAtWrapEnd_ = false;
  Ref<Rigidbody> anchorBody_;  // kinematic until the bind; none with a pillar

  // ---- Surface: 48 radii a row
  std::vector<Circle> hullCircles_;
  std::vector<float> hullFresh_;
  Row hullSmoothed_;                // none until the first outline
  Row hullMean_;                    // of each row
  std::vector<int> hullRowStarts_;  // into the circles, and their end
  bool hullInitialized_ = false;
  float lastComposeTime_ = 0;
  float currentRadius_ = std::numeric_limits<float>::max();  // of a plain surface; it only shrinks

  // ---- Pull
  float progress01_ = 0;
  bool alignFreeMotionStarted_ = false;  // turned loose to lie along its beam
  float maxRadialSpeed_ =
      std::numeric_limits<float>::max();  // m/s across the axis, of the fastest member in the last step
  float maxRadialDistance_ = 0;           // m from the axis, of the farthest
  float convergeCalmTime_ = 0;            // s that all have been close and calm
  struct Pending {
    IClusterBindMember* member;
    Vec3 acceleration;
  };
  std::vector<Pending> pending_;  // of one step

  // ---- Bind
  struct Tie {
    Ref<ConfigurableJoint> joint;       // null before the bind, and for a member without a body
    Quat unturn;                        // back to how the body was turned at the hit, then at the bind
    Vec3 caughtAt{};                    // where it was then
    Vec3 convergeFrom{}, convergeTo{};  // the joint's other end, while the bodies gather
  };
  std::vector<Tie> ties_;  // one a member
  bool boundConverging_ = false;
  bool jointsCreated_ = false;
  float jointsCreatedTime_ = -1;
  Vec3 boundFlightVelocity_{};
  bool boundElementShot_ = false;

  // ---- Motion
  bool rolling_ = false;
  float rollDampingRestoreAt_ = -1;  // game time; −1: nothing to restore
  bool rigidCarry_ = false;
  ClusterPunchFeature::Arms punchArms_;
  float sustainSpinOmega_ = 0;
  Vec3 sustainSpinAxis_{0, 1, 0};
  float savedAnchorMaxAngularVelocity_ = -1;

  // ---- Laying ropes anew, once
  bool refitPending_ = false;
  float refitDeadline_ = 0;  // game time
  std::vector<Ref<BolaView>> refitCoils_;
  int settleFrames_ = 0;

  // ---- Ropes that follow the outline
  std::vector<Ref<BolaView>> followCoils_;
  std::vector<Circle> followCircles_;
  std::vector<float> followFresh_, followRadii_, followWeights_;
  std::vector<int> followRowStarts_;
  bool followInitialized_ = false;  // the radii hold values
  bool followValid_ = false;
  float followLastTime_ = 0;
  int followStepCounter_ = 0;
};

}  // namespace Doduva::Bola
