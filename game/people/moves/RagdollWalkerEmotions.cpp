// How emotions, fire and gimmicks change the way a person stands and moves.
#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::ActiveRagdoll {

namespace {
// For a weight to go the whole way from 0 to 1.
constexpr float PoseFadeDuration = 0.25f;  // s
// From full speed to a standstill takes about 0.29 s.
constexpr float EmotionSpeedMulRampPerSec = 3.5f;
constexpr float LeastAnimatorSpeed = 0.01f;
}  // namespace

// ---- Poses -------------------------------------------------------------------------------------

int RagdollWalker::PoseCount() const { return locomotionSet ? static_cast<int>(locomotionSet->poses.size()) : 0; }

void RagdollWalker::ApplyArrivalPose(bool deterministic) {
  int index = 0;
  if (const int count = PoseCount(); count > 0) {
    // A deterministic caller gets the index even where the selection is random.
    const bool byIndex = deterministic || arrivalPoseSelection == LocomotionClipSelection::Index;
    // Clamp<int> converts the PoseIndex, which is where a pose given by name gets looked up.
    index = byIndex ? Clamp<int>(arrivalPoseIndex, 0, count - 1) : Random::Range(0, count);
  }
  // An animator without weights gets the index through the single parameter "PoseBlend" instead.
  if (EnsurePoseWeights(index))
    SnapPoseWeights(index);
  else if (Animator* animator = FindAnimator())
    animator->SetFloat("PoseBlend", static_cast<float>(index));
}

bool RagdollWalker::EnsurePoseWeights(int initialIndex) {
  // The weights are built once; later calls ignore initialIndex and leave the pose as it is.
  if (!poseWeights_.empty()) return true;
  const Animator* animator = FindAnimator();
  const int count = PoseCount();
  // Nothing is stored on failure, so a later call can succeed once the animator or the set is
  // there.
  if (!animator || count < 1 || !animator->HasParameter("PoseW0")) return false;
  poseWeights_.resize(static_cast<std::size_t>(count));
  for (int i = 0; i < count; ++i) poseParameters_.push_back(fmt::format("PoseW{}", i));
  SnapPoseWeights(initialIndex);
  return true;
}

void RagdollWalker::SnapPoseWeights(int index) {
  if (!animator_) return;
  // Also becomes the goal of FadePoses, or the next fade would pull towards the old one.
  poseTargetIndex_ = Clamp(index, 0, static_cast<int>(poseWeights_.size()) - 1);
  for (std::size_t i = 0; i < poseWeights_.size(); ++i) {
    poseWeights_[i] = static_cast<int>(i) == poseTargetIndex_ ? 1.0f : 0.0f;
    animator_->SetFloat(poseParameters_[i], poseWeights_[i]);
  }
  poseWeightsSettled_ = true;
}

// The stored weight, before FadePoses divides it by the sum for the animator. An index out of
// range gives 0.
float RagdollWalker::PoseWeight(int index) const {
  return index >= 0 && index < static_cast<int>(poseWeights_.size()) ? poseWeights_[static_cast<std::size_t>(index)]
                                                                     : 0;
}

void RagdollWalker::StartPoseFade(int index) {
  index = Clamp(index, 0, static_cast<int>(poseWeights_.size()) - 1);
  // Asking again for the current goal leaves a running fade alone.
  if (poseWeights_.empty() || index == poseTargetIndex_) return;
  poseTargetIndex_ = index;
  poseWeightsSettled_ = false;
}

void RagdollWalker::FadePoses(float seconds) {
  if (poseWeightsSettled_ || poseWeights_.empty() || !animator_) return;
  float sum = 0;
  // Assumed until a weight short of its goal proves otherwise. Once settled, further frames cost
  // nothing.
  poseWeightsSettled_ = true;
  for (std::size_t i = 0; i < poseWeights_.size(); ++i) {
    const float goal = static_cast<int>(i) == poseTargetIndex_ ? 1.0f : 0.0f;
    if (poseWeights_[i] == 0 && goal == 0) continue;
    poseWeights_[i] = MoveTowards(poseWeights_[i], goal, seconds / PoseFadeDuration);
    // Written here because the loop below skips weights of 0, and the parameter would keep its
    // last small value.
    if (poseWeights_[i] == 0) animator_->SetFloat(poseParameters_[i], 0);
    poseWeightsSettled_ = poseWeightsSettled_ && poseWeights_[i] == goal;
    sum += poseWeights_[i];
  }
  // Shares of the sum keep the total at 1 when a fade is interrupted: weights of 0.25, 0.25 and
  // 0.25 are written as a third each. The stored ones stay undivided.
  for (std::size_t i = 0; i < poseWeights_.size(); ++i)
    if (poseWeights_[i] > 0) animator_->SetFloat(poseParameters_[i], poseWeights_[i] / sum);
}

// ---- Reactions that hold it ---------------------------------------------------------------------

void RagdollWalker::Hold(const Component& owner, WalkerHold hold) {
  // Taken out and added at the end, so an owner that holds anew becomes the latest and never has
  // two entries.
  std::erase_if(holds_, [&](const Held& held) { return held.owner == &owner; });
  holds_.push_back({&owner, hold});
  ShowHeldPose();
}

void RagdollWalker::LetGo(const Component& owner) {
  std::erase_if(holds_, [&](const Held& held) { return held.owner == &owner; });
  ShowHeldPose();
}

void RagdollWalker::LetGoForTheGone() {
  // The pose is chosen again only if a hold has really gone.
  if (std::erase_if(holds_, [](const Held& held) { return !held.owner; }) > 0) ShowHeldPose();
}

template <class Wish>
const WalkerHold* RagdollWalker::LatestWith(Wish&& wish) const {
  // Searches from the back, where the latest is. An owner may vanish between two clean-ups, so it
  // is checked here too. The result points into holds_ and is good only until that changes.
  const auto latest =
      std::find_if(holds_.rbegin(), holds_.rend(), [&](const Held& held) { return held.owner && wish(held.hold); });
  return latest == holds_.rend() ? nullptr : &latest->hold;
}

void RagdollWalker::ShowHeldPose() {
  const WalkerHold* latest = LatestWith([](const WalkerHold& hold) { return hold.pose >= 0; });
  if (!latest) {
    if (emotionBasePoseIndex_ >= 0) StartPoseFade(emotionBasePoseIndex_);
  } else if (EnsurePoseWeights(0)) {
    // Taken only at the first held pose. With base 0, a hold of 5 and then one of 7, the base
    // stays 0 and not 5, so letting both go leads back to 0.
    if (emotionBasePoseIndex_ < 0) emotionBasePoseIndex_ = poseTargetIndex_;
    StartPoseFade(latest->pose);
  }
}

SceneObject* RagdollWalker::Refuge() const {
  const WalkerHold* latest = LatestWith([](const WalkerHold& hold) { return static_cast<bool>(hold.toward); });
  // A hold's goal goes before the walker's own emotion target.
  return latest ? latest->toward.get() : emotionTarget_.get();
}

float RagdollWalker::EffectiveTurnSpeedDeg() const {
  const WalkerHold* latest = LatestWith([](const WalkerHold& hold) { return hold.turnSpeed > 0; });
  // A hold goes first, then the emotion's turn speed, then the ordinary one.
  return latest ? latest->turnSpeed : emotionTurnSpeedDeg_.value_or(turnSpeedDeg);
}

bool RagdollWalker::IsMoveLocked() const {
  // One lock is enough, whatever later holds say; order plays no part here.
  return std::any_of(holds_.begin(), holds_.end(), [](const Held& held) { return held.owner && held.hold.lock; });
}

bool RagdollWalker::EmotionAlertStance() const {
  return std::any_of(holds_.begin(), holds_.end(), [](const Held& held) { return held.owner && held.hold.alert; });
}

// ---- Speeds ------------------------------------------------------------------------------------

float RagdollWalker::ResolveSpeedMultiplier(float emotion, float burn) {
  // Negative factors count as 0, or two of them would make a positive speed.
  return std::max(emotion, 0.0f) * std::max(burn, 0.0f);
}

void RagdollWalker::SetMultiplier(float& factor, float multiplier) { factor = std::max(multiplier, 0.0f); }

void RagdollWalker::RampSpeedMultiplier(float seconds) {
  float goal = ResolveSpeedMultiplier(emotionSpeedMulTarget_, burnSpeedMulTarget_) * loadSpeedMulTarget_;
  // Emotion 1.5, burning 1.2 and load 0.5 give 0.9; a hold with speed 0.5 makes it 0.45.
  for (const Held& held : holds_) goal *= std::max(held.hold.speed, 0.0f);
  if (Approximately(speedMultiplier_, goal)) return;
  speedMultiplier_ = MoveTowards(speedMultiplier_, goal, EmotionSpeedMulRampPerSec * seconds);
  WriteLocoSpeedMul();
}

void RagdollWalker::SetLocoSpeedMul(float playback) {
  baseLocoSpeedMul_ = std::max(playback, LeastAnimatorSpeed);
  WriteLocoSpeedMul();
}

// Legs and ground speed slow down together.
void RagdollWalker::WriteLocoSpeedMul() {
  Animator* animator = FindAnimator();
  if (!animator || !animator->HasParameter("LocoSpeedMul")) return;
  // Without a rate set by a gait, the animator's present one becomes the base. It is read only
  // once, since later it would already contain the factors.
  if (!baseLocoSpeedMul_) {
    const float present = animator->GetFloat("LocoSpeedMul");
    baseLocoSpeedMul_ = present > LeastAnimatorSpeed ? present : 1;
  }
  // Starts from the base each time, so factors don't pile up: 1.2 with multipliers 0.5 and 0.7
  // gives 0.42.
  animator->SetFloat("LocoSpeedMul",
                     *baseLocoSpeedMul_ * std::max(speedMultiplier_, 0.01f) * std::max(steerSpeedFactor_, 0.01f));
}

void RagdollWalker::SetEmotionTurnSpeed(float degPerSec, float holdSeconds) {
  // Written this way round, the test turns away NaN as well.
  if (!(degPerSec > 0)) return;
  emotionTurnSpeedDeg_ = degPerSec;
  // 0 starts no countdown and also ends one left from an earlier call.
  emotionTurnSpeedHoldRemain_ = std::max(holdSeconds, 0.0f);
}

void RagdollWalker::ClearEmotionTurnSpeed() {
  emotionTurnSpeedDeg_.reset();
  emotionTurnSpeedHoldRemain_ = 0;
}

void RagdollWalker::TickEmotionTurnSpeedHold(float seconds) {
  // Without a countdown the turn speed lasts until it is cleared.
  if (emotionTurnSpeedHoldRemain_ <= 0) return;
  emotionTurnSpeedHoldRemain_ -= seconds;
  if (emotionTurnSpeedHoldRemain_ <= 0) ClearEmotionTurnSpeed();
}

// ---- The animator ------------------------------------------------------------------------------

void RagdollWalker::WriteAnimatorSpeed() {
  // The stun pose's speed hides the idle one without erasing it. Whichever counts is raised to at
  // least 0.01.
  if (Animator* animator = FindAnimator())
    animator->speed = ClampIdleAnimatorSpeed(
        ResolveAnimatorSpeed(IsStunPoseAnimatorSpeedActive(), stunPoseAnimatorSpeed_.value_or(1), idleAnimatorSpeed_));
}

void RagdollWalker::ApplyIdleOverride(std::shared_ptr<AnimatorController> controller, float animatorSpeed) {
  if (!controller || !FindAnimator()) return;
  UseController(std::move(controller));
  SetIdleAnimatorSpeed(animatorSpeed);
  // Works out the legs' rate afresh from the gait's pace and the role's factor, then applies the
  // running multipliers.
  if (locomotionSet) SetLocoSpeedMul(PaceOf(&locomotionSet->For(gait)).playback * roleSpeedFactor_);
}

void RagdollWalker::SetIdleAnimatorSpeed(float speed) {
  // Kept even while a stun pose's speed counts, and takes effect when that is cleared.
  idleAnimatorSpeed_ = speed;
  WriteAnimatorSpeed();
}

void RagdollWalker::SetStunPoseAnimatorSpeed(float speed) {
  stunPoseAnimatorSpeed_ = speed;
  WriteAnimatorSpeed();
}

void RagdollWalker::ClearStunPoseAnimatorSpeed() {
  if (!stunPoseAnimatorSpeed_) return;
  stunPoseAnimatorSpeed_.reset();
  WriteAnimatorSpeed();
}

float RagdollWalker::CurrentStateNormalizedTime() const {
  // A missing or inactive animator gives NaN, which WatchForStall takes as not moving.
  return animator_ && animator_->IsActiveAndEnabled() ? animator_->NormalizedTime() : NaN;
}

// ---- What its locomotion set allows --------------------------------------------------------------

bool RagdollWalker::PreserveIdleMotion() const { return locomotionSet && locomotionSet->preserveIdleMotion; }
bool RagdollWalker::AllowZapPoseOverride() const { return locomotionSet && locomotionSet->allowZapPoseOverride; }
bool RagdollWalker::AllowZapCollapse() const { return locomotionSet && locomotionSet->allowZapCollapse; }
const std::vector<int>* RagdollWalker::ZapHandsUpPoseIndices() const {
  // Points into the set itself, so it mustn't be kept beyond a change of locomotion set.
  return locomotionSet ? &locomotionSet->zapHandsUpPoseIndices : nullptr;
}

}  // namespace Doduva::ActiveRagdoll
