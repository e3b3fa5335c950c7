// The immediate-mode GUI's turn in a drawn frame.
#pragma once

namespace Engine::GuiPass {
void Install();  // over everything else, from the next drawn frame on
void Draw();
}  // namespace Engine::GuiPass
