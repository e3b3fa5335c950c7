#include "game/elements/wind/WindWhirlVisual.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"

namespace Doduva::Bola {

bool WindWhirlVisual::ResolveFeatureOn(const Component& context) {
  const Level* level = context.Owner().InParents<Level>(Search::IncludeInactive);
  if (!level && LevelFx::Root()) level = LevelFx::Root()->InParents<Level>(Search::IncludeInactive);
  return FeatureKeys::IsOn(LevelFeatureKeys::WindWhirlVisual, level);
}

SceneObject* WindWhirlVisual::ResolveWeightFxPrefab(const BolaElementDefinition* element, bool featureOn) {
  if (!element) return nullptr;
  return featureOn && element->windWhirlWeightFxPrefab ? element->windWhirlWeightFxPrefab.get() : element->weightFlightFxPrefab.get();
}

float WindWhirlVisual::ResolveWeightFxScale(const BolaElementDefinition* element, bool featureOn) {
  if (!element) return 1;
  const bool isWhirl = featureOn && element->windWhirlWeightFxPrefab && element->windWhirlWeightFxScale > 0;
  return isWhirl ? element->windWhirlWeightFxScale : element->weightFlightFxScale;
}

}  // namespace Doduva::Bola
