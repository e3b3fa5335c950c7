// Keeps somebody afloat in open water beside a shore, trunk at the surface, limbs hanging, and out of the ground
// ashore. Whoever drags him through the sea adds it to him.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
}

namespace Doduva {

class RagdollSurfaceFloat : public Component {
 public:
  static constexpr bool Single = true;

  float waterSurfaceY = -0.12f;     // m in the world
  Vec3 shoreNormal{1, 0, 0};        // from land to sea
  float shoreDistance = -0.61f;     // m along it
  float targetDepth = -0.04f;       // m below the surface; deeper bodies are hardly seen
  float stiffness = 85;             // 1/s²; at rest parts hang gravity / stiffness deeper
  float damping = 9;                // 1/s
  float maxAccel = 26;              // m/s², gravity included; more throws him out of the water
  float waterDrag = 3.5f;           // 1/s; less lets him swing like a pendulum on his line
  float dragFullDepth = 0.35f;      // m
  float groundY = 0;                // m in the world, ashore
  float groundRescueSlack = 0.05f;  // m that parts may sink into the ground; less makes them bounce
  FIELDS(waterSurfaceY, shoreNormal, shoreDistance, targetDepth, stiffness, damping, maxAccel, waterDrag, dragFullDepth,
         groundY, groundRescueSlack)

  void Configure(float surfaceY, Vec3 normal, float distance);
  void Begin() { running_ = true; }
  void Stop() { running_ = false; }
  bool IsRunning() const { return running_; }

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  void Carry(Rigidbody& body) const;

  Ref<ActiveRagdoll::ActiveRagdollController> controller_;
  bool running_ = false;
};

}  // namespace Doduva
