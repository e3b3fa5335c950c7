// How somebody looks who has dropped out of play: limp, with a hurt face and stars over the head.
#pragma once

#include <string_view>

#include "game/Names.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class RagdollBindable;
class StunRing;
struct ForfeitTuning;

class ForfeitFaint {
 public:
  // Out for that reason, one of ForfeitReasons. False, and nothing happens, to somebody who is bound or out already.
  static bool DropOut(RagdollBindable& person, std::string_view reason);
  // Gives the stars, which stand below the parent; null without them.
  static StunRing* Apply(RagdollBindable* person, const ForfeitTuning* tuning, SceneObject& starsParent);
};

}  // namespace Doduva::Bola
