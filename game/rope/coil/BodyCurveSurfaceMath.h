// A body as a chain of points from the feet to the head: where its axis lies and where a plane cuts it.
#pragma once

#include <optional>
#include <span>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;

class BodyCurveSurfaceMath {
 public:
  struct Chord {
    Vec3 origin{};
    Vec3 axis{0, 1, 0};      // unit
    float maxDeviation = 0;  // farthest node from that line, metres
  };
  // From the first node to the last when they lie minLength apart, else between the two nodes farthest apart, if
  // that is at least minPairLength. previousAxis decides the sense of a curled body's axis; zero for none.
  static std::optional<Chord> TryEstimateChord(std::span<const Vec3> nodes, float minLength, float minPairLength,
                                               Vec3 previousAxis);
  static float Length(std::span<const Vec3> nodes);
  // axis: unit
  static float MaxDeviation(std::span<const Vec3> nodes, Vec3 origin, Vec3 axis);

  struct Crossing {
    Vec3 center{};
    float arcFraction = 0;  // of the body's length, with the margin at both ends
    int segment = 0;        // from this node to the next
    float t = 0;            // 0..1 on it
  };
  // The first crossing; a plane that passes the chain within the margin cuts it at the nearest node.
  static std::optional<Crossing> ChainPlaneIntersect(std::span<const Vec3> nodes, Vec3 rowPoint, Vec3 rowAxis,
                                                     float axialMargin);

  // Whether a person without a body axis may join a bundle.
  static bool ResolveUnresolvedClusterAxisAcceptance(bool isBound, bool strict) { return !(isBound && strict); }
};

}  // namespace Doduva::Bola::Sim
