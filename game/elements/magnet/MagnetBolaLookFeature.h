// How a magnetic bola is drawn, where MagnetBolaLook is on.
#pragma once

#include <memory>
#include <string_view>

#include "game/Names.h"

namespace Engine {
class Component;
}

namespace Doduva::Bola {

class BolaElementDefinition;
class BolaMagnetLookProfile;

class MagnetBolaLookFeature {
 public:
  static constexpr std::string_view ProfilePath = "BolaLooks/BolaMagnetLook_LT012";

  // Null for other elements, where the look isn't switched on, and, with a warning told once, when it is missing.
  static std::shared_ptr<BolaMagnetLookProfile> ResolveProfile(const Component& owner, const BolaElementDefinition* element);
};

}  // namespace Doduva::Bola
