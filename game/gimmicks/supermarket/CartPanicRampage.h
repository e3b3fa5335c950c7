// The others run zigzag through the whole shop, shelves or not, until they hit something.
#pragma once

#include <vector>

#include "engine/base/Random.h"
#include "game/gimmicks/StuckWatch.h"
#include "game/gimmicks/supermarket/ShopperPanic.h"

namespace Doduva {

class CartPanicRampage : public ShopperPanic {
 public:
  Vec2 areaMin{-2.7f, -4.3f}, areaMax{2.7f, 4.6f};  // m: x and z in the level, into the shelves on purpose
  float retargetSecondsMin = 1.8f, retargetSecondsMax = 2.6f;
  float arriveRadius = 0.6f;  // m
  float blockedSpeed = 0.5f;  // m/s; slower, somebody is stuck
  float turnSpeedDeg = 360;
  float faintImpactSpeed = 1.6f, faintMinMass = 3;  // m/s, kg; people count whatever they weigh
  float faintTiltDeg = 55;
  float armSeconds = 0.35f;      // in which he still touches his cart
  float safetySeconds = 6;       // then he stumbles over his own feet,
  float safetyTripSpeed = 1.8f;  // m/s
  FIELDS_AFTER(ShopperPanic, areaMin, areaMax, retargetSecondsMin, retargetSecondsMax, arriveRadius, blockedSpeed,
               turnSpeedDeg, faintImpactSpeed, faintMinMass, faintTiltDeg, armSeconds, safetySeconds, safetyTripSpeed)

  int RunnerCount() const { return static_cast<int>(runners_.size()); }
  void ReportHit(const Person& person, const Contact& contact);

  static bool ShouldFaintOnHit(float relativeSpeed, float normalUpY, float otherMass, bool otherIsRagdoll,
                               float minSpeed, float minMass);
  struct Dice {  // 0..1 each
    float aside, along, back;
  };
  // To the other side, and a piece along the shop; headingZ is where he runs at present.
  static Vec2 NextGoal(Vec2 current, float headingZ, int side, Vec2 min, Vec2 max, Dice dice);

  void OnFrame() override;

 protected:
  void Break(Person& bound, const std::vector<Person*>& others) override;

 private:
  struct Runner {
    Ref<Person> person;
    Ref<SceneObject> goal;
    int side = 1;                         // on which his next goal lies
    float startedAt = 0, retargetAt = 0;  // s of game time
    StuckWatch stuck;
  };
  void StartRunning(Person& person);
  void Retarget(Runner& runner);
  void Run(Runner& runner);
  void End(Runner& runner) const;
  void Collapse(Runner& runner, std::string_view why, Vec3 push = {});
  Vec2 ToLocal(Vec3 world) const;

  std::vector<Runner> runners_;
  RandomStream dice_{Random::ClockSeed()};
};

}  // namespace Doduva
