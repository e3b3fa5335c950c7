// Marks the slow motion while the player draws: the view narrows a little, the screen's corners darken, and it can be
// heard.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/view/aiming/Fade.h"

namespace Engine {
class Camera;
class Image;
}  // namespace Engine

namespace Doduva {

class SlowMoEmphasisFx : public Component {
 public:
  static constexpr int Order = 3001;  // the camera's writers: the lean, the emphasis, the rig

  static SlowMoEmphasisFx& Instance();  // made when there is none
  // At full strength so many degrees narrower and so dark in the corners, 0..1; ramps are s of real time.
  void SetDrawEmphasis(float fovDelta, float vignetteAlpha, float rampIn, float rampOut);

  // These never make an instance.
  static void SafeClear();           // softly back
  static void RebaseFov(float fov);  // the view to go back to has changed

  void OnCreate() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void BuildOverlay();
  void ApplyFov();

  Fade fade_;
  float fovDelta_ = 0, vignetteAlpha_ = 0;
  Ref<Camera> camera_;
  float baseFov_ = 0;  // degrees
  bool wasApplyingFov_ = false;
  Ref<Image> vignette_;
};

}  // namespace Doduva
