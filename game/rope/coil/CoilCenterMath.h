// The middle of a coil, from a few of its points.
#pragma once

#include <span>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;

class CoilCenterMath {
 public:
  static constexpr int MaxSamples = 16;

  // Taking every n-th of count points gives at most maxSamples.
  static int Stride(int count, int maxSamples);
  static Vec3 Average(std::span<const Vec3> points);  // zero for none
};

}  // namespace Doduva::Bola::Sim
