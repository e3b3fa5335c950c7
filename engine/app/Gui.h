// Immediate-mode GUI for covers and developers' views; only inside OnGui.
#pragma once

#include <string_view>

#include "engine/base/Maths.h"

namespace Engine {
class Texture;

namespace Gui {
void DrawTexture(Rect pixels, const Texture& texture,
                 Color color = Color::White);     // over the canvases, from the lower left corner
bool Begin(std::string_view title, Rect pixels);  // a box with lines; End follows in any case
void Line(std::string_view text);
bool Button(std::string_view text);
bool Slider(std::string_view text, float& value, float low, float high);
void End();
}  // namespace Gui
}  // namespace Engine
