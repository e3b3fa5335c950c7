// A picture without its background, for menus: what is seen keeps its soft edges, and gets an outline.
#pragma once

#include <string>

#include "engine/base/Maths.h"

namespace Engine {
class Camera;
}

// Draws the scene once before black and once before white: where the two differ, there is nothing.
// Size and outline in pixels; an outline of 0 is none.
bool SaveCutout(const std::string& file, Engine::Camera& camera, int width, int height, float outline,
                Engine::Color outlineColor);
