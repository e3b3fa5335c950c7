// Somebody whom a machine carries along, standing on it or hanging by his hands. Once a rope hits him or something
// throws him off he is left alone for good; who was felled for a moment and gets up on it again rides on.
#pragma once

#include "engine/base/Maths.h"
#include "engine/core/Object.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class Passenger {
 public:
  using Person = Bola::RagdollBindable;

  Passenger() = default;
  explicit Passenger(Person* person);

  Person* Who() const { return person_.get(); }  // null once he has left it
  bool Rides();                                  // only then may he be moved
  void Leave() { person_ = nullptr; }

  void StandAt(Vec3 feet, Quat rotation);
  void HangAt(Vec3 wrists, Quat rotation);

 private:
  void RememberHips();

  Ref<Person> person_;
  Ref<SceneObject> leftHand_, rightHand_;  // animated
  Vec3 hips_{};                            // as he was last placed
};

}  // namespace Doduva
