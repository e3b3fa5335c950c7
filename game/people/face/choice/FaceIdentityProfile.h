// One way to pull faces: whoever has it keeps to its expressions of a library.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/choice/FaceUsageContext.h"

namespace Doduva {

class FaceExpressionLibrary;

class FaceIdentityProfile : public Asset {
 public:
  struct ContextFallback {  // shown then when nothing else fits
    std::vector<FaceUsageContext> context;
    std::string expressionId;
    FIELDS(context, expressionId)
  };
  std::string id;
  std::string displayName;           // for authors
  std::string baseExpressionId;      // the last resort
  bool allowLegacyFallback = false;  // before that, the face that everybody can make
  std::vector<ContextFallback> fallbacks;
  FIELDS(id, displayName, baseExpressionId, allowLegacyFallback, fallbacks)

  std::string_view ResolveFallbackId(FaceUsageContext context) const;  // empty without one
  std::string Validate(const FaceExpressionLibrary& library) const;    // what is wrong; empty when all is well
};

}  // namespace Doduva
