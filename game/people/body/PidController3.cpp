#include "game/people/body/PidController3.h"

namespace Doduva::ActiveRagdoll {

Vec3 PidController3::Update(Vec3 error, Vec3 velocityError, float dt) {
  if (!(dt > 0) || !IsFinite(error) || !IsFinite(velocityError)) {
    Reset();
    return {};
  }
  const Vec3 direct = gains.kp * error + gains.kd * velocityError;
  const Vec3 trial = gains.ki * integral_ + direct;
  // What is at its limit already and pushed further mustn't store up more.
  const bool isSaturated = LengthSquared(trial) >= gains.outputClamp * gains.outputClamp && Dot(trial, error) > 0;
  if (!isSaturated) integral_ = ClampLength(integral_ + error * dt, gains.integralClamp);
  return ClampLength(gains.ki * integral_ + direct, gains.outputClamp);
}

}  // namespace Doduva::ActiveRagdoll
