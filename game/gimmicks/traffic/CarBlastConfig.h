// How a bola throws a car where CarBlastAnyBola is on, "CarBlastConfig"; and how parked cars blow up.
#pragma once

#include "engine/core/Assets.h"
#include "game/gimmicks/traffic/CarBurst.h"

namespace Doduva {

enum class CarBlastArm : int {
  A,  // by where it is hit
  B   // by an impulse there, of which physics makes a flight
};

class CarBlastConfig : public Asset, public CarBurst {
 public:
  CarBlastArm mode = CarBlastArm::B;
  float maxSpeed = 11, maxUpSpeed = 7;  // m/s, so that it doesn't leave the picture
  float maxSpinRadPerSec = 14;
  float viewKeepSeconds = 1.2f;  // so long it stays between the picture's sides,
  float viewMargin = 1;          // m inside

  // ---- A
  float speed = 8, upSpeed = 4;  // m/s
  float spinRadPerSec = 10;
  float speedJitter = 0.15f;  // share, 0..0.5
  float directionJitterDeg = 12;
  float lateralSpeed = 3;        // m/s away from the side where it is hit
  float heightUpGain = 0.6f;     // 0..1: hit low it flies high, hit high it rolls
  float centerSpinScale = 0.5f;  // 0..1 of the spin when it is hit in the middle
  float axisRandomMix = 0.25f;   // 0..1

  // ---- B
  float impulseSpeed = 8, impulseUpSpeed = 4;  // m/s, whatever its mass
  float randomSpinRadPerSec = 2;
  float leverScale = 1;  // exaggerates how far from its middle it is hit
  FIELDS_AFTER(CarBurst, mode, maxSpeed, maxUpSpeed, maxSpinRadPerSec, viewKeepSeconds, viewMargin, speed, upSpeed,
               spinRadPerSec, speedJitter, directionJitterDeg, lateralSpeed, heightUpGain, centerSpinScale,
               axisRandomMix, impulseSpeed, impulseUpSpeed, randomSpinRadPerSec, leverScale)

  static std::shared_ptr<CarBlastConfig> Load();  // all defaults where there is none
};

}  // namespace Doduva
