/*
 * Looks faces up by type and derives the other side of a face by mirroring.
 */
#include "game/people/face/FaceExpressionSet.h"

namespace Doduva {

ASSET(FaceExpressionSet);

const FaceExpression* FaceExpressionSet::Find(ExpressionType type) const {
  // Searched from the back, so a later entry overrides an earlier one of the same type.
  const auto found = std::find_if(expressions.rbegin(), expressions.rend(),
                                  [&](const FaceExpression& one) { return one.type == type; });
  return found == expressions.rend() ? nullptr : &*found;
}

FaceExpression::Side FaceExpression::Side::Mirrored() const {
  // Mirrors across x: a turn of (10, 20, 5) becomes (10, -20, -5).
  constexpr Vec3 place{-1, 1, 1}, turn{1, -1, -1};
  FaceExpressionSide other = *this;
  for (Vec3* position : {&other.eyeBrowPos, &other.eyePos}) *position *= place;
  other.eyeBrowScale.x = -eyeBrowScale.x;  // brows are mirrored themselves
  for (Vec3* rotation : {&other.eyeBrowRot, &other.eyeRot, &other.upperLidRot, &other.lowerLidRot}) *rotation *= turn;
  return other;
}

}  // namespace Doduva
