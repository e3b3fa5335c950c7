// A switch whose knob slides from off to on. Whoever shows it steps it and reads IsOn.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class ToggleButton : public Component, public IPointerDown {
 public:
  Ref<Image> baseImage, innerImage;  // track and knob
  Color offBaseColor = GammaToLinear({0.5f, 0.5f, 0.5f});
  Color onBaseColor{0, 1, 0};
  float moveWidth = 64;        // canvas units from off to on
  float moveDuration = 0.25f;  // s
  FIELDS(baseImage, innerImage, offBaseColor, onBaseColor, moveWidth, moveDuration)

  void ManualStart(bool initiallyOn);
  void ManualUpdate(float deltaTime);
  bool IsOn() const { return isOn_; }
  bool Visible() const { return Owner().IsActive(); }
  void Hide() { Owner().SetActive(false); }

  void OnPointerDown(const PointerEvent&) override { isOn_ = !isOn_; }

 private:
  void ShowPosition();

  bool isOn_ = false;
  float normalizedPosition_ = 0;  // of the knob, 1 is on
};

}  // namespace Pelko::HyperCasual
