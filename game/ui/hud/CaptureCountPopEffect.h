// Letters of the text beside it that hop and flash, chosen by their places from the right. Put it before the outlines.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva::UI {

class CaptureCountPopEffect : public MeshEffect {
 public:
  int maskFromRight = 0;  // the last letter's bit is the lowest
  float offsetPx = 0;     // canvas units up
  float colorBlend = 0;   // 0..1, toward
  Color flashColor;

  void SetPop(int mask, float offset, float blend, Color flash);
  void Clear() { SetPop(0, 0, 0, flashColor); }
  void Change(UiMesh& mesh) override;
};

}  // namespace Doduva::UI
