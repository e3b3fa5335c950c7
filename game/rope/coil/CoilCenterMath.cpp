/*
 * Thins out and averages points.
 */
#include "game/rope/coil/CoilCenterMath.h"

#include <numeric>

namespace Doduva::Bola::Sim {

int CoilCenterMath::Stride(int count, int maxSamples) {
  // Rounded up: 33 points at 16 samples give a stride of 3, so 11 are taken.
  return count < 1 || maxSamples < 1 ? 1 : (count + maxSamples - 1) / maxSamples;
}

Vec3 CoilCenterMath::Average(std::span<const Vec3> points) {
  if (points.empty()) return {};
  return std::accumulate(points.begin(), points.end(), Vec3()) / static_cast<float>(points.size());
}

}  // namespace Doduva::Bola::Sim
