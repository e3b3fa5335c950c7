// How a bola full of water is drawn, where WaterBolaLook is on.
#pragma once

#include <memory>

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
class BolaWaterLookProfile;

class WaterBolaLookFeature {
 public:
  static std::shared_ptr<BolaWaterLookProfile> Resolve(const BolaElementDefinition* element, const Level* level, const LevelTable* table);

  // A look may be absent.
  static float ResolveRopeWidthScale(const BolaWaterLookProfile* look);
  static SceneObject* ResolveBindFxPrefab(const BolaElementDefinition* element, const BolaWaterLookProfile* look);
  static float ResolveBindFxScale(const BolaElementDefinition* element, const BolaWaterLookProfile* look);
};

}  // namespace Doduva::Bola
