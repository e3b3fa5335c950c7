/*
 * Builds the right-angled frame from which a bundle's rows measure their angles.
 */
#include "game/rope/coil/ClusterWrapFrame.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

ClusterWrapFrame::ClusterWrapFrame(Vec3 basePoint, Vec3 axis, float height, Vec3 refU, SharedRow zRows)
    : basePoint(basePoint), axis(DirectionOr(axis, Up)), height(height), zRows(std::move(zRows)) {
  Vec3 across = refU - this->axis * Dot(refU, this->axis);
  // A refU along the axis leaves nothing across; an axis along Right defeats the first substitute
  // too, so Forward is next.
  if (LengthSquared(across) < 1e-8f) across = Cross(this->axis, Right);
  if (LengthSquared(across) < 1e-8f) across = Cross(this->axis, Forward);
  this->refU = Normalize(across);
  refV = Cross(this->axis, this->refU);
}

}  // namespace Doduva::Bola::Sim
