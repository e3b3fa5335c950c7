// The sparks that everything under current throws. Whoever spawns them destroys them.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}
namespace Doduva::Bola {
class BolaElementDefinition;
}

namespace Doduva {

class ElementSparkFx {
 public:
  static constexpr float SurfaceLift = 0.03f;  // m above what they dance on

  static float ResolveScale(const Bola::BolaElementDefinition* element, float authoredScale);
  // On the ground, turned by chance; null without a template. Only so many lamps fit into one picture: light but the
  // first few of a burst.
  static SceneObject* Spawn(const SceneObject* effect, Vec3 at, const Bola::BolaElementDefinition* element,
                            float authoredScale, bool lit);
  // The same in the air, its front toward the viewer.
  static SceneObject* SpawnFacingCamera(const SceneObject* effect, Vec3 at, const Bola::BolaElementDefinition* element,
                                        float authoredScale, bool lit);
  static void Crackle(const Bola::BolaElementDefinition* element);  // sounds as its binds do
  static void DisableLights(SceneObject& fx);
};

}  // namespace Doduva
