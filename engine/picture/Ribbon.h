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

// A band through which one sees, from its head to its tail. It would shine twice where it folds over itself: each half
// narrows where it turns more sharply than it is wide, and it fades where it runs toward the viewer.
struct StreakSection {
  std::size_t point;
  Vec3 left, right;  // its edges there
  float strength;    // 0..1, of its colour
};
std::vector<StreakSection> LayStreak(const std::vector<RibbonPoint>& points, Vec3 eye, Vec3 up);

}  // namespace Engine
