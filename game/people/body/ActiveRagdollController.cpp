// Creation, standing on the animation, and the ways between that and the dynamic body.
#include "game/people/body/ActiveRagdollController.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollBuilder.h"
#include "game/people/body/ActiveRagdollConfig.h"
#include "game/people/body/RotationPidMath.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(ActiveRagdollController);

namespace {
// Turns a ramp time into a rate per second: 0.5 s gives 2, and a duration of zero or less gives
// 100 instead of a division by zero.
float PerSecond(float duration) { return 1 / std::max(duration, 0.01f); }
}  // namespace

ActiveRagdollController::ActiveRagdollController() {
  // The arrays have no initialiser in the class, so without these fills the muscles would be
  // multiplied by indeterminate numbers. One leaves a muscle as strong as muscleWeight_ makes it.
  groupWeights_.fill(1);
  partWeights_.fill(1);
}
ActiveRagdollController::~ActiveRagdollController() = default;

const RagdollPart* ActiveRagdollController::Part(RagdollPartId id) const {
  return parts_.empty() ? nullptr : &PartOf(id);
}

// ---- Creation ----------------------------------------------------------------------------------

void ActiveRagdollController::OnCreate() {
  // Leaving here keeps parts_ empty, and an empty parts_ is what the step and frame callbacks take
  // as a sign to do nothing.
  if (!config || !targetRoot || !physicsRoot) {
    Log::Error("[ActiveRagdoll] config / targetRoot / physicsRoot が未設定", this);
    return SetEnabled(false);
  }
  FindAnimator();
  WarnOfUnevenScale();
  // builtOnce_ is one of the FIELDS, so a copy of a built person arrives with it set. The bodies
  // are looked for as well, since the flag alone doesn't prove that they exist below this
  // physicsRoot.
  if (builtOnce_ && ActiveRagdollBuilder::IsBuilt(physicsRoot.get()))
    Reattach();
  else
    Build();
}

void ActiveRagdollController::Build() {
  const int ownLayer = Owner().Layer();
  parts_ = ActiveRagdollBuilder::BuildStickman2(physicsRoot.get(), targetRoot.get(), config.get(),
                                                ownLayer != 0 ? ownLayer : -1);
  // Reattach needs this offset as an input, so it is kept in a field that a copy takes along.
  torsoRefBindOffset_ = PartOf(RagdollPartId::Torso).refToOwnBindOffset;
  builtOnce_ = true;
  PrepareRun();
  muscleWeight_ = 0;
  muscleTarget_ = config->muscleWeight;
  balanceAssist_ = config->balanceAssist;
  weightRatePerSec_ = PerSecond(config->spawnMuscleRampTime);
  EnterAnimDrivenMode();
}

// The copy of a living person: bodies, mode and weights are there already.
void ActiveRagdollController::Reattach() {
  parts_ =
      ActiveRagdollBuilder::ReattachStickman2(physicsRoot.get(), targetRoot.get(), config.get(), torsoRefBindOffset_);
  PrepareRun();
  // The rate isn't among the FIELDS, so a ramp that was under way in the original goes on at the
  // relax rate.
  weightRatePerSec_ = PerSecond(config->relaxDuration);
  Log::Info("[ActiveRagdoll] ドメインリロード後に再アタッチした", this);
}

// Makes anew what the FIELDS don't carry, for a fresh build and for a copy alike. parts_ must be
// filled before, because PartOf indexes it unchecked, and scaleLaw_ must be set before
// MakeEffectors, which scales its gains with it.
void ActiveRagdollController::PrepareRun() {
  scaleLaw_ = RagdollScaleLaw::FromTransform(physicsRoot.get());
  effectorWeightRate_ = PerSecond(config->effectorWeightRampTime);
  footCollider_ = PartOf(RagdollPartId::LeftFoot).physBone->Get<Collider>();
  FindSyncPairs();
  MakeEffectors();
}

void ActiveRagdollController::FindAnimator() {
  animator_ = targetRoot->InChildren<Animator>(Search::IncludeInactive);
  if (!animator_) Log::Warning("[ActiveRagdoll] アニメツインにAnimatorが無い（バインドポーズ保持で動作は可能）", this);
}

void ActiveRagdollController::WarnOfUnevenScale() const {
  // Absolute values let a mirrored axis of -1 count as 1. Scale (1, 1, 0.98) has a ratio of 0.98
  // and is reported, (1, 1, 0.995) passes, and a size near zero leaves before the division.
  const Vec3 scale = physicsRoot->Scale(), size = glm::abs(scale);
  const float largest = std::max({size.x, size.y, size.z}), smallest = std::min({size.x, size.y, size.z});
  if (largest <= 1e-4f || smallest / largest >= 0.99f) return;
  Log::Warning(
      fmt::format(
          "[ActiveRagdoll] {}: ワールドスケールが非等方 {}。巻き面・物理はどちらも最大成分 {:.3f} で等方近似するため見た目とズレます",
          Owner().Name(), ToText(scale), largest),
      this);
}

// Fingers, shoulders and all else that has a namesake without a body.
void ActiveRagdollController::FindSyncPairs() {
  syncPairs_.clear();
  const auto physBones = ActiveRagdollBuilder::MapBones(physicsRoot.get());
  // Walks the animated twin from the top down and pairs a bone with its visible namesake if that
  // has no Rigidbody. The lambda gets itself as an argument because it can't call itself by name.
  const auto visit = [&](const auto& self, SceneObject& anim) -> void {
    const auto found = physBones.find(anim.Name());
    if (found != physBones.end() && &anim != targetRoot.get() && !found->second->Get<Rigidbody>())
      syncPairs_.push_back({&anim, found->second});
    for (SceneObject* child : anim.Children()) self(self, *child);
  };
  visit(visit, *targetRoot);

  // The torso takes its angle from a reference bone on the animated twin; this is the visible bone
  // of the same name. It may be missing, and StraightenRibs then does nothing.
  const auto ribs = physBones.find(PartOf(RagdollPartId::Torso).animRefBone->Name());
  ribs_ = ribs != physBones.end() ? ribs->second : nullptr;

  carried_.clear();
  const auto isSynced = [&](const SceneObject* bone) {
    return std::any_of(syncPairs_.begin(), syncPairs_.end(), [&](const SyncPair& pair) { return pair.phys == bone; });
  };
  // Climbs from a part's bone through the bones without a body and stops at the first that has
  // one. If a synced bone lies on that way, turning it would swing the part along, so
  // SyncBodilessBones has to put the part back. The break lists a part once, however many synced
  // bones it hangs on.
  for (const RagdollPart& part : parts_)
    for (const SceneObject* above = part.physBone->Parent(); above && !above->Get<Rigidbody>(); above = above->Parent())
      if (isSynced(above)) {
        carried_.push_back(part.id);
        break;
      }
}

// ---- Standing on the animation -----------------------------------------------------------------

void ActiveRagdollController::EnterAnimDrivenMode() {
  for (const RagdollPart& part : parts_) {
    part.body->SetKinematic(true);
    part.body->SetPose(part.animBone->Position(), part.animBone->Rotation());
  }
  ResetIntegrals();
  for (RagdollEffector& effector : effectors_)
    effector.weight = 0;  // the next dynamic body isn't pulled to where this one was
  if (animator_) animator_->updateWithPhysics = false;
  // Poses from an earlier stand are out of date, so two new frames must pass before
  // EnsureDynamicMode derives a velocity from them.
  posesSeen_ = 0;
  ribsStraight_ = 0;
  animDrivenMode_ = true;
  averageJointErrorDeg_ = 0;
}

// In a physics step the looks and shivers of the last frame stay: the next one poses them anew anyway.
void ActiveRagdollController::PlaceOnAnimation() {
  for (const RagdollPart& part : parts_) {
    SceneObject *phys = part.physBone.get(), *anim = part.animBone.get();
    if (!phys || !anim) continue;
    Motion& motion = motions_[static_cast<std::size_t>(part.id)];
    // Nothing is written while the animated bone is as it was when last placed. Outside a physics
    // step the visible bone must be unchanged too, so a part that something else has turned since
    // is set back in the next late frame.
    if (motion.animVersion == anim->PoseVersion() && (Time::InStep() || motion.physVersion == phys->PoseVersion()))
      continue;
    phys->SetPose(anim->Position(), anim->Rotation());
    // Both versions are read after SetPose, so that they belong to the pose just placed.
    motion.animVersion = anim->PoseVersion();
    motion.physVersion = phys->PoseVersion();
  }
}

// Animations move with the frames, however many physics steps those hold.
void ActiveRagdollController::RememberPoses(float seconds) {
  // A frame without duration would later be the divisor of a velocity, and would push the last
  // real movement out of the two remembered poses.
  if (seconds <= 0) return;
  for (const RagdollPart& part : parts_) {
    if (!part.animBone) continue;
    Motion& motion = motions_[static_cast<std::size_t>(part.id)];
    motion.before = motion.pose;
    motion.pose = {part.animBone->Position(), part.animBone->Rotation()};
  }
  secondsBetweenPoses_ = seconds;
  posesSeen_ = std::min(posesSeen_ + 1, 2);
}

void ActiveRagdollController::EnsureDynamicMode() {
  if (!animDrivenMode_) return;
  if (animator_) animator_->updateWithPhysics = true;
  // The limits grow or shrink with the body's scale, so that a sudden jump in the animation
  // doesn't fling the body away.
  const float fastest = config->bindMaxLinearVelocity * scaleLaw_.speed,
              fastestSpin = config->maxAngularVelocity * scaleLaw_.angVel;
  for (RagdollPart& part : parts_) {
    part.body->SetKinematic(false);
    // Makes StepMuscle take its first target as the previous one too. Otherwise the target left
    // from an earlier dynamic spell would look like a fast turn.
    part.targetInitialized = false;
    if (posesSeen_ < 2) continue;
    const Motion& motion = motions_[static_cast<std::size_t>(part.id)];
    // A part that moved 0.03 m in a frame of 0.02 s has 1.5 m/s; with a bindLinearVelocityScale of
    // 0.5 it starts at 0.75 m/s, unless the limit is lower.
    const Vec3 velocity = (motion.pose.position - motion.before.position) / secondsBetweenPoses_;
    const Vec3 spin = RotationPidMath::AngularVelocityRad(motion.before.rotation, motion.pose.rotation,
                                                          secondsBetweenPoses_, fastestSpin);
    part.body->SetVelocity(ClampLength(velocity * config->bindLinearVelocityScale, fastest));
    part.body->SetAngularVelocity(ClampLength(spin * config->bindAngularVelocityScale, fastestSpin));
  }
  ResetIntegrals();
  // The muscles start at their configured strength without a ramp, which also ends an earlier
  // Relax.
  muscleWeight_ = muscleTarget_ = config->muscleWeight;
  weightRatePerSec_ = PerSecond(config->relaxDuration);
  animDrivenMode_ = false;
}

bool ActiveRagdollController::TryEnterAnimDrivenMode() {
  if (parts_.empty() || animDrivenMode_) return false;
  EnterAnimDrivenMode();
  return true;
}

void ActiveRagdollController::DebugTogglePreBindMotionMode() {
  if (parts_.empty()) return;
  if (animDrivenMode_)
    EnsureDynamicMode();
  else
    EnterAnimDrivenMode();
  Log::Info(
      fmt::format("[ActiveRagdoll] 拘束前モーションモード: {}", animDrivenMode_ ? "AnimationDriven" : "ActiveRagdoll"),
      this);
}

// ---- Every step and every frame ----------------------------------------------------------------

void ActiveRagdollController::OnPhysicsStep() {
  if (parts_.empty()) return;
  if (animDrivenMode_)
    PlaceOnAnimation();
  else
    StepDynamic(Time::Delta());
}

void ActiveRagdollController::OnLateFrame() {
  if (parts_.empty()) return;
  if (animDrivenMode_) {
    // The order matters: turning a bodiless bone carries along what hangs on it, so the parts are
    // placed afterwards.
    CopySyncPairs();
    PlaceOnAnimation();
    RememberPoses(Time::Delta());
  } else if (config->syncNonSimulatedBones) {
    SyncBodilessBones(Time::Delta());
  }
}

void ActiveRagdollController::CopySyncPairs() {
  for (const SyncPair& pair : syncPairs_) {
    const SceneObject* anim = pair.anim.get();
    SceneObject* phys = pair.phys.get();
    if (anim && phys && anim->LocalRotation() != phys->LocalRotation()) phys->SetLocalRotation(anim->LocalRotation());
  }
}

// Shoulders and neck turn without moving the bodies that hang on them.
void ActiveRagdollController::SyncBodilessBones(float seconds) {
  // World poses of the carried parts are taken before the bones above them turn and are written
  // back afterwards, so the muscles don't see a movement that no force caused.
  std::array<Pose, RagdollPartCount> poses;
  for (const RagdollPartId id : carried_)
    if (const SceneObject* bone = PartOf(id).physBone.get())
      poses[static_cast<std::size_t>(id)] = {bone->Position(), bone->Rotation()};
  CopySyncPairs();
  StraightenRibs(seconds);
  for (const RagdollPartId id : carried_) {
    const Pose& pose = poses[static_cast<std::size_t>(id)];
    if (SceneObject* bone = PartOf(id).physBone.get()) bone->SetPose(pose.position, pose.rotation);
  }
}

// The torso's muscle turns the whole trunk as far as the animation turns the ribs. Bent by themselves as well, they
// would bow twice as deep.
void ActiveRagdollController::StraightenRibs(float seconds) {
  constexpr float takesOver = 0.25f;  // s, until that muscle has turned it
  const RagdollPart& torso = PartOf(RagdollPartId::Torso);
  SceneObject* ribs = ribs_.get();
  if (!ribs) return;
  // A frame of 0.05 s adds 0.2, so five such frames complete the handover. EnterAnimDrivenMode
  // sets it back to zero.
  ribsStraight_ = MoveTowards(ribsStraight_, 1, seconds / takesOver);
  // Works on the animated rotation that CopySyncPairs has just restored, so the blend doesn't pile
  // up from frame to frame. The torso's rotation is the reference bone's times the offset, hence
  // the inverse offset is the ribs' unbent rotation as seen from the torso.
  ribs->SetLocalRotation(Slerp(ribs->LocalRotation(), Inverse(torso.refToOwnBindOffset), ribsStraight_));
}

}  // namespace Doduva::ActiveRagdoll
