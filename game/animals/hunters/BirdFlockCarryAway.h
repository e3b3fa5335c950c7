// Birds that carry off whoever is bound. For each catch, a single person or a bundle, a flock comes from beyond the
// picture, flutters round it, lifts it and flies away with it. Who is tied to a pillar stays there.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/hunters/FlyingBird.h"
#include "game/levels/clear/ILevelCompleteGate.h"

namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class CarryFlock;

struct CarrySettings : FlyingBird {
  Ref<SceneObject> birdPrefab;
  int count = 10;  // birds a flock
  float birdScale = 1;

  // ---- They come. Metres and m/s.
  std::vector<Vec3> arriveSides{{0, 0, 1}, {0, 0, -1}};  // in the world, seen from the catch; one after the other
  float spawnDistance = 9;
  float spawnSpread = 5;  // to both sides
  float spawnHeightMin = 1, spawnHeightMax = 4.5f;
  float arriveDelaySpread = 0.4f;  // s
  float arriveSpeed = 7;
  float maxArriveSeconds = 2.8f;  // then nobody waits for the last ones

  // ---- They flutter round it
  float slotRadius = 0.55f;
  float slotHeightMin = 0.1f, slotHeightMax = 0.95f;
  float bobAmplitude = 0.08f;
  float bobHz = 2.5f;
  float swarmSeconds = 0.8f;

  // ---- They lift it and fly away
  Vec3 exitDirection{1, 0.8f, 0};  // in the world; upward, or they would only grow small
  float liftSeconds = 0.8f;        // from straight up to that direction
  float leaveSpeed = 3.2f;
  float leaveAccelSeconds = 1.2f;
  float swayAmplitude = 0.25f;  // of what hangs below them
  float swayHz = 0.7f;
  float headingJitterDeg = 8;  // between one bird and the next
  float headingTurnDegPerSec = 240;
  float leaveSeconds = 10;  // then they are out of sight

  FIELDS_AFTER(FlyingBird, birdPrefab, count, birdScale, arriveSides, spawnDistance, spawnSpread, spawnHeightMin,
               spawnHeightMax, arriveDelaySpread, arriveSpeed, maxArriveSeconds, slotRadius, slotHeightMin,
               slotHeightMax, bobAmplitude, bobHz, swarmSeconds, exitDirection, liftSeconds, leaveSpeed,
               leaveAccelSeconds, swayAmplitude, swayHz, headingJitterDeg, headingTurnDegPerSec, leaveSeconds)
};

class BirdFlockCarryAway : public Component, public CarrySettings, public Bola::ILevelCompleteGate {
 public:
  using Person = Bola::RagdollBindable;
  enum class Phase { Waiting, Arriving, Swarming, Leaving, Gone };

  std::vector<Ref<Person>> prey;  // everybody in the level unless set
  FIELDS_AFTER(CarrySettings, prey)

  bool CarryOff(Person* target);  // bound or not; false for somebody whom a flock has taken already

  Phase CurrentPhase() const;  // of the latest flock
  int FlockCount() const { return static_cast<int>(flocks_.size()); }
  bool Holding() const;  // some flock has somebody in its claws
  bool IsGateOpen() const override;
  float GateTimeoutSeconds() const override { return maxArriveSeconds + swarmSeconds + liftSeconds + 1; }

  // ---- How flocks take off
  static float LeaveSpeed(float elapsed, float accel, float speed);  // grows evenly over so many seconds
  static Vec3 LeaveDirection(float elapsed, float lift, Vec3 exit);  // unit; from straight up to that way
  static Vec3 SlotOffset(int i, int n, float radius, float heightMin, float heightMax);  // a bird's place in the swarm

  BirdFlockCarryAway();
  ~BirdFlockCarryAway() override;
  void OnStart() override;
  void OnFrame() override;
  void OnPhysicsStep() override;

 private:
  std::vector<std::unique_ptr<CarryFlock>> flocks_;
  std::set<Ref<Person>> claimed_;
};

}  // namespace Doduva
