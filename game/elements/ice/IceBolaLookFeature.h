// How a frozen bola is drawn, where IceBolaLook is on.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Engine {
class Material;
class SceneObject;
}  // namespace Engine
namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaIceLookProfile;

class IceBolaLookFeature {
 public:
  static std::shared_ptr<BolaIceLookProfile> Resolve(const BolaElementDefinition* element, const Level* level, const LevelTable* table);

  // A look may be absent: then there is no frost, and all the others answer what is usual.
  static float ResolveRopeWidthScale(const BolaIceLookProfile* look);
  static std::shared_ptr<Material> ResolveWeightMaterial(const BolaIceLookProfile* look, bool bound);
  static SceneObject* ResolveWeightFlightFxPrefab(SceneObject* usual, const BolaIceLookProfile* look);
  static float ResolveWeightFlightFxScale(float usual, const BolaIceLookProfile* look);

  static float FrostOpacity(const BolaIceLookProfile* look, float secondsSinceBound);  // 0..1
  static float FrostWidth(const BolaIceLookProfile* look, float secondsSinceBound);    // m
};

}  // namespace Doduva::Bola
