/*
 * Passes a loop's questions about limbs on to the roped person; once that reference is null, it
 * answers with no bones, no pose and the falloff of a person of scale 1.
 */
#include "game/people/shape/PersonLoopBones.h"

#include "game/rope/loop/VerticalLoopSkin.h"
#include "game/throw/targets/IRopedPerson.h"

namespace Doduva::Bola {

PersonLoopBones::PersonLoopBones(IRopedPerson* person) : person_(person) {}

int PersonLoopBones::CollectLiveSkinBones(std::span<VerticalLoopSkinBone> into) const {
  return person_ ? person_->CollectVerticalLoopSkinBones(false, false, into) : 0;
}

float PersonLoopBones::LiveSkinFalloff() const {
  return VerticalLoopSkin::Falloff * (person_ ? person_->BindScale() : 1);
}

std::optional<Pose> PersonLoopBones::TryGetBonePose(int bone) const {
  return person_ ? person_->TryGetPartPose(bone) : std::nullopt;
}

}  // namespace Doduva::Bola
