// For a button that lies where players draw: a finger that leaves it draws a stroke from where it was pressed, as if no
// button were there. One that only slips on the button taps it.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva::UI {

class StrokeFromButton : public Component, public IDragBegin, public IDrag, public IDragEnd {
 public:
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnDragEnd(const PointerEvent& event) override;

 private:
  bool drawing_ = false;
};

}  // namespace Doduva::UI
