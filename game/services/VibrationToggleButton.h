// The on/off button of the player's vibration switch. Whoever shows it polls Clicked, passes IsOn on to the hub's
// SetEnableVibration and calls ResetClicked.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/services/Names.h"

namespace Engine {
class Button;
class Image;
class Sprite;
}  // namespace Engine

namespace Pelko::HyperCasual {

class VibrationToggleButton : public Component {
 public:
  Ref<Button> button;
  Ref<Image> icon;
  std::shared_ptr<Sprite> onSprite, offSprite;
  FIELDS(button, icon, onSprite, offSprite)

  void ManualStart(bool supported, bool isOn);  // hidden for good when the device can't vibrate
  bool IsOn() const { return isOn_; }
  bool Clicked() const { return clicked_; }
  void ResetClicked() { clicked_ = false; }

 private:
  void Toggle();
  void ShowState();
  bool isOn_ = false;
  bool clicked_ = false;
};

}  // namespace Pelko::HyperCasual
