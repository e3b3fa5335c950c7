/*
 * Decides by tags whether something may be chosen, and how much it weighs for a given character.
 * Accepts is a plain yes or no, while Weigh scales a base weight by the multipliers whose tags are
 * present. Tags are compared as whole strings, so "damage" doesn't match "damage.fire".
 */
#include "game/people/face/choice/FaceTagRule.h"

#include <cmath>

#include <fmt/format.h>

namespace Doduva {

namespace {
bool Has(const FaceTagRule::Tags& tags, const std::string& tag) {
  return std::find(tags.begin(), tags.end(), tag) != tags.end();
}
}  // namespace

bool FaceTagRule::IsFiniteNonNegative(float value) { return std::isfinite(value) && value >= 0; }

bool FaceTagPersonalityMultiplier::IsValid() const {
  return !FaceTagRule::IsBlank(tagId) && FaceTagRule::IsFiniteNonNegative(courageAtMinusOne) &&
         FaceTagRule::IsFiniteNonNegative(courageAtPlusOne) &&
         FaceTagRule::IsFiniteNonNegative(sensitivityAtMinusOne) &&
         FaceTagRule::IsFiniteNonNegative(sensitivityAtPlusOne);
}

// Each trait is clamped and moved from −1..1 to 0..1 before blending. Courage 0.5 between 1 and 3
// gives 2.5. A trait of 0 gives the mean of both ends, here 2, and not a factor of 1.
float FaceTagPersonalityMultiplier::Evaluate(const FacePersonality& personality) const {
  const auto blend = [](float atMinusOne, float atPlusOne, float trait) {
    return Lerp(atMinusOne, atPlusOne, (Clamp(trait, -1.0f, 1.0f) + 1) * 0.5f);
  };
  return blend(courageAtMinusOne, courageAtPlusOne, personality.courage) *
         blend(sensitivityAtMinusOne, sensitivityAtPlusOne, personality.sensitivity);
}

std::string FaceTagRule::ValidateMultipliers(const std::string& ruleId) const {
  for (std::size_t i = 0; i < personalityMultipliers.size(); ++i)
    if (!personalityMultipliers[i].IsValid()) return fmt::format("ルール '{0}' の性格倍率[{1}]が不正です", ruleId, i);
  return {};
}

// Empty lists don't restrict: a rule without any tags accepts everything. A tag both required and
// excluded accepts nothing.
bool FaceTagRule::Accepts(const Tags& tags) const {
  const auto isPresent = [&](const std::string& tag) { return Has(tags, tag); };
  return std::all_of(requiredAllTagIds.begin(), requiredAllTagIds.end(), isPresent) &&
         std::none_of(excludedTagIds.begin(), excludedTagIds.end(), isPresent) &&
         (requiredAnyTagIds.empty() || std::any_of(requiredAnyTagIds.begin(), requiredAnyTagIds.end(), isPresent));
}

float FaceTagRule::Weigh(float baseWeight, const Tags& tags, const FacePersonality& personality) const {
  if (!IsFiniteNonNegative(baseWeight)) return 0;
  float weight = baseWeight;
  for (auto one = personalityMultipliers.begin(); one != personalityMultipliers.end(); ++one) {
    // Only valid multipliers before this one count as its predecessors, so a broken first entry
    // doesn't silence a good second one with the same tag.
    const bool isRepeated = std::any_of(personalityMultipliers.begin(), one, [&](const auto& before) {
      return before.IsValid() && before.tagId == one->tagId;
    });
    if (isRepeated || !one->IsValid() || !Has(tags, one->tagId)) continue;
    weight *= one->Evaluate(personality);
    // A product that overflows makes the thing unchoosable, rather than letting infinity spoil the
    // sum of a weighted draw.
    if (!std::isfinite(weight)) return 0;
  }
  return weight;
}

}  // namespace Doduva
