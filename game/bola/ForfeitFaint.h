// How somebody looks who has dropped out of play: limp, with a hurt face and stars over the head.
#pragma once

#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class BolaConfig;

class ForfeitFaint {
 public:
  // The person is the object that carries the target. Gives the stars, which stand below the parent; null without them.
  static SceneObject* Apply(SceneObject* person, const BolaConfig* config, SceneObject& starsParent);
};

}  // namespace Doduva::Bola
