/*
 * Scales the effects of elements and then hands them to ElementFxLighting, which adjusts their
 * lamps to the level.
 */
#include "game/elements/look/BolaElementFx.h"

#include "engine/core/SceneObject.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/look/ElementFxLighting.h"
#include "game/levels/LevelFx.h"

namespace Doduva::Bola {

void BolaElementFx::Fit(SceneObject& effect, float scale) {
  LevelFx::Resize(effect, scale);
  ElementFxLighting::Apply(&effect);
}

void BolaElementFx::FitBind(const BolaElementDefinition& element, SceneObject& effect, float scale) {
  // Only fire takes the full resize; other binds scale just their transform.
  if (ShouldScaleBindFxLights(element.kind)) return Fit(effect, scale);
  // The lower limit keeps a scale of zero or less from flattening or mirroring the effect.
  effect.SetLocalScale(effect.LocalScale() * std::max(scale, 0.01f));
  ElementFxLighting::Apply(&effect);
}

SceneObject* BolaElementFx::SpawnSmoke(const BolaElementDefinition& element, Vec3 position) {
  SceneObject* smoke = LevelFx::Spawn(element.smokePrefab.get(), position);
  if (smoke) smoke->SetLocalScale(smoke->LocalScale() * std::max(element.smokeScale, 0.01f));
  return smoke;
}

}  // namespace Doduva::Bola
