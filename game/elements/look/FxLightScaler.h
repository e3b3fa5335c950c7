// Makes all lights of an effect stronger or weaker, those that glow up and fade too.
#pragma once

#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

class FxLightScaler {
 public:
  static void Scale(SceneObject* fx, float intensityScale, float rangeScale);
};

}  // namespace Doduva
