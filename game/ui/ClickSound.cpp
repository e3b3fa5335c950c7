#include "game/ui/ClickSound.h"

#include "engine/canvas/Canvas.h"
#include "engine/sound/Sound.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(ClickSound);

void ClickSound::OnStart() {
  if (Button* button = Owner().Get<Button>()) button->Clicked.Add(this, [this] { SeManager::Instance().Play(clip); });
}

}  // namespace Doduva
