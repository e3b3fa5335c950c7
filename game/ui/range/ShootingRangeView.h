// Looks into the try-out range so that its targets stand above the shop, or beside it, from head to foot, on every
// screen.
#pragma once

#include "game/Names.h"
#include "game/view/camera/LevelCameraOverride.h"

namespace Doduva {

class ShootingRangeView : public Component {
 public:
  using Companions = With<LevelCameraOverride>;

  float targetDistance = 6;  // m, of the nearest ones before the camera
  float rowWidth = 2.4f;     // m, from hand to hand
  float room = 0.03f;        // share of the screen's height between their feet and the shop
  FIELDS(targetDistance, rowWidth, room)

  void OnCreate() override;
};

}  // namespace Doduva
