// Somebody who skips: he is in the air whenever the rope comes through under his feet. His "Idle" is the jump, and
// follows "LocoSpeedMul": People/Locomotion/Skipping.
#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva {

class JumpRopeSpinner;

class JumpRopeJumpSyncer : public Component {
 public:
  using Companions = With<ActiveRagdoll::RagdollWalker>;
  static constexpr bool Single = true;

  Ref<JumpRopeSpinner> spinner;
  std::string idleStateName = "Idle";  // of his Animator: the jump
  float clipAirborne01 = 0.5f;         // of his clip, where he is highest
  float ropeBottomPhase01 = 0.13f;     // of the rope's turn, where it is under his feet: it lags behind the hands
  FIELDS(spinner, idleStateName, clipAirborne01, ropeBottomPhase01)

  void OnStart() override;
  void OnFrame() override;

 private:
  Ref<Animator> animator_;
};

}  // namespace Doduva
