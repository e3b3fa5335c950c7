// A face that somebody can make: how brows, eyes, lids and mouth stand. What a record leaves out is as in People/Face.
#pragma once

#include <optional>
#include <vector>

#include "engine/core/Fields.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"

namespace Doduva {

// One half of the face. Metres, and Euler degrees, in the space of the part's parent.
struct FaceExpressionSide {
  Vec3 eyeBrowPos{-0.06f, 0.108f, 0.122f}, eyeBrowRot{-32, -24, 4};
  Vec3 eyeBrowScale{};  // 0: brows keep their own
  Vec3 eyePos{-0.057f, 0.022f, 0.122f}, eyeRot{}, eyeScale{1, 1.12f, 1};
  Vec3 eyeBallRot{};
  Vec3 upperLidRot{298, 0, 0}, lowerLidRot{62, 0, 0};  // 360 and 0 are closed
  FIELDS(eyeBrowPos, eyeBrowRot, eyeBrowScale, eyePos, eyeRot, eyeScale, eyeBallRot, upperLidRot, lowerLidRot)

  FaceExpressionSide Mirrored() const;  // both eyes look the same way
};

struct FaceExpression {
  using Side = FaceExpressionSide;

  ExpressionType type = ExpressionType::Normal;
  std::vector<float> mouthBlendShapes;  // 0..100 for each shape of the mouth; those beyond the list stay as they are
  Vec3 mouthPos{}, mouthRot{};          // from where the mouth rests
  Vec3 mouthScale{};                    // 0: as it is
  Side left;
  std::optional<Side> right;  // as the left one unless given
  bool isLocked = false;      // authors have finished it: FaceExpressionParts leave it alone
  FIELDS(type, mouthBlendShapes, mouthPos, mouthRot, mouthScale, left, right, isLocked)

  Side SideOf(int side) const { return side == 0 ? left : right ? *right : left.Mirrored(); }  // 0 left, 1 right
};

}  // namespace Doduva
