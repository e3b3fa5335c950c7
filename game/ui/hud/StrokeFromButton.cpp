/*
 * The drag is held back while the pointer stays on the button or its children; OnDragEnd then
 * passes it on as a click or closes the stroke.
 */
#include "game/ui/hud/StrokeFromButton.h"

#include "game/flow/GameManager.h"
#include "game/flow/Main.h"

namespace Doduva::UI {

COMPONENT(StrokeFromButton);

void StrokeFromButton::OnDragBegin(const PointerEvent&) { drawing_ = false; }

void StrokeFromButton::OnDrag(const PointerEvent& event) {
  GameManager* game = Main::GameManager();
  if (!game) return;
  if (!drawing_) {
    if (event.target && event.target->IsBelow(Owner())) return;
    // Stays set until the drag ends, so coming back over the button neither breaks the stroke nor
    // clicks.
    drawing_ = true;
    game->OnPointerDown(event.pressPosition);
  }
  game->OnDrag(event.position);
}

void StrokeFromButton::OnDragEnd(const PointerEvent& event) {
  if (!drawing_) {
    if (Button* button = Owner().Get<Button>()) button->OnPointerClick(event);
  } else if (GameManager* game = Main::GameManager()) {
    game->OnPointerUp(event.position);
  }
}

}  // namespace Doduva::UI
