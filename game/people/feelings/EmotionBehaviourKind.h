// What people do with their whole body when they feel something. Levels and enemies list what they never do.
#pragma once

namespace Doduva::Emotion {

enum class EmotionBehaviourKind : int {  // bits of a set
  None = 0,
  Flee = 1,
  Cower = 2,
  Taunt = 4,
  Composed = 8,
  Stance = 16,  // the fighting stance in place of the idle one
};

}  // namespace Doduva::Emotion
