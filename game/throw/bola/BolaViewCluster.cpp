// A coil that keeps to the shape of a bundle. Beside swinging ends it lies in the view's own space, else in the drawn
// rope itself.
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/bola/BolaView.h"
#include "game/rope/coil/ClusterHullBuilder.h"

namespace Doduva::Bola {

namespace {
// BeginClusterFollow and UpdateClusterFollow hand over this same count, so a coil is read back
// with as many bins as it was baked with.
constexpr int Bins = Sim::ClusterHullBuilder::ThetaBins;
constexpr float TightenTime = 0.3f;  // s from the bind until the coil lies close
}

// Empty when there is no coil that could be moved.
std::span<Vec3> BolaView::BakedCoilLocal() {
  // Both spans that can come back are in the owner's space, since the callers convert with
  // PointToWorld and PointToLocal; a rope drawn in world space is therefore turned down. The span
  // looks straight into the member vectors, so it must not be kept across anything that resizes
  // them.
  const auto start = static_cast<std::size_t>(bakedCoilStart_), count = static_cast<std::size_t>(bakedCoilCount_);
  if (!baked_ || coilFollowActive_ || !ropeRenderer_) return {};
  if (rigidFollowActive_) return std::span(rigidCoilLocal_).first(std::min(count, rigidCoilLocal_.size()));
  if (ropeRenderer_->worldSpace || ropeRenderer_->points.size() < start + count) return {};
  return std::span(ropeRenderer_->points).subspan(start, count);
}

// What the rope has beyond it goes along.
template <class PointAt>
void BolaView::LayBakedCoil(PointAt&& at) {
  const std::span<Vec3> coil = BakedCoilLocal();
  if (coil.empty()) return;
  // Starts as minus the old end and gets the new end added after the loop, which leaves the way
  // each end went. A front going from x = 1.0 to 1.2 gives movedA.x = -1.0 + 1.2 = 0.2.
  Vec3 movedA = -coil.front(), movedB = -coil.back();
  for (std::size_t i = 0; i < coil.size(); ++i) coil[i] = at(i);
  movedA += coil.front();
  movedB += coil.back();
  rigidAnchorALocal_ += movedA;
  rigidAnchorBLocal_ += movedB;
  if (rigidFollowActive_) return;
  std::vector<Vec3>& rope = ropeRenderer_->points;
  const auto start = rope.begin() + bakedCoilStart_, end = start + bakedCoilCount_;
  // The pieces before and behind the coil shift as a whole with the end they hang on, or the rope
  // would show a gap there.
  for (auto point = rope.begin(); point != start; ++point) *point += movedA;
  for (auto point = end; point != rope.end(); ++point) *point += movedB;
  PlaceWeights();
}

// ---- Following its outline ---------------------------------------------------------------------------------

bool BolaView::BeginClusterFollow(BindCluster& cluster, float maxBias, std::optional<float> retightenDuration) {
  const std::span<Vec3> coil = BakedCoilLocal();
  const auto tables = cluster.TryGetFollowTables();
  if (coil.empty() || !tables) return false;
  // Nothing in the view changes until TryBake has succeeded, so a false return leaves an earlier
  // follow or refit as it was.
  std::vector<Vec3> world(coil.begin(), coil.end());
  for (Vec3& point : world) point = Owner().PointToWorld(point);
  Sim::ClusterCoilFollower follower;
  if (!follower.TryBake(tables->frame, tables->radii, Bins, config_->ropeRadius, maxBias, world)) return false;

  clusterFollower_ = std::move(follower);
  clusterFollowWorld_ = std::move(world);
  clusterFollowOwner_ = &cluster;
  clusterFollowActive_ = true;
  // A running refit would lay the same points again, so following ends it.
  clusterRefitActive_ = false;
  clusterFollowRetightenStart_ = retightenDuration ? std::optional(Time::Now()) : std::nullopt;
  clusterFollowRetightenDuration_ = retightenDuration.value_or(0);
  return true;
}

void BolaView::UpdateClusterFollow() {
  // Without its owner the follow ends for good. Without tables, further down, only this update is
  // skipped and the coil stays as it was last laid.
  if (!clusterFollowOwner_) {
    clusterFollowActive_ = false;
    return;
  }
  const auto tables = clusterFollowOwner_->TryGetFollowTables();
  if (!tables) return;
  // With no retightening asked for the full bias counts from the first update on.
  const float biasScale = clusterFollowRetightenStart_
                              ? Sim::ClusterCoilFollower::ResolveRetightenBiasScale(
                                    Time::Now() - *clusterFollowRetightenStart_, clusterFollowRetightenDuration_)
                              : 1;
  if (!clusterFollower_.TryReconstruct(tables->frame, tables->radii, tables->weights, Bins, config_->ropeRadius,
                                       biasScale, clusterFollowOwner_->ResolveFollowCinchDepth(), clusterFollowWorld_))
    return;
  // Counts from when the joints were made, not from when the follow began. After 0.15 s the ratio
  // is 0.5; a follow that begins later than 0.3 s starts out taut.
  const float sinceBind = Time::Now() - clusterFollowOwner_->JointsCreatedTime();
  DrawTaut(clusterFollowWorld_, SmoothStep01(sinceBind / TightenTime), tables->frame.axis);
  LayBakedCoil([this](std::size_t i) { return Owner().PointToLocal(clusterFollowWorld_[i]); });
}

// ---- Laid anew, once ------------------------------------------------------------------------------------------

bool BolaView::BeginClusterRefit(const Sim::CylinderSurface& surface, float blendDuration, float maxInward,
                                 float maxOutward) {
  const std::span<Vec3> coil = BakedCoilLocal();
  if (coil.empty() || clusterFollowActive_) return false;
  // Both shapes are kept in the owner's space, so the blend stays right while the owner moves.
  // Each update mixes from these two and not from the last result, so no error adds up.
  clusterRefitFrom_.assign(coil.begin(), coil.end());
  clusterRefitTo_ = clusterRefitFrom_;
  for (Vec3& point : clusterRefitTo_)
    point = Owner().PointToLocal(
        ProjectOntoClusterSurface(surface, Owner().PointToWorld(point), config_->ropeRadius, maxInward, maxOutward));
  clusterRefitStartTime_ = Time::Now();
  clusterRefitDuration_ = std::max(blendDuration, 0.0f);
  clusterRefitActive_ = true;
  // With no time to blend over, the coil is laid within this call and the refit is over when it
  // returns.
  if (clusterRefitDuration_ == 0) UpdateClusterRefit();
  return true;
}

void BolaView::UpdateClusterRefit() {
  const float passed =
      clusterRefitDuration_ > 0 ? Clamp01((Time::Now() - clusterRefitStartTime_) / clusterRefitDuration_) : 1;
  // Quick at first, then slowing: at half the time the share is 1 - 0.5 * 0.5 = 0.75.
  const float share = 1 - (1 - passed) * (1 - passed);
  LayBakedCoil([&](std::size_t i) { return Lerp(clusterRefitFrom_[i], clusterRefitTo_[i], share); });
  clusterRefitActive_ = passed < 1;
}

// Only outward or inward, and no further than that.
Vec3 BolaView::ProjectOntoClusterSurface(const Sim::CylinderSurface& surface, Vec3 world, float ropeRadius,
                                         float maxInward, float maxOutward) {
  const float z = surface.AxialCoord(world), distance = surface.DistanceToAxis(world);
  // On the axis there is no outward direction, and the division below would blow up.
  if (distance < 1e-5f) return world;
  const Vec3 out = (world - surface.AxisPointAt(z)) / distance;
  // Only the look-up of the radius is held within the height. A point beyond an end takes that
  // end's radius but keeps its own z.
  const float radius = surface.RadiusAt(Clamp(z, 0.0f, surface.height), out) + ropeRadius;
  // With distance 0.5, radius 0.3 and maxInward 0.1 the point stops at 0.4 instead of jumping to
  // 0.3.
  return surface.AxisPointAt(z) + out * Clamp(radius, distance - maxInward, distance + maxOutward);
}

}  // namespace Doduva::Bola
