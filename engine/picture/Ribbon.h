// A band along points that turns to the viewer: lines and trails.
#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace Engine {

class DrawList;
class Renderer;

struct RibbonPoint {
  Vec3 position{};
  float width = 1;  // m
  Color color;
  float along = 0;  // texture coordinate
};

// A normal points across the band; texture coordinates are (along, 0 to 1 across).
void AddRibbon(DrawList& picture, const Renderer& renderer, const std::vector<RibbonPoint>& points, bool closed,
               int cornerVertices, int capVertices);

}  // namespace Engine
