/*
 * A click kills the running turn and starts afresh from 0. Real time keeps it going while game
 * time is paused.
 */
#include "game/ui/ClickSpin.h"

#include "engine/canvas/Canvas.h"

namespace Doduva {

COMPONENT(ClickSpin);

void ClickSpin::OnStart() {
  if (Button* button = Owner().Get<Button>()) button->Clicked.Add(this, &ClickSpin::Spin);
}

void ClickSpin::Spin() {
  if (!turned) return;
  tween_.Kill();
  const auto turn = [this](float angle) {
    // Checked again, since the object may go during the turn.
    if (turned) turned->SetLocalRotation(Euler(0, 0, angle));
  };
  tween_ = Tween::Value(this, 0, degrees, turn, {.seconds = seconds, .ease = Ease::OutBack, .realTime = true});
}

}  // namespace Doduva
