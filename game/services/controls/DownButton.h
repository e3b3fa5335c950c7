// A button that remembers a press until it is asked.
#pragma once

#include <utility>

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko::HyperCasual {

class DownButton : public Component, public IPointerDown {
 public:
  Ref<Graphic> graphic;  // grey while it can't be pressed
  FIELDS(graphic)

  bool Visible() const { return Owner().IsActive(); }
  void Show() { Owner().SetActive(true); }
  void Hide() { Owner().SetActive(false); }
  bool Interactable() const { return interactable_; }
  void SetInteractable(bool interactable);
  bool PopClicked() { return std::exchange(clicked_, false); }

  void OnPointerDown(const PointerEvent&) override { clicked_ = clicked_ || interactable_; }

 private:
  bool clicked_ = false;
  bool interactable_ = true;
};

}  // namespace Pelko::HyperCasual
