/*
 * Follows the foot's lowest recent height as its stance and reports a step when a lifted foot
 * comes back near it and has settled.
 */
#include "game/sound/steps/FootContact.h"

#include "game/sound/steps/EnemyFootstepSettings.h"

namespace Doduva {

void FootContact::Disarm() { armed_ = hasPrevious_ = false; }

bool FootContact::Step(float height, float dt, float now, const EnemyFootstepSettings& settings, float scale) {
  const bool isFirst = !hasPrevious_;
  const float speed = isFirst || dt <= 1e-5f ? 0 : (height - previousHeight_) / dt;
  previousHeight_ = height;
  hasPrevious_ = true;
  // Down at once, up slowly: steps and slopes are followed, a lifted foot is not.
  stance_ = isFirst ? height : std::min(height, stance_ + std::max(dt, 0.0f) * settings.stanceCreep * scale);

  // Between this height and the hysteresis above it nothing arms, so jitter makes no steps.
  const float down = std::min(stance_ + settings.stanceMargin * scale, settings.contactHeight * scale);
  if (height > down + settings.liftHysteresis * scale) {
    armed_ = true;
    return false;
  }
  // A foot refused here stays armed and may still step later.
  if (isFirst || !armed_ || height > down || speed < -settings.settleSpeed * scale ||
      now - lastStepAt_ < settings.minFootInterval)
    return false;
  armed_ = false;
  lastStepAt_ = now;
  return true;
}

}  // namespace Doduva
