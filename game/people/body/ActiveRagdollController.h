// The physics body of a person: how it stands, is knocked over, goes limp, reaches for things and is thrown.
//
// A person has two skeletons of equal bone names. The animated twin below targetRoot is what animator and walker
// move; nobody sees it. The visible twin below physicsRoot carries the bodies and follows. Until somebody calls
// EnsureDynamicMode it stands exactly on the animation, kinematic; from then on muscles pull it there.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/body/MuscleRecoil.h"
#include "game/people/body/RagdollEffector.h"
#include "game/people/body/RagdollGroup.h"
#include "game/people/body/RagdollPart.h"
#include "game/people/body/RagdollScaleLaw.h"

namespace Engine {
class Animator;
}

namespace Doduva::ActiveRagdoll {

class ActiveRagdollConfig;

class ActiveRagdollController : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -1;  // what ordinary components ask of a person, in any callback, stands already

  std::shared_ptr<ActiveRagdollConfig> config;
  Ref<SceneObject> targetRoot;   // top of the animated twin
  Ref<SceneObject> physicsRoot;  // top of the visible twin
  FIELDS(config, targetRoot, physicsRoot, muscleWeight_, muscleTarget_, balanceAssist_, builtOnce_, animDrivenMode_,
         torsoRefBindOffset_, groupWeights_, partWeights_)

  ActiveRagdollController();
  ~ActiveRagdollController() override;

  const ActiveRagdollConfig* Config() const { return config.get(); }
  SceneObject* TargetRoot() const { return targetRoot.get(); }
  SceneObject* PhysicsRoot() const { return physicsRoot.get(); }
  std::span<const RagdollPart> Parts() const { return parts_; }  // 13 in RagdollPartId order; none before it is built
  const RagdollPart* Part(RagdollPartId id) const;               // null before it is built
  std::span<const RagdollEffector> Effectors() const { return effectors_; }
  bool IsAnimDrivenPreBind() const { return animDrivenMode_; }          // stands on its animation, kinematic
  float AverageJointErrorDeg() const { return averageJointErrorDeg_; }  // in the last dynamic step

  // ---- Mode and muscles
  void EnsureDynamicMode();       // with part of the animated motion; nothing when it is dynamic already
  bool TryEnterAnimDrivenMode();  // back onto the animation; false when it stands there already, or isn't built
  void Relax();                   // limp within a moment,
  void Recover();                 // and back
  float MuscleWeight() const { return muscleWeight_; }       // 0..1, now
  void SetMuscleWeight(float weight);                        // ramps there
  float BalanceAssist() const { return balanceAssist_; }     // 0..1: how firmly the hips hang on the animated ones
  void SetBalanceAssist(float weight);                       // at once; Config()->balanceAssist is the usual
  void SetGroupWeight(RagdollGroup group, float weight);     // 0..1
  void SetPartWeight(RagdollPartId part, float weight);      // 0..2
  void SetPartMuscleFloor(RagdollPartId part, float floor);  // 0..1, the least that remains, limp or not
  float GetPartMuscleFloor(RagdollPartId part) const;
  static float EffectivePartWeight(float baseWeight, float floor) { return baseWeight > floor ? baseWeight : floor; }
  void SetPartAnimFreeze(RagdollPartId id, bool frozen);  // keeps the pose that its animation has now
  // Turns a part's target so that its gaze axis, in the bone's space, points nearer to a place. It stays so until
  // the next call.
  void SetPartLookAt(RagdollPartId id, Vec3 targetPos, Vec3 gazeLocalAxis, float maxAngleDeg);
  void TurnPartTarget(RagdollPartId id, Quat turn);  // the same by a turn in the world

  // ---- The whole body, m/s on every part
  void LaunchBody(Vec3 velocity);  // thrown: balance assist ends
  void Nudge(Vec3 velocity);

  // ---- Hands, feet and head to a place, at a weight of 0..1
  const RagdollEffector* GetEffector(RagdollEffectorId id) const;  // null when there is none
  void SetEffectorTargetWorld(RagdollEffectorId id, Vec3 worldPos, float weight);
  void SetEffectorTargetTransform(RagdollEffectorId id, SceneObject* target, float weight);
  void SetEffectorTargetBodyOffset(RagdollEffectorId id, Vec3 rightUpFwd, float weight);  // m, in the character frame
  void ClearEffector(RagdollEffectorId id);
  void ClearAllEffectors();
  static bool IsFootEffector(RagdollEffectorId id) {
    return id == RagdollEffectorId::LeftFoot || id == RagdollEffectorId::RightFoot;
  }

  // Stands to attention: hands at the thighs, legs together, feet under the hips. Each limb's share is 0..1.
  void AttentionPose(float weight) { AttentionPosePartial(1, 1, 1, 1, weight, 1); }
  void AttentionPosePartial(float leftArm, float rightArm, float leftLeg, float rightLeg, float weight,
                            float footPlant01);
  void ClearAttentionPose();

  // ---- The character frame: at the hips, upright, turned with the line between the upper legs
  Pose CharacterFrame() const;
  Vec3 CharacterFramePoint(Vec3 rightUpFwd) const;
  Vec3 WorldToCharacterFrame(Vec3 world) const;
  Vec3 WorldToCharacterFrameOffset(Vec3 world) const { return WorldToCharacterFrame(world); }
  Vec3 CharacterForward() const;

  void DebugTogglePreBindMotionMode();  // for developer views

  void OnCreate() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;

 private:
  struct Motion {                                    // of a part's animated bone
    Pose pose, before;                               // in the last frame and in the one before it
    std::uint32_t animVersion = 0, physVersion = 0;  // of the bones' poses when the body was put there
  };
  struct SyncPair {  // bones without a body
    Ref<SceneObject> anim, phys;
  };

  void Build();
  void Reattach();
  void PrepareRun();
  void FindAnimator();
  void WarnOfUnevenScale() const;
  void FindSyncPairs();
  void MakeEffectors();

  void EnterAnimDrivenMode();
  void PlaceOnAnimation();
  void RememberPoses(float seconds);
  void CopySyncPairs();
  void SyncBodilessBones(float seconds);
  void StraightenRibs(float seconds);

  void StepDynamic(float dt);
  void StepMuscle(RagdollPart& part, float dt);
  Quat AnimRotationOf(const RagdollPart& part) const;
  Quat BaseTarget(const RagdollPart& part) const;
  bool IsHeldUp() const { return balanceAssist_ * muscleWeight_ >= 0.01f; }
  void PullHips() const;
  void PushAll(Vec3 velocity);
  void ResetIntegrals();

  void UpdateEffectorWeights(float dt);
  void UpdateFootFriction(float dt);
  void PullEffectors(float dt);
  Vec3 TargetOf(const RagdollEffector& effector) const;
  RagdollEffector* Aim(RagdollEffectorId id, EffectorTargetMode mode, float weight);

  RagdollPart& PartOf(RagdollPartId id) { return parts_[static_cast<std::size_t>(id)]; }
  const RagdollPart& PartOf(RagdollPartId id) const { return parts_[static_cast<std::size_t>(id)]; }

  // What a copy of a living person takes along.
  float muscleWeight_ = 0, muscleTarget_ = 0, balanceAssist_ = 0;
  bool builtOnce_ = false;
  bool animDrivenMode_ = false;
  Quat torsoRefBindOffset_;
  std::array<float, RagdollGroupCount> groupWeights_;
  std::array<float, RagdollPartCount> partWeights_;

  std::vector<RagdollPart> parts_;
  std::vector<RagdollEffector> effectors_;
  std::vector<SyncPair> syncPairs_;
  std::vector<RagdollPartId> carried_;  // parts that hang on a synced bone
  std::array<Motion, RagdollPartCount> motions_;
  std::array<float, RagdollPartCount> partMuscleFloor_{};
  std::array<float, RagdollPartCount> partRotationWeights_{};  // what effectors leave of each muscle in this step
  MuscleRecoil recoil_;                                        // of this step
  Ref<SceneObject> ribs_;                                      // of the visible twin
  float ribsStraight_ = 0;  // 0..1 that the torso's body has taken over of their turn
  Ref<Animator> animator_;
  Ref<Collider> footCollider_;
  RagdollScaleLaw scaleLaw_;
  float weightRatePerSec_ = 1;
  float effectorWeightRate_ = 5;
  float attentionFoot01_ = 0;   // how far standing to attention wants slippery feet,
  float footFrictionLerp_ = 0;  // and how far they are
  float averageJointErrorDeg_ = 0;
  int posesSeen_ = 0;  // since it stands on its animation; two make a velocity
  float secondsBetweenPoses_ = 0;
};

}  // namespace Doduva::ActiveRagdoll
