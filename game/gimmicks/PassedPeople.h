// People through whom something heavy passes until they are out of it.
#pragma once

#include <span>
#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
class SceneObject;
}  // namespace Engine
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class PassedPeople {
 public:
  using Person = Bola::RagdollBindable;

  bool Add(const SceneObject& thing, Person& person);  // false when it passes through him already
  void MeetThoseOutside(const SceneObject& thing, std::span<Person* const> inside);
  void MeetThoseOutside(const Rigidbody& thing);  // of all that can be touched of it
  bool IsEmpty() const { return people_.empty(); }

 private:
  std::vector<Ref<Person>> people_;
};

}  // namespace Doduva
