#include "game/services/controls/DownButton.h"

namespace Pelko::HyperCasual {

COMPONENT(DownButton);  // waits for a menu with a button that is held

void DownButton::SetInteractable(bool interactable) {
  interactable_ = interactable;
  if (graphic) graphic->SetColor(interactable ? Color(1, 1, 1) : Color(0.5f, 0.5f, 0.5f));
}

}  // namespace Pelko::HyperCasual
