// Keeps the lamps of element effects in keeping with the level: stronger and farther-reaching at night, weaker at noon.
// Every effect that an element spawns is handed over once.
#pragma once

#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}
namespace Doduva {
class Level;
class LevelElementFxLightOverride;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaConfig;

class ElementFxLighting {
 public:
  static constexpr float MaxIntensityMul = 4, MaxRangeMul = 1.5f,
                         MinMul = 0.1f;  // only so many lights fit into one picture

  static bool ResolveGate(const Level* level);  // the level wants it
  // From now on, for everything of the level that is being played; null: without an override.
  static void Publish(bool levelEnabled, std::shared_ptr<const BolaConfig> config,
                      LevelElementFxLightOverride* levelOverride);
  static bool Enabled();
  static void Apply(SceneObject* effect);  // all lamps below it

  struct Multipliers {
    float intensity = 1, range = 1;
  };
  static Multipliers ResolveMultipliers();
  static Multipliers MultipliersFor(float brightness, const BolaConfig& config);
  static float Brightness();  // 0 dark .. 1 bright
  static float Luminance(Color color) { return 0.2126f * color.r + 0.7152f * color.g + 0.0722f * color.b; }
  static float Normalize(float luminance, float darkAnchor, float brightAnchor);  // 0..1 between them
};

}  // namespace Doduva::Bola
