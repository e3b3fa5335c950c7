// The newer look of bolas without an element.
#pragma once

#include <memory>
#include <string_view>

#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Doduva::Bola {

class BolaPlainLookProfile;

class PlainBolaLookFeature : public Feature<LevelFeatureKeys::PlainBolaLook> {
 public:
  static constexpr std::string_view ProfilePath = "BolaLooks/BolaPlainLook_LT012";

  static std::shared_ptr<BolaPlainLookProfile> Resolve(const Level* level,
                                                       const LevelTable* table);  // null where it is off
  static std::shared_ptr<BolaPlainLookProfile> LoadProfile();                     // null with a warning, told once
};

}  // namespace Doduva::Bola
