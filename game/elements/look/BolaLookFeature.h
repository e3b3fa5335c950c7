// How a special bola looks in its level: newer looks show only where the level or its table switches them on.
#pragma once

#include <memory>
#include <string_view>

#include "game/Names.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/levels/FeatureKeys.h"
#include "game/throw/bola/BolaLook.h"

namespace Engine {
class Component;
}

namespace Doduva::Bola {

// Whose look is asked for, and where; the level and the table may be absent.
struct BolaLookRequest {
  BolaLook::Element element;
  const Level* level = nullptr;
  const LevelTable* table = nullptr;

  bool IsOn(std::string_view key) const { return FeatureKeys::IsOn(key, level, table); }

  // Null unless the element has that profile and its key is on.
  template <class Look, class Profile>
  std::unique_ptr<BolaLook> Make(std::string_view key, const std::shared_ptr<Profile>& profile) const {
    return profile && IsOn(key) ? std::make_unique<Look>(element, profile) : nullptr;
  }
};

class BolaLookFeature {
 public:
  static std::unique_ptr<BolaLook> Make(const BolaLookRequest& request);
  static std::unique_ptr<BolaLook> MakeFor(const Component& bola,
                                           BolaLook::Element element);  // in the level that it flies in
};

}  // namespace Doduva::Bola
