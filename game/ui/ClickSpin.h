// The picture on a button turns round once when it is pressed.
#pragma once

#include "engine/core/SceneObject.h"
#include "engine/core/Tween.h"
#include "game/Names.h"

namespace Doduva {

class ClickSpin : public Component {
 public:
  Ref<SceneObject> turned;
  float degrees = -360;  // anticlockwise
  float seconds = 0.5f;  // of real time
  FIELDS(turned, degrees, seconds)

  void OnStart() override;
  void Spin();

 private:
  Tween tween_;
};

}  // namespace Doduva
