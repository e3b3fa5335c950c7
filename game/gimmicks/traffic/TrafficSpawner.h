// Sends cars down its street while the lights are green, lane by lane.
#pragma once

#include <vector>

#include "game/gimmicks/traffic/ITrafficSignalListener.h"
#include "game/gimmicks/traffic/TrafficCar.h"

namespace Doduva {

class TrafficSpawner : public Component, public ITrafficSignalListener {
 public:
  static constexpr bool Single = true;

  std::vector<TrafficLane> lanes;
  std::vector<Ref<TrafficCar>> templates;  // in turn
  float spawnInterval = 2.6f;              // s between two cars of a lane
  float laneStaggerSeconds = 1.3f;         // that each lane begins after the one before
  int maxCarsPerLane = 4;
  float spawnClearance = 1.5f;  // m that the last car must have driven, besides its length
  FIELDS(lanes, templates, spawnInterval, laneStaggerSeconds, maxCarsPerLane, spawnClearance)

  bool IsGreen() const { return isGreen_; }
  int SpawnedCount() const { return spawnedCount_; }
  int DrivingCount() const;

  void OnSignalPhase(bool green) override;
  void OnCreate() override { traffic_.resize(lanes.size()); }
  void OnPhysicsStep() override;
  void OnDisable() override { isGreen_ = false; }

 private:
  struct Traffic {
    std::vector<Ref<TrafficCar>> cars;  // the oldest first
    float nextTime = 0;                 // s of game time

    int DrivingCount() const;
    TrafficCar* Last() const;  // that drives
  };

  void ClearEnd(const TrafficLane& lane, Traffic& traffic) const;
  bool HasRoom(const TrafficLane& lane, const Traffic& traffic) const;
  void Spawn(const TrafficLane& lane, Traffic& traffic);

  std::vector<Traffic> traffic_;  // one a lane
  std::size_t next_ = 0;          // template
  bool isGreen_ = false;
  int spawnedCount_ = 0;
};

}  // namespace Doduva
