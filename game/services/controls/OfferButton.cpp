#include "game/services/controls/OfferButton.h"

#include "game/services/SoundManager.h"

namespace Pelko::HyperCasual {

namespace {

// Listens to the drags that begin on a button, on their way to whatever is dragged there.
class DragListener : public Component, public IDragBegin, public IDrag, public IDragEnd {
 public:
  OfferButton::Dragged begun, ended;

  void OnDragBegin(const PointerEvent& event) override {
    if (begun) begun(event);
    PassOn(&IDragBegin::OnDragBegin, event);
  }
  void OnDrag(const PointerEvent& event) override { PassOn(&IDrag::OnDrag, event); }
  void OnDragEnd(const PointerEvent& event) override {
    if (ended) ended(event);
    PassOn(&IDragEnd::OnDragEnd, event);
  }

 private:
  template <class T>
  void PassOn(void (T::*what)(const PointerEvent&), const PointerEvent& event) const {
    const SceneObject* around = Owner().Parent();
    if (T* dragged = around ? around->InParents<T>() : nullptr) (dragged->*what)(event);
  }
};

}  // namespace

void OfferButton::EnableClick(Dragged onBeginDrag, Dragged onEndDrag) {
  useClick = true;
  auto& listener = Owner().GetOrAdd<DragListener>();
  listener.begun = std::move(onBeginDrag);
  listener.ended = std::move(onEndDrag);
}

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
