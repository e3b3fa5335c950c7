/*
 * Follows one finger from press to release, draws the line between its two points and launches a
 * throw if they lie far enough apart. Pointer events set the stroke's state, while RefreshPreview
 * projects it onto the drawing plane anew after each drag, camera pose and late frame. Effects set
 * in later, once the finger has been held and moved enough, and the camera's lean is armed
 * separately from the others. Every way out of a stroke goes through EndStroke, which resets the
 * state and clears the shared effects.
 */
#include "game/throw/stroke/LineDrawer.h"

#include <array>

#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"
#include "game/flow/GameManager.h"
#include "game/flow/Main.h"
#include "game/flow/telemetry/AbTests.h"
#include "game/levels/Level.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/stroke/StrokeLook.h"
#include "game/view/aiming/DrawCameraLeanFx.h"
#include "game/view/aiming/DrawDimFx.h"
#include "game/view/aiming/SlowMoEmphasisFx.h"
#include "game/view/aiming/TimeFxController.h"
#include "game/view/camera/CameraControl.h"

namespace Doduva::Bola {

COMPONENT(LineDrawer);

PerRun<bool> LineDrawer::SuppressDrawFx;

namespace {
const BolaConfig& Tuning(const LineDrawer& drawer) {
  // Default values stand in while a drawer has no config, so callers needn't test for null. The
  // effects that change the camera or the time test config themselves and stay off without one.
  static const BolaConfig usual;
  return drawer.config ? *drawer.config : usual;
}
}  // namespace

LineDrawer::LineDrawer() = default;
LineDrawer::~LineDrawer() = default;

void LineDrawer::OnStart() {
  // The launcher has to be found first, because the config may come from it.
  if (!launcher) launcher = Owner().Get<BolaLauncher>();
  if (!config && launcher) config = launcher->config;
  CreatePreview();
  ListenToFinger();
}

void LineDrawer::CreatePreview() {
  auto& line = (new SceneObject("DrawPreview", &Owner()))->Add<LineRenderer>();
  // Must be set before StrokeLook is made: its constructor takes the line's present width as the
  // base for later scaling.
  line.width = Tuning(*this).renderWidth;
  line.cornerVertices = line.capVertices = 4;
  line.castShadows = line.receiveShadows = false;
  line.renderLayers |= RenderLayer::Undimmed;
  if (previewMaterial) line.SetMaterial(previewMaterial);
  preview_ = &line;
  look_ = std::make_unique<StrokeLook>(*this, line);
}

void LineDrawer::SetPreviewMaterial(std::shared_ptr<Material> material) {
  previewMaterial = std::move(material);
  if (previewMaterial && preview_) preview_->SetMaterial(previewMaterial);
}

void LineDrawer::OnEnable() {
  level_ = Owner().InParents<Level>(Search::IncludeInactive);
  Level::StateChanged->Add(this, [this](Level& level, Level::State) {
    // The event is shared by all levels, so changes of other levels are filtered out.
    if (&level == level_.get()) EndStroke();  // a finger left on the screen neither darkens nor slows the celebration
  });
  CameraControl::CameraPoseFinalized->Add(this, &LineDrawer::RefreshPreview);
  // Without a preview the listening is left to OnStart, which creates one first. When the
  // component is enabled again later, the preview exists and the handlers that OnDisable removed
  // are added back here.
  if (preview_) ListenToFinger();
}

void LineDrawer::ListenToFinger() {
  GameManager* manager = Main::GameManager();
  if (!manager) return;
  manager->OnPointerDownAction.Add(this, &LineDrawer::HandlePointerDown);
  manager->OnDragAction.Add(this, &LineDrawer::HandleDrag);
  manager->OnPointerUpAction.Add(this, &LineDrawer::HandlePointerUp);
}

void LineDrawer::OnDisable() {
  Level::StateChanged->Remove(this);
  CameraControl::CameraPoseFinalized->Remove(this);
  if (GameManager* manager = Main::GameManager()) {
    manager->OnPointerDownAction.Remove(this);
    manager->OnDragAction.Remove(this);
    manager->OnPointerUpAction.Remove(this);
  }
  EndStroke();
}

// Nobody knows where a finger goes that draws on while the game isn't in front.
void LineDrawer::OnFocus(bool focused) {
  if (!focused) EndStroke();
}
void LineDrawer::OnPause(bool paused) {
  if (paused) EndStroke();
}

// ---- The finger --------------------------------------------------------------------------------------

void LineDrawer::HandlePointerDown(Vec2 screenPoint) {
  if (!preview_ || !IsFinite(screenPoint) || (level_ && !level_->IsPlaying())) return;
  // A second press without a release drops the first stroke without throwing it.
  if (drawing_) EndStroke();
  drawing_ = true;
  strokeStart_ = strokeEnd_ = screenPoint;
  downAt_ = Time::RealNow();
  // Without a camera or a config the anchor stays empty, and EffectiveStart falls back to the
  // pixel where the finger went down.
  if (const Camera* camera = Camera::Main(); camera && config)
    worldStartAnchor_ = BolaLauncher::ToDrawPlane(*camera, screenPoint, config->drawTrackStartAnchorDepth);
  // Begin creates the balls and RefreshPreview places them, so this order puts them on the line at
  // once.
  look_->Begin();
  RefreshPreview();
  TryArmDrawFx();
}

void LineDrawer::HandleDrag(Vec2 screenPoint) {
  if (!drawing_ || !IsFinite(screenPoint)) return;
  strokeEnd_ = screenPoint;
  RefreshPreview();
  TryArmDrawFx();
  if (cameraFxArmed_ && Tuning(*this).drawCameraLeanEnabled) DrawCameraLeanFx::Instance().UpdateAim(screenPoint);
}

void LineDrawer::HandlePointerUp(Vec2 screenPoint) {
  if (!drawing_) return;
  // Must be taken before EndStroke, which also drops the anchor that EffectiveStart needs.
  const std::array stroke{EffectiveStart(Camera::Main()),
                          screenPoint};  // the camera goes back with the end of the stroke
  // Length is measured from the raw start, not the effective one, so a sliding camera alone can't
  // turn a tap into a throw.
  const bool isThrow = IsFinite(screenPoint) && Distance(strokeStart_, screenPoint) >= Tuning(*this).minDrawPixels;
  EndStroke();
  // Too short a stroke ends silently; the sound below is only for a throw that the launcher turned
  // down.
  if (!isThrow || !launcher || launcher->Launch(stroke)) return;
  constexpr float Dull = 0.6f;  // too many bolas are in the air: it is heard that this one stays here
  SeManager::Instance().PlayOncePerFrame(Tuning(*this).bounceSe, Tuning(*this).bounceSeVolume * 0.5f, Dull);
}

// While the camera slides sideways the start stays where it was set in the scene, and the stroke grows.
Vec2 LineDrawer::EffectiveStart(const Camera* camera) const {
  if (!worldStartAnchor_ || !camera || DrawCameraLeanFx::CurrentTrackOffset() == 0) return strokeStart_;
  const Vec3 anchor = camera->WorldToScreen(*worldStartAnchor_);
  // A point behind the camera has no usable place on the screen, so the raw start is used instead.
  return anchor.z > 0 ? Vec2(anchor.x, anchor.y) : strokeStart_;
}

void LineDrawer::EndStroke() {
  // Also runs when no stroke is under way, as from OnDisable or before OnStart, hence the null
  // checks on the look and the preview.
  drawing_ = fxArmed_ = cameraFxArmed_ = false;
  worldStartAnchor_.reset();
  stroke_.reset();
  if (look_) look_->End();
  if (preview_) preview_->points.clear();
  TimeFxController::SafeClearDrawSlow();
  SlowMoEmphasisFx::SafeClear();
  DrawCameraLeanFx::SafeClear();
  DrawDimFx::SafeClear();
}

// ---- The line ----------------------------------------------------------------------------------------

// Also when only the camera has moved: the line stays under the finger.
void LineDrawer::RefreshPreview() {
  const Camera* camera = Camera::Main();
  if (!drawing_ || !camera || !preview_) return;
  const float distance = Tuning(*this).drawPlaneDistance;
  // Both ends are projected from pixels each time, so the line keeps its place on the screen when
  // the camera moves.
  stroke_ = {BolaLauncher::ToDrawPlane(*camera, EffectiveStart(camera), distance),
             BolaLauncher::ToDrawPlane(*camera, strokeEnd_, distance)};
  preview_->points = {stroke_->start, stroke_->end};
  look_->RefreshPreviewBalls(*stroke_);
}

void LineDrawer::OnFrame() {
  // The delay can run out while the finger rests, with no drag event to notice it.
  if (drawing_) TryArmDrawFx();
}

void LineDrawer::OnLateFrame() {
  RefreshPreview();
  if (stroke_) look_->Tick(*stroke_);
}

// ---- Effects while drawing ---------------------------------------------------------------------------

float LineDrawer::ArmDelay() const { return Tuning(*this).drawFxArmDelay; }

float LineDrawer::ResolveMinDragRatio() const {
  const AbTests* tests = Main::AbTests();
  const std::optional<int> percent = tests ? tests->DrawFxGatePercent() : std::nullopt;
  // The test's percentage takes precedence over the config, and a negative one counts as 0. For
  // example, 5 gives 0.05, which is 54 pixels on a screen 1080 high.
  return percent ? std::max(static_cast<float>(*percent) / 100, 0.0f) : Tuning(*this).drawFxArmMinDragRatio;
}

DrawCameraFxMode LineDrawer::ResolveCameraFxMode() {
  const AbTests* tests = Main::AbTests();
  return tests ? tests->DrawCameraFxArm() : DrawCameraFxMode::Lean;
}

// A swipe is over before they set in. The camera doesn't wait for the finger to move.
void LineDrawer::TryArmDrawFx() {
  const float held = Time::RealNow() - downAt_,
              minDrag = ResolveMinDragRatio() * std::max(Graphics::ScreenSize().y, 1.0f);
  // The exchange is reached only once the delay is over, so the flag is set then and ArmCameraFx
  // runs once per stroke.
  if (held >= ArmDelay() && !std::exchange(cameraFxArmed_, true)) ArmCameraFx();
  if (fxArmed_ || !ShouldArmDrawFx(held, ArmDelay(), Distance(strokeStart_, strokeEnd_), minDrag)) return;
  // Set even if ArmDrawFx then declines, so it isn't tried again during this stroke.
  fxArmed_ = true;
  ArmDrawFx();
}

void LineDrawer::ArmCameraFx() {
  if (*SuppressDrawFx || !config || !config->drawCameraLeanEnabled) return;
  auto& lean = DrawCameraLeanFx::Instance();
  lean.SetDrawLean(ResolveCameraFxMode(), *config);
  // Drags before arming were not passed on, so the lean gets the start and then the finger's
  // present place to catch up.
  lean.UpdateAim(strokeStart_);
  lean.UpdateAim(strokeEnd_);
}

void LineDrawer::ArmDrawFx() {
  if (*SuppressDrawFx || !config) return;
  const BolaConfig& c = *config;
  if (c.drawSlowEnabled) TimeFxController::Instance().SetDrawSlow(true, c.drawSlowScale, c.drawSlowRampTime);
  if (c.slowMoEmphasisEnabled)
    SlowMoEmphasisFx::Instance().SetDrawEmphasis(c.slowMoZoomFovDelta, c.slowMoVignetteAlpha,
                                                 c.slowMoEmphasisRampInTime, c.slowMoEmphasisRampOutTime);
  if (!c.drawDimEnabled && !c.drawOutlineEnabled) return;
  auto& dim = DrawDimFx::Instance();
  dim.SetOutlineParams(c.drawOutlineEnabled, c.drawOutlineAlpha, c.drawOutlineColor, c.drawOutlineWidthPx1080,
                       c.drawOutlineDepthBias);
  // The outline alone also needs this call: the dimming is then switched on with an amount of 0.
  dim.SetDrawDim(true, c.drawDimEnabled ? c.drawDimAmount : 0, c.drawDimColor, c.drawDimRampInTime,
                 c.drawDimRampOutTime);
}

}  // namespace Doduva::Bola
