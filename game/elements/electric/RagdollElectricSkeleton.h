// The X-ray: a shocked person flickers between their usual looks and a black silhouette with a white skeleton in it.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Material;
class Renderer;
class SkinnedMeshRenderer;
}  // namespace Engine
namespace Doduva::ActiveRagdoll {
class SuitVisualRetarget;
}

namespace Doduva::Bola {

class RagdollElectricSkeleton : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = 2000;  // the head has its size of this frame

  Ref<SceneObject> skeletonRoot;
  Ref<ActiveRagdoll::SuitVisualRetarget> skeletonRetarget;  // works only while it is seen
  std::vector<Ref<SkinnedMeshRenderer>> skeletonRenderers;
  std::shared_ptr<Material> silhouetteMaterial;
  float blinkHz = 10;
  float onRatio = 0.4f;          // 0..1 of each blink that shows the skeleton
  float defaultDuration = 0.8f;  // s
  Ref<SceneObject> skeletonHeadBone;
  Ref<SceneObject> bodyHeadBone;  // whose swelling the skull follows; what the face swells unless set
  float headFitScale = 1;         // of the skull, to the body's head
  Vec3 skeletonHeadRestScale{1, 1, 1}, bodyHeadRestScale{1, 1, 1};
  FIELDS(skeletonRoot, skeletonRetarget, skeletonRenderers, silhouetteMaterial, blinkHz, onRatio, defaultDuration,
         skeletonHeadBone, bodyHeadBone, headFitScale, skeletonHeadRestScale, bodyHeadRestScale)

  void Play() { Play(defaultDuration); }
  void Play(float durationSeconds);  // in place of what is left; 0 ends it
  void Stop();
  bool IsPlaying() const { return playing_; }
  static bool IsOn(float elapsedSeconds, float hz, float ratio);

  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisable() override { Stop(); }

 private:
  void Show(bool skeleton);
  void Disguise();
  void Undress();
  void FitHead();

  bool playing_ = false, skeletonShown_ = false;
  bool sparesEyes_ = false;
  float elapsed_ = 0, remaining_ = 0;  // s of real time
  std::vector<Ref<Renderer>> disguised_;
};

}  // namespace Doduva::Bola
