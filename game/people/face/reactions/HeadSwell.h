// Fright makes heads swell: Start(HeadSwell::To(head, 2, 0.15f));
#pragma once

#include "engine/core/Routine.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

class HeadSwell {
 public:
  static Routine To(SceneObject& head, float factor, float seconds);  // 0 seconds: at once
};

}  // namespace Doduva
