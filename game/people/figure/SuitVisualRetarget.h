// A suit is a visible skeleton with meshes of its own over a person's physics body, not simulated: a costume, or a
// figure of other proportions. After every frame it takes over the body's pose. Below the pelvis only turns are
// copied, so effects that shake a suit's bones must do it with turns.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class SuitVisualRetarget : public Component {
 public:
  static constexpr int Order = 1000;  // after the body's own bones have settled for this frame

  // Three lists of equal length.
  std::vector<Ref<SceneObject>> physBones;  // parents before children, the hips first
  std::vector<Ref<SceneObject>> suitBones;
  std::vector<Quat> rotOffsets;  // from each physics bone to its suit bone, both skeletons in one pose
  Vec3 pelvisPosOffset{};        // m, of the suit's pelvis, in the hips' space
  FIELDS(physBones, suitBones, rotOffsets, pelvisPosOffset)

  void LeanNeck(SceneObject* physNeck, Quat turn);  // from now on, in the world, with the head that it carries
  Quat NeckLean() const { return neckLean_; }

  void Apply();  // may be called at any time, to read the suit's bones as they are now
  SceneObject* FindSuitBoneFor(const SceneObject* physBone) const;          // null when none is paired with it
  static SuitVisualRetarget* FindBodyRetarget(const Component* enemyRoot);  // the one on its own object

  void OnLateFrame() override { Apply(); }

 private:
  Ref<SceneObject> leaningNeck_;
  Quat neckLean_;
};

}  // namespace Doduva::ActiveRagdoll
