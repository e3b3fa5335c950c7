#include "game/elements/BolaElementFx.h"

#include "game/elements/BolaElementDefinition.h"
#include "game/levels/LevelFx.h"

namespace Doduva::Bola {

void BolaElementFx::ScaleBindFxLights(const BolaElementDefinition* element, SceneObject* effect, float scale) {
  if (element && ShouldScaleBindFxLights(element->kind)) LevelFx::ScaleLights(effect, scale);
}

}  // namespace Doduva::Bola
