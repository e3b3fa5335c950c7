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
  explicit Passenger(Person* person, const Pose& floor = {});  // there he stands

  Person* Who() const { return person_.get(); }  // also once he has left it
  Vec3 Spot() const { return spot_; }            // m, his feet on that floor
  bool Rides();                                  // only then may he be moved
  bool HasLeft() const { return left_; }
  void Leave() { left_ = true; }

  void StandOn(const Pose& floor);  // wherever it is now; upright, however it tilts
  void StandAt(Vec3 feet, Quat rotation);
  void HangAt(Vec3 wrists, Quat rotation);

  // Whoever isn't bound goes along with what is below him, whatever he does there. The frozen are the floor's:
  // MovingFloorCarrier.
  static void Carry(const Person& person, const Pose& from, const Pose& to);

 private:
  void RememberHips();

  Ref<Person> person_;
  bool left_ = false;
  Vec3 spot_{};
  Quat facing_;
  Ref<SceneObject> leftHand_, rightHand_;  // animated
  Vec3 hips_{};                            // as he was last placed
};

}  // namespace Doduva
