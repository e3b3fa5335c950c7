// Keeps the effect of an element's bind in the middle of the coil while its target moves.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class BolaView;

class ElementBindFxFollower : public Component {
 public:
  static constexpr int Order = 2000;  // once the coil has its shape
  Ref<BolaView> source;
  void OnLateFrame() override;
};

}  // namespace Doduva::Bola
