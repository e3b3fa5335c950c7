// Parts of an expression, for authors who put a face together out of others.
#pragma once

#include "game/Names.h"
#include "game/people/face/FaceExpression.h"

namespace Doduva {

enum class FaceExpressionPartMask : int {  // may be combined
  None = 0,
  LeftEyePlacement = 1,
  RightEyePlacement = 2,
  EyePlacement = 3,
  LeftEyeSize = 4,
  RightEyeSize = 8,
  EyeSize = 12,
  LeftBrow = 16,
  RightBrow = 32,
  Brows = 48,
  LeftLids = 64,
  RightLids = 128,
  Lids = 192,
  MouthPlacement = 256,
  MouthShape = 512,
  All = 1023
};
constexpr FaceExpressionPartMask operator|(FaceExpressionPartMask a, FaceExpressionPartMask b) {
  return static_cast<FaceExpressionPartMask>(static_cast<int>(a) | static_cast<int>(b));
}

class FaceExpressionPoseUtility {
 public:
  // False when there was nothing to copy, or the target is finished.
  static bool ApplyParts(const FaceExpression& source, FaceExpression& target, FaceExpressionPartMask parts);
};

}  // namespace Doduva
