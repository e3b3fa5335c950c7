/*
 * Passes each canvas touch on to the receiver as a bare position, and drops it when no receiver is
 * set.
 */
#include "game/flow/UserInput.h"

namespace Doduva {

COMPONENT(UserInput);

void UserInput::OnPointerDown(const PointerEvent& event) {
  if (receiver) receiver->OnPointerDown(event.position);
}
void UserInput::OnPointerUp(const PointerEvent& event) {
  if (receiver) receiver->OnPointerUp(event.position);
}
void UserInput::OnDrag(const PointerEvent& event) {
  if (receiver) receiver->OnDrag(event.position);
}

}  // namespace Doduva
