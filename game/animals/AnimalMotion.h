// How an animal of one solid body runs round a circle, struggles in its ropes and falls over: for dinosaurs, horses and
// whatever else runs. It moves the body's level speed and its rotation and leaves falling to gravity. All of it is
// asked for in every physics step.
#pragma once

#include <optional>

#include "engine/base/Maths.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"

namespace Doduva::Bola {
class BindableCurveRegion;
}

namespace Doduva {

struct AnimalMotionSettings {
  // ---- Running
  Ref<SceneObject> circleCenter;  // the world's origin unless set
  float circleRadius = 2.4f;      // m
  float acceleration = 14;        // m/s²
  float lookAheadTime = 0.35f;    // s along the circle to where it steers
  bool clockwise = false;         // seen from above
  float turnDegreesPerSecond = 360;

  // ---- Struggling, without any force
  float hardStopDecel = 12;  // m/s²
  float struggleShowSeconds = 1.2f;
  float struggleYawDeg = 4;  // to both sides
  float struggleYawHz = 8;

  // ---- Falling: it stumbles forward first, then falls on its side
  float fallDecel = 5;  // m/s²
  float legsFallShowSeconds = 1.2f;
  float fallPitchDeg = 18;      // at which a long capsule doesn't sink into the ground yet
  float fallPitchTime = 0.25f;  // s
  float fallRollDeg = 75;
  float fallRollTime = 0.5f;    // s
  float fallRollDelay = 0.15f;  // s
  bool physicalFall = false;    // experimental: it only gets a push, and rolls as physics will have it,
  float physFallPitchDegPerSec = 100, physFallRollDegPerSec = 140;
  float physFallStopAngle = 70;  // degrees from upright, at most

  FIELDS(circleCenter, circleRadius, acceleration, lookAheadTime, clockwise, turnDegreesPerSecond, hardStopDecel,
         struggleShowSeconds, struggleYawDeg, struggleYawHz, fallDecel, legsFallShowSeconds, fallPitchDeg,
         fallPitchTime, fallRollDeg, fallRollTime, fallRollDelay, physicalFall, physFallPitchDegPerSec,
         physFallRollDegPerSec, physFallStopAngle)

  Vec3 CircleCenter() const { return circleCenter ? circleCenter->Position() : Zero; }
};

class AnimalMotion {
 public:
  explicit AnimalMotion(const AnimalMotionSettings& settings) : settings_(settings) {}
  void Take(Rigidbody* body) { body_ = body; }
  Rigidbody* Body() const { return body_.get(); }

  // ---- Running. Speeds are m/s, accelerations m/s².
  void RunRound(float speed, float steerSpeed, float acceleration);  // with the same steer speed it keeps its radius
  void RunTo(Vec3 point, float speed, float acceleration);
  void Brake(float deceleration);
  void TurnTo(Vec3 direction);
  static void Steer(Rigidbody& body, Vec3 velocity, float acceleration, float turnDegreesPerSecond);  // faces its way
  float Speed() const;  // along the ground

  // ---- Struggling
  void Struggle();  // once it has come to rest
  void EndStruggle();

  // ---- Falling
  void BeginFall(const Bola::BindableCurveRegion& legs);  // to the side to which the rope spun
  void Fall(float seconds);                               // since then

  static float AngleRound(Vec3 center, Vec3 point) { return std::atan2(point.z - center.z, point.x - center.x); }

 private:
  void Roll();

  const AnimalMotionSettings& settings_;
  Ref<Rigidbody> body_;
  std::optional<Quat> struggleFrom_;  // none before it has come to rest
  float struggled_ = 0;               // s
  Quat fallFrom_;
  float fallSide_ = 1;
  bool isRolling_ = false;
};

}  // namespace Doduva
