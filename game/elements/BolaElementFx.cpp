/*
 * Scales an effect that has just been spawned together with its lamps, or, for the bind effect of
 * a fire element, the lamps alone.
 */
#include "game/elements/BolaElementFx.h"

#include "engine/core/SceneObject.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFxLighting.h"
#include "game/levels/LevelFx.h"

namespace Doduva::Bola {

void BolaElementFx::Fit(SceneObject& effect, float scale) {
  // Zero and negative scales become 0.01, so an effect can't vanish or turn inside out.
  const float size = std::max(scale, 0.01f);
  // Multiplies the scale it already has, so fitting twice by 2 makes it four times as large.
  effect.SetLocalScale(effect.LocalScale() * size);
  LevelFx::ScaleLights(&effect, size);
  ElementFxLighting::Apply(&effect);
}

void BolaElementFx::ScaleBindFxLights(const BolaElementDefinition* element, SceneObject* effect, float scale) {
  if (element && ShouldScaleBindFxLights(element->kind)) LevelFx::ScaleLights(effect, scale);
}

}  // namespace Doduva::Bola
