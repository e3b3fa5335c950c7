// Letters that hop in one after the other, stand on a bow, sway and hop out again. Works on any text; put it before the
// outlines beside it.
#pragma once

#include <vector>

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva {

class LetterPop : public MeshEffect {
 public:
  std::vector<Color> colors;    // take turns; none: the text's own
  float delay = 0;              // s until the first letter
  float letterDelay = 0.06f;    // s between two
  float popSeconds = 0.35f;     // of one
  float spacing = 0;            // canvas units between letters, beyond the font's own
  float fall = 0;               // canvas units that a letter drops from; below 0 it rises
  float bow = 0;                // canvas units that the middle stands above the ends
  float tilt = 0;               // degrees that every second letter leans to one side, the others to the other
  float sway = 8;               // canvas units up and down
  float leaveAfter = Infinity;  // s after it was switched on
  FIELDS(colors, delay, letterDelay, popSeconds, spacing, fall, bow, tilt, sway, leaveAfter)

  void Change(UiMesh& mesh) override;
  void OnEnable() override;
  void OnFrame() override;

 private:
  float time_ = 0;  // s
};

}  // namespace Doduva
