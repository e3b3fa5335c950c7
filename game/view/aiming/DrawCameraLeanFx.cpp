/*
 * Moves the camera while the player draws, by turning it when the finger is at the screen's edge
 * or by sliding the rig as far as the stroke has gone. SetDrawLean begins a draw, UpdateAim feeds
 * it the finger's position, and SafeClear ends it. OnLateFrame then moves yaw and track in both
 * modes, so the one not in use eases back to 0. All of it runs on real time.
 */
#include "game/view/aiming/DrawCameraLeanFx.h"

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "game/Singleton.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva {

COMPONENT(DrawCameraLeanFx);

namespace {
constexpr float ShortestTime = 1e-4f;  // s

Singleton<DrawCameraLeanFx> instance;

float ExpToward(float current, float target, float timeConstant) {
  // The share covered depends on the time passed, not on the number of frames: with a time
  // constant of 0.2 s, a frame of 0.02 s covers about 9.5 % of the way. The lower bound prevents a
  // division by zero.
  return Lerp(current, target, 1 - std::exp(-Time::RealDelta() / std::max(timeConstant, ShortestTime)));
}

void SlideRig(float meters) {
  if (CameraControl* rig = CameraControl::Instance()) rig->SetDrawTrackOffset(meters);
}
}  // namespace

DrawCameraLeanFx& DrawCameraLeanFx::Instance() { return instance.Get(); }

void DrawCameraLeanFx::SetDrawLean(DrawCameraFxMode mode, const DrawLeanTuning& tuning) {
  mode_ = mode;
  tuning_ = tuning;
  tuning_.drawLeanMaxYaw = std::max(tuning.drawLeanMaxYaw, 0.0f);
  tuning_.drawLeanEdgeZone = Clamp(tuning.drawLeanEdgeZone, 0.05f, 0.95f);
  tuning_.drawLeanPanSpeed = std::max(tuning.drawLeanPanSpeed, 0.0f);
  tuning_.drawTrackMaxOffset = std::max(tuning.drawTrackMaxOffset, 0.0f);
  tuning_.drawTrackStartAnchorDepth = std::max(tuning.drawTrackStartAnchorDepth, 0.01f);
  active_ = true;
  // The next UpdateAim then sets a new start point, and the lean has to be earned again.
  armed_ = hasStrokeStart_ = false;
}

void DrawCameraLeanFx::UpdateAim(Vec2 screenPoint) {
  const float width = Graphics::ScreenSize().x;
  // The screen's width is mapped to -1 to 1: on a width of 1000, x = 750 gives 0.5.
  latestNx_ = width < 1 ? 0 : Clamp(2 * screenPoint.x / width - 1, -1.0f, 1.0f);
  if (!hasStrokeStart_) strokeStartNx_ = latestNx_;
  hasStrokeStart_ = true;
  // Multiplying by the sign makes travel toward the nearer edge positive on both sides: from -0.8
  // to -0.9 is 0.1. A stroke that starts inside the edge zone therefore does not lean until it has
  // left the zone or gone far enough outward.
  const float outward = (latestNx_ - strokeStartNx_) * Sign(latestNx_);
  if (std::abs(latestNx_) < tuning_.drawLeanEdgeZone || outward >= OutwardArmNx) armed_ = true;
}

void DrawCameraLeanFx::SafeClear() {
  // Only the flag drops, so yaw and track ease home over the next frames. ResetImmediate puts both
  // at 0 at once.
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
    // The rest rotation is read once, before Apply first turns the camera, or the lean would
    // become part of it.
    if (camera_) rest_ = camera_->Owner().LocalRotation();
  }
  MoveYaw();
  MoveTrack();
  Apply();
}

void DrawCameraLeanFx::MoveYaw() {
  const bool isAtEdge = active_ && armed_ && std::abs(latestNx_) >= tuning_.drawLeanEdgeZone;
  // The turn outward has a steady speed in degrees per second, while the way back is an
  // exponential ease.
  if (isAtEdge && mode_ == DrawCameraFxMode::Lean)
    currentYaw_ = MoveTowards(currentYaw_, Sign(latestNx_) * tuning_.drawLeanMaxYaw,
                              tuning_.drawLeanPanSpeed * Time::RealDelta());
  else
    currentYaw_ = ExpToward(currentYaw_, 0, tuning_.drawLeanReturnTime);
}

void DrawCameraLeanFx::MoveTrack() {
  const bool isTracking = active_ && hasStrokeStart_ && mode_ == DrawCameraFxMode::RealtimeTrack;
  const float target =
      isTracking ? RelativeTrackTarget(latestNx_, strokeStartNx_, HalfWidthAtAnchorDepth(), tuning_.drawTrackMaxOffset)
                 : 0;
  currentTrack_ = ExpToward(currentTrack_, target, active_ ? tuning_.drawTrackFollowTime : tuning_.drawLeanReturnTime);
}

float DrawCameraLeanFx::RelativeTrackTarget(float latestNx, float startNx, float halfWidth, float most) {
  // Only travel since the start counts, so putting the finger down near an edge moves nothing.
  // From 0.5 to 0.7 with a half width of 2 m gives 0.4 m, within the limit.
  return CenteringTrackTarget(latestNx - startNx, halfWidth, most);
}
float DrawCameraLeanFx::CenteringTrackTarget(float nx, float halfWidth, float most) {
  return Clamp(nx * halfWidth, -most, most);
}

void DrawCameraLeanFx::Apply() {
  if (!camera_) return;
  // The turn is built from the rest rotation each time, so it does not add up over the frames.
  camera_->Owner().SetLocalRotation(rest_ * AngleAxis(currentYaw_, Up));
  // An exponential ease does not quite reach 0, so a tiny remainder is sent as 0.
  SlideRig(std::abs(currentTrack_) < TrackEpsilon ? 0 : currentTrack_);
}

float DrawCameraLeanFx::HalfWidthAtAnchorDepth() const {
  // Half the picture's height at that depth times the aspect: 6 m, 60 degrees and an aspect of 0.5
  // give about 1.73 m.
  return camera_ ? tuning_.drawTrackStartAnchorDepth * std::tan(camera_->fieldOfView * DegToRad / 2) * camera_->Aspect()
                 : 0;
}

}  // namespace Doduva
