/*
 * Solves the limb in two turns: the first opens or closes the middle joint until root and end are
 * as far apart as the target is, the second swings the whole limb onto the target. Bones of almost
 * no length give no turns.
 */
#include "game/people/body/TwoBoneIkMath.h"

namespace Doduva::ActiveRagdoll {

namespace {
constexpr float Nothing = 1e-8f;  // m² or m⁴

float AngleBetween(float cosine) { return std::acos(Clamp(cosine, -1.0f, 1.0f)); }

// Across the limb's own plane, or for a straight limb the plane of its upper bone and the hint.
Vec3 BendAxis(Vec3 upper, Vec3 lower, Vec3 poleHint) {
  Vec3 axis = Cross(upper, lower);
  if (LengthSquared(axis) < Nothing) axis = Cross(upper, poleHint);
  if (LengthSquared(axis) < Nothing) axis = Cross(upper, std::abs(Normalize(upper).y) < 0.9f ? Up : Right);
  return Normalize(axis);
}
}  // namespace

TwoBoneIkMath::Turns TwoBoneIkMath::Solve(Vec3 a, Vec3 b, Vec3 c, Vec3 target, Vec3 poleHint) {
  const Vec3 upper = a - b, lower = c - b, way = target - a;
  const float upperLength = Length(upper), lowerLength = Length(lower);
  if (upperLength < Eps || lowerLength < Eps) return {};

  const float present = AngleBetween(Dot(Normalize(upper), Normalize(lower)));
  // Kept just inside the limb's full length, so a target out of reach gives a nearly straight
  // limb.
  const float distance = Clamp(Length(way), Eps, upperLength + lowerLength - Eps);
  // Law of cosines: bones of 0.3 and 0.4 m and a distance of 0.5 m give 90°.
  const float wanted = AngleBetween((lowerLength * lowerLength + upperLength * upperLength - distance * distance) /
                                    (2 * upperLength * lowerLength));

  Turns turns;
  turns.lowerDelta = AngleAxis((wanted - present) * RadToDeg, BendAxis(upper, lower, poleHint));
  const Vec3 reach = turns.lowerDelta * lower - upper;
  if (LengthSquared(reach) >= Nothing && LengthSquared(way) >= Nothing) turns.upperDelta = FromToRotation(reach, way);
  return turns;
}

}  // namespace Doduva::ActiveRagdoll
