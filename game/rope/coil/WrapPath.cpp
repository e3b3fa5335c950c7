/*
 * Gives the cord's points and directions round a target by side and by cord length s from the hit.
 * Eval and Tangent choose between a vertical loop, a tangle and a helix. The helix is worked out
 * from the current surface at each call, while loops and tangles stay as they were laid and are
 * carried after the surface, or by a live skin where it has an answer. The floor, skin and radius
 * follow are taken only once the loop or tangle they belong to is set.
 */
#include "game/rope/coil/WrapPath.h"

#include <cmath>

namespace Doduva::Bola::Sim {

using namespace Engine;

WrapPath::WrapPath(const CylinderSurface& surface, Vec3 u, Vec3 v, float zHit, float ropeRadius)
    : surface(surface), u(u), v(v), zHit(zHit), ropeRadius(ropeRadius) {}

float WrapPath::WrapRadiusAt(float z) const {
  // Radius of the cord's centre line. A strongly negative radiusOffset can't pull it through the
  // axis: 0.15 + 0.005 - 0.2 is held at 0.005.
  return std::max(ropeRadius, surface.RadiusAt(z) + ropeRadius + radiusOffset);
}

float WrapPath::WrapRadiusAt(float z, Vec3 radialDirection) const {
  return std::max(ropeRadius, surface.RadiusAt(z, radialDirection) + ropeRadius + radiusOffset);
}

float WrapPath::ZAt(int side, float s) const {
  // Loops and tangles have no formula for z, so their point is projected on the axis. On the helix
  // this is the plain height, without the jitter and tilt that Eval adds.
  return IsLoop() || InBlendTangle(side, s) ? surface.AxialCoord(Eval(side, s)) : HelixZ(side, s);
}

Vec3 WrapPath::Eval(int side, float s) const {
  if (IsLoop()) return EvalLoop(side, s);
  return InBlendTangle(side, s) ? EvalTangle(side, s) : EvalHelix(side, s);
}

Vec3 WrapPath::Tangent(int side, float s) const {
  if (IsLoop()) return LoopTangent(side, s);
  return InBlendTangle(side, s) ? TangleTangent(side, s) : HelixTangent(side, s);
}

float WrapPath::Wobble(float theta, float seed, float shift) {
  // The weights add up to 1, so the result stays within -1 and 1. It depends on the arguments
  // alone, and a turn keeps its shape from call to call; the shifts give angle, height and radius
  // different waves from one seed.
  return 0.6f * std::sin(seed + 0.7f * theta + shift) + 0.4f * std::sin(1.7f * seed + 1.3f * theta + 1.3f + shift);
}

int WrapPath::BakeSamples(int side, float sEnd, std::span<Vec3> buffer, float dThetaDeg) const {
  if (buffer.empty() || sEnd < 0) return 0;
  // An angle step as cord length: 15° at 0.2 m per radian is about 0.052 m. The lower bound keeps
  // the loop moving when either is zero.
  const float step = std::max(cordPerRadian[side] * dThetaDeg * DegToRad, 1e-4f);
  std::size_t count = 0;
  // Holds one place free for the exact end, so a short buffer still reaches sEnd, with a longer
  // last piece.
  for (float s = 0; s < sEnd && count + 1 < buffer.size(); s += step) buffer[count++] = Eval(side, s);
  buffer[count++] = Eval(side, sEnd);
  return static_cast<int>(count);
}

void WrapPath::RebindSurface(const CylinderSurface& moved) {
  surface = moved;
  // Keeps angle 0 where it was as far as the new axis allows. If u now lies along the axis, v
  // takes over; if neither has a part across, both stay.
  const Vec3 uAcross = DirectionOr(ProjectOnPlane(u, surface.axis), Zero);
  const Vec3 across = uAcross != Zero ? uAcross : DirectionOr(ProjectOnPlane(v, surface.axis), Zero);
  if (across == Zero) return;
  u = across;
  v = Cross(surface.axis, across);
}

// ---- Helix -----------------------------------------------------------------------------------

float WrapPath::ClampToSurface(float z) const { return Clamp(z, ropeRadius, surface.height - ropeRadius); }

float WrapPath::HelixZ(int side, float s) const {
  // The two sides start at the same point; past the ramp they lie side by side.
  const float ramp = RampLength() > 1e-6f ? std::min(s / RampLength(), 1.0f) : 1.0f;
  // Radians turned times pitch, plus one rope radius gained over the ramp. With opposite zeta the
  // sides end up two rope radii further apart, and so don't lie in each other.
  return ClampToSurface(zHit + zeta[side] * (s / cordPerRadian[side] * pitch[side] + ramp * ropeRadius));
}

// How much higher the turns lie toward their high side; level at the hit and after a full turn.
float WrapPath::TurnTiltOffset(int side, float s, float theta) const {
  const float swing = turnTiltTan * WrapRadius();
  const float capped = turnTiltMaxSwing > 0 ? std::min(swing, turnTiltMaxSwing) : swing;
  // The sine is 0 at the hit, 1 after half a turn and 0 again after a full one; the cosine is
  // greatest at turnTiltAz.
  return std::cos(theta - turnTiltAz) * std::sin(0.5f * s / cordPerRadian[side]) * capped;
}

Vec3 WrapPath::EvalHelix(int side, float s) const {
  float theta = ThetaAt(side, s), z = HelixZ(side, s);
  // Comes first, so that height, tilt and radius go by the shifted angle.
  if (jitterPhaseRad > 0) theta += jitterPhaseRad * Wobble(theta, jitterSeed, 0.0f);
  if (jitterPitchFrac > 0) z += jitterPitchFrac * pitch[side] * Wobble(theta, jitterSeed, 2.1f);
  if (turnTiltTan > 0) z += TurnTiltOffset(side, s, theta);
  // HelixZ clamped before jitter and tilt were added, which can carry z past the ends again.
  z = ClampToSurface(z);

  const Vec3 outward = u * std::cos(theta) + v * std::sin(theta);
  // Read at the final height and angle, so the cord lies on the contour where it really is.
  float radius = WrapRadiusAt(z, outward);
  if (jitterRadius > 0) radius = std::max(ropeRadius, radius + jitterRadius * Wobble(theta, jitterSeed, 4.2f));
  return surface.AxisPointAt(z) + outward * radius;
}

Vec3 WrapPath::HelixTangent(int side, float s) const {
  const float theta = ThetaAt(side, s);
  // Slope of the even helix; ramp, jitter and tilt are left out.
  const Vec3 around = (v * std::cos(theta) - u * std::sin(theta)) * (sigma[side] * WrapRadius());
  const Vec3 along = surface.axis * (zeta[side] * pitch[side]);
  const Vec3 tangent = Normalize((around + along) / cordPerRadian[side]);
  return tangent != Zero ? tangent : surface.axis;
}

// ---- Vertical loop ---------------------------------------------------------------------------

void WrapPath::SetLoop(VerticalLoopPath loop, Vec3 spinAxis) {
  loop_ = std::move(loop);
  loopSpinAxis_ = spinAxis;
  // The surface must be the one the loop was laid on, since later movement is measured from here.
  loopPlace_ = {surface.basePoint, surface.axis};
}

void WrapPath::RefitLoop(std::shared_ptr<const VerticalLoopSection> section) {
  if (!loop_ || !section) return;
  // Refers into loop_, so everything needed from it is read before SetLoop replaces it.
  const VerticalLoopPath& old = *loop_;
  // The old start is first carried to where the body is now; the new loop begins at the nearest
  // point of its section.
  const Vec3 start = section->frame.ToLocal(loopPlace_.Follow(old.Eval(SideA, 0), surface));
  const float perimeter = section->Perimeter();
  // Each side is cut to one round: 3 m on a perimeter of 2.6 m becomes 2.6 m.
  VerticalLoopPath refitted(section, section->NearestArc({start.x, start.y}), old.sign,
                            Clamp(old.LoopSMax(SideA), 0.0f, perimeter), Clamp(old.LoopSMax(SideB), 0.0f, perimeter));
  refitted.tangleSagWorld = old.tangleSagWorld;
  if (old.tanglePlan) {
    const auto lengthOf = [](const VerticalLoopTangle* tangle) { return tangle ? tangle->NominalLength() : -1.0f; };
    refitted.AttachTangle(old.tanglePlan, lengthOf(old.TangleOf(SideA)), lengthOf(old.TangleOf(SideB)));
  }
  const Vec3 spinAxis = section->frame.lateral * refitted.sign;
  // The skin belonged to the old loop; points follow the surface until SetLiveSkin brings a new
  // one.
  liveSkin_.reset();
  SetLoop(std::move(refitted), spinAxis);
}

Vec3 WrapPath::LoopSpinAxisFollowed() const {
  constexpr int Torso = 1;
  const auto turned = liveSkin_ ? liveSkin_->TryGetDelta(Torso) : std::nullopt;
  return turned.value_or(loopPlace_.TurnTo(surface)) * loopSpinAxis_;
}

void WrapPath::SetLoopFloor(float minCenterY) {
  // NaN leaves the floor as it was.
  if (IsLoop() && !std::isnan(minCenterY)) loopFloorY_ = minCenterY;
}

void WrapPath::SetLiveSkin(std::shared_ptr<VerticalLoopLiveSkin> skin) {
  // Without a loop or blend frame the skin is dropped, so this call has to come after theirs.
  liveSkin_ = IsLoop() || blendFrame_ ? std::move(skin) : nullptr;
}

Vec3 WrapPath::EvalLoop(int side, float s) const {
  const auto skinned = liveSkin_ ? liveSkin_->TryEval(side, s) : std::nullopt;
  Vec3 point = skinned ? *skinned : loopPlace_.Follow(loop_->Eval(side, s), surface);
  // Applied last, to skinned and carried points alike.
  point.y = std::max(point.y, loopFloorY_);
  return point;
}

Vec3 WrapPath::LoopTangent(int side, float s) const {
  const Vec3 rest = loop_->Tangent(side, s);
  const auto turned = liveSkin_ ? liveSkin_->TryRotate(side, s, rest) : std::nullopt;
  return turned ? *turned : loopPlace_.TurnTo(surface) * rest;
}

// ---- Tangles of a tilt blend -----------------------------------------------------------------

void WrapPath::AttachBlendTangle(std::shared_ptr<const VerticalLoopSection> frame,
                                 std::array<std::shared_ptr<const VerticalLoopTangle>, 2> tangles, float dangleReserve,
                                 const VerticalLoopTanglePlan& plan, bool catches) {
  if (!frame || (!tangles[SideA] && !tangles[SideB])) return;
  blendFrame_ = std::move(frame);
  blendTangles_ = std::move(tangles);
  blendPlan_ = plan;
  blendCatches_ = catches;
  // Saved before the tangles lengthen sMax. A second call would take the lengthened value for the
  // helix's.
  helixSMax_ = sMax;
  for (int side : {SideA, SideB}) {
    if (!blendTangles_[side]) continue;
    // With sMax 2.0, a tangle of 0.5 and a reserve of 0.3, sMax becomes 2.5 and sideLength at
    // least 2.8.
    sMax[side] += blendTangles_[side]->NominalLength();
    sideLength[side] = std::max(sideLength[side], sMax[side] + dangleReserve);
  }
  blendPlace_ = {surface.basePoint, surface.axis};
  blendZHit_ = zHit;
}

void WrapPath::EnableBlendRadiusFollow() {
  // A plain copy would share rows that the owner may rewrite, and the growth since then would be
  // lost.
  if (blendFrame_) blendSurface_ = surface.Snapshot();
}

Vec3 WrapPath::EvalTangle(int side, float s) const {
  if (liveSkin_) {
    if (const auto skinned = liveSkin_->TryEval(side, s)) return *skinned;
  }
  const Vec3 rest = blendFrame_->frame.ToWorld(blendTangles_[side]->EvalLocal(TangleArc(side, s)));
  const Vec3 followed = BlendFollow(rest);
  if (!blendSurface_) return followed;

  // Out or in by as much as the surface has grown or shrunk there.
  const float z = blendSurface_->AxialCoord(rest), distance = blendSurface_->DistanceToAxis(rest);
  // Too near the axis there is no outward direction to move in.
  if (distance < 1e-5f) return followed;
  const Vec3 outward = (rest - blendSurface_->AxisPointAt(z)) / distance;
  const Vec3 outwardNow = blendPlace_.TurnTo(surface) * outward;
  // If the radius there went from 0.20 to 0.17, a point 0.26 from the axis is drawn in to 0.23,
  // plus radiusOffset.
  const float grown = surface.RadiusAt(z, outwardNow) - blendSurface_->RadiusAt(z, outward) + radiusOffset;
  return followed + outwardNow * (std::max(ropeRadius, distance + grown) - distance);
}

Vec3 WrapPath::TangleTangent(int side, float s) const {
  const Vec3 rest = blendFrame_->frame.DirectionToWorld(blendTangles_[side]->TangentLocal(TangleArc(side, s)));
  const auto skinned = liveSkin_ ? liveSkin_->TryRotate(side, s, rest) : std::nullopt;
  const Vec3 tangent = Normalize(skinned ? *skinned : blendPlace_.TurnTo(surface) * rest);
  return tangent != Zero ? tangent : surface.axis;
}

Vec3 WrapPath::BlendFollow(Vec3 point) const {
  // Besides the body's movement, the tangle slides along the axis with the hit height: zHit from
  // 0.90 to 0.85 lowers it by 0.05.
  return blendPlace_.Follow(point, surface) + surface.axis * (zHit - blendZHit_);
}

}  // namespace Doduva::Bola::Sim
