// What all flocks do with their birds: nothing of them counts but their looks, and their wings beat out of step.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
class SceneObject;
}  // namespace Engine

namespace Doduva::Bola {
class BolaView;
}

namespace Doduva {

struct FlyingBird {
  std::string flyState = "Fly";      // of its Animator
  std::string flyBool = "isFlying";  // set as long as it flies
  float flyAnimSpeed = 1.3f;
  std::vector<std::shared_ptr<AudioClip>> flockSe;  // one of them for the whole flock, as it takes off
  FIELDS(flyState, flyBool, flyAnimSpeed, flockSe)

  void BeHeard() const;
  void TakeWing(const SceneObject& bird) const;
  static void KeepLooksOnly(const SceneObject& bird);                // no body, no collider, no will of its own
  static const Bola::BolaView* BolaNear(Vec3 point, float radius);   // a flying one whose rope comes within m, or null
  static void Turn(SceneObject& bird, Vec3 heading, float degrees);  // at most that far
};

}  // namespace Doduva
