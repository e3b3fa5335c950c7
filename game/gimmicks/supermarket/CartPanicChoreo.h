// The others freeze with fright, and then one after the other runs off: every second one stumbles over the one before
// him, the rest run into a shelf, which falls over. Stands back where a CartPanicRampage is at work.
#pragma once

#include <vector>

#include "game/gimmicks/supermarket/ShopperPanic.h"

namespace Doduva {

class ToppleOnImpact;

class CartPanicChoreo : public ShopperPanic {
 public:
  enum class Role : int { Trip, Shelf };

  float startStagger = 0.3f;        // s from one to the next
  float dashSeconds = 1.2f;         // that each should run; who has further to go runs faster,
  float maxSpeedMultiplier = 2.2f;  // up to so much
  float dashDeadline = 2.2f;        // s after which he falls where he is
  float turnSpeedDeg = 720;
  float tripRadius = 0.55f, shelfRadius = 0.4f;  // m at which he has got there
  float faceInset = 0.25f;                       // m from a shelf's ends; a corner would turn it the wrong way
  float shelfLateRadius = 1;                     // m at which a shelf falls all the same, at the deadline
  float tripForwardSpeed = 3.2f, tripUpSpeed = 2.6f, tripTumbleDeg = 720;          // m/s, degrees/s
  float shelfBounceSpeed = 2.6f, shelfBounceUpSpeed = 1.8f, shelfTumbleDeg = 360;  // the same, back from the shelf
  float shelfFallDelay = 0.25f;                                                    // s
  FIELDS_AFTER(ShopperPanic, startStagger, dashSeconds, maxSpeedMultiplier, dashDeadline, turnSpeedDeg, tripRadius,
               shelfRadius, faceInset, shelfLateRadius, tripForwardSpeed, tripUpSpeed, tripTumbleDeg, shelfBounceSpeed,
               shelfBounceUpSpeed, shelfTumbleDeg, shelfFallDelay)

  int RunnerCount() const { return static_cast<int>(runners_.size()); }
  int ToppledCount() const { return toppledCount_; }

  static Role RoleOf(int order) { return order % 2 ? Role::Shelf : Role::Trip; }
  static float SpeedMultiplierFor(float distance, float runSpeed, float dashSeconds, float maxMultiplier);
  struct Face {
    Vec3 point{}, normal{};
  };
  static Face AisleFacePoint(const Bounds& shelf, Vec3 from, float aisleX, float inset);  // where to run into it

  void OnFrame() override;

 protected:
  void Break(Person& bound, const std::vector<Person*>& others) override;

 private:
  struct Runner {
    Ref<Person> person;
    Ref<Person> tripOver;
    Ref<ToppleOnImpact> shelf;
    float startAt = 0;              // s of game time
    Ref<SceneObject> goal{};        // once he runs,
    float distance = 0, hurry = 1;  // so many m, so much faster than usual
    bool isDone = false;
    std::string_view RoleName() const { return shelf ? "Shelf" : "Trip"; }
  };
  std::string Plan() const;
  Face TargetOf(const Runner& runner) const;
  void StartRunning(Runner& runner);
  void Run(Runner& runner);
  void End(Runner& runner) const;
  void Impact(Runner& runner, const Face& target, bool reached);

  std::vector<Runner> runners_;
  int toppledCount_ = 0;
};

}  // namespace Doduva
