/*
 * Works out where a bound coil lies on a bundle, either following the bundle's tables frame by
 * frame or blending once onto a surface. BeginFollow or BeginRefit takes the coil in the root's
 * space, and Update then returns the points in that same space, or nothing when the coil stays
 * put. Following has precedence: it ends a running refit, and no refit begins while it lasts. The
 * returned span views coil_, so it should be used before the next Update.
 */
#include "game/throw/bola/BundleCoil.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/core/Tween.h"
#include "game/rope/coil/ClusterHullBuilder.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

namespace {
constexpr int Bins = Sim::ClusterHullBuilder::ThetaBins;
constexpr float TightenTime = 0.3f;  // s from the bind until the coil lies close
}  // namespace

BundleCoil::Points BundleCoil::Update() {
  // A frame without tables or with a failed reconstruction yields nothing, and the coil stays
  // where it was. Following itself goes on as long as the bundle exists.
  if (isFollowing_) return TryFollow() ? Points(coil_) : Points();
  if (!isRefitting_) return {};
  // Refit may clear isRefitting_ in this call; its final points are returned all the same.
  Refit();
  return coil_;
}

// ---- Following its outline ---------------------------------------------------------------------------------

bool BundleCoil::BeginFollow(Points coil, BindCluster& bundle, float maxBias, std::optional<float> retightenDuration) {
  const auto tables = bundle.TryGetFollowTables();
  if (coil.empty() || !tables) return false;
  std::vector<Vec3> world(coil.begin(), coil.end());
  for (Vec3& point : world) point = root_.PointToWorld(point);
  // Baked into a local follower, so that a refusal leaves whatever is running untouched.
  Sim::ClusterCoilFollower follower;
  if (!follower.TryBake(tables->frame, tables->radii, Bins, ropeRadius_, maxBias, world)) return false;

  follower_ = std::move(follower);
  world_ = std::move(world);
  bundle_ = &bundle;
  isFollowing_ = true;
  isRefitting_ = false;
  // Without a duration there is no start time either, and TryFollow keeps the bias at its full
  // scale of 1.
  retightenStart_ = retightenDuration ? std::optional(Time::Now()) : std::nullopt;
  retightenDuration_ = retightenDuration.value_or(0);
  return true;
}

bool BundleCoil::TryFollow() {
  isFollowing_ = bundle_ != nullptr;
  const auto tables = bundle_ ? bundle_->TryGetFollowTables() : std::nullopt;
  if (!tables) return false;
  const float biasScale = retightenStart_ ? Sim::ClusterCoilFollower::ResolveRetightenBiasScale(
                                                Time::Now() - *retightenStart_, retightenDuration_)
                                          : 1;
  if (!follower_.TryReconstruct(tables->frame, tables->radii, tables->weights, Bins, ropeRadius_, biasScale,
                                bundle_->ResolveFollowCinchDepth(), world_))
    return false;
  // Counted from the creation of the joints, not from the start of following. A coil that joins
  // later is therefore tight at once; at 0.15 s it is halfway.
  const float sinceBind = Time::Now() - bundle_->JointsCreatedTime();
  taut_.DrawOnto(bundle_->Members(), world_, SmoothStep01(sinceBind / TightenTime), tables->frame.axis);
  coil_.resize(world_.size());
  // Uses the root's placement in this frame, so the root's own movement is cancelled out and the
  // coil keeps to the bundle.
  for (std::size_t i = 0; i < coil_.size(); ++i) coil_[i] = root_.PointToLocal(world_[i]);
  return true;
}

// ---- Laid anew, once ------------------------------------------------------------------------------------------

bool BundleCoil::BeginRefit(Points coil, const Sim::CylinderSurface& surface, float blendDuration, float maxInward,
                            float maxOutward) {
  if (coil.empty() || isFollowing_) return false;
  refitFrom_.assign(coil.begin(), coil.end());
  // Start and goal are both in the root's space, so the blend travels with it; just the projection
  // needs world points.
  refitTo_ = refitFrom_;
  for (Vec3& point : refitTo_)
    point = root_.PointToLocal(
        ProjectOntoClusterSurface(surface, root_.PointToWorld(point), ropeRadius_, maxInward, maxOutward));
  refitStart_ = Time::Now();
  refitDuration_ = std::max(blendDuration, 0.0f);
  return isRefitting_ = true;
}

void BundleCoil::Refit() {
  // A duration of zero counts as finished, which also avoids the division. At half time the easing
  // has covered 0.75 of the way.
  const float passed = refitDuration_ > 0 ? Clamp01((Time::Now() - refitStart_) / refitDuration_) : 1;
  const float share = Eased(Ease::OutQuad, passed);
  coil_.resize(refitFrom_.size());
  for (std::size_t i = 0; i < coil_.size(); ++i) coil_[i] = Lerp(refitFrom_[i], refitTo_[i], share);
  // Cleared after the points have been written with a share of 1, so the coil ends exactly on its
  // goal.
  isRefitting_ = passed < 1;
}

// Only outward or inward, and no further than that.
Vec3 BundleCoil::ProjectOntoClusterSurface(const Sim::CylinderSurface& surface, Vec3 world, float ropeRadius,
                                           float maxInward, float maxOutward) {
  const float z = surface.AxialCoord(world), distance = surface.DistanceToAxis(world);
  // On the axis there is no outward direction, and the division below would blow up.
  if (distance < 1e-5f) return world;
  const Vec3 out = (world - surface.AxisPointAt(z)) / distance;
  // The height is clamped for the radius alone. A point beyond either end keeps its own height and
  // takes the radius of that end.
  const float radius = surface.RadiusAt(Clamp(z, 0.0f, surface.height), out) + ropeRadius;
  // For a point 0.30 from the axis, a wanted radius of 0.20 and a maxInward of 0.04, the result is
  // 0.26.
  return surface.AxisPointAt(z) + out * Clamp(radius, distance - maxInward, distance + maxOutward);
}

}  // namespace Doduva::Bola
