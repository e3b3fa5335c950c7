// How bicycles are ridden in the race when one of its keys is on: anywhere in the picture, in place of the oval.
// Without its rider a bicycle falls over; a bola that hits it sends it flying. Either way it breaks.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Random.h"
#include "engine/core/Assets.h"
#include "game/animals/bicycles/BicycleRunner.h"
#include "game/animals/bicycles/GroundFrame.h"

namespace Doduva {

class BicycleRideTuning : public Asset, public GroundArea {
 public:
  float nearDepth = 7;  // m from the camera within which it counts as near
  float maxLeanDeg = 25;
  float leanRateDegPerSec = 60;
  float hitHorizontalSpeed = 4.5f, hitUpSpeed = 4;  // m/s with which it flies
  float ridingBreakRelativeSpeed = 3.5f;  // m/s at which it breaks while it is ridden; a foot in passing has 2.7
  float wreckAvoidRadius = 2.5f;          // m kept from what is broken
  FIELDS_AFTER(GroundArea, nearDepth, maxLeanDeg, leanRateDegPerSec, hitHorizontalSpeed, hitUpSpeed,
               ridingBreakRelativeSpeed, wreckAvoidRadius)
};

class BicycleRide : public Component, public IBicycleRideOverride {
 public:
  static constexpr bool Single = true;
  static constexpr std::string_view LevelName = "Level_010_BicycleRace";
  enum class Mode : int { Ride, Coast, Wobble, Topple, Flying, Broken };

  static BicycleRide* ApplyOnStart(BicycleRunner& runner);  // null where no key is on

  Mode CurrentMode() const { return mode_; }
  bool IsRidden() const { return mode_ == Mode::Ride; }
  float LeanDegrees() const { return leanDeg_; }
  float Speed() const { return speed_; }  // m/s
  Vec3 Heading() const { return AngleAxis(yawDeg_, Up) * Forward; }
  std::optional<Vec3> FallenRider() const { return runner_->FallenRider(); }
  const std::vector<Vec3>& Ahead() const { return ahead_; }  // where it means to go next, if it knows

 protected:
  template <class Tuning>
  static std::shared_ptr<const Tuning> LoadTuning(std::string_view path) {
    if (auto packaged = Assets::Load<Tuning>(path)) return packaged;
    WarnOfDefaults(path);
    return std::make_shared<Tuning>();
  }
  void Take(BicycleRunner& runner, const BicycleRideTuning& tuning);
  virtual void Fly(Vec3 direction, Vec3 hitPoint) = 0;  // unit and level

  Rigidbody& Body() const { return *body_; }
  Vec3 Place() const { return body_->Position(); }
  BicycleShatter* Shatter() const { return runner_->Shatter(); }
  const std::vector<Ref<BicycleRide>>& Others();  // of this race, broken ones included

  void Enter(Mode mode);
  float ModeSeconds() const;
  void TurnToward(Vec3 direction, float degreesPerSecond);  // and lean into it
  void ApplyPose(float extraRollDeg = 0);
  float FallSide();                              // 1 to the right, −1 to the left
  bool Break(Vec3 place, float forceScale = 1);  // so that its parts fly up; false when it is broken already

  float yawDeg_ = 0, leanDeg_ = 0, speed_ = 0;
  float breakSpeedAlone_ = 0;  // m/s at which it breaks by itself without a rider
  std::vector<Vec3> ahead_;
  RandomStream random_{static_cast<std::uint64_t>(Random::Int())};

 private:
  static void WarnOfDefaults(std::string_view path);
  void HandleHit(Bola::BindableCurveRegion& region);
  void HandleBroken();

  const BicycleRideTuning* tuning_ = nullptr;  // that of the derived class
  Ref<BicycleRunner> runner_;
  Ref<Rigidbody> body_;
  std::vector<Ref<BicycleRide>> others_;
  Mode mode_ = Mode::Ride;
  float modeSince_ = 0;  // s
};

}  // namespace Doduva
