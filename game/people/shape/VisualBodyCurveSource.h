// Lets a bound coil follow the body that a costume shows, which may be fatter or taller than the one beneath.
#pragma once

#include <array>
#include <memory>

#include "engine/core/Object.h"
#include "game/throw/targets/ICoilFollowSource.h"

namespace Engine {
class SceneObject;
}
namespace Doduva::ActiveRagdoll {
class SuitVisualRetarget;
}

namespace Doduva::Bola {

class VisualBodyCurveSource : public ICoilFollowSource {
 public:
  // Of the costume: left foot, right foot, left shin, right shin, hips, torso, head.
  static constexpr int BoneCount = 7;
  using Bones = std::array<SceneObject*, BoneCount>;

  // Null when the person or a bone is missing.
  static std::shared_ptr<VisualBodyCurveSource> Create(ICoilFollowSource* person,
                                                       ActiveRagdoll::SuitVisualRetarget* costume, const Bones& bones);

  bool CoilFollowEnabled() const override;
  BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) override;
  Quat CoilRollReference() const override;
  float CoilRecenterWeight() const override;
  float CoilRecenterBlendTime() const override;

 private:
  Ref<ICoilFollowSource> person_;
  Ref<ActiveRagdoll::SuitVisualRetarget> costume_;
  std::array<Ref<SceneObject>, BoneCount> bones_;
};

}  // namespace Doduva::Bola
