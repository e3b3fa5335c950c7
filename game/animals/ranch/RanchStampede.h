// A horse that has gone wild: it takes over from the HorseRunner beside it, rears, gallops over whoever is in its way
// and disappears past the camera. Whoever binds it stops it all the same.
#pragma once

#include <memory>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/ranch/RanchStampedeTuning.h"
#include "game/animals/riding/HorseRunner.h"
#include "game/gimmicks/PassedPeople.h"

namespace Doduva {

class RanchStampede : public Component {
 public:
  static constexpr bool Single = true;
  enum class Stage : int { Rear = 0, Charge = 1, Exit = 2, Gone = 3 };

  Stage CurrentStage() const { return stage_; }
  float Speed() const { return speed_; }                                // m/s
  int PeopleCount() const { return static_cast<int>(people_.size()); }  // in the level
  int KnockedCount() const { return static_cast<int>(knocked_.size()); }
  int FenceWokenCount() const { return fenceWoken_; }

  static Vec3 SteerHeading(Vec3 current, Vec3 desired, float maxDegreesPerSecond, float dt);  // unit, over the ground

  void OnDisable() override;

 protected:
  using Person = Bola::RagdollBindable;
  using Tuning = std::shared_ptr<const RanchStampedeTuning>;

  void TakeOver(HorseRunner& horse, const Tuning& tuning);
  std::vector<Ref<Rigidbody>> LoosenFence() const;  // its sections, which stand until a horse comes
  void Enter(Stage stage);
  void CountTime();
  void Gallop();               // ahead, at its speed
  Vec3 ThrowVelocity() const;  // of whoever it runs into
  void Hide();                 // for good

  bool IsStanding(const Person* person) const;
  Ref<Person> NearestStanding() const;
  std::vector<Person*> StandingInWay(Vec3 halfExtents);  // it passes through those who are the rope's
  std::vector<Rigidbody*> ThingsAhead() const;
  bool KnockOut(Person& person, Vec3 velocity, float spinRadPerSec);
  void Tell(const std::string& what) const;
  Vec3 Place() const { return body_->Position(); }

  Tuning tuning_;
  Ref<HorseRunner> horse_;
  Ref<Rigidbody> body_;
  Vec3 heading_{0, 0, 1};              // over the ground
  float speed_ = 0;                    // m/s
  float elapsed_ = 0, stageTime_ = 0;  // s
  int fenceWoken_ = 0;

 private:
  void HandleBound(Bola::BindableCurveRegion& region);

  Ref<Animator> animator_;
  std::vector<Ref<Person>> people_, knocked_;
  PassedPeople passed_;
  Stage stage_ = Stage::Rear;
  float groundY_ = 0;  // m at which it runs
};

// From where it is seen, over the ground.
struct RanchView {
  Vec3 position{}, forward{0, 0, 1}, right{1, 0, 0};
  static RanchView Now(Vec3 horse);
  float Depth(Vec3 point) const { return Dot(point - position, forward); }  // m; less than 0 behind the camera
  float Side(Vec3 point) const { return Dot(point - position, right); }     // m
};

}  // namespace Doduva
