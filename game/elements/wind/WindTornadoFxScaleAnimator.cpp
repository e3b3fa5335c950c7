/*
 * BeginScaleIn stores the scale to grow to and shrinks the owner to zero; late frames then apply
 * the eased share until it reaches 1. Lights have no stored base here, so they change by ratios.
 */
#include "game/elements/wind/WindTornadoFxScaleAnimator.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/elements/look/FxLightScaler.h"
#include "game/elements/wind/WindTornadoMath.h"

namespace Doduva::Bola {

COMPONENT(WindTornadoFxScaleAnimator);

void WindTornadoFxScaleAnimator::BeginScaleIn(float durationSeconds) {
  // In mid-growth the owner's scale is only a part, so a restart keeps the stored base.
  if (!animating_) baseScale_ = Owner().LocalScale();
  animating_ = durationSeconds > 0;
  scale01_ = 1;
  elapsed_ = 0;
  seconds_ = durationSeconds;
  if (animating_) Apply(0);
}

void WindTornadoFxScaleAnimator::OnLateFrame() {
  if (!animating_) return;
  elapsed_ += Time::Delta();
  Apply(WindTornadoMath::ScaleIn01(elapsed_, seconds_));
  animating_ = scale01_ < 1;
}

void WindTornadoFxScaleAnimator::Apply(float scale01) {
  constexpr float leastLight = 0.02f;  // from nothing a light could not grow again
  scale01_ = scale01;
  Owner().SetLocalScale(baseScale_ * scale01);
  // From share 0 to 0.5 the lights go from 0.02 to 0.5, a factor of 25.
  const float light = std::max(scale01, leastLight), change = light / std::exchange(lightScale01_, light);
  FxLightScaler::Scale(&Owner(), change, change);
}

}  // namespace Doduva::Bola
