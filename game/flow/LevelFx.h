// What gimmicks create during play lives under the level's root and goes with it.
#pragma once

#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva {

class LevelFx {
 public:
  static void SetLevelRoot(SceneObject* root);  // of the level being played; null between levels
  static SceneObject* Root();
};

}  // namespace Doduva
