/*
 * Runs a callback when the button is touched, on the press or on the click as useClick chooses;
 * both handlers go through Fire, which refuses while the button is pressed, loading or inactive in
 * the scene. Begin has to run before ShowState, because it stores the colour that ShowState puts
 * back once the button is no longer dim.
 */
#include "game/sdk/controls/OfferButton.h"

#include "game/sdk/SoundManager.h"

namespace Pelko::HyperCasual {

void OfferButton::Begin(std::function<void()> onFire, SoundManager* soundManager) {
  onFire_ = std::move(onFire);
  soundManager_ = soundManager;
  pressed = false;
  if (baseImage) baseColor_ = baseImage->color;
}

void OfferButton::ShowState(bool loading, float deltaTime) {
  loading_ = loading;
  if (baseImage) {
    if (IsDim())
      Tint(*baseImage);
    else
      baseImage->SetColor(baseColor_);
  }
  if (!loadingIcon) return;
  const bool turns = loading && !pressed;
  SceneObject& wheel = loadingIcon->Owner();
  wheel.SetActive(turns);
  if (turns) wheel.SetLocalRotation(wheel.LocalRotation() * Euler(0, 0, 360 * deltaTime));
}

void OfferButton::Fire() {
  if (pressed || loading_ || !Owner().IsActiveInScene()) return;
  if (!soundName.empty() && soundManager_) soundManager_->PlaySe(soundName);
  if (onFire_) onFire_();
}

void OfferButton::OnPointerDown(const PointerEvent&) {
  if (!useClick) Fire();
}

void OfferButton::OnPointerClick(const PointerEvent&) {
  if (useClick) Fire();
}

}  // namespace Pelko::HyperCasual
