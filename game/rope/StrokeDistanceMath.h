// How near a drawn stroke comes to a target on the screen; all in pixels.
#pragma once

#include <span>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

class StrokeDistanceMath {
 public:
  static float DistanceStrokeToSegment(std::span<const Engine::Vec2> stroke, Engine::Vec2 a, Engine::Vec2 b);
  static float DistanceSegmentSegment(Engine::Vec2 p0, Engine::Vec2 p1, Engine::Vec2 q0, Engine::Vec2 q1);
  static float DistancePointSegment(Engine::Vec2 p, Engine::Vec2 a, Engine::Vec2 b);
  // Proper crossings only; touching or lying along each other doesn't count.
  static bool SegmentsIntersect(Engine::Vec2 p0, Engine::Vec2 p1, Engine::Vec2 q0, Engine::Vec2 q1);
  static float Cross(Engine::Vec2 a, Engine::Vec2 b) { return a.x * b.y - a.y * b.x; }
};

}  // namespace Doduva::Bola::Sim
