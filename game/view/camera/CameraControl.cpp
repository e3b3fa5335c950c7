/*
 * Places the camera's rig for a level, sets its field of view, slides it sideways and shakes it.
 * Initialize must come first, since it makes the controller without which levels, slides and
 * frames do nothing. StartLevel picks a pose and a view; after that OnFrame passes goals to the
 * controller, and OnLateFrame settles the position, adds the shake and announces the finished
 * pose.
 */
#include "game/view/camera/CameraControl.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "game/flow/Main.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/services/screen/CameraController.h"
#include "game/throw/bola/BolaView.h"
#include "game/view/aiming/DrawCameraLeanFx.h"
#include "game/view/aiming/SlowMoEmphasisFx.h"
#include "game/view/camera/LevelCameraOverride.h"
#include "game/view/camera/LevelCameraPoseSet.h"
#include "game/view/camera/LevelFovFitter.h"

namespace Doduva {

COMPONENT(CameraControl);

PerRun<Event<>> CameraControl::CameraPoseFinalized;

namespace {
PerRun<Ref<CameraControl>> instance;
}  // namespace

CameraControl::CameraControl() = default;
CameraControl::~CameraControl() = default;

CameraControl* CameraControl::Instance() { return instance->get(); }

void CameraControl::Initialize() {
  if (!mainCamera) return Log::Warning("[CameraControl] mainCamera が未設定。カメラは動かない", this);
  cameraController_ = std::make_unique<Pelko::CameraController>(*mainCamera, Owner(), true);
  cameraController_->stiffness = stiffness;
  // Taken from where the rig stands before anything here moves it; levels without a pose of their
  // own fall back on it.
  defaultPose_ = CameraPose::FromLook(Owner().Position(), Owner().Forward(), mainCamera->fieldOfView);
  ReloadPoseSets();
  ApplyPose(defaultPose_);
  // Later rigs are still set up, but the first stays the instance and alone listens for hits and
  // bounces.
  if (*instance) return;
  *instance = this;
  Bola::BolaView::Hit->Add(this, &CameraControl::ShakeOnBolaHit);
  Bola::BolaView::Bounced->Add(this, &CameraControl::ShakeOnBolaHit);
}

void CameraControl::ReloadPoseSets() { poseSets_ = Assets::LoadAll<LevelCameraPoseSet>("LevelCameraPoses"); }

// ---- Levels ------------------------------------------------------------------------------------

void CameraControl::StartLevel(Level& level) { StartLevel(&level, Main::CurrentLevelTable()); }

void CameraControl::StartLevel(Level* level, const LevelTable* table) {
  if (!cameraController_) return;
  DrawCameraLeanFx::ResetImmediate();
  const CameraPose pose = PoseFor(level, table);
  ApplyPose(pose);
  // Set before UpdateCameraController, which returns without a level, and the goals in turn are
  // set before SetFieldOfViewGoal calls Converge.
  level_ = level;
  UpdateCameraController();
  shakeEnabled_ = level && level->cameraShakeEnabled;
  shakeOnBolaHit_ = level && level->cameraShakeOnBolaHit;
  shakeAmplitudeDeg_ = shakeElapsed_ = 0;
  SetFieldOfViewGoal(FieldOfViewFor(level, pose.fovDeg));
  awaitsClothes_ = true;
}

// A pose set that matches table and level name goes first, then an override on the level, with the
// default pose as its fallback. Without a level the default holds.
CameraPose CameraControl::PoseFor(Level* level, const LevelTable* table) const {
  if (!level) return defaultPose_;
  if (const auto ofTable = LevelCameraPoseSet::TryResolve(poseSets_, table, level->Owner().Name())) return *ofTable;
  return LevelCameraOverride::ResolvePose(LevelCameraOverride::FindOn(&level->Owner()), defaultPose_);
}

// Fits the view only when the level asks for it or the screen's aspect needs it; otherwise the
// given degrees pass through unchanged.
float CameraControl::FieldOfViewFor(Level* level, float fov) const {
  const bool isFitted = level && (level->testAutoFovFit || LevelFovFitter::ShouldRescueAspect(mainCamera->Aspect()));
  return isFitted ? LevelFovFitter::ComputeFittedFov(level, mainCamera.get(), fov) : fov;
}

void CameraControl::ApplyPose(const CameraPose& pose) {
  currentBasePose_ = pose;
  const auto rig = LevelCameraOverride::ResolveRig(pose);
  forward_ = rig.forward;
  trackRight_ = rig.right;
  trackOffset_ = 0;
  Owner().SetPose(pose.position, LookRotation(forward_));
}

// ---- Field of view -----------------------------------------------------------------------------

float CameraControl::CurrentFieldOfViewGoal() const {
  return cameraController_ ? cameraController_->fieldOfViewGoal : 0;
}

// Zero is ignored, so the 0 that CurrentFieldOfViewGoal gives before Initialize can be handed back
// without effect. Dropping the pending refit keeps the next late frame from overwriting the
// restored view.
void CameraControl::RestoreFieldOfView(float fov) {
  if (fov <= 0 || !cameraController_) return;
  SetFieldOfViewGoal(fov);
  awaitsClothes_ = false;
}

// Needs the controller, so callers check for it first. The emphasis is told as well, or its fade
// would return to the former view.
void CameraControl::SetFieldOfViewGoal(float fov) {
  cameraController_->fieldOfViewGoal = fov;
  SlowMoEmphasisFx::RebaseFov(fov);
  cameraController_->Converge();
}

// ---- Shakes ------------------------------------------------------------------------------------

void CameraControl::ShakeOnBolaHit() {
  if (shakeOnBolaHit_) Shake(1);
}

void CameraControl::Shake(float strengthScale) {
  if (shakeEnabled_) StartShake(strengthScale, shakeDuration);
}

// Doesn't ask whether the level shakes, unlike Shake.
void CameraControl::ShakeForGimmick(float strengthScale, float seconds) {
  StartShake(strengthScale, ResolveShakeSeconds(seconds, shakeDuration));
}

float CameraControl::ResolveShakeSeconds(float requested, float fallback) {
  return requested > 0 ? requested : std::max(fallback, 0.0f);
}

void CameraControl::StartShake(float strengthScale, float seconds) {
  const float amplitude = strengthScale * shakeAngleDeg;
  // A new shake has to beat what is left of the running one. Halfway through a swing of 1.3
  // degrees the falloff is 0.25, leaving 0.325: a strength of 0.2, or 0.26 degrees, is dropped,
  // while 0.3, or 0.39 degrees, takes over and starts from the beginning.
  if (seconds <= 0 || amplitude <= 0 || amplitude <= shakeAmplitudeDeg_ * RemainingFalloff01()) return;
  shakeAmplitudeDeg_ = amplitude;
  shakeElapsed_ = 0;
  shakeLength_ = seconds;
}

float CameraControl::RemainingFalloff01() const {
  if (shakeAmplitudeDeg_ <= 0 || shakeLength_ <= 0) return 0;
  const float left = 1 - Clamp01(shakeElapsed_ / shakeLength_);
  // Squared, so the swing drops quickly at first and runs out gently.
  return left * left;
}

void CameraControl::AddShake() {
  if (!IsShaking()) return;
  shakeElapsed_ += Time::RealDelta();
  if (shakeElapsed_ >= shakeLength_) {
    shakeAmplitudeDeg_ = 0;
    return;
  }
  // The two axes never swing together for long, so that no rhythm shows.
  const float swing = shakeAmplitudeDeg_ * RemainingFalloff01(), phase = 2 * Pi * shakeFrequencyHz * shakeElapsed_;
  // Pitch gets the full swing, yaw 0.6 of it at 1.3 times the frequency and with a shifted phase.
  // At 14 Hz a shake of 0.32 s makes about four and a half pitch swings.
  const Quat shaken = Euler(swing * std::sin(phase), 0.6f * swing * std::sin(1.1f + 1.3f * phase), 0);
  Owner().SetRotation(Owner().Rotation() * shaken);
}

// ---- Frames ------------------------------------------------------------------------------------

void CameraControl::SetDrawTrackOffset(float meters) {
  if (cameraController_) trackOffset_ = meters;
}

void CameraControl::UpdateCameraController() {
  if (!level_) return;
  cameraController_->positionGoal = TrackedPosition();
  // The target moves along with the position, so a slide shifts the view without turning it.
  cameraController_->targetGoal = cameraController_->positionGoal + forward_;
}

void CameraControl::OnFrame() {
  if (!cameraController_) return;
  UpdateCameraController();
  cameraController_->ManualUpdate(Time::Delta());
  Owner().SetPosition(TrackedPosition());  // eyes and aim previews ask before the frame is over
}

void CameraControl::OnLateFrame() {
  // Everybody is dressed by now, and wider than before; nothing has been drawn yet.
  if (std::exchange(awaitsClothes_, false)) SetFieldOfViewGoal(FieldOfViewFor(level_.get(), currentBasePose_.fovDeg));
  // Set again because the offset may have changed since OnFrame. The shake follows, and the event
  // comes last so that its listeners see the final pose.
  if (cameraController_) Owner().SetPosition(TrackedPosition());
  AddShake();
  (*CameraPoseFinalized)();
}

}  // namespace Doduva
