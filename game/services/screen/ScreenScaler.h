// Shows the main camera's picture at a density of its own, whatever the screen has.
#pragma once

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Engine {
class Camera;
class Image;
}  // namespace Engine

namespace Pelko {

class ScreenScaler : public Component {
 public:
  int requestDpi = 100;
  int minVMin = 240;  // pixels that the picture's shorter side has at least
  Ref<Camera> mainCamera;
  Ref<Image> blitDestination;  // fills the screen, below every other canvas
  FIELDS(requestDpi, minVMin, mainCamera, blitDestination)

  void ManualStart();
  int ScaledWidth() const { return scaledWidth_; }  // pixels; 0 before the start
  int ScaledHeight() const { return scaledHeight_; }

 private:
  int scaledWidth_ = 0, scaledHeight_ = 0;
};

}  // namespace Pelko
