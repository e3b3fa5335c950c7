// How a burning bola is drawn, where FireBolaLook is on.
#pragma once

#include <memory>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}
namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaFireLookProfile;

class FireBolaLookFeature {
 public:
  static std::shared_ptr<BolaFireLookProfile> Resolve(const BolaElementDefinition* element, const Level* level, const LevelTable* table);

  // A look may be absent: then all of these answer what the element itself says.
  static Color ResolveWeightEmissionColor(const BolaElementDefinition* element, const BolaFireLookProfile* look, Color configDefault);
  static SceneObject* ResolveWeightFlightFxPrefab(SceneObject* usual, const BolaFireLookProfile* look);
  static float ResolveWeightFlightFxScale(float usual, const BolaFireLookProfile* look);
  static float ResolveWeightLightIntensity(float usual, const BolaFireLookProfile* look);

  static bool SpinArcOn(const BolaFireLookProfile* look);
  static bool HidesWeightTrail(const BolaFireLookProfile* look);
  static float FlameIntensity(const BolaFireLookProfile* look, bool bound, float secondsSinceBound);  // 0..4
};

}  // namespace Doduva::Bola
