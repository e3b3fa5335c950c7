/*
 * Polls S once a frame and force-completes the Level found among this object's parents.
 */
#include "game/dev/Player.h"

#include "engine/canvas/Canvas.h"
#include "game/levels/Level.h"

namespace Doduva {

COMPONENT(Player);

void Player::OnFrame() {
  if (!Input::WasPressed(Key::S)) return;
  if (Level* level = Owner().InParents<Level>()) level->ForceComplete();
}

}  // namespace Doduva
