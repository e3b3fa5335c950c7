/*
 * Stores the points of a coil relative to a bundle's outline and lays them out again on a later
 * one. TryBake splits each point into height, angle and offset beyond the outline; TryReconstruct
 * needs a successful bake and puts these back together with the frame and table it is given. Both
 * read the outline through Sample, so with the same inputs, full bias scale and no cinch a point
 * returns to its place unless its offset was clamped. The Resolve functions give values over time
 * for fading the offsets and deepening the cinch.
 */
#include "game/rope/coil/ClusterCoilFollower.h"

#include <algorithm>
#include <cmath>

namespace Doduva::Bola::Sim {

using namespace Engine;

bool ClusterCoilFollower::IsTableUsable(const ClusterWrapFrame& frame, std::span<const float> radii, int thetaBins) {
  return frame.RowCount() > 0 && thetaBins > 0 &&
         radii.size() >= static_cast<std::size_t>(frame.RowCount() * thetaBins);
}

float ClusterCoilFollower::Sample(std::span<const float> table, std::span<const float> zRows, int thetaBins, float z,
                                  float theta) {
  const int rows = static_cast<int>(zRows.size());
  if (rows == 0 || thetaBins <= 0 || table.size() < static_cast<std::size_t>(rows * thetaBins)) return 0;
  // Angles from atan2 may be negative: with 8 bins, minus a quarter turn is -2 and wraps to bin 6.
  const float bins = static_cast<float>(thetaBins), bin = Repeat(theta / (2 * Pi) * bins, bins);
  // The bins form a ring, so the last one blends into the first. The min guards against rounding
  // up to the bin count.
  const int below = std::min(static_cast<int>(bin), thetaBins - 1), above = (below + 1) % thetaBins;
  const auto at = [&](int row) {
    const float* radii = &table[static_cast<std::size_t>(row * thetaBins)];
    return Lerp(radii[below], radii[above], bin - static_cast<float>(below));
  };
  // Heights beyond the table hold its end rows, which also leaves the search below with a row on
  // both sides. The rows must ascend.
  if (z <= zRows.front()) return at(0);
  if (z >= zRows.back()) return at(rows - 1);
  const int next = static_cast<int>(std::upper_bound(zRows.begin(), zRows.end(), z) - zRows.begin());
  return Lerp(at(next - 1), at(next),
              InverseLerp(zRows[static_cast<std::size_t>(next - 1)], zRows[static_cast<std::size_t>(next)], z));
}

bool ClusterCoilFollower::TryBake(const ClusterWrapFrame& frame, std::span<const float> radii, int thetaBins,
                                  float ropeRadius, float maxBias, std::span<const Vec3> world) {
  // Cleared first and set again only after the last point, so a failed bake leaves nothing to
  // reconstruct from.
  count_ = 0;
  if (world.empty() || !IsTableUsable(frame, radii, thetaBins)) return false;
  bakedZ_.resize(world.size());
  bakedTheta_.resize(world.size());
  bakedBias_.resize(world.size());
  const float most = std::max(maxBias, 0.0f);
  for (std::size_t i = 0; i < world.size(); ++i) {
    const Vec3 offset = world[i] - frame.basePoint;
    const float z = Dot(offset, frame.axis);
    const Vec3 across = offset - frame.axis * z;
    const float distance = Length(across);
    // A point on the axis has no angle. Written as a negation so that NaN fails too.
    if (!(distance >= 1e-5f) || !IsFinite(offset)) return false;
    const float theta = std::atan2(Dot(across, frame.refV), Dot(across, frame.refU));
    const float bias = distance - Sample(radii, *frame.zRows, thetaBins, z, theta) - ropeRadius;
    if (!IsFinite(bias)) return false;
    bakedZ_[i] = z;
    bakedTheta_[i] = theta;
    // Limits how far a stray point can stand off or sink in later.
    bakedBias_[i] = Clamp(bias, -most, most);
  }
  count_ = static_cast<int>(world.size());
  return true;
}

bool ClusterCoilFollower::TryReconstruct(const ClusterWrapFrame& frame, std::span<const float> radii,
                                         std::span<const float> weights, int thetaBins, float ropeRadius,
                                         float biasScale, float cinchDepth, std::span<Vec3> world) const {
  const auto count = static_cast<std::size_t>(count_);
  if (count == 0 || world.size() < count || !IsTableUsable(frame, radii, thetaBins)) return false;
  for (std::size_t i = 0; i < count; ++i) {
    const float z = bakedZ_[i], theta = bakedTheta_[i];
    const float touching = weights.empty() ? 1 : Sample(weights, *frame.zRows, thetaBins, z, theta);
    const float outline = Sample(radii, *frame.zRows, thetaBins, z, theta);
    // Outline 0.30, rope radius 0.01, offset 0.04 at scale 0.5 and a cinch of 0.02 at full touch
    // give 0.31. However deep the cinch, the point stays a rope radius from the axis.
    const float distance =
        std::max(outline + ropeRadius + bakedBias_[i] * biasScale - touching * cinchDepth, ropeRadius);
    // The points before this one have already been written when this fails.
    if (!IsFinite(distance)) return false;
    world[i] =
        frame.basePoint + frame.axis * z + (frame.refU * std::cos(theta) + frame.refV * std::sin(theta)) * distance;
  }
  return true;
}

float ClusterCoilFollower::ResolveRetightenBiasScale(float elapsed, float duration) {
  if (duration <= 0) return 0;
  const float left = 1 - Clamp01(elapsed / duration);
  // Falls quickly first and then eases out: a quarter is left at half time.
  return left * left;
}

float ClusterCoilFollower::ResolveCinchDepth(float elapsed, float depth, float duration) {
  if (depth <= 0) return 0;
  if (duration <= 0) return depth;
  const float left = 1 - Clamp01(elapsed / duration);
  // Mirrors the bias curve: three quarters of the depth is reached at half time.
  return depth * (1 - left * left);
}

}  // namespace Doduva::Bola::Sim
