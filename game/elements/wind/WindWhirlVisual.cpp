/*
 * Chooses between the newer and older prefabs of the wind element by a feature key of the level.
 * The caller asks for the key once and passes the answer on to the resolvers.
 */
#include "game/elements/wind/WindWhirlVisual.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/elements/wind/WindTuning.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/LevelFx.h"

namespace Doduva::Bola {

namespace {
// A newer prefab that isn't set falls back to the older one even with the feature on; the result
// is null if that is missing too.
SceneObject* Choose(const Ref<SceneObject>& newer, const Ref<SceneObject>& older, bool isNewerOn) {
  return isNewerOn && newer ? newer.get() : older.get();
}
}  // namespace

bool WindWhirlVisual::ResolveFeatureOn(const Component* context) {
  return FeatureKeys::IsOn(LevelFeatureKeys::WindWhirlVisual, LevelFx::LevelOf(context));
}

SceneObject* WindWhirlVisual::ResolveFieldPrefab(const BolaElementDefinition* element, bool featureOn) {
  return element ? Choose(element->wind.windWhirlFieldPrefab, element->fieldPrefab, featureOn) : nullptr;
}

SceneObject* WindWhirlVisual::ResolveTornadoFxPrefab(const BolaElementDefinition* element, bool featureOn) {
  return element ? Choose(element->wind.windWhirlFxPrefab, element->wind.windFxPrefab, featureOn) : nullptr;
}

}  // namespace Doduva::Bola
