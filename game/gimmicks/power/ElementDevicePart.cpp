/*
 * Passes a bola's hit on to the device among its parents through StrikePart, as the point may lie
 * outside that one's box. While enabled it adds one to a shared count, which OnDisable must take
 * back.
 */
#include "game/gimmicks/power/ElementDevicePart.h"

#include "engine/core/SceneObject.h"
#include "game/gimmicks/power/ElementDevice.h"
#include "game/things/BolaBindableBlockers.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva {

COMPONENT(ElementDevicePart);

void ElementDevicePart::OnEnable() { ++*Bola::BolaBindableBlockers::Count; }
void ElementDevicePart::OnDisable() { --*Bola::BolaBindableBlockers::Count; }

void ElementDevicePart::OnBolaObstacleHit(const Strike& strike) {
  if (auto* device = strike.bola ? Owner().InParents<ElementDevice>() : nullptr)
    device->StrikePart(strike.bola->ShotId(), strike.point, strike.bola->Element());
}

}  // namespace Doduva
