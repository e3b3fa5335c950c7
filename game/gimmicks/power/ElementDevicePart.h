// A part of an ElementDevice that sticks out of its box, with a kinematic body of its own: lights over a street. Bolas
// bounce off it, and have struck the device.
#pragma once

#include "engine/core/Component.h"
#include "game/throw/targets/IBolaObstacleHitReceiver.h"

namespace Doduva {

class ElementDevicePart : public Component, public Bola::IBolaObstacleHitReceiver {
 public:
  void OnBolaObstacleHit(const Strike& strike) override;
  bool BlocksBolaEvenIfBindable() const override { return true; }  // though the device's pole is

  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Doduva
