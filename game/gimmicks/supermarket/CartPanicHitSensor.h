// On the bodies of a shopper who runs about in panic: tells what he runs into.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class CartPanicRampage;

class CartPanicHitSensor : public Component {
 public:
  static constexpr bool Single = true;
  Ref<CartPanicRampage> owner;
  Ref<Bola::RagdollBindable> body;
  void OnContactBegin(const Contact& contact) override;
};

}  // namespace Doduva
