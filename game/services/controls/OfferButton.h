// What the maker's offers share: while one can't be taken it is dim and a wheel turns on it; a press sounds and is
// reported. Whoever shows it steps it, and sets `pressed` when the press counts.
#pragma once

#include <functional>
#include <string>

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko {
class SoundManager;
}

namespace Pelko::HyperCasual {

class OfferButton : public Component,
                    public IPointerDown,
                    public IPointerClick,
                    public IDragBegin,
                    public IDrag,
                    public IDragEnd {
 public:
  std::string soundName;  // of a press; none when empty
  Color inactiveColorTint = GammaToLinear({0.5f, 0.5f, 0.5f});
  Ref<Image> baseImage, loadingIcon;
  bool useClick = false;  // a press counts when the finger is lifted: for buttons on a list that scrolls
  FIELDS(soundName, inactiveColorTint, baseImage, loadingIcon, useClick)

  // Sets useClick and tells of drags that begin on the button.
  using Dragged = std::function<void(const PointerEvent&)>;
  void EnableClick(Dragged onBeginDrag, Dragged onEndDrag);

  bool pressed = false;  // nothing more happens until Reset
  void Reset() { pressed = false; }

  void OnPointerDown(const PointerEvent&) override;
  void OnPointerClick(const PointerEvent&) override;
  // A drag is no press. A list around the button scrolls with it.
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override { PassOn(&IDrag::OnDrag, event); }
  void OnDragEnd(const PointerEvent& event) override;

 protected:
  void Begin(std::function<void(int number)> onFire, int number, SoundManager* soundManager);
  void ShowState(bool loading, float deltaTime);
  bool IsDim() const { return loading_ || pressed; }
  void Tint(Image& image) const { image.SetColor(PickedFrom(inactiveColorTint)); }

  int number_ = 0;  // told with a press

 private:
  void Fire();
  template <class T>
  void PassOn(void (T::*what)(const PointerEvent&), const PointerEvent& event) const {
    const SceneObject* around = Owner().Parent();
    if (T* dragged = around ? around->InParents<T>() : nullptr) (dragged->*what)(event);
  }

  std::function<void(int number)> onFire_;
  Dragged onBeginDrag_, onEndDrag_;
  Ref<SoundManager> soundManager_;
  Color baseColor_;
  bool loading_ = false;
};

}  // namespace Pelko::HyperCasual
