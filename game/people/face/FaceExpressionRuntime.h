// Which face of a library somebody makes at the moment. It rests, feels something, is wrapped up, lies there bound,
// burns: each layer has a face of its own, and the uppermost shows.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/face/choice/FaceExpressionSelector.h"
#include "game/people/face/choice/FaceSelectionRandom.h"

namespace Doduva {

class FaceExpressionSettings;

class FaceExpressionRuntime {
 public:
  using Tags = std::span<const std::string_view>;
  enum class Layer : int { Normal = 0, Emotion = 1, Binding = 2, Bound = 3, Effect = 4 };

  struct Selection {
    const FaceExpressionLibrary::Entry* entry = nullptr;
    ExpressionType legacyType = ExpressionType::Normal;  // for who has no other face
    FaceSelectionResultKind kind = FaceSelectionResultKind::KeepCurrent;
    FaceUsageContext context = FaceUsageContext::None;
    Layer layer = Layer::Normal;

    bool operator==(const Selection&) const = default;
    bool IsLegacy() const { return !entry && kind == FaceSelectionResultKind::LegacyFallback; }
    bool IsKeepCurrent() const { return !entry && !IsLegacy(); }
    std::string Text() const;
  };

  FaceExpressionRuntime(std::shared_ptr<const FaceExpressionSettings> settings,
                        std::shared_ptr<const FaceIdentityProfile> identity, std::uint32_t seed);

  void SetPersonality(std::optional<FacePersonality> personality) { personality_ = personality; }
  void Reset();  // forgets all that it has shown, not who it is

  // ---- Each draws a face; some say whether another one shows now. Times are s of one clock, that of the caller.
  bool SelectNormal(ExpressionType type, float now);           // other than Normal it is this one
  bool SetEmotion(Tags tags, ExpressionType type, float now);  // without tags it rests again
  void SetBinding(Tags reactionTags, ExpressionType type);     // for the rest of its life, as the next one
  void SetBound(Tags reactionTags, ExpressionType type);
  int BeginEffect(std::string_view damageTag,
                  ExpressionType type);  // the latest shows; gives the number to end it with
  bool EndEffect(int request);

  const Selection& Top() const;
  bool ShouldRefreshNormal(float now) const;  // it has rested with the same face for long enough

  // ---- For other choices that depend on its character
  float ComputeTagWeight(FaceUsageContext context, Tags tags) const;  // 1 without one
  int PickWeightedIndex(std::span<const float> weights);              // 0 when none is positive

  std::string Describe() const;

 private:
  struct Effect {
    int request;
    Selection selection;
  };
  const FaceSelectionRule* RuleFor(FaceUsageContext context) const;
  Selection Draw(FaceUsageContext context, Layer layer, Tags eventTags, ExpressionType type);
  template <class Change>
  bool Shows(Change change);

  std::shared_ptr<const FaceExpressionSettings> settings_;
  std::shared_ptr<const FaceIdentityProfile> identity_;
  FaceSelectionRandom random_;
  std::optional<FacePersonality> personality_;
  std::map<FaceUsageContext, std::string> lastByContext_;
  std::optional<Selection> normal_, emotion_, binding_, bound_;
  std::vector<Effect> effects_;  // oldest first
  int nextRequest_ = 1;
  float normalHoldUntil_ = Infinity;
};

}  // namespace Doduva
