/*
 * Lifts and tints chosen letters of a text by changing their vertices whenever its mesh is made.
 * SetPop stores the values and marks the graphic dirty, so that Change gets to apply them.
 */
#include "game/ui/hud/CaptureCountPopEffect.h"

namespace Doduva::UI {

COMPONENT(CaptureCountPopEffect);

void CaptureCountPopEffect::SetPop(int mask, float offset, float blend, Color flash) {
  maskFromRight = mask;
  offsetPx = offset;
  colorBlend = Clamp01(blend);
  flashColor = flash;
  if (auto* text = Owner().Get<Graphic>()) text->MarkDirty();
}

void CaptureCountPopEffect::Change(UiMesh& mesh) {
  // Four vertices a letter; 31 letters are as many as the mask has bits without its sign.
  constexpr std::size_t Corners = 4, MostLetters = 31;
  const std::size_t letters = mesh.vertices.size() / Corners;
  if (maskFromRight == 0 || mesh.vertices.size() % Corners != 0) return;
  for (std::size_t i = 0; i < std::min(letters, MostLetters); ++i) {
    if (!(maskFromRight >> i & 1)) continue;
    for (std::size_t corner = 0; corner < Corners; ++corner) {
      // Bits count from the right, vertices from the left: of three letters, mask 5 picks the
      // last, vertices 8 to 11, and the first, 0 to 3.
      UiVertex& vertex = mesh.vertices[(letters - 1 - i) * Corners + corner];
      vertex.position.y += offsetPx;
      vertex.color = Lerp(vertex.color, flashColor, colorBlend);
    }
  }
}

}  // namespace Doduva::UI
