#include "game/gimmicks/ElementSparkFx.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Camera.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/BolaElementFx.h"
#include "game/levels/LevelFx.h"

namespace Doduva {

float ElementSparkFx::ResolveScale(const Bola::BolaElementDefinition* element, float authoredScale) {
  constexpr float least = 0.01f;
  return std::max(authoredScale, least) * (element ? std::max(element->bindFxScale, least) : 1);
}

SceneObject* ElementSparkFx::Spawn(const SceneObject* effect, Vec3 at, const Bola::BolaElementDefinition* element,
                                   float authoredScale, bool lit) {
  SceneObject* sparks = LevelFx::SpawnOnGround(effect, at);
  if (!sparks) return nullptr;
  Bola::BolaElementFx::Fit(*sparks, ResolveScale(element, authoredScale));
  if (!lit) DisableLights(*sparks);
  return sparks;
}

void ElementSparkFx::DisableLights(SceneObject& fx) {
  for (Light* light : fx.AllInChildren<Light>(Search::IncludeInactive)) light->SetEnabled(false);
}

}  // namespace Doduva
