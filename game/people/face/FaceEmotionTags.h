// Which feeling a face shows, as the tag that expressions and reactions are chosen by.
#pragma once

#include <string_view>

#include "game/Names.h"
#include "game/people/face/ExpressionType.h"

namespace Doduva {

class FaceEmotionTags {
 public:
  static std::string_view FromLegacyExpression(ExpressionType type) {  // empty when it shows none
    switch (type) {
      case ExpressionType::Shocked:
      case ExpressionType::Anxious:
      case ExpressionType::Terrified: return "emotion.fear";
      case ExpressionType::Sad: return "emotion.sadness";
      case ExpressionType::Angry:
      case ExpressionType::buchigire: return "emotion.anger";
      case ExpressionType::Smile:
      case ExpressionType::Gorbun_Uhyo:
      case ExpressionType::Smug: return "emotion.joy";
      case ExpressionType::Curious: return "emotion.curiosity";
      default: return {};
    }
  }
};

}  // namespace Doduva
