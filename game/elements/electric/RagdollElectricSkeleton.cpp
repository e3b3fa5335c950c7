/*
 * Makes a person flicker by swapping two things at once: the skeleton's renderers are let through,
 * and the body's renderers get the silhouette material as a disguise. Play sets up the skeleton
 * and starts the clock, OnFrame turns the clock into on or off through IsOn, and Show acts on
 * changes alone. Stop, which also runs on disabling, puts the body's look and the skull's size
 * back.
 */
#include "game/elements/electric/RagdollElectricSkeleton.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/flow/AdPauseGate.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/figure/RagdollColorEffectTargets.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::Bola {

COMPONENT(RagdollElectricSkeleton);

using ActiveRagdoll::RagdollColorEffectTargets;

// At 10 Hz and a ratio of 0.4, 0.23 s is 2.3 blinks; the fraction 0.3 is below 0.4, so the
// skeleton shows. At 0.27 s the fraction is 0.7 and it doesn't. Without a rate it shows
// throughout, if the ratio is above zero.
bool RagdollElectricSkeleton::IsOn(float elapsedSeconds, float hz, float ratio) {
  if (ratio <= 0) return false;
  const float blinks = elapsedSeconds * hz;
  return hz <= 0 || ratio >= 1 || blinks - std::floor(blinks) < ratio;
}

void RagdollElectricSkeleton::Play(float durationSeconds) {
  if (!skeletonRoot || skeletonRenderers.empty() || !silhouetteMaterial || !IsActiveAndEnabled()) return;
  if (durationSeconds <= 0) return Stop();
  remaining_ = durationSeconds;
  // A further shock during play changes only the time left. The blink goes on in step, and the
  // setup below isn't repeated.
  if (std::exchange(playing_, true)) return;
  elapsed_ = 0;
  sparesEyes_ = RagdollColorEffectTargets::ResolveFeatureOn(this);
  if (skeletonRetarget) skeletonRetarget->SetEnabled(true);
  for (const auto& bones : skeletonRenderers) {
    if (!bones) continue;
    bones->SetEnabled(true);
    // Show does nothing when the state stays the same, and it is false at this point. Without this
    // line a ratio of 0 would leave the skeleton in full view.
    bones->forceOff = true;
  }
  if (!bodyHeadBone)
    if (const auto* face = Owner().Get<RagdollFaceExpression>()) bodyHeadBone = face->HeadScaleTarget();
  Show(IsOn(0, blinkHz, onRatio));
  FitHead();
}

// In real time, so that slow motion doesn't slow it.
void RagdollElectricSkeleton::OnFrame() {
  if (!playing_ || AdPauseGate::Active()) return;
  elapsed_ += Time::RealDelta();
  remaining_ -= Time::RealDelta();
  if (remaining_ <= 0) return Stop();
  Show(IsOn(elapsed_, blinkHz, onRatio));
}

void RagdollElectricSkeleton::OnLateFrame() {
  if (playing_) FitHead();
}

void RagdollElectricSkeleton::Stop() {
  if (!std::exchange(playing_, false)) return;
  // Comes first, as it takes the disguise off and sets forceOff, which the loop then clears while
  // disabling the renderers.
  Show(false);
  for (const auto& bones : skeletonRenderers) {
    if (!bones) continue;
    bones->forceOff = false;
    bones->SetEnabled(false);
  }
  if (skeletonRetarget) skeletonRetarget->SetEnabled(false);
  remaining_ = 0;
  // With playing_ now false, this gives the skull its resting size.
  FitHead();
}

void RagdollElectricSkeleton::Show(bool skeleton) {
  if (std::exchange(skeletonShown_, skeleton) == skeleton) return;
  for (const auto& bones : skeletonRenderers)
    if (bones) bones->forceOff = !skeleton;
  if (skeleton)
    Disguise();
  else
    Undress();
}

void RagdollElectricSkeleton::Disguise() {
  const auto blacken = [&](Renderer& renderer, unsigned slots) {
    // Noted once, when first disguised. A renderer may come up again for another slot, and its
    // bits are then joined: slots 0 and 2 make 5.
    if (!renderer.disguise) disguised_.push_back(&renderer);
    renderer.disguisedSlots = renderer.disguise ? renderer.disguisedSlots | slots : slots;
    renderer.disguise = silhouetteMaterial;
  };
  if (sparesEyes_) {
    using Inactive = RagdollColorEffectTargets::InactivePolicy;
    for (const auto& target : RagdollColorEffectTargets::CollectSlots(this, skeletonRoot.get(), Inactive::EyelidsOnly))
      blacken(*target.renderer, 1u << std::max(target.slot, 0));
    return;
  }
  // The skeleton's own renderers are left out, or they would turn black too.
  for (MeshRenderer* renderer : Owner().AllInChildren<MeshRenderer>())
    if (renderer->IsEnabled() && !renderer->Owner().IsBelow(*skeletonRoot)) blacken(*renderer, ~0u);
}

void RagdollElectricSkeleton::Undress() {
  for (const auto& renderer : disguised_)
    if (renderer) renderer->disguise = nullptr;
  disguised_.clear();
}

void RagdollElectricSkeleton::FitHead() {
  if (!skeletonHeadBone) return;
  // The height must not be near zero, as it is the divisor. A head at 1.3 with a resting height of
  // 1 swells the skull by 1.3, times headFitScale.
  const bool follows = playing_ && bodyHeadBone && std::abs(bodyHeadRestScale.y) > 1e-5f;
  const float swelling = follows ? bodyHeadBone->LocalScale().y / bodyHeadRestScale.y : 1;
  skeletonHeadBone->SetLocalScale(skeletonHeadRestScale * (swelling * headFitScale));
}

}  // namespace Doduva::Bola
