// A bound coil that keeps to the outline of a bundle, or is laid anew onto it once.
//
// Its points are in the space of the object on which the rope hangs.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/rope/coil/ClusterCoilFollower.h"
#include "game/throw/bola/TautCoil.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

namespace Sim {
struct CylinderSurface;
}
class BindCluster;

class BundleCoil {
 public:
  using Points = std::span<const Vec3>;

  BundleCoil(const SceneObject& root, float ropeRadius) : root_(root), ropeRadius_(ropeRadius) {}

  bool BeginFollow(Points coil, BindCluster& bundle, float maxBias, std::optional<float> retightenDuration);
  bool BeginRefit(Points coil, const Sim::CylinderSurface& surface, float blendDuration, float maxInward,
                  float maxOutward);
  bool IsFollowing() const { return isFollowing_; }
  bool IsActive() const { return isFollowing_ || isRefitting_; }
  void Stop() { isFollowing_ = isRefitting_ = false; }

  Points Update();  // every frame; where it lies now, nothing when it stays

  static Vec3 ProjectOntoClusterSurface(const Sim::CylinderSurface& surface, Vec3 world, float ropeRadius,
                                        float maxInward, float maxOutward);

 private:
  bool TryFollow();
  void Refit();

  const SceneObject& root_;
  const float ropeRadius_;
  std::vector<Vec3> coil_;  // as it lies now

  bool isFollowing_ = false;
  Sim::ClusterCoilFollower follower_;
  Ref<BindCluster> bundle_;
  std::vector<Vec3> world_;
  std::optional<float> retightenStart_;  // game time
  float retightenDuration_ = 0;
  TautCoil taut_;

  bool isRefitting_ = false;
  std::vector<Vec3> refitFrom_, refitTo_;
  float refitStart_ = 0, refitDuration_ = 0;
};

}  // namespace Doduva::Bola
