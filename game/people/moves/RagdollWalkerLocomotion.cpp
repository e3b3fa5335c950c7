// Which clips a person walks and stands with: those of its locomotion set, or of its role.
#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "game/people/moves/EnemyRole.h"
#include "game/people/moves/EnemyRoleActor.h"
#include "game/people/moves/MotionLeaf.h"
#include "game/people/moves/RagdollLocomotionSet.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::ActiveRagdoll {

// A null set keeps the one in use and changes just the gait. Either way the choice is applied at
// once, which may roll a new random clip.
void RagdollWalker::SetLocomotion(std::shared_ptr<RagdollLocomotionSet> set, Gait newGait) {
  gait = newGait;
  if (set) locomotionSet = std::move(set);
  ApplyLocomotion();
}

// A role goes first, and the gait of the set is used when none can be applied. Without either, the
// walker keeps its controller and moves at walkSpeed, which is why that is assigned before the two
// are tried.
void RagdollWalker::ApplyLocomotion() {
  moveSpeed_ = walkSpeed;
  if (!TryApplyRoleLocomotion() && locomotionSet && FindAnimator()) ApplyGait(locomotionSet->For(gait));
}

// Speeds come from PaceOf and are set whether or not a controller is found, so a clip that isn't
// registered costs the look of the walk but not its pace.
void RagdollWalker::ApplyGait(const GaitDefinition& definition) {
  const Pace pace = PaceOf(&definition);
  moveSpeed_ = pace.moveSpeed;
  // With −1, for a gait without clips, the controller stays as it is and nothing is logged.
  if (const int index = SelectClipIndex(definition); index >= 0) {
    const auto at = static_cast<std::size_t>(index);
    const auto& controllers = definition.overrideControllers;
    // The controllers stand in the same order as the clips, but the list may be shorter or hold a
    // null.
    if (at < controllers.size() && controllers[at])
      UseController(controllers[at]);
    else
      Log::Warning(fmt::format("[RagdollWalker] 事前生成AOCが未登録（gait={} index={}）。"
                               "assets/{}.json の overrideControllers に追加してください。ベースのWalkクリップで続行",
                               ToText(gait), index, locomotionSet->path),
                   this);
  }
  SetLocoSpeedMul(pace.playback);
  ApplyArrivalPose(false);
}

// Somebody with a speed of its own moves its legs as much faster or slower, and so does a child with its short ones.
RagdollWalker::Pace RagdollWalker::PaceOf(const GaitDefinition* definition) const {
  // Size divides the playback: a child of scale 0.5 plays a clip of speed 1 at 2. The floor of 0.1
  // keeps a scale near zero from dividing by nothing, and the absolute value takes care of a
  // mirrored figure.
  const SceneObject* root = Root();
  const float size = root ? std::max(std::abs(root->Scale().y), 0.1f) : 1;
  const Pace usual =
      definition ? Pace{definition->moveSpeed, definition->animPlaybackSpeed / size} : Pace{walkSpeed, 1 / size};
  if (!overrideMoveSpeed) return usual;
  // With a usual 1.2 m/s at playback 1, an override of 1.8 m/s plays at 1.5. A gait that stands
  // still has speed 0 and keeps its playback, as there is no ratio to take.
  return {moveSpeedOverride,
          definition && usual.moveSpeed > 0 ? usual.playback * moveSpeedOverride / usual.moveSpeed : usual.playback};
}

int RagdollWalker::SelectClipIndex(const GaitDefinition& definition) const {
  const int count = static_cast<int>(definition.clips.size());
  if (count == 0) return -1;
  // A chosen index is brought into range: 7 among three clips becomes 2.
  return clipSelection == LocomotionClipSelection::Index ? Clamp(clipIndex, 0, count - 1)
                                                         : Random::Range(0, definition.RandomUpperBound());
}

// Callers must have made sure that there is an animator. The controller is remembered before it is
// moved away, since ApplyRole looks up its clip in appliedController_ right afterwards.
void RagdollWalker::UseController(std::shared_ptr<AnimatorController> controller) {
  appliedController_ = controller;
  FindAnimator()->SetController(std::move(controller));
}

// ---- Roles -------------------------------------------------------------------------------------

bool RagdollWalker::UsesRolePath(const EnemyRoleActor* actor) { return actor && actor->Role(); }

// True means that a role has set controller and speeds, so ApplyLocomotion leaves the set alone.
// Once roleDroppedForReaction_ is set, this refuses, whatever role the actor has.
bool RagdollWalker::TryApplyRoleLocomotion() {
  auto* actor = Owner().Get<EnemyRoleActor>();
  if (roleDroppedForReaction_ || !UsesRolePath(actor) || !FindAnimator()) return false;
  const auto assignment = actor->TryGetAssignment(gait);
  if (!assignment) {
    Log::Warning(fmt::format("[RagdollWalker] 役 {} に歩容 {} で使える葉が無い。従来の選び方で続行",
                             actor->Role()->name, ToText(gait)),
                 this);
    return false;
  }
  ApplyRole(assignment->leaf, assignment->jitter);
  return true;
}

void RagdollWalker::ApplyRole(const std::shared_ptr<MotionLeaf>& leaf, const MotionJitter& jitter) {
  // Noted for the first role alone. With a later one, set and controller may already be those of a
  // role, and going back would lead there.
  if (!roleLeaf_) {  // what it goes back to
    preRoleSet_ = locomotionSet;
    preRoleController_ = animator_->Controller();
  }
  // The leaf's set has to be in place before PaceOf, which takes the usual speeds from it.
  if (leaf->hostSet) locomotionSet = leaf->hostSet;
  roleLeaf_ = leaf;
  roleSpeedFactor_ = std::max(jitter.speedFactor, 0.01f);

  const Pace usual = PaceOf(locomotionSet ? &locomotionSet->For(gait) : nullptr);
  const auto pace = MotionRoleResolver::ScaleLocomotion(usual.moveSpeed, usual.playback, roleSpeedFactor_);
  moveSpeed_ = pace.moveSpeed;
  UseController(leaf->ControllerFor(jitter.mirrored));
  SetLocoSpeedMul(pace.playbackSpeed);
  // Standing people get the role's tempo here, while in other gaits the idle speed goes back to
  // normal.
  SetIdleAnimatorSpeed(gait == Gait::Idle ? roleSpeedFactor_ : 1);

  rolePhase01_ = jitter.phase01;
  // Looked up in the controller that UseController has just applied, so it can't be done earlier.
  // The leaf's own clip serves when the slot names none.
  rolePhaseClip_ = appliedController_->ClipNamed(MotionLeaf::SlotKeyFor(leaf->slot));
  if (!rolePhaseClip_) rolePhaseClip_ = leaf->clip;
  // A phase of 0 is where the clip starts anyway, so nothing has to be awaited.
  rolePhasePending_ = rolePhase01_ > 0 && rolePhaseClip_;
  ApplyArrivalPose(true);
}

// As soon as its clip plays, it goes on from where this person is in its cycle.
void RagdollWalker::StepRolePhase() {
  // Until the animator has come to the slot's state, a restart would hit whatever it played
  // before. The phase stays pending meanwhile.
  if (!animator_ || !animator_->IsActiveAndEnabled() ||
      animator_->StateName() != MotionLeaf::SlotKeyFor(roleLeaf_->slot))
    return;
  const auto playing = animator_->PlayingClips();
  if (std::find(playing.begin(), playing.end(), rolePhaseClip_) == playing.end()) return;
  animator_->Restart(rolePhase01_);
  animator_->Evaluate();
  rolePhasePending_ = false;
}

// Brings back controller and tempo, but neither the locomotion set nor roleLeaf_. Whoever needs
// the old set puts it back separately, as DropRoleBeforeReaction does.
void RagdollWalker::LeaveRole() {
  if (animator_ && preRoleController_) UseController(preRoleController_);
  rolePhasePending_ = false;
  roleSpeedFactor_ = 1;
  SetIdleAnimatorSpeed(1);
}

void RagdollWalker::DropRoleAfterBind() {
  const ActiveRagdollController* controller = Controller();
  if (!controller ||
      !ShouldDropRoleAfterBind(roleLeaf_ != nullptr, bindConfirmed_, controller->IsAnimDrivenPreBind(), roleDropped_))
    return;
  // Marked first so that the next call sees it. The state is applied after LeaveRole, because it
  // is meant for the controller that was brought back.
  roleDropped_ = true;
  LeaveRole();
  ApplyAnimState(0, false);
  RealignAnimToBody();
}

// Returns whether there was a role to drop; once the bind is confirmed, it is left to
// DropRoleAfterBind.
bool RagdollWalker::DropRoleBeforeReaction() {
  if (!roleLeaf_ || roleDroppedForReaction_ || roleDropped_ || bindConfirmed_) return false;
  // Has to be set before ApplyLocomotion, which would otherwise take up the same role again.
  roleDroppedForReaction_ = roleDropped_ = true;
  if (preRoleSet_) locomotionSet = preRoleSet_;
  LeaveRole();
  ApplyLocomotion();
  return true;
}

}  // namespace Doduva::ActiveRagdoll
