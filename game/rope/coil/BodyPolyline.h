// Arc lengths along a body's chain of points.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;

class BodyPolyline {
 public:
  // Nothing for fewer than two nodes.
  static std::optional<float> ClosestArc(Vec3 point, std::span<const Vec3> nodes);
  static Vec3 PointAt(std::span<const Vec3> nodes, float s);  // holds the ends
  static float Length(std::span<const Vec3> nodes);
  // Unit direction between the points halfSpan before and after s.
  static std::optional<Vec3> LocalAxisAt(std::span<const Vec3> nodes, float s, float halfSpan);
  static bool IsBent(Vec3 localAxis, Vec3 chordAxis, float minDegrees);

  struct Window {
    float middle = 0, half = 0;
  };
  // The stretch round sHit that lies within the limits; the whole of them when there is none.
  static Window ClampWindow(float sHit, float halfHeight, float sMin, float sMax);
};

}  // namespace Doduva::Bola::Sim
