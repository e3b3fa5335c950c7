// A mine cart on a straight rail, along the rail's z axis. It shuttles, or waits at one end until its lever or
// electricity sends it to the other. On ice it can't brake, and flies off the end.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Event.h"
#include "game/gimmicks/vehicles/ILeverTarget.h"
#include "game/gimmicks/vehicles/TrackMachine.h"

namespace Engine {
class AudioClip;
class Renderer;
}  // namespace Engine

namespace Doduva {

class MinecartRail : public TrackMachine, public ILeverTarget {
 public:
  Ref<Rigidbody> cart;
  float railLength = 8, cartHalfLength = 0.7f;  // m
  bool autoShuttle = false;
  float cruiseSpeed = 2.2f;   // m/s
  float dwellSeconds = 0.8f;  // at each end, when it shuttles
  int startDirection = -1;    // 1: along z; one that waits at an end leaves it

  bool runOverKills = false;                              // knocks people out of play instead of pushing them aside
  float runOverLaunchSpeed = 4, runOverSpeedGain = 0.8f;  // m/s, and a share of its own speed
  float runOverUpSpeed = 5;                               // m/s
  float runOverSpinRadPerSec = 12;
  std::shared_ptr<AudioClip> runOverScream;
  float runOverScreamVolume = 1;

  float iceRadius = 1.2f;  // m from the rail within which ice binds or lands
  std::vector<Ref<Renderer>> railRenderers;
  Color frostColor{0.78f, 0.9f, 1};
  Ref<SceneObject> iceFx;
  float iceFxScale = 0.6f;
  float derailUpSpeed = 0.8f;  // m/s, off the end of a frozen rail
  FIELDS_AFTER(TrackMachine, cart, railLength, cartHalfLength, autoShuttle, cruiseSpeed, dwellSeconds, startDirection,
               runOverKills, runOverLaunchSpeed, runOverSpeedGain, runOverUpSpeed, runOverSpinRadPerSec, runOverScream,
               runOverScreamVolume, iceRadius, railRenderers, frostColor, iceFx, iceFxScale, derailUpSpeed)

  float Position() const { return s_; }  // m from the rail's middle
  bool Frozen() const { return frozen_; }
  bool Derailed() const { return loose_; }
  bool Running() const { return autoShuttle ? dwell_ <= 0 && !loose_ : running_; }
  Pose GetCartPose() const;  // where this step takes it

  int Direction() const override { return direction_; }
  Event<int>& DirectionChanged() override { return directionChanged_; }
  void Toggle() override;
  void Boost() override;
  void FreezeRail();
  void Derail(Vec3 velocity) { ComeLoose(velocity); }

  static float TravelHalf(float railLength, float cartHalfLength);
  static int InitialDirection(bool autoShuttle, float position, float half, int startDirection);
  static float RemainingToEnd(float position, int direction, float half) {
    return direction < 0 ? half + position : half - position;
  }

  Rigidbody* Body() const override { return cart.get(); }
  void OnCreate() override;

 protected:
  void Drive(float dt) override;
  Vec3 Velocity() const override { return Heading() * speed_; }
  bool Reaches(Kind kind, Vec3 point) const override;
  void Feel(Kind kind) override;
  bool Push(Person& person, Vec3 way, float speed) override;

 private:
  Vec3 Heading() const;
  void SetDirection(int direction);
  void StopAtEnds(float half, bool braking);
  void Place();

  Pose local_, commanded_;
  float s_ = 0, dwell_ = 0;  // m, s
  int direction_ = 1;
  bool running_ = false, frozen_ = false;
  Event<int> directionChanged_;
};

}  // namespace Doduva
