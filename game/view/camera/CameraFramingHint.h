// On a target, or on an object above it: how the view at the level's start is fitted to it.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/view/camera/FramingMode.h"

namespace Doduva {

class CameraFramingHint : public Component {
 public:
  FramingMode mode = FramingMode::Auto;
  float extraMargin = 0;  // share of the screen kept free on each side besides the level's own, 0..0.2
  FIELDS(mode, extraMargin)

  float lastFitVisibility01 = 0;  // share of the target that the fitted view shows
};

}  // namespace Doduva
