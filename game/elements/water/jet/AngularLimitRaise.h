// Lets somebody's limbs turn faster for a while than they ever may.
#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class RagdollBindable;

class AngularLimitRaise : public Component {
 public:
  static constexpr bool Single = true;

  // rad/s. While it holds, a further call only prolongs it.
  static void Hold(const RagdollBindable& person, float maxAngularSpeed, float seconds);
  bool IsRaised() const { return !raised_.empty(); }

  void OnPhysicsStep() override;
  void OnDisable() override { Restore(); }

 private:
  struct Raised {
    Ref<Rigidbody> body;
    float before;  // rad/s
  };
  void Restore();

  std::vector<Raised> raised_;
  float remaining_ = 0;  // s
};

}  // namespace Doduva::Bola
