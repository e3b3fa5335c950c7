// Plain text for developers, drawn letter by letter from a picture of 16 × 16 equal cells: the letter with code c
// stands in column c % 16 and row c / 16 from the top. The cell of code 127 is solid and serves the background.
#pragma once

#include <memory>
#include <string>

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class DebugText : public Graphic {
 public:
  std::shared_ptr<Texture> fontTexture;
  Color backGroundColor{0, 0, 0, 0.6f};
  std::string text;
  float charWidth = 16;  // canvas units; letters are twice as high
  float charSpace = 1;   // between two letters
  float lineHeight = 36;
  float margin = 8;  // from the upper left corner to the first letter
  FIELDS_AFTER(Graphic, fontTexture, backGroundColor, text, charWidth, charSpace, lineHeight, margin)

  void SetText(std::string value);
  void Build(UiMesh& into) override;
  std::shared_ptr<Texture> DrawnTexture() const override { return fontTexture; }
};

}  // namespace Pelko::HyperCasual
