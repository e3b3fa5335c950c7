// The effects of special bolas, as large as their elements want them.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class BolaElementDefinition;

class BolaElementFx {
 public:
  // An effect that has just been spawned, larger or smaller, lamps included.
  static void Fit(SceneObject& effect, float scale);
  // That of a bind. Its lamps grow with it only where they belong to the flames.
  static void FitBind(const BolaElementDefinition& element, SceneObject& effect, float scale);
  static bool ShouldScaleBindFxLights(BolaElementKind kind) { return kind == BolaElementKind::Fire; }

  static SceneObject* SpawnSmoke(const BolaElementDefinition& element, Vec3 position);  // null without a template
};

}  // namespace Doduva::Bola
