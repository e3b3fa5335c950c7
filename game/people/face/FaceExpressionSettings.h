// How the people of a level table pull faces: from a library, each in its own way.
#pragma once

#include <memory>

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva {

class FaceExpressionLibrary;
class FaceIdentityPool;
class FaceIdentityProfile;
class FaceSelectionPolicy;

class FaceExpressionSettings : public Asset {
 public:
  std::shared_ptr<FaceExpressionLibrary> library;
  std::shared_ptr<FaceIdentityProfile> defaultIdentity;  // of whom the pool gives none
  std::shared_ptr<FaceIdentityPool> identityPool;
  std::shared_ptr<FaceSelectionPolicy> policy;
  float browLengthScale = 1, browThicknessScale = 1, browSpacingScale = 1;  // of all brows, 0.5..1.5
  FIELDS(library, defaultIdentity, identityPool, policy, browLengthScale, browThicknessScale, browSpacingScale)
};

// The one asset that is loaded by its path: it names the settings in force.
class FaceExpressionRuntimeLink : public Asset {
 public:
  std::shared_ptr<FaceExpressionSettings> settings;
  FIELDS(settings)
};

}  // namespace Doduva
