/*
 * Copies chosen parts of one face onto another, field by field, so that a face can be put together
 * from several.
 */
#include "game/people/face/FaceExpressionPartMask.h"

namespace Doduva {

bool FaceExpressionPoseUtility::ApplyParts(const FaceExpression& source, FaceExpression& target,
                                           FaceExpressionPartMask parts) {
  using Side = FaceExpression::Side;
  using enum FaceExpressionPartMask;
  if (target.isLocked || parts == None) return false;
  // Right bits sit one place above their left partners, so a shift by side finds them: LeftBrow 16
  // << 1 = 32, RightBrow.
  const auto has = [&](FaceExpressionPartMask part, int side = 0) {
    return (static_cast<int>(parts) & (static_cast<int>(part) << side)) != 0;
  };
  // Must come before the loop: it fills the optional right half that is dereferenced there, from a
  // target whose left half is still unchanged.
  target.right = target.SideOf(1);
  for (const int side : {0, 1}) {
    Side& half = side == 0 ? target.left : *target.right;
    const Side from = source.SideOf(side);
    const auto copy = [&](auto... fields) { ((half.*fields = from.*fields), ...); };
    if (has(LeftEyePlacement, side)) copy(&Side::eyePos, &Side::eyeRot, &Side::eyeBallRot);
    if (has(LeftEyeSize, side)) copy(&Side::eyeScale);
    if (has(LeftBrow, side)) copy(&Side::eyeBrowPos, &Side::eyeBrowRot, &Side::eyeBrowScale);
    if (has(LeftLids, side)) copy(&Side::upperLidRot, &Side::lowerLidRot);
  }
  if (has(MouthPlacement)) {
    target.mouthPos = source.mouthPos;
    target.mouthRot = source.mouthRot;
  }
  if (has(MouthShape)) {
    target.mouthScale = source.mouthScale;
    target.mouthBlendShapes = source.mouthBlendShapes;
  }
  return true;
}

}  // namespace Doduva
