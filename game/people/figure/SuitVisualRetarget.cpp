/*
 * Poses the suit's skeleton from the physics one, pairing the two by index in the lists. LeanNeck
 * only stores a turn, which every later Apply mixes in. Nothing moves while the two bone lists
 * differ in length.
 */
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(SuitVisualRetarget);

void SuitVisualRetarget::Apply() {
  if (physBones.size() != suitBones.size()) return;
  // Parents must come before children: turning a parent later would carry along the children
  // already set.
  for (std::size_t i = 0; i < physBones.size(); ++i) {
    const SceneObject* from = physBones[i].get();
    SceneObject* to = suitBones[i].get();
    if (!from || !to || i >= rotOffsets.size()) return;
    Quat rotation = from->Rotation() * rotOffsets[i];
    // The bones directly below the neck need the same turn, because each rotation comes from the
    // physics bone and not from the suit's neck.
    if (leaningNeck_ && (from == leaningNeck_.get() || from->Parent() == leaningNeck_.get()))
      rotation = neckLean_ * rotation;
    if (i == 0)
      to->SetPose(from->Position() + from->Rotation() * pelvisPosOffset, rotation);
    else
      to->SetRotation(rotation);
  }
}

void SuitVisualRetarget::LeanNeck(SceneObject* physNeck, Quat turn) {
  leaningNeck_ = physNeck;
  neckLean_ = turn;
}

SceneObject* SuitVisualRetarget::FindSuitBoneFor(const SceneObject* physBone) const {
  if (!physBone || physBones.size() != suitBones.size()) return nullptr;
  const auto found = std::find(physBones.begin(), physBones.end(), physBone);
  return found == physBones.end() ? nullptr : suitBones[static_cast<std::size_t>(found - physBones.begin())].get();
}

SuitVisualRetarget* SuitVisualRetarget::FindBodyRetarget(const Component* enemyRoot) {
  return enemyRoot ? enemyRoot->Owner().Get<SuitVisualRetarget>() : nullptr;
}

}  // namespace Doduva::ActiveRagdoll
