// Birds that sit about until a bola flies by: then all of them take off at once, each its own way.
#pragma once

#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/animals/hunters/FlyingBird.h"

namespace Doduva {

class BirdFlockScatter : public Component, public FlyingBird {
 public:
  enum class Phase { Resting, Flying, Gone };

  std::vector<Ref<SceneObject>> birds;  // unless set, all with an Animator right below
  Ref<SceneObject> flockRoot;           // this one, or below it when it isn't set
  float triggerRadius = 2.5f;           // m from a bird to a flying rope
  float bodyHeight = 0.15f;             // m from its feet to its middle
  float pollSeconds = 0.05f;
  float launchDelaySpread = 0.18f;     // s
  float riseMin = 0.45f, riseMax = 1;  // m upward for each along the ground
  float awayRiseBoost = 1.5f;          // more, for those who fly away from the camera and would only grow small
  float liftSeconds = 0.3f;            // from straight up to its own way
  float flySpeed = 7;                  // m/s
  float accelSeconds = 0.5f;
  float turnDegPerSec = 720;
  float offscreenMargin = 0.08f;  // of the picture's size, beyond which it is gone
  float maxFlightSeconds = 6;
  FIELDS_AFTER(FlyingBird, birds, flockRoot, triggerRadius, bodyHeight, pollSeconds, launchDelaySpread, riseMin,
               riseMax, awayRiseBoost, liftSeconds, flySpeed, accelSeconds, turnDegPerSec, offscreenMargin,
               maxFlightSeconds)

  Phase CurrentPhase() const { return phase_; }
  void Scatter();  // once

  static bool AnyPointWithin(std::span<const Vec3> points, Vec3 center, float radius);
  static bool OutsideView(Vec3 viewport, float margin);  // of Camera::WorldToViewport; also behind the camera
  static Vec3 ScatterHeading(float yawDeg, float rise);  // unit; 0 is +z, 90 is +x
  static float RiseFor(float baseRise, float yawDeg, Vec3 camForward, float boost);

  BirdFlockScatter() { flyAnimSpeed = 1.6f; }
  void OnCreate() override;
  void OnFrame() override;

 private:
  struct Bird {
    Ref<SceneObject> body;
    Vec3 heading{};
    float launchAt = 0;  // game time
  };
  bool IsBolaNear() const;
  bool Fly(const Bird& bird) const;  // false when it is gone

  std::vector<Bird> flock_;
  Phase phase_ = Phase::Resting;
  float nextPoll_ = 0;  // game time
};

}  // namespace Doduva
