// When people speak, and which lines suit the moment.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Assets.h"
#include "game/Names.h"
#include "game/people/face/choice/FaceTagRule.h"
#include "game/people/face/choice/FaceUsageContext.h"

namespace Doduva {

enum class LegacySePolicy : int {  // towards the scream that the situation has anyhow
  Keep = 0,                        // both may be heard
  Suppress = 1,                    // the line replaces it
  Yield = 2                        // no line where there is a scream
};

struct VoiceSelectionRule : FaceTagRule {
  std::string id;
  std::vector<FaceUsageContext> context;
  std::string triggerDetail;  // of these notices alone: "damage.fire"; empty: of all
  int priority = 0;           // of several rules that match, the highest counts
  float chance01 = 1;
  float cooldownSeconds = 0;  // before the same person says something in such a situation again
  float startDelaySeconds = 0;
  float minWeight = 0;  // lines that suit the speaker less are out
  LegacySePolicy legacySe = LegacySePolicy::Keep;
  FIELDS_AFTER(FaceTagRule, id, context, triggerDetail, priority, chance01, cooldownSeconds, startDelaySeconds,
               minWeight, legacySe)

  bool Matches(FaceUsageContext situation, std::string_view detail) const;
  std::string Validate() const;  // what is wrong; empty when all is well
};

class VoiceSelectionPolicy : public Asset {
 public:
  std::vector<VoiceSelectionRule> rules;
  FIELDS(rules)

  // By priority; then one for this very detail; then the first. Null: nobody speaks.
  const VoiceSelectionRule* Resolve(FaceUsageContext situation, std::string_view detail) const;
  std::string Validate() const;
};

}  // namespace Doduva
