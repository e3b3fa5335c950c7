/*
 * SetText only stores the string and marks the graphic dirty; Build lays it out as quads,
 * background first so that the letters lie on top.
 */
#include "game/services/developers/DebugText.h"

#include "engine/canvas/Glyphs.h"

namespace Pelko::HyperCasual {

COMPONENT(DebugText);  // waits for read-outs on a tester's phone

namespace {
constexpr int Cells = 16;  // in a row, and in a column
constexpr float Cell = 1.0f / Cells;
constexpr char32_t SolidLetter = 127;

// Rows count from the top but texture coordinates from the bottom: 'A', code 65, is column 1, row
// 4, and starts at (0.0625, 0.6875).
Rect CellOf(char32_t letter) {
  const auto column = static_cast<float>(letter % Cells), row = static_cast<float>(letter / Cells);
  return {{column * Cell, 1 - (row + 1) * Cell}, Vec2(Cell)};
}
}  // namespace

void DebugText::SetText(std::string value) {
  text = std::move(value);
  MarkDirty();
}

void DebugText::Build(UiMesh& into) {
  const Rect area = Area().Local();
  into.AddQuad(area, {CellOf(SolidLetter).Center(), {}}, PickedFrom(backGroundColor));

  const Vec2 letterSize{charWidth, charWidth * 2};
  const Vec2 start{area.min.x + margin, area.Max().y - margin};
  Vec2 pen = start;
  for (const char32_t letter : Letters(text)) {
    if (letter == '\n') {
      pen = {start.x, pen.y - lineHeight};
      continue;
    }
    // Spaces and codes from 256 up draw nothing but still move the pen.
    const bool isInPicture = letter > ' ' && letter < Cells * Cells;
    if (isInPicture) into.AddQuad({{pen.x, pen.y - letterSize.y}, letterSize}, CellOf(letter), color);
    pen.x += charWidth + charSpace;
  }
}

}  // namespace Pelko::HyperCasual
