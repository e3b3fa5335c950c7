/*
 * Chooses between a burning bola's look and the usual values, without any state. Resolve comes
 * first: it gives the look only where there is an element and the feature is on, and its result,
 * null included, is what the other functions take.
 */
#include "game/elements/fire/FireBolaLookFeature.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

std::shared_ptr<BolaFireLookProfile> FireBolaLookFeature::Resolve(const BolaElementDefinition* element, const Level* level,
                                                                  const LevelTable* table) {
  return element && FeatureKeys::IsOn(LevelFeatureKeys::FireBolaLook, level, table) ? element->fireLookV2 : nullptr;
}

Color FireBolaLookFeature::ResolveWeightEmissionColor(const BolaElementDefinition* element, const BolaFireLookProfile* look,
                                                      Color configDefault) {
  // The look goes before the element, and the element before the default; each counts only if its
  // own override is on.
  if (look && look->overrideWeightEmission) return look->weightEmissionColor;
  return element && element->overrideWeightEmission ? element->weightEmissionColor : configDefault;
}

SceneObject* FireBolaLookFeature::ResolveWeightFlightFxPrefab(SceneObject* usual, const BolaFireLookProfile* look) {
  return look && look->weightFlightFxPrefab ? look->weightFlightFxPrefab.get() : usual;
}

float FireBolaLookFeature::ResolveWeightFlightFxScale(float usual, const BolaFireLookProfile* look) {
  // A scale of 0 or less counts as not set, so it can't make the effect vanish.
  return look && look->weightFlightFxScale > 0 ? look->weightFlightFxScale : usual;
}

float FireBolaLookFeature::ResolveWeightLightIntensity(float usual, const BolaFireLookProfile* look) {
  // A negative scale puts the light out instead of making it negative.
  return look ? usual * std::max(look->weightLightIntensityScale, 0.0f) : usual;
}

// Without a material the arcs count as off, so HidesWeightTrail leaves the trails visible.
bool FireBolaLookFeature::SpinArcOn(const BolaFireLookProfile* look) { return look && look->spinArcEnabled && look->spinArcMaterial; }
bool FireBolaLookFeature::HidesWeightTrail(const BolaFireLookProfile* look) { return SpinArcOn(look) && look->spinArcHidesTrail; }

float FireBolaLookFeature::FlameIntensity(const BolaFireLookProfile* look, bool bound, float secondsSinceBound) {
  if (!look) return 0;
  if (!bound) return look->flightFlameWidth > 0 ? look->flightFlameIntensity : 0;
  // A fade time of 0 is taken as 0.05 s: with boundFlameSeconds at 2.2, the flame is at half
  // strength at 2.225 s.
  const float faded = (secondsSinceBound - look->boundFlameSeconds) / std::max(look->boundFlameFadeSeconds, 0.05f);
  return look->boundFlameIntensity * SmoothStep01(1 - faded);
}

}  // namespace Doduva::Bola
