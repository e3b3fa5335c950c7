// What a face shows, as the tags that expressions and reactions are chosen by: a group, a dot and a name.
#pragma once

#include <string>
#include <string_view>

#include <fmt/format.h>

#include "engine/core/EnumNames.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/feelings/EmotionKind.h"

namespace Doduva {

class FaceEmotionTags {
 public:
  static constexpr std::string_view Anger = "emotion.anger", Fear = "emotion.fear", Sadness = "emotion.sadness",
                                    Joy = "emotion.joy", Curiosity = "emotion.curiosity";
  static constexpr std::string_view DamageFire = "damage.fire", DamageElectric = "damage.electric",
                                    DamageMagnet = "damage.magnet", DamageFall = "damage.fall";
  static constexpr std::string_view ReactionStruggle = "reaction.struggle", ReactionGlare = "reaction.glare";

  // "mood.Scared": tells fright from worry, which both show fear.
  static std::string MoodOf(Emotion::EmotionKind kind) { return fmt::format("mood.{}", ToText(kind)); }
  // Empty for what shows no feeling.
  static constexpr std::string_view FromEmotionKind(Emotion::EmotionKind kind) {
    switch (kind) {
      using enum Emotion::EmotionKind;
      case Happy:
      case Excited:
      case Smug:
        return Joy;
      case Curious:
        return Curiosity;
      case Anxious:
      case Scared:
      case Panic:
        return Fear;
      case Angry:
        return Anger;
      case Sad:
        return Sadness;
      default:
        return {};
    }
  }
  static constexpr std::string_view FromLegacyExpression(ExpressionType type) {
    switch (type) {
      using enum ExpressionType;
      case Shocked:
      case Anxious:
      case Terrified:
        return Fear;
      case ExpressionType::Sad:
        return Sadness;
      case Angry:
      case buchigire:
        return Anger;
      case Smile:
      case Gorbun_Uhyo:
      case Smug:
        return Joy;
      case Curious:
        return Curiosity;
      default:
        return {};
    }
  }
};

}  // namespace Doduva
