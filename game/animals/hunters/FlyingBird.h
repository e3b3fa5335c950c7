// What all flocks do with their birds: nothing of them counts but their looks, and their wings beat out of step.
#pragma once

#include <string>

#include "engine/base/Maths.h"
#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

struct FlyingBird {
  std::string flyState = "Fly";      // of its Animator
  std::string flyBool = "isFlying";  // set as long as it flies
  float flyAnimSpeed = 1.3f;
  FIELDS(flyState, flyBool, flyAnimSpeed)

  void TakeWing(const SceneObject& bird) const;
  static void KeepLooksOnly(const SceneObject& bird);                // no body, no collider, no will of its own
  static void Turn(SceneObject& bird, Vec3 heading, float degrees);  // at most that far
};

}  // namespace Doduva
