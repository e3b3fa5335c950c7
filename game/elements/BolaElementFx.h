// Lamps in the effect of a bind grow with it where they belong to the flames.
#pragma once

#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class BolaElementFx {
 public:
  static bool ShouldScaleBindFxLights(BolaElementKind kind) { return kind == BolaElementKind::Fire; }
  // An effect that has just been spawned, larger or smaller, lamps included.
  static void Fit(SceneObject& effect, float scale);
  static void ScaleBindFxLights(const BolaElementDefinition* element, SceneObject* effect, float scale);
};

}  // namespace Doduva::Bola
