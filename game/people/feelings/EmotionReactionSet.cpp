/*
 * Finds the rule for a stimulus and the look of a feeling in an asset's lists. Both searches run
 * from the front, so a later entry of the same kind is never reached.
 */
#include "game/people/feelings/EmotionReactionSet.h"

#include "engine/sound/Sound.h"

namespace Doduva::Emotion {

ASSET(EmotionReactionSet);

namespace {
template <class T, class Kind>
const T* First(const std::vector<T>& list, Kind kind) {
  const auto found = std::find_if(list.begin(), list.end(), [&](const T& one) { return one.kind == kind; });
  // Points into the asset's own vector, so it is good until that list changes.
  return found == list.end() ? nullptr : &*found;
}
}  // namespace

const EmotionReactionSet::StimulusRule* EmotionReactionSet::GetRule(EmotionStimulusKind kind) const {
  return First(rules, kind);
}
const EmotionReactionSet::EmotionPresentation* EmotionReactionSet::GetPresentation(EmotionKind kind) const {
  return First(presentations, kind);
}

}  // namespace Doduva::Emotion
