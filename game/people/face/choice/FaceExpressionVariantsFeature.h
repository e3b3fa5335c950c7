// Whether people choose among many faces, in levels with the key FaceExpressionVariants. Everybody else has one for
// each ExpressionType.
#pragma once

#include <cstdint>
#include <memory>

#include "game/Names.h"
#include "game/levels/FeatureKeys.h"

namespace Engine {
class Component;
}

namespace Doduva {

class FaceExpressionSettings;
class FaceIdentityProfile;

class FaceExpressionVariantsFeature : public Feature<LevelFeatureKeys::FaceExpressionVariants> {
 public:
  static constexpr const char* RuntimeLinkResourcePath = "FaceExpressions/FaceExpressionRuntimeLink_LT012";

  static std::shared_ptr<FaceExpressionSettings> LoadSettings();  // null without any, which is told once
  // The one assigned to it, else one of the pool, else the usual one; null without any.
  static std::shared_ptr<FaceIdentityProfile> ResolveIdentity(const Component& person,
                                                              const FaceExpressionSettings& settings,
                                                              std::uint32_t seed);
};

}  // namespace Doduva
