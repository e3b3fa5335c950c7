// The canvas's touches, handed on as screen points.
#pragma once

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Doduva {

class UserInput : public Component, public IPointerDown, public IPointerUp, public IDrag {
 public:
  struct IReceiver {  // points are pixels from the lower left corner
    virtual ~IReceiver() = default;
    virtual void OnPointerDown(Vec2 screenPoint) = 0;
    virtual void OnPointerUp(Vec2 screenPoint) = 0;
    virtual void OnDrag(Vec2 screenPoint) = 0;
  };

  Ref<IReceiver> receiver;

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
};

}  // namespace Doduva
