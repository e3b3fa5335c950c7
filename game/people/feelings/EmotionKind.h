// What somebody feels.
#pragma once

namespace Doduva::Emotion {

// EmotionMath::Classify turns a mood into exactly one of these. Unlike EmotionBehaviourKind, the
// values are no bits and can't be combined.
enum class EmotionKind : int {
  Neutral = 0,
  Happy = 1,
  Excited = 2,
  Curious = 3,
  Anxious = 4,
  Scared = 5,
  Panic = 6,
  Angry = 7,
  Sad = 8,
  Smug = 9,
  Composed = 10
};

}  // namespace Doduva::Emotion
