// Feelings that sound alike. A line for one of them does for the others, too.
#pragma once

#include "game/Names.h"
#include "game/people/feelings/EmotionKind.h"

namespace Doduva {

enum class VoiceEmotionGroup : int { Any = 0, Calm = 1, Positive = 2, Fear = 3, Anger = 4, Sad = 5 };

class VoiceEmotionGroups {
 public:
  static constexpr VoiceEmotionGroup GroupOf(Emotion::EmotionKind kind) {
    using Kind = Emotion::EmotionKind;
    using Group = VoiceEmotionGroup;
    // There is no default case, so that compilers which check enum switches can warn of a kind
    // that is not listed.
    switch (kind) {
      case Kind::Neutral:
      case Kind::Curious:
      case Kind::Composed:
        return Group::Calm;
      case Kind::Happy:
      case Kind::Excited:
      case Kind::Smug:
        return Group::Positive;
      case Kind::Anxious:
      case Kind::Scared:
      case Kind::Panic:
        return Group::Fear;
      case Kind::Angry:
        return Group::Anger;
      case Kind::Sad:
        return Group::Sad;
    }
    // Reached only by values without a case. Two such kinds would share this group and so count as
    // alike in the selector's TierOf.
    return Group::Any;
  }
};

}  // namespace Doduva
