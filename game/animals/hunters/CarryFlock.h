// One flock of BirdFlockCarryAway, and what it carries off.
#pragma once

#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/animals/hunters/BirdFlockCarryAway.h"

namespace Doduva::Bola {
class BindCluster;
}

namespace Doduva {

class CarryFlock {
 public:
  using Phase = BirdFlockCarryAway::Phase;
  using Person = Bola::RagdollBindable;

  CarryFlock(const CarrySettings& settings, Person& target, SceneObject& parent, int index);
  void OnFrame();
  void OnPhysicsStep();
  Phase CurrentPhase() const { return phase_; }
  bool IsHolding() const { return holding_; }
  bool IsBusy() const;  // until one has seen them lift their catch

 private:
  struct Bird {
    SceneObject* body;
    Vec3 slot;                               // from the middle of the catch
    float launchAt;                          // game time
    float bobPhase, jitterYaw, jitterPitch;  // radians; degrees
    bool arrived = false;
  };
  void Spawn(int index);
  void Enter(Phase phase);
  Vec3 Middle() const;  // of the catch; where it was last, when it is gone
  bool HasCatch() const;
  Bola::BindCluster* Bundle() const;
  void Arrive();
  bool Approach(Bird& bird, Vec3 middle) const;  // true on its way or waiting
  void Hover(Bird& bird, Vec3 middle) const;
  Vec3 Place(const Bird& bird, Vec3 middle) const;
  void Leave();
  void Grab();
  Rigidbody* Load() const;
  void FlyAway() const;
  Vec3 Sway(float seconds, float speed) const;

  const CarrySettings& settings_;
  Ref<Person> target_;
  SceneObject& parent_;
  std::vector<Bird> birds_;
  Phase phase_ = Phase::Arriving;
  float since_;          // game time of the phase's start
  Ref<Rigidbody> hold_;  // kinematic: what the birds hold in their claws
  Vec3 path_{};          // where it would be without swaying
  mutable Vec3 lastMiddle_{};
  bool holding_ = false;
};

}  // namespace Doduva
