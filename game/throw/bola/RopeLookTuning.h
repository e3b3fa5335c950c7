// How ropes are drawn.
#pragma once

#include <vector>

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::Bola {

struct RopeLookTuning {
  float renderWidth = 0.03f;  // m, of the drag line too

  // ---- Now and then one has a colour of its own
  bool rareRopeTintEnabled = false;
  int rareRopeIntervalMin = 20;  // throws from one to the next
  int rareRopeIntervalMax = 30;
  std::vector<Color> rareRopeTints{{1, 0, 0, 1}, {0, 0, 1, 1}, {0, 1, 0, 1}};  // times the style's colour

  // ---- Blinking while an element burns on the ground
  float ropeBlinkFrequency = 4;  // Hz; 0: always at its brightest
  float ropeBlinkMinIntensity = 0.45f;
  float ropeBlinkMaxIntensity = 1.35f;  // 1 is the plain rope
  FIELDS(renderWidth, rareRopeTintEnabled, rareRopeIntervalMin, rareRopeIntervalMax, rareRopeTints, ropeBlinkFrequency,
         ropeBlinkMinIntensity, ropeBlinkMaxIntensity)
};

}  // namespace Doduva::Bola
