/*
 * Hands its three launch speeds to each listed cart once, on creation, skipping empty entries.
 */
#include "game/gimmicks/supermarket/CartSpillBoost.h"

#include "game/gimmicks/supermarket/CartPushLoop.h"

namespace Doduva {

COMPONENT(CartSpillBoost);

void CartSpillBoost::OnCreate() {
  for (const Ref<CartPushLoop>& cart : carts)
    if (cart) cart->OverrideSpill(spillUpSpeed, spillOutSpeed, hitUpSpeed);
}

}  // namespace Doduva
