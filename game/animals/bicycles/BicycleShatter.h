// A bicycle that comes apart. Its parts fly off with the speed that it had; what remains of it as a whole nobody meets
// any more. It breaks by itself when it strikes something hard enough.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/physics/Collider.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}

namespace Doduva {

class BicycleShatter : public Component {
 public:
  static constexpr bool Single = true;

  std::vector<Ref<Collider>> partColliders;  // one on each part; off until it breaks, when all others go off
  float partMass = 3;                        // kg
  float partLinearDamping = 3, partAngularDamping = 0.1f;  // 1/s
  std::string debrisLayerName = "Debris";                  // through which bolas fly; empty: parts stay on theirs
  float explosionForce = 600;                              // N, for one physics step
  float explosionRadius = 3;                               // m
  float explosionUpwardsModifier = 0;                      // m that the burst seems to come from below its place
  float spinAlongAxis = 6;                                 // rad/s about the axis of a rope that breaks it
  float breakRelativeSpeed = 3;                            // m/s from which on it breaks by itself; 0: it never does
  std::shared_ptr<AudioClip> breakSe;
  FIELDS(partColliders, partMass, partLinearDamping, partAngularDamping, debrisLayerName, explosionForce,
         explosionRadius, explosionUpwardsModifier, spinAlongAxis, breakRelativeSpeed, breakSe)

  Event<Vec3> BrokenEvent;  // once, with the place that the burst came from

  bool IsBroken() const { return isBroken_; }
  const std::vector<Ref<Rigidbody>>& PartBodies() const { return partBodies_; }
  void BreakAt(Vec3 epicentre, float forceScale = 1, Vec3 spinAxisWorld = {});
  void AddExplosiveForceByAttack(Vec3 epicentre, float forceScale = 1);  // once more, on what lies there

  void OnCreate() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  int DebrisLayer() const;
  void LetFly(Collider& part, Vec3 velocity, int layer);
  bool IsPart(const Collider& collider) const;

  bool isBroken_ = false;
  std::vector<Ref<Rigidbody>> partBodies_;
};

}  // namespace Doduva
