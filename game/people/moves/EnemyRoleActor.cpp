/*
 * Gives a person its motion and bends its animated twin a little. The first request for a gait
 * fixes level key, number and assignment, which later requests reuse. Until there is an assignment
 * with a posture, the late frame does nothing; then it finds the bones once and turns them on top
 * of the animation.
 */
#include "game/people/moves/EnemyRoleActor.h"

#include "engine/animation/Animator.h"
#include "game/levels/Level.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/moves/EnemyRole.h"
#include "game/people/moves/MotionLeaf.h"
#include "game/people/moves/RagdollIdlePhaseOffset.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(EnemyRoleActor);

std::optional<EnemyRoleActor::Assignment> EnemyRoleActor::TryGetAssignment(Gait gait) {
  // A gait without a motion is remembered too, so it isn't searched for again.
  if (resolvedGait_ != gait) Resolve(gait);
  return assignment_;
}

void EnemyRoleActor::Resolve(Gait gait) {
  resolvedGait_ = gait;
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  const SceneObject& root = level ? level->Owner() : Owner().Root();
  levelKey_ = MotionRoleResolver::LevelKey(root.Name());
  resolvedIndex_ = enemyIndex >= 0 ? enemyIndex : IndexIn(root);
  assignment_ = MotionRoleResolver::TryResolve(role.get(), gait, levelKey_, resolvedIndex_);
  if (!assignment_) return;
  if (auto* offset = Owner().Get<RagdollIdlePhaseOffset>())
    offset->SetEnabled(false);  // the role has a phase of its own
}

// Inactive actors count, so switching one off doesn't renumber those behind it.
int EnemyRoleActor::IndexIn(const SceneObject& levelRoot) const {
  const auto actors = levelRoot.AllInChildren<EnemyRoleActor>(Search::IncludeInactive);
  const auto found = std::find(actors.begin(), actors.end(), this);
  return found == actors.end() ? 0 : static_cast<int>(found - actors.begin());
}

void EnemyRoleActor::OnLateFrame() {
  if (!assignment_ || !assignment_->jitter.HasPosture()) return;
  if (!controller_) controller_ = Owner().Get<ActiveRagdollController>();
  if (!controller_ || !controller_->IsAnimDrivenPreBind()) return;
  if (!hasBones_) FindBones();
  // People's bones bend forward about their own z, sideways about y, and point along −x.
  const MotionJitter& jitter = assignment_->jitter;
  Bend(spine_, Euler(0, jitter.spineSideDeg, jitter.spineLeanDeg));
  Bend(head_, Euler(-jitter.headYawDeg, 0, 0));
}

void EnemyRoleActor::FindBones() {
  const SceneObject* twin = controller_->TargetRoot();
  const Animator* animator = twin ? twin->InChildren<Animator>(Search::IncludeInactive) : nullptr;
  if (animator) {
    spine_.object = animator->Bone("Spine");
    head_.object = animator->Bone("Head");
  }
  // Set even if nothing was found, to search only once; Bend skips a missing bone.
  hasBones_ = true;
}

void EnemyRoleActor::Bend(Bone& bone, Quat offset) {
  if (!bone.object || offset == Quat()) return;
  // Without this check a resting bone would gather the offset each frame: 3°, 6°, 9°.
  const Quat present = bone.object->LocalRotation();
  if (present == bone.written) return;  // nobody has animated it since
  bone.object->SetLocalRotation(present * offset);
  // Read back, so that the comparison matches even if setting it altered the value.
  bone.written = bone.object->LocalRotation();
}

}  // namespace Doduva::ActiveRagdoll
