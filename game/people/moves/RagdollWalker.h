// Walks a person up to its target, stops there and takes a pose.
//
// It moves the animated twin alone: its root, and the parameters "Speed", "Fight", "LocoSpeedMul" and "PoseW0",
// "PoseW1" … of its animator. The physics body follows. Emotions, fire, electricity and gimmicks shape how somebody
// stands and moves through the controls below; they stay as their callers leave them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/moves/ArrivalTurn.h"
#include "game/people/moves/Gait.h"
#include "game/people/moves/LocomotionClipSelection.h"
#include "game/people/moves/PoseIndex.h"
#include "game/people/moves/WalkerHold.h"
#include "game/people/moves/WayRound.h"

namespace Engine {
class Animator;
class AnimatorController;
class Clip;
}  // namespace Engine

namespace Doduva::ActiveRagdoll {

class EnemyRoleActor;
class MotionLeaf;
class RagdollLocomotionSet;
struct GaitDefinition;
struct MotionJitter;

class RagdollWalker : public Component {
 public:
  using Companions = With<ActiveRagdollController>;
  static constexpr bool Single = true;

  Ref<SceneObject> target;        // where to; the main camera unless set
  float walkSpeed = 0.8f;         // m/s without a locomotion set
  float turnSpeedDeg = 120;       // degrees/s
  float stopDistance = 4;         // m from the target
  float leashDistance = 0.6f;     // m that the animated hips may run ahead of a body that is held back
  bool steerAlongFacing = false;  // walks arcs along its facing; otherwise it goes straight and its facing catches up
  float steerMinSpeedFactor = 0.4f;  // 0.1..1: how slow it gets while the target is beside or behind it
  std::shared_ptr<RagdollLocomotionSet> locomotionSet;
  Gait gait = Gait::Walk;
  LocomotionClipSelection clipSelection = LocomotionClipSelection::Random;
  int clipIndex = 0;
  bool overrideMoveSpeed = false;
  float moveSpeedOverride = 0.8f;  // m/s, in place of the gait's
  LocomotionClipSelection arrivalPoseSelection = LocomotionClipSelection::Index;
  PoseIndex arrivalPoseIndex;
  ArrivalTurn arrivalTurn = ArrivalTurn::None;
  float arrivalTurnAngleDeg = 90;
  float bindLocoWindDownSec = 0.6f;  // in which somebody bound stops treading
  float bindLocoResidualSpeed = 0;   // and what remains of it
  FIELDS(target, walkSpeed, turnSpeedDeg, stopDistance, leashDistance, steerAlongFacing, steerMinSpeedFactor,
         locomotionSet, gait, clipSelection, clipIndex, overrideMoveSpeed, moveSpeedOverride, arrivalPoseSelection,
         arrivalPoseIndex, arrivalTurn, arrivalTurnAngleDeg, bindLocoWindDownSec, bindLocoResidualSpeed)

  RagdollWalker();
  ~RagdollWalker() override;

  // ---- Where to and how
  void SetLocomotion(std::shared_ptr<RagdollLocomotionSet> set, Gait newGait);  // null: keeps its set
  Gait CurrentGait() const { return gait; }
  float LocomotionSpeed() const { return locomotionSpeed_; }  // m/s in the last frame; 0 while it stands
  void SetTarget(SceneObject* place) { target = place; }
  float CurrentStopDistance() const { return stopDistance; }
  void SetStopDistance(float meters) { stopDistance = meters > 0 ? meters : 0; }
  float EffectiveTurnSpeedDeg() const;
  std::optional<Vec3> TryPredictStopOffset() const;  // m from here to where it will stop; none when it won't walk on
  bool SnapToStopAndIdle();                          // there at once, and stays idle
  static float SteerSpeedFactor(float alignDot, float minFactor);

  // ---- Ends; neither is ever undone
  void Stop();           // stands still at once
  void StopAdvancing();  // winds down on the spot
  void MarkBound();      // who stands in a pose keeps it
  bool BindConfirmed() const { return bindConfirmed_; }
  void RealignAnimToBody();  // the animated hips stand over the physical ones again

  // ---- Motion role
  bool DropRoleBeforeReaction();  // back to ordinary walking; false when there is no role to drop
  const MotionLeaf* RoleLeaf() const { return roleLeaf_.get(); }
  float RoleSpeedFactor() const { return roleSpeedFactor_; }
  bool RolePhasePending() const { return rolePhasePending_; }
  static bool UsesRolePath(const EnemyRoleActor* actor);
  static bool ShouldDropRoleAfterBind(bool hasRoleLeaf, bool bindLocked, bool animDrivenPreBind, bool alreadyDropped) {
    return hasRoleLeaf && bindLocked && !animDrivenPreBind && !alreadyDropped;
  }

  // ---- Poses of its set, by index
  int PoseCount() const;
  void StartPoseFade(int index);
  void ApplyArrivalPose(bool deterministic);
  bool EnsurePoseWeights(int initialIndex);  // false when its animator doesn't blend by weights
  void SnapPoseWeights(int index);
  float PoseWeight(int index) const;  // 0..1, now

  // ---- Reactions that hold it. Several may at once, and each takes back only its own. Of their poses and goals the
  // latest counts, their speeds multiply.
  //   walker->Hold(*this, {.alert = true, .pose = "PanicStamp"});
  void Hold(const Component& owner, WalkerHold hold = {});  // in place of what the same owner held
  void LetGo(const Component& owner);                       // by itself once the owner is gone

  // ---- Its own feelings, its own burning, and what it wears: one owner each, whoever else has a wish holds it
  void SetEmotionTarget(SceneObject* place) { emotionTarget_ = place; }  // walked to instead, without ever stopping
  void ClearEmotionTarget() { emotionTarget_ = nullptr; }
  void SetEmotionSpeedMultiplier(float multiplier) { SetMultiplier(emotionSpeedMulTarget_, multiplier); }
  void SetBurnSpeedMultiplier(float multiplier) { SetMultiplier(burnSpeedMulTarget_, multiplier); }
  void SetLoadSpeedMultiplier(float multiplier) { SetMultiplier(loadSpeedMulTarget_, multiplier); }
  float SpeedMultiplier() const { return speedMultiplier_; }                  // now, on its way to the product of all
  float EffectiveMoveSpeed() const { return moveSpeed_ * speedMultiplier_; }  // m/s
  static float ResolveSpeedMultiplier(float emotion, float burn);

  bool IsMoveLocked() const;        // by any of those that hold it
  bool EmotionAlertStance() const;  // shows its pose while it stands locked or idle
  void SetKeepStunPoseAfterBind(bool keep) { keepStunPoseAfterBind_ = keep; }  // while locked, also when it is bound

  void SetEmotionFaceCamera(bool face) { emotionFaceCamera_ = face; }
  void SetEmotionFaceTarget(SceneObject* place) { emotionFaceTarget_ = place; }
  void ClearEmotionFaceTarget() { emotionFaceTarget_ = nullptr; }
  SceneObject* EmotionFaceTarget() const { return emotionFaceTarget_.get(); }
  // In place of turnSpeedDeg, for so many seconds or until it is cleared; 0 or less changes nothing.
  void SetEmotionTurnSpeed(float degPerSec, float holdSeconds = 0);
  void ClearEmotionTurnSpeed();
  void TickEmotionTurnSpeedHold(float seconds);

  // ---- The animator's overall speed and controller
  void ApplyAnimState(float speed, bool fighting);  // "Speed" in m/s, "Fight"
  void ApplyIdleOverride(std::shared_ptr<AnimatorController> controller, float animatorSpeed);
  void SetIdleAnimatorSpeed(float speed);
  void SetStunPoseAnimatorSpeed(float speed);  // counts before the idle one until it is cleared
  void ClearStunPoseAnimatorSpeed();
  bool IsStunPoseAnimatorSpeedActive() const { return stunPoseAnimatorSpeed_.has_value(); }
  static float ResolveAnimatorSpeed(bool stunActive, float stunSpeed, float idleSpeed) {
    return stunActive ? stunSpeed : idleSpeed;
  }
  static float ClampIdleAnimatorSpeed(float speed) { return speed >= 0.01f ? speed : 0.01f; }
  float CurrentStateNormalizedTime() const;  // NaN before it moves

  // ---- What its locomotion set allows; false without one
  bool PreserveIdleMotion() const;
  bool AllowZapPoseOverride() const;
  bool AllowZapCollapse() const;
  const std::vector<int>* ZapHandsUpPoseIndices() const;  // null without a set

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  ActiveRagdollController* Controller() const;
  SceneObject* Root() const;  // of the animated twin
  Animator* FindAnimator();
  std::optional<Vec3> OffsetTo(const SceneObject* place) const;  // level, m; none without a place to go
  SceneObject* TargetOrCamera() const;
  SceneObject* Refuge() const;  // where it runs in place of that; null: nowhere

  struct Pace {
    float moveSpeed, playback;  // m/s, and the legs' rate that goes with it
  };
  Pace PaceOf(const GaitDefinition* definition) const;
  void ApplyLocomotion();
  void ApplyGait(const GaitDefinition& definition);
  int SelectClipIndex(const GaitDefinition& definition) const;
  bool TryApplyRoleLocomotion();
  void ApplyRole(const std::shared_ptr<MotionLeaf>& leaf, const MotionJitter& jitter);
  void UseController(std::shared_ptr<AnimatorController> controller);
  void LeaveRole();
  void StepRolePhase();
  void DropRoleAfterBind();

  void Advance(float seconds);
  void Face(Vec3 direction, float yawDeg, float seconds);
  void FaceAttentionStep(float seconds);
  void Arrive(Vec3 offset, float seconds);
  void FaceBack(float seconds);
  void Approach(Vec3 offset, float seconds);
  Vec3 Steer(Vec3 direction, float seconds);
  void WindDown(float seconds);
  bool IsBodyLeftBehind() const;

  template <class Wish>
  const WalkerHold* LatestWith(Wish&& wish) const;  // null: nobody has that wish
  void LetGoForTheGone();
  void ShowHeldPose();
  void SetMultiplier(float& factor, float multiplier);
  void FadePoses(float seconds);
  void RampSpeedMultiplier(float seconds);
  void SetLocoSpeedMul(float playback);
  void WriteLocoSpeedMul();
  void WriteAnimatorSpeed();
  void WatchForStall(float seconds);
  void WarnOfStall();

  mutable Ref<ActiveRagdollController> controller_;
  Ref<Animator> animator_;
  std::shared_ptr<AnimatorController> appliedController_;  // the last one that the walker has chosen
  bool hasBegun_ = false, stopped_ = false, advanceStopped_ = false, inStopZone_ = false, bindConfirmed_ = false;
  float moveSpeed_ = 0.8f;  // m/s, the gait's
  float steerSpeedFactor_ = 1, locomotionSpeed_ = 0, windDownTimer_ = 0;
  float stoppedAtSpeed_ = 0;  // m/s
  WayRound wayRound_;
  bool boundInPose_ = false;

  std::shared_ptr<MotionLeaf> roleLeaf_;
  float roleSpeedFactor_ = 1, rolePhase01_ = 0;
  bool rolePhasePending_ = false;
  std::shared_ptr<Clip> rolePhaseClip_;
  std::shared_ptr<AnimatorController> preRoleController_;
  std::shared_ptr<RagdollLocomotionSet> preRoleSet_;
  bool roleDroppedForReaction_ = false, roleDropped_ = false;

  struct Held {
    Ref<const Component> owner;  // itself for poses that nobody holds
    WalkerHold hold;
  };
  std::vector<Held> holds_;  // the latest last
  Ref<SceneObject> emotionTarget_, emotionFaceTarget_;
  float speedMultiplier_ = 1, emotionSpeedMulTarget_ = 1, burnSpeedMulTarget_ = 1, loadSpeedMulTarget_ = 1;
  std::optional<float> baseLocoSpeedMul_;
  bool keepStunPoseAfterBind_ = false;
  bool emotionFaceCamera_ = false;
  std::optional<Quat> facingBeforeEmotion_;  // in its parent, until it faces there again or walks on
  std::optional<float> emotionTurnSpeedDeg_;
  float emotionTurnSpeedHoldRemain_ = 0;

  std::vector<float> poseWeights_;
  std::vector<std::string> poseParameters_;  // "PoseW0" …
  int poseTargetIndex_ = -1, emotionBasePoseIndex_ = -1;
  bool poseWeightsSettled_ = true;

  float idleAnimatorSpeed_ = 1;
  std::optional<float> stunPoseAnimatorSpeed_;

  Pose lastHips_;  // in their parent
  bool poseTrackValid_ = false;
  float stallTimer_ = 0, poseTravel_ = 0;
  int stallWarnCount_ = 0;
};

}  // namespace Doduva::ActiveRagdoll
