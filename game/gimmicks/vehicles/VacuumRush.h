// Whom a robot vacuum goes for next. Who is bound alone it takes on a leash; bundles it only rams, each once.
#pragma once

#include <set>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva {

class RobotVacuum;

struct RushSettings {
  float rushSpeed = 2.2f;           // m/s
  float rushAccelSeconds = 0.3f;    // to that; it brakes as hard
  float rushTurnScale = 2;          // how much faster it turns meanwhile, and with somebody on its leash
  float rushGiveUpSeconds = 8;      // he is behind a wall, or high up
  float rushMaxHipHeight = 2;       // m
  float rushAirborneHeight = 0.3f;  // m of his lowest part: it waits until he has landed
  float clusterRamSeconds = 0.3f;
  float clusterSettleSpeed = 0.4f;    // m/s; a bundle that still rolls is left alone
  float clusterBrakeDistance = 1.6f;  // m
  float clusterRamSpeed = 0.5f;       // m/s
  float singleBrakeDistance = 1.2f;   // m
  FIELDS(rushSpeed, rushAccelSeconds, rushTurnScale, rushGiveUpSeconds, rushMaxHipHeight, rushAirborneHeight,
         clusterRamSeconds, clusterSettleSpeed, clusterBrakeDistance, clusterRamSpeed, singleBrakeDistance)
};

class VacuumRush {
 public:
  using Person = Bola::RagdollBindable;

  explicit VacuumRush(const RobotVacuum& vacuum) : vacuum_(vacuum) {}

  bool IsOn() const { return static_cast<bool>(target_); }
  Person* Target() const { return target_.get(); }
  Vec3 Aim() const { return weight_ ? weight_->Position() : point_; }
  Vec3 Anchor() const { return anchor_; }  // where he was at first
  bool IsRamming() const { return static_cast<bool>(ramming_); }

  void Pick();  // a few times a second
  void Clear();
  float SpeedLimit();  // m/s near its goal

  // ---- Bundles, when it touches somebody of them
  bool CountRam(const Person& person, float dt);  // true once it has pushed for long enough
  bool IsRammed(const Person& person) const;
  void MarkRammed(const Person& person);

 private:
  struct Choice {
    Ref<Person> person;
    Ref<SceneObject> weight;
    Vec3 aim{};
    bool isBundle = false;
  };
  Choice Choose() const;
  bool IsInReach(const Person& person, bool isBundle) const;

  const RobotVacuum& vacuum_;
  Ref<Person> target_;
  Ref<SceneObject> weight_;
  Vec3 point_{}, anchor_{};
  bool isBundle_ = false;
  float since_ = 0;  // s of game time

  std::vector<Ref<Person>> people_;  // of the level
  float nextSearch_ = 0;             // s of game time
  std::set<Ref<Person>> givenUp_;

  Ref<Bola::BindCluster> ramming_;
  float ramDeadline_ = 0, contact_ = 0;  // s
  std::set<Ref<Bola::BindCluster>> rammed_;
};

}  // namespace Doduva
