/*
 * Finds the rule that governs speech in a situation and checks rules for bad values. Resolve goes
 * through the rules once, skips those that Matches refuses and keeps the best so far. Validate
 * stops at the first faulty rule or repeated id.
 */
#include "game/sound/speech/VoiceSelectionPolicy.h"

#include <set>

namespace Doduva {

ASSET(VoiceSelectionPolicy);

// The detail is compared as a whole: a rule for "damage" does not match "damage.fire".
bool VoiceSelectionRule::Matches(FaceUsageContext situation, std::string_view detail) const {
  return (triggerDetail.empty() || triggerDetail == detail) && Shares(context, situation);
}

std::string VoiceSelectionRule::Validate() const {
  if (IsBlank(id) || context.empty()) return "ルールIDまたは使用状況が未設定です";
  if (!IsFiniteNonNegative(cooldownSeconds) || !IsFiniteNonNegative(startDelaySeconds))
    return fmt::format("ルール '{0}' の秒数が不正です", id);
  if (!(chance01 >= 0 && chance01 <= 1)) return fmt::format("ルール '{0}' の確率 {1} が 0〜1 の外です", id, chance01);
  if (!IsFiniteNonNegative(minWeight)) return fmt::format("ルール '{0}' の最小重み {1} が不正です", id, minWeight);
  return ValidateMultipliers(id);
}

const VoiceSelectionRule* VoiceSelectionPolicy::Resolve(FaceUsageContext situation, std::string_view detail) const {
  const VoiceSelectionRule* best = nullptr;
  for (const VoiceSelectionRule& rule : rules) {
    if (!rule.Matches(situation, detail)) continue;
    // At equal priority a rule for this detail replaces a general one: after a general rule of
    // priority 5, one of priority 5 for "damage.fire" takes over. Otherwise the earlier rule
    // stays, as the comparison below is strict.
    const bool isMoreSpecial =
        best && rule.priority == best->priority && best->triggerDetail.empty() && !rule.triggerDetail.empty();
    if (!best || rule.priority > best->priority || isMoreSpecial) best = &rule;
  }
  return best;
}

std::string VoiceSelectionPolicy::Validate() const {
  std::set<std::string> ids;
  for (const VoiceSelectionRule& rule : rules) {
    if (std::string problem = rule.Validate(); !problem.empty()) return problem;
    if (!ids.insert(rule.id).second) return fmt::format("ルールID '{0}' が重複しています", rule.id);
  }
  return {};
}

}  // namespace Doduva
