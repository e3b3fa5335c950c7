// What a person is going through, as far as its face and its voice are concerned. May be combined.
#pragma once

#include <algorithm>
#include <vector>

#include "game/Names.h"

namespace Doduva {

enum class FaceUsageContext : int {
  None = 0,
  Normal = 1,
  EmotionChanged = 2,
  Binding = 4,  // a bola winds round it
  Bound = 8,
  Damage = 16  // fire, electricity, magnetism, a fall
};

constexpr FaceUsageContext operator|(FaceUsageContext a, FaceUsageContext b) {
  return static_cast<FaceUsageContext>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Shares(FaceUsageContext a, FaceUsageContext b) {
  return (static_cast<int>(a) & static_cast<int>(b)) != 0;
}
inline bool Shares(const std::vector<FaceUsageContext>& several, FaceUsageContext context) {
  return std::any_of(several.begin(), several.end(), [&](FaceUsageContext one) { return Shares(one, context); });
}

}  // namespace Doduva
