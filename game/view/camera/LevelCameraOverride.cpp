/*
 * Finds a level's own camera pose, brings it within the allowed angles and measures what a pose
 * shows. The measuring functions share ResolveRig for the camera's directions and TanHalfFov for
 * the size of the view, so they agree with each other.
 */
#include "game/view/camera/LevelCameraOverride.h"

namespace Doduva {

COMPONENT(LevelCameraOverride);

namespace {
constexpr float Least = 1e-4f;  // m; nearer things fill the screen
float FiniteOr(float value, float fallback) { return IsFinite(value) ? value : fallback; }
}  // namespace

LevelCameraOverride* LevelCameraOverride::FindOn(const SceneObject* levelRoot) {
  return levelRoot ? levelRoot->InChildren<LevelCameraOverride>(Search::IncludeInactive) : nullptr;
}

CameraPose LevelCameraOverride::ResolvePose(const LevelCameraOverride* override, const CameraPose& fallback) {
  return override ? override->Pose() : fallback;
}

CameraPose LevelCameraOverride::ClampPose(const CameraPose& pose) {
  const CameraPose usual = CameraPose::Default();
  // Each field is repaired by itself, so one bad angle doesn't cost the others. Infinity takes the
  // default as well, not the limit; a finite position stays as it is.
  return {IsFinite(pose.position) ? pose.position : usual.position,
          Clamp(FiniteOr(pose.pitchDeg, usual.pitchDeg), -MaxPitchDeg, MaxPitchDeg),
          Clamp(FiniteOr(pose.yawDeg, usual.yawDeg), -MaxYawDeg, MaxYawDeg),
          Clamp(FiniteOr(pose.fovDeg, usual.fovDeg), MinFovDeg, MaxFovDeg)};
}

bool LevelCameraOverride::IsPoseValid(const CameraPose& pose) {
  return IsFinite(pose.position) && IsFinite(pose.pitchDeg) && IsFinite(pose.yawDeg) && IsFinite(pose.fovDeg);
}

LevelCameraOverride::Rig LevelCameraOverride::ResolveRig(const CameraPose& pose) {
  const Vec3 forward = pose.Rotation() * Forward, across = Cross(Up, forward);
  // Looking straight up or down leaves the cross product without length, so right then comes from
  // the yaw alone. A pose clamped to 75 degrees doesn't get there (0.26² ≈ 0.067), but callers may
  // pass an unclamped one.
  return {forward, LengthSquared(across) > 1e-6f ? Normalize(across) : Euler(0, pose.yawDeg, 0) * Right};
}

float LevelCameraOverride::DepthAlong(const CameraPose& pose, Vec3 point) {
  return Dot(point - pose.position, ResolveRig(pose).forward);
}

float LevelCameraOverride::TanHalfFov(float fovDeg) {
  return std::tan(Clamp(fovDeg, MinFovDeg, MaxFovDeg) * DegToRad / 2);
}

float LevelCameraOverride::ApparentHeight01(float depth, float fovDeg, float objectHeight) {
  return depth <= Least ? 1 : objectHeight / (2 * depth * TanHalfFov(fovDeg));
}

float LevelCameraOverride::ScreenY01(const CameraPose& pose, Vec3 point) {
  const Rig rig = ResolveRig(pose);
  const float halfHeight = TanHalfFov(pose.fovDeg) * std::max(Dot(point - pose.position, rig.forward), 0.0f);
  // Forward × right is the camera's own up. A point at or behind the camera gives 0, the same as
  // the middle of the screen, so check DepthAlong first where that matters.
  return halfHeight > Least ? Dot(point - pose.position, Cross(rig.forward, rig.right)) / halfHeight : 0;
}

}  // namespace Doduva
