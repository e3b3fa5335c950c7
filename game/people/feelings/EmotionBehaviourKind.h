// What people do with their whole body when they feel something. Levels and people list what they never do.
#pragma once

#include <vector>

namespace Doduva::Emotion {

enum class EmotionBehaviourKind : int {  // bits of a set
  All = -1,
  None = 0,
  Flee = 1,
  Cower = 2,
  Taunt = 4,
  Composed = 8,
  Stance = 16,  // a pose in place of the idle one
};

constexpr EmotionBehaviourKind operator|(EmotionBehaviourKind a, EmotionBehaviourKind b) {
  return static_cast<EmotionBehaviourKind>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Contains(EmotionBehaviourKind set, EmotionBehaviourKind kind) {
  return (static_cast<int>(set) & static_cast<int>(kind)) != 0;
}
constexpr EmotionBehaviourKind Together(const std::vector<EmotionBehaviourKind>& kinds) {
  EmotionBehaviourKind set = EmotionBehaviourKind::None;
  for (const EmotionBehaviourKind kind : kinds) set = set | kind;
  return set;
}

}  // namespace Doduva::Emotion
