/*
 * Chooses a voice line for a speaker by suitability first and by chance second. Rate rejects lines
 * that do not fit the situation, the rule or the voice, and gives the others a tier and a weight.
 * Select keeps only the best tier that occurs and draws from it by weight. Nothing is remembered
 * between calls: the caller passes in the previous id and the source of chance.
 */
#include "game/sound/speech/VoiceLineSelector.h"

#include <cmath>

#include "game/people/face/choice/FaceSelectionRandom.h"
#include "game/sound/speech/VoiceEmotionGroup.h"
#include "game/sound/speech/VoiceSelectionPolicy.h"

namespace Doduva {

namespace {
using Kinds = std::vector<Emotion::EmotionKind>;

// A line for Scared is Exact for somebody scared, Group for somebody in Panic, since both belong
// to Fear, and None for somebody happy. Exact is tested first, as a kind is also in its own group.
VoiceSelectionTier TierOf(const Kinds& emotions, Emotion::EmotionKind felt) {
  if (emotions.empty()) return VoiceSelectionTier::Any;
  if (std::find(emotions.begin(), emotions.end(), felt) != emotions.end()) return VoiceSelectionTier::Exact;
  const bool isAlike = std::any_of(emotions.begin(), emotions.end(), [&](Emotion::EmotionKind kind) {
    return VoiceEmotionGroups::GroupOf(kind) == VoiceEmotionGroups::GroupOf(felt);
  });
  return isAlike ? VoiceSelectionTier::Group : VoiceSelectionTier::None;
}
}  // namespace

VoiceSelectionResult VoiceLineSelector::Rate(const VoiceLineLibrary::Entry& entry, const VoiceSelectionRule& rule,
                                             FaceUsageContext context, const Speaker& speaker) {
  // An empty result, with a null entry, means rejected; Select tests for just that.
  if (!entry.clip || !entry.MayBeUsedFor(context) || !rule.Accepts(entry.tagIds)) return {};
  if (!entry.voice.empty() && entry.voice != speaker.voice) return {};
  const VoiceSelectionTier tier = TierOf(entry.emotions, speaker.emotion);
  const float weight = rule.Weigh(entry.baseWeight, entry.tagIds, speaker.personality);
  // A weight of 0 is out even where the rule's minWeight is 0.
  if (tier == VoiceSelectionTier::None || weight <= 0 || weight < rule.minWeight) return {};
  return {&entry, tier, weight};
}

VoiceSelectionResult VoiceLineSelector::Select(const VoiceLineLibrary& library, const VoiceSelectionRule& rule,
                                               FaceUsageContext context, const Speaker& speaker,
                                               std::string_view previousId, FaceSelectionRandom& random) {
  std::vector<VoiceSelectionResult> candidates;
  for (const VoiceLineLibrary::Entry& entry : library.entries) {
    const VoiceSelectionResult rated = Rate(entry, rule, context, speaker);
    // Lower tiers are better, Exact being 1 and Any 3. All candidates share one tier, so the first
    // stands for the rest; a better line empties the list before it joins.
    if (!rated.entry || (!candidates.empty() && rated.tier > candidates.front().tier)) continue;
    if (!candidates.empty() && rated.tier < candidates.front().tier) candidates.clear();
    candidates.push_back(rated);
  }
  // A lone candidate stays even if it was said last: repeating it is preferred to silence.
  if (candidates.size() > 1 && !previousId.empty())
    std::erase_if(candidates, [&](const auto& one) { return one.entry->id == previousId; });

  float sum = 0;
  for (const auto& candidate : candidates) sum += candidate.weight;
  // An empty list also ends here, with a sum of 0, so back() below has something to return.
  if (!(sum > 0) || !std::isfinite(sum)) return {};
  // Weights 1 and 3 with a draw of 0.5 give 2: the running total passes it at the second line,
  // which therefore comes up three times as often.
  const float drawn = random.Next01() * sum;
  float total = 0;
  for (const auto& candidate : candidates)
    if ((total += candidate.weight) > drawn) return candidate;
  // Reached only when the draw is not below the running total at the end, as rounding can cause.
  return candidates.back();
}

}  // namespace Doduva
