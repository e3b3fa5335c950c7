/*
 * Turns touches into one callback with the offer's number, unless the button is loading, pressed
 * or hidden. Begin must run before the first ShowState, which restores the colour Begin has kept.
 * Drags are told to the callbacks and passed on to the parents.
 */
#include "game/services/controls/OfferButton.h"

#include "game/services/sound/SoundManager.h"

namespace Pelko::HyperCasual {

void OfferButton::EnableClick(Dragged onBeginDrag, Dragged onEndDrag) {
  useClick = true;
  onBeginDrag_ = std::move(onBeginDrag);
  onEndDrag_ = std::move(onEndDrag);
}

void OfferButton::Begin(std::function<void(int number)> onFire, int number, SoundManager* soundManager) {
  onFire_ = std::move(onFire);
  number_ = number;
  soundManager_ = soundManager;
  pressed = false;
  // Call Begin while the image has its normal colour, as a dimmed one would be kept as normal.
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
  // One turn a second: a step of 0.25 s adds 90 degrees.
  if (turns) wheel.SetLocalRotation(wheel.LocalRotation() * Euler(0, 0, 360 * deltaTime));
}

void OfferButton::Fire() {
  // Relies on the loading state last given to ShowState.
  if (pressed || loading_ || !Owner().IsActiveInScene()) return;
  if (!soundName.empty() && soundManager_) soundManager_->PlaySe(soundName);
  if (onFire_) onFire_(number_);
}

void OfferButton::OnPointerDown(const PointerEvent&) {
  if (!useClick) Fire();
}

void OfferButton::OnPointerClick(const PointerEvent&) {
  if (useClick) Fire();
}

void OfferButton::OnDragBegin(const PointerEvent& event) {
  if (onBeginDrag_) onBeginDrag_(event);
  PassOn(&IDragBegin::OnDragBegin, event);
}

void OfferButton::OnDragEnd(const PointerEvent& event) {
  if (onEndDrag_) onEndDrag_(event);
  PassOn(&IDragEnd::OnDragEnd, event);
}

}  // namespace Pelko::HyperCasual
