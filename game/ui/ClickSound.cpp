/*
 * Plays one clip for a button's click and a toggle's change; the toggle's new value is ignored, so
 * both ways sound alike.
 */
#include "game/ui/ClickSound.h"

#include "engine/canvas/Canvas.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ClickSound);

void ClickSound::OnStart() {
  const auto play = [this] { SeManager::Instance().Play(clip); };
  if (Button* button = Owner().Get<Button>()) button->Clicked.Add(this, play);
  if (Toggle* toggle = Owner().Get<Toggle>()) toggle->Changed.Add(this, [play](bool) { play(); });
}

}  // namespace Doduva
