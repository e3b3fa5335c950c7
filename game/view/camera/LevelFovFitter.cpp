/*
 * Computes the vertical field of view that brings a level's targets onto the screen.
 * ComputeFittedFov collects the targets that count, samples points on their cylinders, takes the
 * largest tangent that any of them needs and turns it into degrees between the base and the
 * level's widest view. It then measures what that view shows, stores it in the hints and warns
 * about the rest. The camera must already stand in its place, because points are measured in its
 * local space; the result is returned, not set on the camera.
 */
#include "game/view/camera/LevelFovFitter.h"

#include "engine/core/Log.h"
#include "engine/picture/Camera.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/targets/IBindable.h"
#include "game/view/camera/CameraFramingHint.h"

namespace Doduva {

namespace {
constexpr float MostMargin = 0.4f;    // on each side
// Margins capped at 0.4 still leave 1 − 2 · 0.4 = 0.2, so this floor comes into play only if
// MostMargin is raised.
constexpr float LeastInside = 0.05f;  // share of the screen that margins always leave

struct Target {
  Component* component;
  CameraFramingHint* hint;
  std::vector<Vec3> points;
};

bool IsFitted(const Bola::IBindable& target, const CameraFramingHint* hint) {
  const FramingMode mode = hint ? hint->mode : FramingMode::Auto;
  // Without a hint a target is treated as Auto. The other two modes decide by themselves, whether
  // or not it counts for the clear.
  if (mode == FramingMode::Auto) return Bola::BolaGameController::CountsForClear(target);
  return mode == FramingMode::ForceInclude;
}

// Where the target is, and where it will be once it has stopped walking.
std::vector<Vec3> PointsOf(Bola::IBindable& target, const SceneObject& object) {
  std::vector<Vec3> points;
  LevelFovFitter::AppendSurfaceSamples(target.GetHitSurface(), points);
  const auto* walker = object.InParents<ActiveRagdoll::RagdollWalker>();
  const auto offset = walker ? walker->TryPredictStopOffset() : std::nullopt;
  if (!offset) return points;
  // The count is taken before the loop, which appends to the same vector; testing against size()
  // would never end.
  const std::size_t count = points.size();
  for (std::size_t i = 0; i < count; ++i) points.push_back(points[i] + *offset);
  return points;
}

void ReportVisibility(const std::vector<Target>& targets, const SceneObject& eye, float aspect, float fov) {
  for (const Target& target : targets) {
    const float visibility = LevelFovFitter::ComputeVisibility01(eye, aspect, fov, target.points);
    // Targets left out of the fit don't get here, so their hints keep the earlier value. A hint
    // above several targets ends up with that of the last one.
    if (target.hint) target.hint->lastFitVisibility01 = visibility;
    if (visibility < 1)
      Log::Warning(
          fmt::format("[LevelFovFitter] FOV上限クランプ後も画面内に収まらない対象: {} (可視度 {:.0f}%, fov {:.1f})",
                      target.component->Owner().Name(), visibility * 100, fov),
          target.component);
  }
}
}  // namespace

bool LevelFovFitter::ShouldRescueAspect(float aspect) {
  // The epsilon keeps a screen of 0.45 itself from counting as too narrow through rounding.
  return IsFinite(aspect) && aspect > 0 && aspect < RescueAspect - RescueAspectEpsilon;
}

float LevelFovFitter::ComputeFittedFov(const Level* level, const Camera* camera, float baseFov) {
  if (!level || !camera) return baseFov;
  const SceneObject& eye = camera->Owner();
  const float aspect = camera->Aspect(), margin = Clamp(level->autoFovFitMargin, 0.0f, MostMargin);

  std::vector<Target> targets;
  float needed = 0;
  for (Bola::IBindable* target : level->Owner().AllInChildren<Bola::IBindable>()) {
    auto* component = dynamic_cast<Component*>(target);
    auto* hint = component->Owner().InParents<CameraFramingHint>();
    if (!IsFitted(*target, hint)) continue;
    targets.push_back({component, hint, PointsOf(*target, component->Owner())});
    needed =
        std::max(needed, RequiredTanHalf(eye, aspect, targets.back().points, margin + (hint ? hint->extraMargin : 0)));
  }

  // A level's maximum below the base view is raised to it, which keeps the clamp's limits in order
  // and the view from narrowing.
  const float widest = std::max(level->autoFovFitMaxFov, baseFov);
  // A needed tangent of 0.7 gives about 70 degrees. Without targets it is 0, and the base view
  // remains.
  const float fov = Clamp(2 * std::atan(needed) * RadToDeg, baseFov, widest);
  ReportVisibility(targets, eye, aspect, fov);
  return fov;
}

void LevelFovFitter::AppendSurfaceSamples(const Bola::Sim::CylinderSurface& surface, std::vector<Vec3>& points) {
  const Vec3 axis = surface.axis, bottom = surface.basePoint, top = bottom + axis * surface.height;
  // Up can't serve as reference for an upright cylinder: the cross product would vanish and leave
  // nothing to normalize.
  const Vec3 reference = std::abs(Dot(axis, Up)) >= 0.99f ? Right : Up;
  // The axis has to be a unit vector, or v and the top end would be scaled with it. The result is
  // 18 points: both centres and eight around each end.
  const Vec3 u = Normalize(Cross(axis, reference)), v = Cross(axis, u);
  points.push_back(bottom);
  points.push_back(top);
  for (int i = 0; i < RingDirections; ++i) {
    const float angle = static_cast<float>(i) * 2 * Pi / RingDirections;
    const Vec3 outward = (v * std::sin(angle) + u * std::cos(angle)) * std::max(surface.radius, 0.0f);
    points.push_back(bottom + outward);
    points.push_back(top + outward);
  }
}

float LevelFovFitter::RequiredTanHalf(const SceneObject& eye, float aspect, const std::vector<Vec3>& points,
                                      float margin) {
  const float inside = std::max(1 - 2 * Clamp(margin, 0.0f, MostMargin), LeastInside);
  float needed = 0;
  for (const Vec3 point : points) {
    const Vec3 seen = eye.PointToLocal(point);
    // Points too near or behind are left out here, yet ComputeVisibility01 counts them as unseen.
    // Such a target can therefore be reported although the fit didn't widen for it.
    if (seen.z < MinViewDepth) continue;
    // The half width is the tangent times the aspect, so x is divided by it. With margin 0.1,
    // inside is 0.8; a point at (1, 2, 10) on a 0.45 screen needs 2 / 8 = 0.25 for its height and
    // 1 / 3.6 ≈ 0.28 for its width, and the width decides.
    needed = std::max({needed, std::abs(seen.y) / (inside * seen.z), std::abs(seen.x) / (inside * seen.z * aspect)});
  }
  return needed;
}

float LevelFovFitter::ComputeVisibility01(const SceneObject& eye, float aspect, float fovDeg,
                                          const std::vector<Vec3>& points) {
  if (points.empty()) return 0;
  const float slope = std::tan(fovDeg * DegToRad / 2);
  const auto isSeen = [&](Vec3 point) {
    const Vec3 seen = eye.PointToLocal(point);
    // Tests against the full screen, without margins.
    return seen.z >= MinViewDepth && std::abs(seen.y) <= slope * seen.z && std::abs(seen.x) <= slope * seen.z * aspect;
  };
  return static_cast<float>(std::count_if(points.begin(), points.end(), isSeen)) / static_cast<float>(points.size());
}

float LevelFovFitter::ComputeVisibility01(const Camera* camera, Bola::IBindable* target) {
  if (!camera || !target) return 0;
  std::vector<Vec3> points;
  // Samples the target where it stands now, without the place where it will stop.
  AppendSurfaceSamples(target->GetHitSurface(), points);
  return ComputeVisibility01(camera->Owner(), camera->Aspect(), camera->fieldOfView, points);
}

}  // namespace Doduva
