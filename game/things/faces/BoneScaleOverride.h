// Keeps bones at a size whatever their animation says: next to nothing, for limbs that a thing shouldn't show.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BoneScaleOverride : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<SceneObject>> bones;
  float scale = 0.001f;
  FIELDS(bones, scale)

  float Scale() const { return std::max(scale, 1e-4f); }
  void SetBones(std::vector<Ref<SceneObject>> targets, float uniformScale);

  void OnLateFrame() override;
};

}  // namespace Doduva::Bola
