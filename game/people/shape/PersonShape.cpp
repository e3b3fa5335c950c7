// What a flying rope meets of a person, and what its coils then lie on.
#include "game/people/shape/PersonShape.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollBuilder.h"
#include "game/rope/coil/BodyCurveSurfaceMath.h"
#include "game/rope/coil/OrientedCylinderBuilder.h"
#include "game/rope/coil/WrapSurfaceQuery.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

using Sim::CylinderSurface;
using Sim::OrientedCylinderBuilder;

namespace {

constexpr float FallbackHeadBoneRatio = 0.861f;  // of the height, where the head's bone would be

// Between lines, 0..90.
float LineAngle(Vec3 direction, Vec3 axis) { return std::min(Angle(direction, axis), Angle(direction, -axis)); }

// Whoever leans a little is wound level, as the rope flies: rings that lean along rise behind a bowed head like a halo.
Vec3 Levelled(Vec3 axis) {
  constexpr float Little = 20, Much = 40;  // degrees
  const float lean = Angle(axis, Up);
  // The lean is dropped up to Little and caught up by Much, so the kept angle does not jump: 20
  // degrees become 0, 30 become (30 - 20) * 40 / 20 = 20, and from 40 on it stays as it is.
  const float kept = lean < Much ? std::max(lean - Little, 0.0f) * Much / (Much - Little) : lean;
  return Normalize(RotateTowards(Up, axis, kept * DegToRad, 0));
}

// halfHeight arrives in world size; scaling it here too would count the person's size twice.
OrientedCylinderBuilder::Limits LocalLimits(const BodyMeasures& body, float scale, float halfHeight) {
  return {halfHeight, body.orientedRadialMargin * scale, body.orientedRadiusMin * scale,
          body.orientedRadiusMax * scale};
}

}  // namespace

// ---- The flying rope ---------------------------------------------------------------------------

CylinderSurface PersonShape::GetHitSurface() {
  // Goes from the most particular shape to the plainest: a bent body, a cylinder along a leaning
  // one, then an upright one, which also serves when no axis can be told.
  if (const auto bent = TryBuildBodyCurveSurface(true)) return *bent;
  if (measures_.followBodyAxis) {
    const auto body = TryEstimateBodyAxis();
    if (body && Angle(body->axis, Up) >= uprightHitBelowTiltDeg) return BuildBodyAxisSurface(body->origin, body->axis);
  }
  return GetUprightHitSurface();
}

// Chooses much as GetHitSurface does, but asks IsBodyBent directly and builds only a frame, so
// with a whole body no rows or radius curves are measured.
HitLine PersonShape::GetHitLine() {
  if (!HasParts()) {
    const CylinderSurface body = GetHitSurface();
    return {body.basePoint, body.axis, body.height};
  }
  const auto line = TryEstimateBodyAxis();
  const auto isBent = [&](const WrapFxSettings& fx) {
    return fx.active && fx.wrapFxBodyCurveSurface && IsBodyBent(*BodyNodes(), *line, fx);
  };
  // line has to be tested first, because isBent dereferences it; the nodes need no test, since
  // HasParts() held above.
  const bool followsBody = line && ((measures_.followBodyAxis && Angle(line->axis, Up) >= uprightHitBelowTiltDeg) ||
                                    isBent(BolaLauncher::WrapFx()));
  const BodyFrame frame = followsBody ? BodyAxisFrame(line->origin, line->axis)
                                      : UprightFrame(PartPosition(PartId::Hips), PartPosition(PartId::Head),
                                                     PartPosition(PartId::LeftFoot), PartPosition(PartId::RightFoot));
  return {frame.basePoint, frame.axis, frame.height};
}

// Takes its points from the ragdoll's parts, else from the key bones under a physics root, else
// from the owner's place and the measured height alone.
CylinderSurface PersonShape::GetUprightHitSurface() {
  if (HasParts())
    return BuildSurface(UprightFrame(PartPosition(PartId::Hips), PartPosition(PartId::Head),
                                     PartPosition(PartId::LeftFoot), PartPosition(PartId::RightFoot)),
                        BindScale());
  const Controller* body = controller_ ? controller_.get() : Owner().Get<Controller>();
  if (const auto bones = ActiveRagdoll::ActiveRagdollBuilder::TryResolveKeyBones(body ? body->PhysicsRoot() : nullptr))
    return BuildSurface(UprightFrame(bones.hips->Position(), bones.head->Position(), bones.leftFoot->Position(),
                                     bones.rightFoot->Position()),
                        BindScale());

  // Nothing but a place in the scene, where the feet would be.
  const float scale = BindScale();
  BodyFrame frame;
  frame.basePoint = Owner().Position() + Owner().Rotation() * (measures_.positionOffset * scale);
  frame.bodyRight = BodyRightHorizontal();
  frame.height = frame.curveHeight =
      std::max(measures_.FallbackHeightEff() + measures_.TopExtendEff() + measures_.bottomExtend,
               2 * measures_.axialMargin) *
      scale;
  // With a height of 1.8 m and scale 1 the head's bone is taken to be 0.861 * 1.8 = 1.55 m above
  // the owner.
  ResolveSphereHeadZ(frame, Owner().Position() + Up * (FallbackHeadBoneRatio * measures_.FallbackHeightEff() * scale),
                     scale);
  return BuildSurface(frame, scale);
}

// Stands upright through the hips and reaches from the lower foot to the head, so a raised foot
// does not shorten it. A head far below the feet would make the height negative; two margins are
// the least.
PersonShape::BodyFrame PersonShape::UprightFrame(Vec3 hips, Vec3 head, Vec3 leftFoot, Vec3 rightFoot) const {
  const float scale = BindScale();
  const float bottom = std::min(leftFoot.y, rightFoot.y) - (measures_.axialMargin + measures_.bottomExtend) * scale;
  const float top = head.y + (measures_.axialMargin + measures_.TopExtendEff()) * scale;
  BodyFrame frame;
  frame.basePoint = Vec3(hips.x, bottom, hips.z) + Owner().Rotation() * (measures_.positionOffset * scale);
  frame.bodyRight = BodyRightHorizontal();
  frame.height = frame.curveHeight = std::max(top - bottom, 2 * measures_.axialMargin * scale);
  ResolveSphereHeadZ(frame, head, scale);
  return frame;
}

CylinderSurface PersonShape::BuildBodyAxisSurface(Vec3 origin, Vec3 axis) {
  return BuildSurface(BodyAxisFrame(origin, axis), BindScale());
}

// Heights are measured along the unit axis from origin and the base is laid out from there, so
// origin may be any point on the line, not just the feet. GetWrapSurfaceCore relies on that.
PersonShape::BodyFrame PersonShape::BodyAxisFrame(Vec3 origin, Vec3 axis) const {
  const float scale = BindScale();
  const Vec3 head = PartPosition(PartId::Head);
  const auto heightOf = [&](Vec3 point) { return Dot(point - origin, axis); };
  const float feet = std::min(heightOf(PartPosition(PartId::LeftFoot)), heightOf(PartPosition(PartId::RightFoot)));
  const float bottom = feet - (measures_.axialMargin + measures_.bottomExtend) * scale;
  const float top = heightOf(head) + (measures_.axialMargin + measures_.TopExtendEff()) * scale;
  const Vec3 right = BodyRightFromHips(axis);

  BodyFrame frame;
  // The offset follows the body here, not the owner's rotation: x to its right, y along the axis,
  // z along Cross(right, axis), which is Z when right is X and the axis Y.
  frame.basePoint = origin + axis * bottom +
                    (right * measures_.positionOffset.x + axis * measures_.positionOffset.y +
                     Cross(right, axis) * measures_.positionOffset.z) *
                        scale;
  frame.axis = axis;
  frame.bodyRight = right;
  frame.height = frame.curveHeight = std::max(top - bottom, 2 * measures_.axialMargin * scale);
  ResolveSphereHeadZ(frame, head, scale);
  return frame;
}

// The ball sits on the head's bone in every posture; the surface reaches over it.
void PersonShape::ResolveSphereHeadZ(BodyFrame& frame, Vec3 headPosition, float scale) const {
  // Has to come last in building a frame, since it reads basePoint and axis and may raise height.
  // curveHeight stays, so the radius curves are not stretched over the ball. Without a ball
  // sphereCenterZ remains NaN.
  if (!measures_.SphereHeadActive()) return;
  frame.sphereCenterZ = Dot(headPosition - frame.basePoint, frame.axis) + measures_.SphereHeadCenterOffsetEff() * scale;
  frame.height = std::max(frame.height,
                          frame.sphereCenterZ + (measures_.SphereHeadAxialR() + measures_.sphereHeadTopMargin) * scale);
}

// ---- How the body lies -------------------------------------------------------------------------

std::optional<PersonShape::AxisLine> PersonShape::TryEstimateBodyAxis() const {
  // Prefers the straight line from feet to head; when those two are too close together it tries a
  // chord through the nodes, if the settings allow one.
  const auto nodes = BodyNodes();
  if (!nodes) return std::nullopt;
  const Vec3 feet = nodes->front(), head = nodes->back();
  const float scale = BindScale(), length = Distance(feet, head), minLength = measures_.minBodyAxisLength * scale;
  if (length >= minLength && length > 0) {
    const Vec3 axis = SmoothBodyAxis((head - feet) / length);
    // Laid back from the head by the full length, so the smoothed line still passes through the
    // head and any lag shows at the feet.
    return AxisLine{head - axis * length, axis};
  }
  if (const WrapFxSettings& fx = BolaLauncher::WrapFx(); fx.active && fx.wrapFxCurledAxisEnabled) {
    const Vec3 previous = axisMemory_.isValid ? axisMemory_.axis : Zero;
    const float minSpan = fx.wrapFxCurledAxisMinSpan * scale;
    if (const auto chord = Sim::BodyCurveSurfaceMath::TryEstimateChord(*nodes, minLength, minSpan, previous))
      return AxisLine{chord->origin, SmoothBodyAxis(chord->axis)};
  }
  // The next axis found is then taken as it is, not turned gradually from a stale one.
  axisMemory_.isValid = false;
  return std::nullopt;
}

// Takes the swing of the stride out of the direction; a steady lean comes through. Once a step, whoever asks.
Vec3 PersonShape::SmoothBodyAxis(Vec3 rawAxis) const {
  constexpr float LongestGap = 0.5f;  // s; what was known before that is forgotten
  if (measures_.bodyAxisSmoothTime <= 0) return rawAxis;
  const float passed = Time::Now() - axisMemory_.time;
  // Without this, a second call at the same time would skip the blend below and store the raw
  // axis.
  if (passed <= 0 && axisMemory_.isValid) return axisMemory_.axis;
  if (passed > 0 && passed <= LongestGap && axisMemory_.isValid) {
    // The share depends on the time passed, not on the number of calls: 0.02 s with a smoothing
    // time of 0.2 s give 1 - e^-0.1 = 0.095, so a turn of 10 degrees advances by 0.95.
    const float share = 1 - std::exp(-passed / measures_.bodyAxisSmoothTime);
    rawAxis =
        Normalize(RotateTowards(axisMemory_.axis, rawAxis, Angle(axisMemory_.axis, rawAxis) * DegToRad * share, 0));
  }
  axisMemory_ = {rawAxis, Time::Now(), true};
  return rawAxis;
}

Vec3 PersonShape::BodyRightHorizontal() const {
  constexpr float Upright = 1e-6f;  // squared length on the ground of a direction that points up or down
  // Lying on the side, right points up or down and leaves nothing on the ground; forward is level
  // then and gives the direction instead.
  if (const Vec3 right = Flat(Owner().Right()); LengthSquared(right) >= Upright) return Normalize(right);
  const Vec3 forward = Flat(Owner().Forward());
  return LengthSquared(forward) > Upright ? Normalize(Cross(forward, Up)) : Right;
}

Vec3 PersonShape::BodyRightFromHips(Vec3 axis) const {
  // From the left hip joint to the right one, less its share along the axis, so the result is
  // square to the axis. Joints that coincide or lie in line with it leave nothing to normalize.
  const Vec3 right = ProjectOnPlane(PartPosition(PartId::RightUpperLeg) - PartPosition(PartId::LeftUpperLeg), axis);
  return LengthSquared(right) > 1e-6f ? Normalize(right) : BodyRightHorizontal();
}

// ---- The coils ---------------------------------------------------------------------------------

CylinderSurface PersonShape::GetWrapSurface(const Sim::WrapSurfaceQuery& query) {
  struct Build {  // as long as it lives, the arms count as part of the body
    int& depth;
    // UseArmProfile reads this depth. The destructor lowers it on every way out, and a count keeps
    // a nested build from ending the outer one.
    explicit Build(int& depth) : depth(depth) { ++depth; }
    ~Build() { --depth; }
  } const build(wrapSurfaceBuildDepth_);
  return GetWrapSurfaceCore(query);
}

CylinderSurface PersonShape::GetWrapSurfaceCore(const Sim::WrapSurfaceQuery& query) {
  if (!HasParts()) return GetHitSurface();
  // Axis and hit point go through query.moved before they are compared with the body; drawn keeps
  // the unmoved direction for the upright test.
  const Vec3 drawn = DirectionOr(query.desiredAxis, Up), desired = query.moved.rotation * drawn,
             hitPoint = query.moved.ToWorld(query.hitPoint);
  const auto bent = TryBuildBodyCurveSurface(false);
  const CylinderSurface whole = bent ? *bent : BuildStraightSurface(),
                        body = losesHead ? EndWhereCoilsHold(whole) : whole;

  // As far along the body as the rope has met it. Knees and a round back stand out of its line.
  const Vec3 onLine = body.AxisPointAt(Clamp(body.AxialCoord(hitPoint), 0.0f, body.height));
  const auto row = TryGetBodyRowCircle(onLine, body.axis);
  const Vec3 inBody = row ? row->center : onLine;

  const float fromUpright = LineAngle(drawn, Up);
  if (measures_.followBodyAxis) {
    // Coils drawn nearly level, or running round the body's own axis, get the surface of the whole
    // body; either is enough. The rest are oblique and get only a stretch of it.
    if (std::min(fromUpright, LineAngle(desired, body.axis)) <= measures_.uprightToleranceDeg) {
      if (bent) return EndWhereCoilsHold(body);
      // This cylinder is built anew at full height, so it has to be cut here even if body was cut
      // before.
      return EndWhereCoilsHold(FollowPosture(BuildBodyAxisSurface(inBody, Levelled(body.axis))));
    }
  } else if (fromUpright <= measures_.uprightToleranceDeg) {
    return GetUprightHitSurface();
  }

  const auto window = OrientedCylinderBuilder::ClipToBody(
      body, desired, {bent ? inBody : onLine, measures_.orientedHalfHeight * BindScale()});
  auto limits = LocalLimits(measures_, BindScale(), window.halfHeight);
  // Canonicalize sees the axis before the motion and its result is turned along, so the sense does
  // not depend on how far the body has moved.
  limits.sense = query.moved.rotation * OrientedCylinderBuilder::Canonicalize(drawn);
  if (!measures_.contourObliqueWrap)
    return OrientedCylinderBuilder::BuildLocal(CorePoints(), desired, window.anchor, limits, hitPoint);
  return OrientedCylinderBuilder::BuildLocalContoured(body, CorePoints(), desired, window.anchor, limits, hitPoint);
}

// Coils on top of a head would slip off.
CylinderSurface PersonShape::EndWhereCoilsHold(CylinderSurface body) const {
  constexpr float Holds = 0.7f;      // of the way from the middle of the head's ball to the crown
  constexpr float Shoulders = 0.1f;  // m below the neck
  if (losesHead) {
    // The height is only ever lowered, here and below, so a second pass over the same surface
    // changes nothing.
    body.height = std::min(body.height, body.AxialCoord(PartPosition(PartId::Head)) - Shoulders * BindScale());
    return body;
  }
  if (!measures_.SphereHeadActive()) return body;
  // With the ball's centre 0.1 m above the bone and a half height of 0.12 m, coils may reach 0.1 +
  // 0.12 * 0.7 = 0.184 m above it.
  const float ball = measures_.SphereHeadCenterOffsetEff() + measures_.SphereHeadAxialR() * Holds;
  body.height = std::min(body.height, body.AxialCoord(PartPosition(PartId::Head)) + ball * BindScale());
  return body;
}

CylinderSurface PersonShape::BuildStraightSurface() {
  const auto line = TryEstimateBodyAxis();
  return line ? BuildBodyAxisSurface(line->origin, line->axis) : GetHitSurface();
}

std::array<Vec3, PersonShape::CoreParts.size()> PersonShape::CorePoints() const {
  // In the order of CoreParts, which leaves out lower arms, lower legs and feet.
  std::array<Vec3, CoreParts.size()> points;
  std::transform(CoreParts.begin(), CoreParts.end(), points.begin(),
                 [this](PartId part) { return PartPosition(part); });
  return points;
}

}  // namespace Doduva::Bola
