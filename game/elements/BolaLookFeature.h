// The look of a special bola, where its element has one and the level or its table switches that on.
#pragma once

#include <memory>

#include "game/Names.h"

namespace Doduva {
class Level;
class LevelTable;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaLookProfile;
class BolaView;

class BolaLookFeature {
 public:
  // The first there is; null keeps the look that the element itself describes.
  static std::shared_ptr<BolaLookProfile> Resolve(const BolaElementDefinition& element, const Level* level, const LevelTable* table);
  static void GiveTo(BolaView& bola, const BolaElementDefinition& element, const Level* level);  // before it gets the element
};

}  // namespace Doduva::Bola
