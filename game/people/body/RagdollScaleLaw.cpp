/*
 * Derives the factors for masses, speeds and muscle gains from one size, and applies them to a set
 * of gains.
 */
#include "game/people/body/RagdollScaleLaw.h"

#include "engine/core/SceneObject.h"

namespace Doduva::ActiveRagdoll {

RagdollScaleLaw::RagdollScaleLaw(float s)
    : s(s),
      mass(s * s * s),
      inertia(s * s * s * s * s),
      length(s),
      speed(std::sqrt(s)),
      angVel(1 / std::sqrt(s)),
      angKp(1 / s),
      angKd(1 / std::sqrt(s)) {}

RagdollScaleLaw RagdollScaleLaw::FromTransform(const SceneObject* object) {
  if (!object) return {};
  const Vec3 scale = glm::abs(object->Scale());
  const float largest = std::max({scale.x, scale.y, scale.z});
  // A scale of nearly zero would make the divisions by s blow up, so it counts as normal size.
  return largest > 1e-4f ? RagdollScaleLaw(largest) : RagdollScaleLaw();
}

bool RagdollScaleLaw::IsScaled() const { return !Approximately(s, 1); }

PidGains RagdollScaleLaw::ScaleAngular(const PidGains& gains) const {
  // For s = 4, ki shrinks to 1/8 and integralClamp doubles: their product falls to 1/4, just as
  // outputClamp does.
  return {gains.kp * angKp, gains.ki * angKp * angVel, gains.kd * angKd, gains.integralClamp * speed,
          gains.outputClamp * angKp};
}

PidGains RagdollScaleLaw::ScalePosition(const PidGains& gains) const {
  PidGains scaled = ScaleAngular(gains);
  scaled.outputClamp = gains.outputClamp;
  return scaled;
}

}  // namespace Doduva::ActiveRagdoll
