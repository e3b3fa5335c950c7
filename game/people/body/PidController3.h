// Pulls something toward a target in three dimensions: a part's rotation, or a hand's place.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/body/PidGains.h"

namespace Doduva::ActiveRagdoll {

class PidController3 {
 public:
  PidGains gains;

  PidController3() = default;
  explicit PidController3(const PidGains& gains) : gains(gains) {}

  // The acceleration for an error in rad or m and a velocity error in rad/s or m/s. Input that isn't finite, or
  // no time, gives none and clears the integral.
  Vec3 Update(Vec3 error, Vec3 velocityError, float dt);
  void Reset() { integral_ = {}; }  // whenever its output isn't used, so that no integral survives a pause
  Vec3 Integral() const { return integral_; }

 private:
  Vec3 integral_{};  // error × s
};

}  // namespace Doduva::ActiveRagdoll
