/*
 * Narrows the camera's field of view and shows a dark-cornered overlay, both scaled by one fade in
 * real time. Beginning an emphasis also plays a sound. The late frame steps the fade first and
 * then writes view and overlay from it, and the view is handed back once the fade is over.
 */
#include "game/view/aiming/SlowMoEmphasisFx.h"

#include "engine/canvas/Canvas.h"
#include "engine/picture/Camera.h"
#include "engine/sound/Sound.h"
#include "game/Singleton.h"
#include "game/sound/SeManager.h"

namespace Doduva {

COMPONENT(SlowMoEmphasisFx);

namespace {
constexpr int VignetteSize = 256;  // pixels

Singleton<SlowMoEmphasisFx> instance;

// Black that is clear in the middle and full in the corners.
std::shared_ptr<Texture> MakeVignette() {
  constexpr float clearRadius = 0.55f;  // of the half diagonal
  constexpr float middle = (VignetteSize - 1) / 2.0f;
  auto texture = std::make_shared<Texture>(VignetteSize, VignetteSize);
  for (int y = 0; y < VignetteSize; ++y)
    for (int x = 0; x < VignetteSize; ++x) {
      // Pixel places become −1 to 1 on each axis, and dividing by the root of 2 puts radius 1 at
      // the corners. The middle of a side lies at about 0.71, so (0.71 − 0.55) / 0.45 gives 0.35,
      // which smoothing turns into an alpha of about 0.28.
      const Vec2 fromMiddle = (Vec2(x, y) - middle) / middle;
      const float radius = Length(fromMiddle) / std::sqrt(2.0f);
      const float alpha = SmoothStep01((radius - clearRadius) / (1 - clearRadius));
      texture->pixels[static_cast<std::size_t>((y * VignetteSize + x) * 4 + 3)] =
          static_cast<std::uint8_t>(alpha * 255);
    }
  return texture;
}
}  // namespace

SlowMoEmphasisFx& SlowMoEmphasisFx::Instance() { return instance.Get(); }

void SlowMoEmphasisFx::SetDrawEmphasis(float fovDelta, float vignetteAlpha, float rampIn, float rampOut) {
  fade_.Begin(rampIn, rampOut);
  fovDelta_ = std::max(fovDelta, 0.0f);
  vignetteAlpha_ = Clamp01(vignetteAlpha);
  SeManager::Instance().Play(Assets::Load<AudioClip>("Sounds/Bola/Slow"));
}

void SlowMoEmphasisFx::SafeClear() {
  if (auto* present = instance.Present()) present->fade_.End();
}
// Matters while an emphasis is applied: without it the fade would lead back to the former view.
// When idle, ApplyFov reads the camera anew anyway.
void SlowMoEmphasisFx::RebaseFov(float fov) {
  if (auto* present = instance.Present()) present->baseFov_ = fov;
}

// ---- Frames ------------------------------------------------------------------------------------

void SlowMoEmphasisFx::OnCreate() {
  if (instance.Take(*this)) BuildOverlay();
}

// Under the game's menus.
void SlowMoEmphasisFx::BuildOverlay() {
  const SceneObject* menus = FindObject("UIControl_Canvas");
  const Canvas* menu = menus ? menus->Get<Canvas>() : nullptr;
  Canvas& canvas = (new SceneObject("SlowMoVignetteCanvas", &Owner()))->Add<Canvas>();
  // One below the menus' order, or −1 when no menu canvas is found.
  canvas.sortingOrder = (menu ? menu->sortingOrder : 0) - 1;

  Image& image = (new SceneObject("Vignette", &canvas.Owner()))->Add<Image>();
  image.Area().Stretch();
  image.catchesTaps = false;
  image.color = {0, 0, 0, 0};
  image.sprite = Sprite::Of(MakeVignette());
  vignette_ = &image;
}

void SlowMoEmphasisFx::OnLateFrame() {
  fade_.Step();
  ApplyFov();
  if (!vignette_) return;
  vignette_->SetEnabled(fade_.Share() > 0);
  vignette_->color.a = vignetteAlpha_ * fade_.Share();
}

// Works in three states: applying, giving the view back once, and idle. The camera is looked up
// until there is one, and its view at that moment is the first base.
void SlowMoEmphasisFx::ApplyFov() {
  if (!camera_) {
    camera_ = Camera::Main();
    if (!camera_) return;
    baseFov_ = camera_->fieldOfView;
  }
  if (!fade_.IsOver()) {
    // Reckoned from the base and not from the camera's present value, so the narrowing doesn't add
    // up over frames: 60 degrees less 10 at a share of 0.5 is 55 however often it runs.
    camera_->fieldOfView = baseFov_ - fovDelta_ * fade_.Share();
    wasApplyingFov_ = true;
  } else if (wasApplyingFov_) {
    camera_->fieldOfView = baseFov_;
    wasApplyingFov_ = false;
  } else {
    baseFov_ = camera_->fieldOfView;  // what else changes it meanwhile holds
  }
}

void SlowMoEmphasisFx::OnDisable() {
  if (camera_) camera_->fieldOfView = baseFov_;
}

}  // namespace Doduva
