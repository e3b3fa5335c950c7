// Shapes of moving air: streaks that wind round a line, spirals and blades that turn on a ball.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class WindDragLineMath {
 public:
  static constexpr int MaxHelixStrands = 8;
  static constexpr int SpiralSegments = 48;
  static constexpr int CrescentCount = 2;

  static float HelixFrontWeight(float phase);  // 0 behind the line, 1 before it

  // Of a ball with radius 1
  static Vec2 SpiralPoint(int i);
  static float SpiralTaper(float u);  // share of its widest stroke, from the middle outward
  struct Edge {
    float distance = 0;  // negative inside the stroke
    float width = 0;     // of the stroke there
  };
  static Edge SpiralEdge(Vec2 point);
  static Vec2 CrescentPoint(float angle, float radius);
  static float CrescentTaper(float u);

  // A blurred line of width 1, so far from its middle: the glow's colour round a white core.
  static Color GlowTexel(float distance, float sigma, Color glow, float feather);
};

}  // namespace Doduva::Bola
