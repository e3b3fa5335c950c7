/*
 * Makes the props vanish once their patch of grass has burnt away, and retired_ keeps it from
 * happening twice.
 */
#include "game/elements/fire/ground/BurntPropRetirer.h"

#include "game/things/explosive/BindExplosionUtil.h"

namespace Doduva {

COMPONENT(BurntPropRetirer);

void BurntPropRetirer::OnFrame() {
  if (!burnable) burnable = Owner().Get<Bola::GrassBurnable>();
  if (retired_ || !burnable || !burnable->HasBurntAway()) return;
  retired_ = true;
  for (const Ref<SceneObject>& prop : props)
    if (prop) Bola::BindExplosionUtil::Vanish(*prop);
}

}  // namespace Doduva
