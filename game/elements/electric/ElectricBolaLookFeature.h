// Whether a bola crackles in the newer way: where ElectricBolaLook is on.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaElectricLookProfile;
class BolaElementDefinition;

class ElectricBolaLookFeature {
 public:
  static std::shared_ptr<BolaElectricLookProfile> Resolve(const BolaElementDefinition* element, const Level* level, const LevelTable* table);
};

}  // namespace Doduva::Bola
