/*
 * Picks the rule for a context and checks rules for missing or repeated data. Validation stops at
 * the first problem.
 */
#include "game/people/face/choice/FaceSelectionPolicy.h"

#include <set>

namespace Doduva {

ASSET(FaceSelectionPolicy);

std::string FaceSelectionRule::Validate() const {
  if (IsBlank(id) || context.empty()) return "ルールIDまたは使用状況が未設定です";
  if (!IsFiniteNonNegative(holdSeconds)) return fmt::format("ルール '{0}' の維持秒数が不正です", id);
  return ValidateMultipliers(id);
}

const FaceSelectionRule* FaceSelectionPolicy::Resolve(FaceUsageContext context) const {
  const FaceSelectionRule* best = nullptr;
  // Strictly greater, so that the earlier of two equal rules stays: priorities 1, 5, 5 give the
  // second rule. The pointer leads into rules and ends with any change that moves its elements.
  for (const FaceSelectionRule& rule : rules)
    if (Shares(rule.context, context) && (!best || rule.priority > best->priority)) best = &rule;
  return best;
}

std::string FaceSelectionPolicy::Validate() const {
  std::set<std::string> ids;
  for (const FaceSelectionRule& rule : rules) {
    if (std::string problem = rule.Validate(); !problem.empty()) return problem;
    // insert reports false for an id that is already in the set.
    if (!ids.insert(rule.id).second) return fmt::format("ルールID '{0}' が重複しています", rule.id);
  }
  return {};
}

}  // namespace Doduva
