// The limbs that a rope follows while it is wound over a person's head and legs. The throw may outlive the person; then
// there are none left.
#pragma once

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/rope/loop/IVerticalLoopBoneSource.h"

namespace Doduva::Bola {

class IRopedPerson;

class PersonLoopBones : public Sim::IVerticalLoopBoneSource {
 public:
  explicit PersonLoopBones(IRopedPerson* person);

  int CollectLiveSkinBones(
      std::span<VerticalLoopSkinBone> into) const override;  // trunk, head and legs; arms are pulled through
  float LiveSkinFalloff() const override;
  std::optional<Pose> TryGetBonePose(int bone) const override;

 private:
  Ref<IRopedPerson> person_;
};

}  // namespace Doduva::Bola
