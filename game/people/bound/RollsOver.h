// Whoever was thrown and has come to lie with his back to the player flops over, like a fish, to show his face.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;

class RollsOver : public Component {
 public:
  static constexpr bool Single = true;

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  bool IsStill() const;
  bool LiesOnFloor() const;  // takes a probe of the scene

  Ref<RagdollBindable> person_;
  float restSeconds_ = 0;
  int hops_ = 0;
};

}  // namespace Doduva::Bola
