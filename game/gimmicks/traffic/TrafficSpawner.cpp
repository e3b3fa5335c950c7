/*
 * Fills each lane with cars while the signal is green and removes those that reach the lane's end.
 * OnSignalPhase() sets the lane timers and passes the lights on to the cars, and OnPhysicsStep()
 * spawns when time and room allow. lanes and traffic_ share their index, and traffic_ gets its
 * size in OnCreate().
 */
#include "game/gimmicks/traffic/TrafficSpawner.h"

#include "engine/core/Time.h"

namespace Doduva {

COMPONENT(TrafficSpawner);

int TrafficSpawner::Traffic::DrivingCount() const {
  return static_cast<int>(std::ranges::count_if(cars, [](const auto& car) { return car && car->Driving(); }));
}

TrafficCar* TrafficSpawner::Traffic::Last() const {
  // From the newest backwards. Struck cars may still be in the list but no longer drive, so they
  // are passed over.
  for (auto car = cars.rbegin(); car != cars.rend(); ++car)
    if (*car && (*car)->Driving()) return car->get();
  return nullptr;
}

int TrafficSpawner::DrivingCount() const {
  int count = 0;
  for (const Traffic& traffic : traffic_) count += traffic.DrivingCount();
  return count;
}

void TrafficSpawner::OnSignalPhase(bool green) {
  isGreen_ = green;
  for (std::size_t i = 0; i < traffic_.size(); ++i) {
    // With 1.3 s, the lanes start at 0, 1.3 and 2.6 s. This replaces whatever was left of the last
    // spawn interval.
    if (green) traffic_[i].nextTime = Time::Now() + laneStaggerSeconds * static_cast<float>(i);
    for (const Ref<TrafficCar>& car : traffic_[i].cars)
      if (car) car->SetGreen(green);
  }
}

void TrafficSpawner::OnPhysicsStep() {
  for (std::size_t i = 0; i < traffic_.size(); ++i) {
    ClearEnd(lanes[i], traffic_[i]);
    if (!isGreen_ || templates.empty() || Time::Now() < traffic_[i].nextTime || !HasRoom(lanes[i], traffic_[i]))
      continue;
    Spawn(lanes[i], traffic_[i]);
    traffic_[i].nextTime = Time::Now() + spawnInterval;
  }
}

void TrafficSpawner::ClearEnd(const TrafficLane& lane, Traffic& traffic) const {
  std::erase_if(traffic.cars, [&](const Ref<TrafficCar>& car) {
    // A struck car is not removed here, wherever it lies; its entry goes once its reference is
    // empty.
    const bool isGone = car && car->Driving() && lane.Ahead(car->LanePosition().z, lane.despawnZ) > 0;
    if (isGone) Destroy(&car->Owner());
    return !car || isGone;
  });
}

bool TrafficSpawner::HasRoom(const TrafficLane& lane, const Traffic& traffic) const {
  if (traffic.DrivingCount() >= maxCarsPerLane) return false;
  const TrafficCar* last = traffic.Last();
  // Measured between middles: a car of 3.3 m must be 4.8 m past the spawn point.
  return !last || lane.Ahead(last->LanePosition().z, lane.spawnZ) >= last->carLength + spawnClearance;
}

void TrafficSpawner::Spawn(const TrafficLane& lane, Traffic& traffic) {
  const Ref<TrafficCar>& model = templates[next_];
  // Moves on before the check for null, so an empty template costs one turn and doesn't block the
  // rest. All lanes share the counter.
  next_ = (next_ + 1) % templates.size();
  if (!model) return;
  const Quat facing = Owner().Rotation() * AngleAxis(lane.direction >= 0 ? 0 : 180, Up);
  SceneObject& object = Instantiate(model->Owner(), Owner().PointToWorld({lane.x, 0, lane.spawnZ}), facing, &Owner());
  object.SetName(fmt::format("{}_{}", model->Owner().Name(), spawnedCount_++));
  object.SetActive(true);
  auto& car = *object.Get<TrafficCar>();
  // Last() is read before the new car joins the list, so it gives the one in front, or null in a
  // free lane.
  car.Begin(lane, Owner(), traffic.Last(), isGreen_);
  traffic.cars.emplace_back(&car);
}

}  // namespace Doduva
