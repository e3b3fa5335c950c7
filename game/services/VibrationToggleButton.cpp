/*
 * Flips the vibration switch on each click, swaps its sprite and raises a flag that stays up until
 * ResetClicked. ManualStart has to run first, since it sets the state and hooks up the button.
 */
#include "game/services/VibrationToggleButton.h"

#include "engine/canvas/Canvas.h"

namespace Pelko::HyperCasual {

COMPONENT(VibrationToggleButton);  // waits for a menu with that switch

void VibrationToggleButton::ManualStart(bool supported, bool isOn) {
  if (!supported) {
    if (button) button->Owner().SetActive(false);
    return;
  }
  isOn_ = isOn;
  if (button) button->Clicked.Add(this, &VibrationToggleButton::Toggle);
  ShowState();
}

void VibrationToggleButton::Toggle() {
  isOn_ = !isOn_;
  clicked_ = true;
  ShowState();
}

void VibrationToggleButton::ShowState() {
  if (icon) icon->SetSprite(isOn_ ? onSprite : offSprite);
}

}  // namespace Pelko::HyperCasual
