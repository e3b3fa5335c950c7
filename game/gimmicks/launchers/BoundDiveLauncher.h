// Whoever is bound in its level dives into the pool, head first, alone or with his whole bundle; the level waits until
// they have landed. Water that carries them is a Buoyancy.
#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class BoundDiveLauncher : public Component, public Bola::ILevelCompleteGate {
 public:
  using Person = Bola::RagdollBindable;
  static constexpr bool Single = true;

  Vec3 landingCenter{};                 // m, in its space: where a body's middle ends its arc,
  Vec3 landingHalfExtents{2.5f, 0, 0};  // or beside it, as far as he stands aside: a row stays one
  float flightTime = 1.2f;              // s; longer is higher
  float launchDelay = 0.12f;            // s that one sees him bound
  float diveSpinDegPerSec = 150;
  float minLaunchDistance = 1;      // m; who is nearer is in the pool already
  float clusterFormTimeout = 1.5f;  // s that he waits for his bundle
  // Of a bundle on its way, 1/s: with its own it would fall short. It has that again so many s after the flight.
  float clusterAnchorDragDuringFlight = 0.02f, clusterAnchorAngularDragDuringFlight = 0.3f;
  float dampingRestoreDelay = 0.4f;
  FIELDS(landingCenter, landingHalfExtents, flightTime, launchDelay, diveSpinDegPerSec, minLaunchDistance,
         clusterFormTimeout, clusterAnchorDragDuringFlight, clusterAnchorAngularDragDuringFlight, dampingRestoreDelay)

  int LaunchCount() const { return launchCount_; }  // a bundle counts once
  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return launchDelay + clusterFormTimeout + flightTime + 1; }

  static Vec3 BallisticVelocity(Vec3 from, Vec3 to, float seconds);
  static Vec3 ResolveLanding(Vec3 center, Vec3 halfExtents, Vec3 start);

  void OnStart() override;

 private:
  Routine DiveWhenBound(Ref<Person> person);
  bool IsAnybodyFree() const;
  void Dive(Person& person);
  float SinceWound(Person& person) const;  // s; −1: he wasn't

  std::vector<Ref<Person>> people_;  // of its level
  int waiting_ = 0;
  float airborneUntil_ = -1;  // s of game time
  std::unordered_set<Ref<Person>> launched_;
  std::unordered_map<Ref<Person>, float> woundAt_;  // s of game time
  int launchCount_ = 0;
};

}  // namespace Doduva
