#include "game/things/faces/BoneScaleOverride.h"

namespace Doduva::Bola {

COMPONENT(BoneScaleOverride);  // waits for a thing that hides limbs

void BoneScaleOverride::SetBones(std::vector<Ref<SceneObject>> targets, float uniformScale) {
  bones = std::move(targets);
  scale = uniformScale;
}

void BoneScaleOverride::OnLateFrame() {
  for (const Ref<SceneObject>& bone : bones)
    if (bone) bone->SetLocalScale(Scale());
}

}  // namespace Doduva::Bola
