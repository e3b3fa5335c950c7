// Further things for magnets to pull, in levels with magnetPropsEnabled. The template holds them at rest.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class MagnetPropGate : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<SceneObject>> activateOnGate;  // inactive in the template
  std::vector<Ref<Rigidbody>> wakeOnGate;        // kinematic, and their MagneticMetal disabled
  FIELDS(activateOnGate, wakeOnGate)

  bool Opened() const { return opened_; }
  void OnStart() override;

 private:
  bool opened_ = false;
};

}  // namespace Doduva::Bola
