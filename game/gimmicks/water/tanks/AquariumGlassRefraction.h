// While it is there, the glass of an aquarium shows what lies behind it, as ice does.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class AquariumGlassRefraction : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Doduva
