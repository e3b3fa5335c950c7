// What the fingers have done since the last frame, in order.
#pragma once

#include <vector>

#include "engine/canvas/Canvas.h"
#include "engine/core/World.h"

namespace Engine {

struct FedPointer {
  Input::Pointer what;
  Vec2 position;
  int pointer;
};
const std::vector<FedPointer>& PointersOfFrame();
Vec2 WheelOfFrame();

}  // namespace Engine
