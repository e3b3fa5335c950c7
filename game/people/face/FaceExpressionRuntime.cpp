/*
 * Keeps the current face of each layer and works out which is uppermost. A draw hands the selector
 * the context's rule, the character, the event's tags and the last candidate of that context; the
 * result is stored in its layer. Shows wraps a change and reports whether the visible selection
 * differs, so that the caller knows whether to touch the face. Effects form a list above the four
 * single layers. All draws share one random stream, so their order affects later results.
 */
#include "game/people/face/FaceExpressionRuntime.h"

#include "engine/core/EnumNames.h"
#include "game/people/face/FaceExpressionSettings.h"
#include "game/people/face/choice/FaceIdentityProfile.h"
#include "game/people/face/choice/FaceSelectionPolicy.h"

namespace Doduva {

FaceExpressionRuntime::FaceExpressionRuntime(std::shared_ptr<const FaceExpressionSettings> settings,
                                             std::shared_ptr<const FaceIdentityProfile> identity, std::uint32_t seed)
    : settings_(std::move(settings)), identity_(std::move(identity)), random_(seed) {}

// Personality, random stream and nextRequest_ stay, so the number of a forgotten effect cannot
// match a later one.
void FaceExpressionRuntime::Reset() {
  lastByContext_.clear();
  effects_.clear();
  for (auto* layer : {&bound_, &binding_, &emotion_, &normal_}) layer->reset();
  normalHoldUntil_ = Infinity;
}

// ---- What shows --------------------------------------------------------------------------------

const FaceExpressionRuntime::Selection& FaceExpressionRuntime::Top() const {
  // Returned when no layer is filled: its defaults mean keep the current face, on Layer::Normal.
  static const Selection none;
  if (!effects_.empty()) return effects_.back().selection;
  for (const auto* layer : {&bound_, &binding_, &emotion_, &normal_})
    if (*layer) return **layer;
  return none;
}

template <class Change>
bool FaceExpressionRuntime::Shows(Change change) {
  // A copy, since Top returns a reference into the layers that change() may overwrite. The
  // comparison covers all fields, so the same entry on another layer counts as a change.
  const Selection before = Top();
  change();
  return !(Top() == before);
}

const FaceSelectionRule* FaceExpressionRuntime::RuleFor(FaceUsageContext context) const {
  return settings_->policy ? settings_->policy->Resolve(context) : nullptr;
}

FaceExpressionRuntime::Selection FaceExpressionRuntime::Draw(FaceUsageContext context, Layer layer, Tags eventTags,
                                                             ExpressionType type) {
  const FaceSelectionResult drawn =
      FaceExpressionSelector::Select(settings_->library.get(), identity_.get(), RuleFor(context),
                                     {context, personality_, eventTags, lastByContext_[context]}, random_);
  // Fallbacks aren't remembered, so the last real candidate stays on record for the selector.
  if (drawn.kind == FaceSelectionResultKind::Candidate) lastByContext_[context] = drawn.entry->id;
  return {drawn.entry, type, drawn.kind, context, layer};
}

// ---- The layers --------------------------------------------------------------------------------

bool FaceExpressionRuntime::SelectNormal(ExpressionType type, float now) {
  using enum FaceUsageContext;
  const FaceSelectionRule* rule = RuleFor(Normal);
  const bool isGiven = type != ExpressionType::Normal;
  // With holdSeconds 4 at now 10 the next change falls due between 14 and 16. A given type, or a
  // rule without refresh, leaves Infinity and so no change.
  const bool changes = !isGiven && rule && rule->refreshNormalAfterHold && rule->holdSeconds > 0;
  // Neighbours change at other times.
  normalHoldUntil_ = changes ? now + rule->holdSeconds * Lerp(1, 1.5f, random_.Next01()) : Infinity;
  return Shows([&] {
    normal_ = isGiven ? Selection{nullptr, type, FaceSelectionResultKind::LegacyFallback, Normal}
                      : Draw(Normal, Layer::Normal, {}, type);
  });
}

bool FaceExpressionRuntime::SetEmotion(Tags tags, ExpressionType type, float now) {
  return Shows([&] {
    if (!tags.empty())
      emotion_ = Draw(FaceUsageContext::EmotionChanged, Layer::Emotion, tags, type);
    else {
      // Emptied before the outer Shows compares, so its answer covers leaving the emotion and the
      // new resting face together; SelectNormal's own answer isn't needed.
      emotion_.reset();
      SelectNormal(type, now);
    }
  });
}

void FaceExpressionRuntime::SetBinding(Tags reactionTags, ExpressionType type) {
  binding_ = Draw(FaceUsageContext::Binding, Layer::Binding, reactionTags, type);
}

void FaceExpressionRuntime::SetBound(Tags reactionTags, ExpressionType type) {
  bound_ = Draw(FaceUsageContext::Bound, Layer::Bound, reactionTags, type);
}

int FaceExpressionRuntime::BeginEffect(std::string_view damageTag, ExpressionType type) {
  effects_.push_back({nextRequest_, Draw(FaceUsageContext::Damage, Layer::Effect, {&damageTag, 1}, type)});
  // Numbers start at 1, which leaves 0 free for callers that have no request.
  return nextRequest_++;
}

bool FaceExpressionRuntime::EndEffect(int request) {
  // Ending an effect beneath the latest, or an unknown number, changes nothing visible and gives
  // false.
  return Shows([&] { std::erase_if(effects_, [&](const Effect& effect) { return effect.request == request; }); });
}

bool FaceExpressionRuntime::ShouldRefreshNormal(float now) const {
  // The hold runs on while another layer covers the normal one, so a refresh may be due as soon as
  // that goes. normal_ is tested because an empty Top also reports Layer::Normal.
  return normal_ && now >= normalHoldUntil_ && Top().layer == Layer::Normal;
}

// ---- Other choices -----------------------------------------------------------------------------

float FaceExpressionRuntime::ComputeTagWeight(FaceUsageContext context, Tags tags) const {
  const FaceSelectionRule* rule = RuleFor(context);
  return rule && personality_ ? rule->Weigh(1, {tags.begin(), tags.end()}, *personality_) : 1;
}

int FaceExpressionRuntime::PickWeightedIndex(std::span<const float> weights) {
  return static_cast<int>(random_.PickWeighted(weights).value_or(0));
}

// ---- For logs ----------------------------------------------------------------------------------

std::string FaceExpressionRuntime::Selection::Text() const {
  const std::string shown = entry ? entry->id : IsLegacy() ? fmt::format("legacy:{}", ToText(legacyType)) : "keep";
  return fmt::format("{0}/{1}={2}({3})", ToText(layer), ToText(context), shown, ToText(kind));
}

std::string FaceExpressionRuntime::Describe() const {
  const std::string personality =
      personality_ ? fmt::format("({0:.2f},{1:.2f})", personality_->courage, personality_->sensitivity) : "none";
  return fmt::format("identity={} personality={} top={} effects={}", identity_ ? identity_->id : "none", personality,
                     Top().Text(), effects_.size());
}

}  // namespace Doduva
