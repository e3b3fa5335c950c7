// The short motion that shows a bind: a hop with a twist, a flight with the bola, or a last hop when it is wrapped
// again. People in a bundle hop with the bundle.
#pragma once

#include "game/people/bound/HopSettings.h"
#include "game/people/shape/PersonBones.h"

namespace Doduva::Bola {

class BoundHop : public PersonBones {
 public:
  Vec3 ropeSpin{};  // the axis about which the rope wound; zero: unknown

  BoundHop(const Component& person, const Ref<Controller>& controller, const HopSettings& settings)
      : PersonBones(person, controller), settings_(settings) {}

  // These need HasParts().
  float Start(Vec3 impactVelocity);  // s for which nothing may hold the person up; 0: it may stand
  void Again();

  Vec3 FlightVelocity(Vec3 impactVelocity) const;  // of who is thrown in place of a hop, m/s
  void Tumble(Vec3 velocity) const;                // like a log

  static Vec3 WayToMiddle(Vec3 from);                                // level, to the line on which the camera looks, m
  static float SupportHold(float holdSeconds, float upSpeedScaled);  // s; 0 for 0 s

 private:
  void Leap(float upSpeed, float horizSpeed, Vec3 lean);
  Vec3 FlightDirection(Vec3 velocity) const;
  Vec3 RopeDirection(Vec3 impactVelocity) const;
  Vec3 WayToMiddle() const { return WayToMiddle(controller_->CharacterFrame().position); }
  float TurnToThrower(Vec3 impactVelocity) const;

  const HopSettings& settings_;
};

}  // namespace Doduva::Bola
