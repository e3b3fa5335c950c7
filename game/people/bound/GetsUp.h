// Somebody who was down and may stand again: muscles lift him, no spring does. Who is in the air falls first.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;

class GetsUp : public Component {
 public:
  using Companions = With<RagdollBindable>;
  static constexpr bool Single = true;

  void Begin();
  bool IsRising() const { return left_ > 0 || falls_ > 0; }
  void OnPhysicsStep() override;

 private:
  float HipsToLift() const;  // m
  void Fall();
  void HoldUp(float down01) const;

  float height_ = 0, seconds_ = 0, left_ = 0;  // m to lift, s that it takes, s
  float falls_ = 0;                            // s, at most
};

}  // namespace Doduva::Bola
