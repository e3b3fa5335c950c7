// What towers, scaffolds and bridges have in common when they come down: the people on their decks, and parts that come
// apart.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Component;
class Rigidbody;
class SceneObject;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class CollapseKit {
 public:
  using Person = Bola::RagdollBindable;

  // A foot stands on a deck up to so many m beyond its edge, from 0.5 m below its top to 1 m above.
  static bool IsFootOnDeck(Vec3 foot, const Bounds& deck, float margin);
  static Vec3 FootOf(Person& person);  // as low as he reaches, below his hips: sleepers' feet hang over the edge
  static std::vector<Ref<Person>> PeopleOn(const Component& context, const Bounds& deck, float margin);

  // Whoever can't be thrown falls with what he stood on, and false is the answer.
  static bool ThrowOff(Person& person, Vec3 velocity, float tumbleDegPerSecond);

  struct Pieces {
    float mass = 6, linearDamping = 0.2f, angularDamping = 0.8f;
    std::string layer;  // bolas fly through those on "Debris"; empty: they keep theirs
  };
  // Each becomes a body of its own beside the former whole. They pass through each other and through what is left
  // standing below `base`.
  static std::vector<Ref<Rigidbody>> ComeApart(std::span<const Ref<SceneObject>> parts, SceneObject& base,
                                               const Pieces& pieces);

  // Between all that are there; `otherwise` without any.
  template <class T>
  static Vec3 MiddleOf(const std::vector<Ref<T>>& things, Vec3 otherwise) {
    Vec3 sum{};
    float count = 0;
    for (const auto& thing : things) {
      if (!thing) continue;
      sum += thing->Position();
      ++count;
    }
    return count > 0 ? sum / count : otherwise;
  }
};

}  // namespace Doduva
