/*
 * Multiplies the intensity and range of all lights below an effect object, inactive ones included.
 * For values that an EffectLife animates it scales the start and end points, for the others the
 * light itself. The factors are multiplied into the stored values, so repeated calls add up: 1.6
 * twice gives 2.56.
 */
#include "game/elements/look/FxLightScaler.h"

#include "engine/particles/ParticleSystem.h"

namespace Doduva {

void FxLightScaler::Scale(SceneObject* fx, float intensityScale, float rangeScale) {
  if (!fx) return;
  std::vector<const Light*> withIntensity, withRange;  // those that an effect animates follow its end points
  for (EffectLife* life : fx->AllInChildren<EffectLife>(Search::IncludeInactive))
    for (EffectLife::AnimatedLight& animated : life->lights) {
      if (!animated.light) continue;
      animated.intensityStart *= intensityScale;
      animated.intensityEnd *= intensityScale;
      animated.rangeStart *= rangeScale;
      animated.rangeEnd *= rangeScale;
      if (animated.animateIntensity) withIntensity.push_back(animated.light.get());
      if (animated.animateRange) withRange.push_back(animated.light.get());
    }
  const auto isIn = [](const auto& list, const Light* light) {
    return std::find(list.begin(), list.end(), light) != list.end();
  };
  for (Light* light : fx->AllInChildren<Light>(Search::IncludeInactive)) {
    // Intensity and range are looked up separately: a light with only its intensity animated still
    // gets its range scaled here.
    if (!isIn(withIntensity, light)) light->intensity *= intensityScale;
    if (!isIn(withRange, light)) light->range *= rangeScale;
  }
}

}  // namespace Doduva
