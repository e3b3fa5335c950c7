/*
 * Passes what a runner's body part touches on to the rampage, along with whose body it is.
 */
#include "game/gimmicks/supermarket/CartPanicHitSensor.h"

#include "game/gimmicks/supermarket/CartPanicRampage.h"

namespace Doduva {

COMPONENT(CartPanicHitSensor);

void CartPanicHitSensor::OnContactBegin(const Contact& contact) {
  if (owner && body) owner->ReportHit(*body, contact);
}

}  // namespace Doduva
