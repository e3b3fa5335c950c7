// How strongly a muscle or an effector pulls toward its target.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

struct PidGains {
  float kp = 0;             // 1/s²; √kp is the natural frequency, stable up to 625 at 50 steps a second
  float ki = 0;             // 1/s³, against the droop that gravity leaves; 0: none
  float kd = 0;             // 1/s; 2ζ√kp with ζ from 0.6 to 1
  float integralClamp = 0;  // rad·s or m·s; about 0.3 × outputClamp / ki
  float outputClamp = 0;    // rad/s² or m/s²
  FIELDS(kp, ki, kd, integralClamp, outputClamp)

  PidGains() = default;
  PidGains(float kp, float ki, float kd, float integralClamp, float outputClamp)
      : kp(kp), ki(ki), kd(kd), integralClamp(integralClamp), outputClamp(outputClamp) {}
};

}  // namespace Doduva::ActiveRagdoll
