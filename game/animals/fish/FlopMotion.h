// Flops about on the ground as a landed fish does: fish, and whoever caught them and is tied up as well.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Rigidbody;
}
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva {

class FlopMotion : public Component {
 public:
  static constexpr bool Single = true;

  float upSpeed = 1.6f;         // m/s; of people less than the 1.2 with which they hop when they are bound
  float lateralSpeed = 0.5f;    // m/s
  float lateralSpread = 0.55f;  // 0..0.9: how far to either side of the bias
  float spinDegPerSec = 120;
  Vec3 biasDirection{-1, 0, 0};  // beside water: inland
  float fallStopDepth = 0.5f;    // m below the ground where it gives up; 0: never
  float maxDrift = 0.6f;         // m from where it began: from there on it kicks its way back; 0: anywhere
  float interval = 0.45f;        // s between two kicks,
  float intervalJitter = 0.35f;  // more or less by this share
  float durationSeconds = 0;     // 0: for ever
  float groundY = 0;
  float maxHeight = 0.5f;        // m above the ground from which on it is in the air and can't kick
  Ref<SceneObject> heightProbe;  // what is measured; the hips of people, else its own object
  FIELDS(upSpeed, lateralSpeed, lateralSpread, spinDegPerSec, biasDirection, fallStopDepth, maxDrift, interval,
         intervalJitter, durationSeconds, groundY, maxHeight, heightProbe)

  void Begin();
  void Stop() { running_ = false; }
  bool IsRunning() const { return running_; }

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  Rigidbody* Hips() const;
  Vec3 Probe() const;
  void Flop();

  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  Ref<Rigidbody> body_;  // of a fish
  bool running_ = false;
  float timer_ = 0, elapsed_ = 0;  // s
  Vec3 anchor_{};                  // where it began
};

}  // namespace Doduva
