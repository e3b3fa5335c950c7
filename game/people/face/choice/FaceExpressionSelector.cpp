/*
 * Narrows a library's entries down to those of one identity that suit the moment, then draws one
 * of them by weight. Select filters by usage, rule and event tags, and hands the remaining weights
 * to the caller's random, whose state moves on with a draw. When nothing can be drawn,
 * ResolveFallback picks a fixed answer instead. Entries in the result point into the library, so
 * they hold only as long as its list stays unchanged.
 */
#include "game/people/face/choice/FaceExpressionSelector.h"

#include "game/people/face/choice/FaceIdentityProfile.h"
#include "game/people/face/choice/FaceSelectionPolicy.h"
#include "game/people/face/choice/FaceSelectionRandom.h"

namespace Doduva {

// A tag without a dot is a group by itself, since substr then takes the whole text. One that
// starts with a dot is kept whole too, or its group would be empty.
std::string_view FaceExpressionSelector::TagGroup(std::string_view tagId) {
  const std::size_t dot = tagId.find('.');
  return dot == 0 ? tagId : tagId.substr(0, dot);
}

bool FaceExpressionSelector::MatchesEventTags(const Entry& entry, std::span<const std::string_view> eventTags) {
  // Every event must pass on its own. Against "damage.fire", an entry with only "damage.electric"
  // fails, one with only "emotion.fear" passes because it has no damage tag, and one with both
  // damage tags passes because the exact one is among them.
  return std::all_of(eventTags.begin(), eventTags.end(), [&](std::string_view event) {
    const auto isOfGroup = [&](const std::string& tag) { return TagGroup(tag) == TagGroup(event); };
    return event.empty() || std::none_of(entry.tagIds.begin(), entry.tagIds.end(), isOfGroup) ||
           std::find(entry.tagIds.begin(), entry.tagIds.end(), event) != entry.tagIds.end();
  });
}

FaceSelectionResult FaceExpressionSelector::Select(const FaceExpressionLibrary* library,
                                                   const FaceIdentityProfile* identity, const FaceSelectionRule* rule,
                                                   const FaceSelectionQuery& query, FaceSelectionRandom& random) {
  if (!library || !identity) return {};
  std::vector<const Entry*> candidates;
  std::vector<float> weights;
  for (const Entry& entry : library->entries) {
    if (entry.identity.get() != identity || !Shares(entry.usages, query.context) ||
        (rule && !rule->Accepts(entry.tagIds)) || !MatchesEventTags(entry, query.eventTags))
      continue;
    const float weight =
        rule && query.personality ? rule->Weigh(entry.baseWeight, entry.tagIds, *query.personality) : entry.baseWeight;
    // Written as a negation so that NaN is dropped too; a base weight taken without a rule or a
    // personality has passed no check before this.
    if (!(weight > 0) || !std::isfinite(weight)) continue;
    candidates.push_back(&entry);
    weights.push_back(weight);
  }
  // The previous face loses its weight but keeps its place, so that both lists still share their
  // indexes. Weights 2, 1, 1 with the first shown before become 0, 1, 1. A sole candidate may
  // repeat.
  if (candidates.size() > 1)
    for (std::size_t i = 0; i < candidates.size(); ++i)
      if (candidates[i]->id == query.previousExpressionId) weights[i] = 0;

  const auto drawn = random.PickWeighted(weights);
  return drawn ? FaceSelectionResult{candidates[*drawn], FaceSelectionResultKind::Candidate, weights[*drawn]}
               : ResolveFallback(library, identity, query.context);
}

FaceSelectionResult FaceExpressionSelector::ResolveFallback(const FaceExpressionLibrary* library,
                                                            const FaceIdentityProfile* identity,
                                                            FaceUsageContext context) {
  // An id counts only if its entry belongs to this very identity object, so a fallback can't
  // borrow another identity's face.
  const auto own = [&](std::string_view id) {
    const Entry* entry = library->Find(id);
    return entry && entry->identity.get() == identity ? entry : nullptr;
  };
  if (const Entry* entry = own(identity->ResolveFallbackId(context)))
    return {entry, FaceSelectionResultKind::ContextFallback};
  // Comes before the base expression, which is therefore reached only by identities that don't
  // allow the legacy face.
  if (identity->allowLegacyFallback) return {nullptr, FaceSelectionResultKind::LegacyFallback};
  if (const Entry* entry = own(identity->baseExpressionId)) return {entry, FaceSelectionResultKind::BaseExpression};
  return {};
}

}  // namespace Doduva
