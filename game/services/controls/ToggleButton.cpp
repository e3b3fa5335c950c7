/*
 * A press flips isOn_ at once, while the knob's position is kept apart and catches up in
 * ManualUpdate.
 */
#include "game/services/controls/ToggleButton.h"

namespace Pelko::HyperCasual {

COMPONENT(ToggleButton);  // waits for a menu with switches

void ToggleButton::ManualStart(bool initiallyOn) {
  isOn_ = initiallyOn;
  normalizedPosition_ = isOn_ ? 1 : 0;
  if (innerImage) innerImage->Area().position.y = 0;
  ShowPosition();
}

void ToggleButton::ManualUpdate(float deltaTime) {
  const float target = isOn_ ? 1 : 0;
  if (normalizedPosition_ == target) return;
  // The step is a share of the whole way: 0.05 s of a 0.25 s duration moves it by 0.2. A duration
  // of zero jumps, without dividing.
  normalizedPosition_ = moveDuration > 0 ? MoveTowards(normalizedPosition_, target, deltaTime / moveDuration) : target;
  ShowPosition();
}

void ToggleButton::ShowPosition() {
  if (innerImage) innerImage->Area().position.x = moveWidth * normalizedPosition_;
  if (baseImage) baseImage->SetColor(Lerp(PickedFrom(offBaseColor), PickedFrom(onBaseColor), normalizedPosition_));
}

}  // namespace Pelko::HyperCasual
