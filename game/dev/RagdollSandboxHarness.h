// Mouse and keys for trying a person's body out: balls, pushes, reaching, standing to attention, going limp.
// For trial scenes.
#pragma once

#include <deque>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Engine {
class Animator;
}

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva::ActiveRagdoll::Debugging {

class RagdollSandboxHarness : public Component {
 public:
  Ref<ActiveRagdollController> controller;
  float ballRadius = 0.12f;  // m
  float ballMass = 8;        // kg
  float ballSpeed = 14;      // m/s
  float ballLifetime = 5;    // s
  int maxLiveBalls = 10;
  float hitImpulse = 40;                         // N·s; a thigh of 6.9 kg leaves at 5.8 m/s
  Vec3 reachForwardOffset{0.25f, 0.15f, 0.45f};  // of the right hand: right, up, forward of the hips, m
  FIELDS(controller, ballRadius, ballMass, ballSpeed, ballLifetime, maxLiveBalls, hitImpulse, reachForwardOffset)

  ActiveRagdollController* Controller() const { return controller.get(); }

  void OnStart() override;
  void OnFrame() override;
  void OnGui() override;

 private:
  void Click(const LineRay& ray);
  void Reach(const LineRay& ray);
  void Push(const LineRay& ray);
  void Shoot(const LineRay& ray);
  void PressKeys();
  void ReachForward(bool on);

  std::deque<Ref<SceneObject>> balls_;  // oldest first
  Ref<Animator> animator_;
  bool relaxed_ = false, walking_ = false, attention_ = false, reaching_ = false;
  bool pointerWasDown_ = false;
};

}  // namespace Doduva::ActiveRagdoll::Debugging
