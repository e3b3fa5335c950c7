// An element in the shop and on the screen: its prices, its chip and its tiles.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Maths.h"
#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Engine {
class Sprite;
}

namespace Doduva::Bola {

struct HudTuning {
  int unlockCost = 0;               // binds that it costs in the shop; 0: owned from the start
  int unlimitedCost = 10000;        // binds that make it unlimited; 0: not for sale
  std::string hudDisplayName;       // the kind's name unless set
  std::shared_ptr<Sprite> hudIcon;  // white, tinted
  Color hudColor{0.85f, 1, 0.45f}, hudShadowColor{0.5f, 0.66f, 0.1f}, hudIconTint{0.145f, 0.204f, 0.039f};
  Color hudEmptyColor{0.239f, 0.29f, 0.141f}, hudEmptyShadowColor{0.137f, 0.173f, 0.067f};  // with no shots left
  Color hudEmptyIconTint{0.553f, 0.639f, 0.361f};
  std::shared_ptr<Sprite> hudIconV2, hudIconV2Empty;  // coloured, and grey; where BolaHudIconV2 is on
  std::shared_ptr<Sprite> hudIconKeyed;               // in place of hudIcon, where WindHudTornado is on
  FIELDS(unlockCost, unlimitedCost, hudDisplayName, hudIcon, hudColor, hudShadowColor, hudIconTint, hudEmptyColor,
         hudEmptyShadowColor, hudEmptyIconTint, hudIconV2, hudIconV2Empty, hudIconKeyed)
};

}  // namespace Doduva::Bola
