// Keeps a bound coil on the changing outline of a bundle. Every point remembers its height, its direction and how far
// it stood off, and is laid anew on the outline of each frame.
//
// An outline is a table of radii, row after row of the frame; weights tell in the same layout where it touches bodies.
#pragma once

#include <span>
#include <vector>

#include "game/rope/coil/ClusterWrapFrame.h"

namespace Doduva::Bola::Sim {

class ClusterCoilFollower {
 public:
  int Count() const { return count_; }
  bool IsBaked() const { return count_ > 0; }

  // False for a point on the axis or a table that doesn't fit the frame; then nothing is kept. maxBias: metres.
  bool TryBake(const ClusterWrapFrame& frame, std::span<const float> radii, int thetaBins, float ropeRadius,
               float maxBias, std::span<const Vec3> world);
  // biasScale: share of the old offsets that is kept; cinchDepth: metres that the rope sinks in where it touches
  // bodies. Without weights it touches them everywhere.
  bool TryReconstruct(const ClusterWrapFrame& frame, std::span<const float> radii, std::span<const float> weights,
                      int thetaBins, float ropeRadius, float biasScale, float cinchDepth, std::span<Vec3> world) const;

  static float Sample(std::span<const float> table, std::span<const float> zRows, int thetaBins, float z, float theta);
  static bool IsTableUsable(const ClusterWrapFrame& frame, std::span<const float> radii, int thetaBins);
  static float ResolveRetightenBiasScale(float elapsed, float duration);       // s
  static float ResolveCinchDepth(float elapsed, float depth, float duration);  // s, m, s

 private:
  std::vector<float> bakedZ_;      // m along the axis
  std::vector<float> bakedTheta_;  // radians from refU toward refV
  std::vector<float> bakedBias_;   // m beyond outline and rope radius
  int count_ = 0;
};

}  // namespace Doduva::Bola::Sim
