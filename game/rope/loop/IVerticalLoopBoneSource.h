// A body that a loop of rope follows while it is still being wound. The rope keeps its source alive and may
// outlive the person: once the person is gone, the source has no segments and no poses.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"

namespace Doduva::Bola {
struct VerticalLoopSkinBone;
}

namespace Doduva::Bola::Sim {

class IVerticalLoopBoneSource {
 public:
  virtual ~IVerticalLoopBoneSource() = default;

  // Writes the body's bone segments as they are now, as many as fit, and returns their number.
  virtual int CollectLiveSkinBones(std::span<VerticalLoopSkinBone> into) const = 0;
  // Metres over which a bone's hold on the rope fades.
  virtual float LiveSkinFalloff() const = 0;
  // Bones are numbered from 0 to 15.
  virtual std::optional<Engine::Pose> TryGetBonePose(int bone) const = 0;
};

}  // namespace Doduva::Bola::Sim
