#include "game/view/aiming/DrawCameraLeanFx.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/view/camera/CameraControl.h"
#include "game/Singleton.h"

namespace Doduva {

COMPONENT(DrawCameraLeanFx);

namespace {
constexpr float ShortestTime = 1e-4f;  // s

Singleton<DrawCameraLeanFx> instance;

float ExpToward(float current, float target, float timeConstant) {
  return Lerp(current, target, 1 - std::exp(-Time::RealDelta() / std::max(timeConstant, ShortestTime)));
}

void SlideRig(float meters) {
  if (CameraControl* rig = CameraControl::Instance()) rig->SetDrawTrackOffset(meters);
}
}  // namespace

DrawCameraLeanFx& DrawCameraLeanFx::Instance() { return instance.Get(); }

void DrawCameraLeanFx::SetDrawLean(const Settings& settings) {
  settings_ = settings;
  settings_.maxYaw = std::max(settings.maxYaw, 0.0f);
  settings_.edgeZone = Clamp(settings.edgeZone, 0.05f, 0.95f);
  settings_.panSpeed = std::max(settings.panSpeed, 0.0f);
  settings_.returnTime = std::max(settings.returnTime, ShortestTime);
  settings_.maxTrackOffset = std::max(settings.maxTrackOffset, 0.0f);
  settings_.trackFollowTime = std::max(settings.trackFollowTime, ShortestTime);
  settings_.trackAnchorDepth = std::max(settings.trackAnchorDepth, 0.01f);
  active_ = true;
  armed_ = hasStrokeStart_ = false;
}

void DrawCameraLeanFx::UpdateAim(Vec2 screenPoint) {
  const float width = Graphics::ScreenSize().x;
  latestNx_ = width < 1 ? 0 : Clamp(2 * screenPoint.x / width - 1, -1.0f, 1.0f);
  if (!hasStrokeStart_) strokeStartNx_ = latestNx_;
  hasStrokeStart_ = true;
  const float outward = (latestNx_ - strokeStartNx_) * Sign(latestNx_);
  if (std::abs(latestNx_) < settings_.edgeZone || outward >= OutwardArmNx) armed_ = true;
}

void DrawCameraLeanFx::SafeClear() {
  if (auto* present = instance.Present()) present->active_ = false;
}
void DrawCameraLeanFx::ResetImmediate() {
  if (auto* present = instance.Present()) present->Reset();
}
float DrawCameraLeanFx::CurrentTrackOffset() {
  const auto* present = instance.Present();
  return present ? present->currentTrack_ : 0;
}

void DrawCameraLeanFx::Reset() {
  active_ = armed_ = hasStrokeStart_ = false;
  latestNx_ = strokeStartNx_ = currentYaw_ = currentTrack_ = 0;
  if (camera_) camera_->Owner().SetLocalRotation(rest_);
  SlideRig(0);
}

// ---- Frames ------------------------------------------------------------------------------------

void DrawCameraLeanFx::OnCreate() { instance.Take(*this); }

void DrawCameraLeanFx::OnLateFrame() {
  if (!camera_) {
    camera_ = Camera::Main();
    if (camera_) rest_ = camera_->Owner().LocalRotation();
  }
  MoveYaw();
  MoveTrack();
  Apply();
}

void DrawCameraLeanFx::MoveYaw() {
  const bool isAtEdge = active_ && armed_ && std::abs(latestNx_) >= settings_.edgeZone;
  if (isAtEdge && settings_.mode == DrawCameraFxMode::Lean)
    currentYaw_ = MoveTowards(currentYaw_, Sign(latestNx_) * settings_.maxYaw, settings_.panSpeed * Time::RealDelta());
  else
    currentYaw_ = ExpToward(currentYaw_, 0, settings_.returnTime);
}

void DrawCameraLeanFx::MoveTrack() {
  const bool isTracking = active_ && hasStrokeStart_ && settings_.mode == DrawCameraFxMode::RealtimeTrack;
  const float target =
      isTracking ? RelativeTrackTarget(latestNx_, strokeStartNx_, HalfWidthAtAnchorDepth(), settings_.maxTrackOffset)
                 : 0;
  currentTrack_ = ExpToward(currentTrack_, target, active_ ? settings_.trackFollowTime : settings_.returnTime);
}

float DrawCameraLeanFx::RelativeTrackTarget(float latestNx, float startNx, float halfWidth, float most) {
  return CenteringTrackTarget(latestNx - startNx, halfWidth, most);
}
float DrawCameraLeanFx::CenteringTrackTarget(float nx, float halfWidth, float most) {
  return Clamp(nx * halfWidth, -most, most);
}

void DrawCameraLeanFx::Apply() {
  if (!camera_) return;
  camera_->Owner().SetLocalRotation(rest_ * AngleAxis(currentYaw_, Up));
  SlideRig(std::abs(currentTrack_) < TrackEpsilon ? 0 : currentTrack_);
}

float DrawCameraLeanFx::HalfWidthAtAnchorDepth() const {
  return camera_ ? settings_.trackAnchorDepth * std::tan(camera_->fieldOfView * DegToRad / 2) * camera_->Aspect() : 0;
}

}  // namespace Doduva
