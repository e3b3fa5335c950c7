// Knocks somebody off their feet, keeps them down for a while and gets them up again: on puddles and ice, after a
// shock, behind a dog that pulls too hard. Where the level guards a narrow footing, whoever falls off it is put back.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/ReactedEvents.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
class RagdollWalker;
}  // namespace Doduva::ActiveRagdoll

namespace Doduva::Bola {

class RagdollBindable;

class RagdollSlipReaction : public Component {
 public:
  static constexpr bool Single = true;

  // False when they stay up, or have met the same event already. One event trips somebody once; 0 always trips.
  static bool Trip(RagdollBindable* target, float downSeconds, float footKickSpeed, int eventId, int slipPoseIndex = -1,
                   bool zapCollapseOptIn = false, bool relaxMuscles = false, Vec3 leanImpulse = {});  // m/s

  void HoldDown();  // who lies stays down until bound
  bool IsDown() const { return state_ == State::Lying || state_ == State::Falling; }
  bool IsStandingUp() const { return state_ == State::StandingUp; }
  bool IsHeldDown() const { return held_; }
  bool IsRelaxed() const { return relaxed_; }
  float RemainingSeconds() const { return remaining_; }

  // ---- On a guarded footing
  bool FallGuardActive() const { return fallGuard_; }
  bool IsFallHold() const { return state_ == State::Falling; }  // waits until they have landed
  float TripGroundY() const { return foothold_.y; }
  int FallHoldCount() const { return fallHoldCount_; }
  int FootholdReturnCount() const { return footholdReturnCount_; }

  enum class FallHoldStep : int { StandUp = 0, Hold = 1, ReturnToFoothold = 2 };
  static FallHoldStep DecideFallHold(bool fallen, bool falling, float settledSeconds, float holdSeconds);
  static bool HasFallen(float hipsY, float tripGroundY) { return hipsY < tripGroundY - 0.5f; }
  static bool IsFalling(float hipsVelocityY) { return hipsVelocityY < -1; }  // m/s
  static bool ShouldReturnToAnimDriven(float postureDot, float jointErrorDeg, float elapsedSeconds) {
    return elapsedSeconds >= 3 || (postureDot > 0.8f && jointErrorDeg < 25);
  }

  void OnCreate() override;
  void OnPhysicsStep() override;
  void OnDisable() override;

 private:
  enum class State { Up, Lying, Falling, StandingUp };

  bool Begin(float downSeconds, int eventId, bool relaxMuscles, int slipPoseIndex);
  void HoldBody(bool stands);
  void HoldWalker(int slipPoseIndex);
  void KickFeet(float speed) const;
  void PushUpperBody(Vec3 velocity) const;

  void Lie(float dt);
  void TryToRise(float dt);
  void Fall(float dt);
  void BeginStandingUp();
  void StandUp();
  void ReturnToFoothold();
  void Restore();
  const Rigidbody& Hips() const;
  bool HasFallenOff() const;
  bool WasCarriedOff() const;
  void StandUpThere();

  Ref<RagdollBindable> bindable_;
  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  ReactedEvents reacted_;
  State state_ = State::Up;
  bool held_ = false, relaxed_ = false;
  float remaining_ = 0;      // s to lie
  float downSeconds_ = 0;    // s from a fall to the next attempt to get up,
  float sinceFall_ = 0;      // and since then
  float footKickSpeed_ = 0;  // m/s
  bool rising_ = false;      // in vain: the ground is still slippery
  bool fallGuard_ = false;
  Vec3 foothold_{};                                 // where they stood
  float fallHoldElapsed_ = 0, settledElapsed_ = 0;  // s
  int fallHoldCount_ = 0, footholdReturnCount_ = 0;
};

}  // namespace Doduva::Bola
