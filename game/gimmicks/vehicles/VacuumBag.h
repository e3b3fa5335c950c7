// What a robot vacuum swallows: small loose things on the floor. It looks for them, and they spin into its nozzle.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/Names.h"

namespace Doduva {

class RobotVacuum;

struct SuctionSettings {
  float suckRadius = 0.32f;         // m round the nozzle, over the floor
  float debrisReach = 0.6f;         // m outside its arena where it still goes for something
  float debrisMaxMass = 1;          // kg
  float debrisMaxSize = 0.45f;      // m, the longest side
  float debrisFloorHeight = 0.15f;  // m that it may lie above the floor: not what stands on shelves
  float debrisSettleSpeed = 0.8f;   // m/s; what is faster it waits for
  float debrisGiveUpSeconds = 5;    // then it is out of reach for good, below a chair perhaps
  float debrisBouncePause = 0.8f;   // s straight on after it has bumped into something
  float suckSeconds = 0.35f;
  Ref<SceneObject> suckFx;
  float suckFxScale = 0.6f;
  std::vector<std::shared_ptr<AudioClip>> suckSe;  // one by chance
  FIELDS(suckRadius, debrisReach, debrisMaxMass, debrisMaxSize, debrisFloorHeight, debrisSettleSpeed,
         debrisGiveUpSeconds, debrisBouncePause, suckSeconds, suckFx, suckFxScale, suckSe)
};

class VacuumBag {
 public:
  explicit VacuumBag(const RobotVacuum& vacuum) : vacuum_(vacuum) {}

  void Scan(bool seeks);  // a few times a second: swallows what lies at the nozzle, and looks for more
  void Suck(Rigidbody& item);
  void Show();  // every frame

  Rigidbody* Target() const { return target_.get(); }  // null: it wants nothing
  int SuckedCount() const { return suckedCount_; }
  bool IsSuckable(const Rigidbody& item) const;

  static std::optional<Bounds> ItemBounds(const SceneObject& item);  // of what is seen of it

 private:
  struct Job {
    Ref<SceneObject> item;
    Vec3 from{}, size{1, 1, 1};
    float start = 0;  // s of game time
  };
  std::vector<Rigidbody*> Suckable(std::span<Collider* const> found) const;
  Rigidbody* Nearest(Vec3 mouth) const;

  const RobotVacuum& vacuum_;
  std::vector<Job> sucking_;
  Ref<Rigidbody> target_;
  float since_ = 0;  // s of game time
  std::set<Ref<Rigidbody>> givenUp_;
  int suckedCount_ = 0;
};

}  // namespace Doduva
