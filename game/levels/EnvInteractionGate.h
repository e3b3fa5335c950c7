// Brings mechanisms to life that only exist where elements act on the surroundings. The template holds them at rest:
// where they don't, the level plays without them.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Collider;
class Rigidbody;
}  // namespace Engine

namespace Doduva {

class EnvInteractionGate : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<SceneObject>> activateOnGate;      // inactive in the template
  std::vector<Ref<Component>> enableOnGate;          // disabled, on things that are seen all the same
  std::vector<Ref<Rigidbody>> wakeOnGate;            // kinematic
  std::vector<Ref<Collider>> enableCollidersOnGate;  // disabled, or flying bolas would bounce off them
  FIELDS(activateOnGate, enableOnGate, wakeOnGate, enableCollidersOnGate)

  bool Opened() const { return opened_; }
  void Open();  // whatever the level says
  void OnStart() override;

 private:
  bool opened_ = false;
};

}  // namespace Doduva
