// The smoke of an effect: its particle systems on objects called "…Smoke…".
#pragma once

#include <vector>

#include "game/Names.h"

namespace Engine {
class ParticleSystem;
class SceneObject;
}  // namespace Engine

namespace Doduva {

class SmokeSystems {
 public:
  static std::vector<ParticleSystem*> Of(const SceneObject* fx);  // inactive ones too; none for null
};

}  // namespace Doduva
