// Which faces suit which moment.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/choice/FaceTagRule.h"
#include "game/people/face/choice/FaceUsageContext.h"

namespace Doduva {

struct FaceSelectionRule : FaceTagRule {
  std::string id;
  std::vector<FaceUsageContext> context;
  int priority = 0;                     // of several rules for a moment the highest counts, then the first
  float holdSeconds = 0;                // that a resting face lasts at least,
  bool refreshNormalAfterHold = false;  // before there comes another
  FIELDS_AFTER(FaceTagRule, id, context, priority, holdSeconds, refreshNormalAfterHold)

  std::string Validate() const;  // what is wrong; empty when all is well
};

class FaceSelectionPolicy : public Asset {
 public:
  std::vector<FaceSelectionRule> rules;
  FIELDS(rules)

  const FaceSelectionRule* Resolve(FaceUsageContext context) const;  // null: any face will do
  std::string Validate() const;
};

}  // namespace Doduva
