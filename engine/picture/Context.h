// A context of OpenGL without a window.
#pragma once

namespace Engine {

bool OpenOffscreenContext();  // and makes it current; false when the machine has none
void CloseOffscreenContext();

}  // namespace Engine
