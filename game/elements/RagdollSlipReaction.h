// Knocks somebody off their feet, keeps them down for a while and gets them up again: on puddles and ice, after a shock,
// behind a dog that pulls too hard.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;

class RagdollSlipReaction : public Component {
 public:
  static constexpr bool Single = true;

  // False when they stay up, or are down by the same event already. One event trips somebody once; 0 always trips.
  static bool Trip(RagdollBindable* target, float downSeconds, float footKickSpeed, int eventId, int slipPoseIndex = -1,
                   bool zapCollapseOptIn = false, bool relaxMuscles = false, Vec3 leanImpulse = {});  // m/s

  void HoldDown();  // who lies stays down until bound
  bool IsDown() const { return down_; }          // lies, or is still falling
  bool IsStandingUp() const { return standingUp_; }
  bool IsHeldDown() const { return held_; }
  bool IsRelaxed() const { return relaxed_; }
  float RemainingSeconds() const { return remaining_; }

 private:
  bool down_ = false, standingUp_ = false, held_ = false, relaxed_ = false;
  float remaining_ = 0;  // s to lie
};

}  // namespace Doduva::Bola
