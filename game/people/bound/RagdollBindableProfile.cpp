// How thick a person is over its height, and the rows of radii that the rope reads from that.
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

namespace {

// Applied after scaling, so even a very small person keeps a surface that thick.
constexpr float MinRadius = 0.01f;  // m, for people of any size

// Added to each curved radius through CoilRoom, and not multiplied by the person's scale.
constexpr float LooseCoils = 0.05f;  // m, for people of any size

// With fewer than two keys there is nothing to interpolate. An arm curve like that gives way to
// the fitted one, and a front curve like that leaves the body round.
bool IsShape(const Curve& curve) { return curve.keys.size() >= 2; }

// One value in the middle of each default zone.
constexpr std::array ZoneCenters{0.15f, 0.375f, 0.635f, 0.91f};

}  // namespace

// ---- Which of the measures count now -----------------------------------------------------------

bool RagdollBindable::UseFittedProfile() const { return fittedProfileValid && BolaLauncher::WrapFx().active; }
// Tied to the fitted profile because raised arms blend the arm curves back towards the fitted
// ones.
bool RagdollBindable::ArmProfileAllowed() const { return armProfileValid && BolaLauncher::ArmInclusiveWrap() && UseFittedProfile(); }

float RagdollBindable::WrapRadiusEff() const { return UseFittedProfile() ? fittedWrapRadius : wrapRadius; }
float RagdollBindable::FallbackHeightEff() const { return UseFittedProfile() ? fittedFallbackHeight : fallbackHeight; }
float RagdollBindable::TopExtendEff() const { return UseFittedProfile() ? fittedTopExtend : topExtend; }

// Flag and radius come from the same profile. A radius at or below the minimum turns the ball off
// even when the flag is set.
bool RagdollBindable::SphereHeadActive() const {
  return (UseFittedProfile() ? fittedSphereHead : sphereHead) && SphereHeadRadiusEff() > MinSphereHeadRadius;
}
float RagdollBindable::SphereHeadRadiusEff() const { return UseFittedProfile() ? fittedSphereHeadRadius : sphereHeadRadius; }
float RagdollBindable::SphereHeadCenterOffsetEff() const {
  return UseFittedProfile() ? fittedSphereHeadCenterOffset : sphereHeadCenterOffset;
}
// A height radius that is too small to count falls back to the side radius, so the ball is as high
// as it is wide.
float RagdollBindable::SphereHeadAxialR() const {
  const float radius = UseFittedProfile() ? fittedSphereHeadAxialRadius : sphereHeadAxialRadius;
  return radius > MinSphereHeadRadius ? radius : SphereHeadRadiusEff();
}
float RagdollBindable::SphereHeadFrontR() const {
  const float radius = UseFittedProfile() ? fittedSphereHeadFrontRadius : sphereHeadFrontRadius;
  return radius > MinSphereHeadRadius ? radius : SphereHeadRadiusEff();
}

float RagdollBindable::CoilRoom() const { return UseFittedProfile() ? LooseCoils : 0; }

const Curve& RagdollBindable::SideCurveEff() const {
  return SelectRadiusCurve(sideRadiusCurve, fittedSideRadiusCurve, armSideRadiusCurve, UseFittedProfile(), UseArmProfile());
}
const Curve& RagdollBindable::FrontCurveEff() const {
  return SelectRadiusCurve(frontRadiusCurve, fittedFrontRadiusCurve, armFrontRadiusCurve, UseFittedProfile(), UseArmProfile());
}
// The raw curve wins whenever the fitted profile is off, whatever useArm says. The result refers
// to one of the arguments, so none of them may be a temporary.
const Curve& RagdollBindable::SelectRadiusCurve(const Curve& raw, const Curve& fitted, const Curve& arm, bool useFitted, bool useArm) {
  if (!useFitted) return raw;
  return useArm && IsShape(arm) ? arm : fitted;
}

// ---- Defaults ----------------------------------------------------------------------------------

Curve RagdollBindable::MakeLinearCurve(std::span<const float> times, std::span<const float> values) {
  Curve curve;
  for (std::size_t i = 0; i < times.size(); ++i) {
    curve.keys.push_back({times[i], values[i]});
    if (i == 0) continue;
    // Both ends of a segment get its slope, which keeps it straight. From 0.11 at 0.15 to 0.18 at
    // 0.375 that is 0.07 / 0.225, about 0.31. Times must strictly rise, or this divides by zero,
    // and values must be at least as long as times.
    curve.keys[i].in = curve.keys[i - 1].out = (values[i] - values[i - 1]) / (times[i] - times[i - 1]);
  }
  return curve;
}

Curve RagdollBindable::DefaultSideCurve() { return MakeLinearCurve(ZoneCenters, std::array{0.11f, 0.18f, 0.22f, 0.12f}); }
// The lower three are 0.6 of the side values, a flat body; the head, 0.1 against 0.12, is nearly
// round.
Curve RagdollBindable::DefaultFrontCurve() { return MakeLinearCurve(ZoneCenters, std::array{0.066f, 0.108f, 0.132f, 0.1f}); }

std::vector<WrapZone> RagdollBindable::DefaultWrapZones() {
  // Each zone starts where the one before ends. Their middles are ZoneCenters and their radii
  // those of DefaultSideCurve, so change them together.
  return {{"Legs", 0, 0.3f, 0.11f, {1, 0.45f, 0.15f}},
          {"Hips", 0.3f, 0.45f, 0.18f, {1, 0.65f, 0.15f}},
          {"Torso", 0.45f, 0.82f, 0.22f, {1, 0.85f, 0.25f}},
          {"Head", 0.82f, 1, 0.12f, {1, 0.55f, 0.35f}}};
}

// ---- The surface -------------------------------------------------------------------------------

Sim::CylinderSurface RagdollBindable::BuildSurface(const BodyFrame& frame, float scale) {
  // Scale acts on radii only; the heights in the frame are used as they are.
  const float radius = WrapRadiusEff() * scale;
  return HasCurves() ? BuildCurvedSurface(frame, radius, scale) : BuildZoneSurface(frame, radius, scale);
}

Sim::CylinderSurface RagdollBindable::BuildZoneSurface(const BodyFrame& frame, float radius, float scale) {
  // Without zones the body is a plain cylinder of one radius.
  if (wrapZones.empty()) return {frame.basePoint, frame.axis, radius, frame.height};
  const auto breaks = rows_.Take(wrapZones.size()), radii = rows_.Take(wrapZones.size());
  for (std::size_t i = 0; i < wrapZones.size(); ++i) {
    (*breaks)[i] = Clamp01(wrapZones[i].CenterFrac()) * frame.curveHeight;
    (*radii)[i] = wrapZones[i].radius * scale;
  }
  // Zones may be listed in any order, but the rows must rise.
  SortByZ(*breaks, *radii);
  return {frame.basePoint, frame.axis, radius, frame.height, breaks, radii};
}

// An insertion sort that moves each radius along with its height. Equal heights keep their order,
// and r must be at least as long as z.
void RagdollBindable::SortByZ(std::span<float> z, std::span<float> r) {
  for (std::size_t i = 1; i < z.size(); ++i) {
    for (std::size_t place = i; place > 0 && z[place - 1] > z[place]; --place) {
      std::swap(z[place - 1], z[place]);
      std::swap(r[place - 1], r[place]);
    }
  }
}

// The curves with arms were measured with both of them hanging. Raised ones are not in the rope's way.
float RagdollBindable::ArmsAtBody(Vec3 axis) const {
  const auto share = [&](PartId shoulder, PartId elbow) {
    // The cosine between the upper arm, from elbow to shoulder, and the body axis: 1 for a hanging
    // arm, 0 for one held straight out. At 0.45 the arm is midway through the blend.
    const float along = Dot(Normalize(PartPosition(shoulder) - PartPosition(elbow)), axis);
    return SmoothStep01((along - 0.2f) / 0.5f);  // from 78 to 45 degrees off the body
  };
  return (share(PartId::LeftUpperArm, PartId::LeftLowerArm) + share(PartId::RightUpperArm, PartId::RightLowerArm)) * 0.5f;
}

// Rows evenly over the body, and more of them over a ball for a head, which would be a barrel otherwise.
Sim::CylinderSurface RagdollBindable::BuildCurvedSurface(const BodyFrame& frame, float radius, float scale) {
  const Curve &side = SideCurveEff(), &front = FrontCurveEff();
  const float arms = UseArmProfile() && HasParts() ? ArmsAtBody(frame.axis) : 1;
  // A NaN center means that the frame has no place for the ball.
  const bool hasBall = SphereHeadActive() && !std::isnan(frame.sphereCenterZ);
  // The lower limits also keep the divisions by the row count minus one, here and in
  // SphereSampleZ, away from zero.
  const int bodyRows = Clamp(profileSamples, 4, 32), ballRows = hasBall ? Clamp(sphereHeadSamples, 3, 17) : 0;
  const auto rowCount = static_cast<std::size_t>(bodyRows + ballRows);
  const auto breaks = rows_.Take(rowCount), sides = rows_.Take(rowCount);
  const auto fronts = IsShape(front) ? rows_.Take(rowCount) : nullptr;
  const float room = wrapSurfaceBuildDepth_ > 0 ? CoilRoom() : 0;

  // Merges two rising lists, body rows and ball rows, into one. A used-up list counts as Infinity,
  // so the other one wins; on a tie the body row goes first. Body rows at 0, 0.5, 1 and 1.5 with
  // ball rows at 1.2, 1.35 and 1.5 give 0, 0.5, 1, 1.2, 1.35, 1.5, 1.5.
  int bodyRow = 0, ballRow = 0;
  for (std::size_t row = 0; row < rowCount; ++row) {
    const float bodyShare = static_cast<float>(bodyRow) / static_cast<float>(bodyRows - 1);
    const float bodyZ = bodyRow < bodyRows ? bodyShare * frame.curveHeight : Infinity;
    const float ballZ = ballRow < ballRows ? SphereSampleZ(ballRow, ballRows, frame, scale) : Infinity;
    const bool isBodyRow = bodyZ <= ballZ;
    ++(isBodyRow ? bodyRow : ballRow);

    const float z = isBodyRow ? bodyZ : ballZ;
    // Ball rows can lie above the height that the curves cover, and then the share exceeds 1.
    const float share = isBodyRow ? bodyShare : ballZ / std::max(frame.curveHeight, 1e-4f);
    const float dome = hasBall ? SphereDomeFactor(z, frame.sphereCenterZ, scale) : 0;
    // The larger of body and ball wins, and above the curves only the ball counts. At scale 1, a
    // body of 0.12 against a ball of 0.16 at dome 0.8 gives 0.128, or 0.178 with room for coils.
    const auto radiusOf = [&](const Curve& curve, const Curve& bare, float ballRadius) {
      const float body = arms < 1 ? Lerp(bare.At(share), curve.At(share), arms) : curve.At(share);
      return std::max({share <= 1 ? body * scale : 0, dome * ballRadius * scale, MinRadius}) + room;
    };
    (*breaks)[row] = z;
    (*sides)[row] = radiusOf(side, fittedSideRadiusCurve, SphereHeadRadiusEff());
    if (fronts) (*fronts)[row] = radiusOf(front, fittedFrontRadiusCurve, SphereHeadFrontR());
  }
  if (!fronts) return {frame.basePoint, frame.axis, radius, frame.height, breaks, sides};
  // With two different radii the surface also needs to know which way the body's right points.
  return {frame.basePoint, frame.axis, radius, frame.height, breaks, sides, fronts, frame.bodyRight};
}

// From pole to pole, at equal angles.
float RagdollBindable::SphereSampleZ(int i, int count, const BodyFrame& frame, float scale) const {
  // The angle runs from Pi down to 0, so the heights rise, as the merge needs. Five samples sit at
  // −1, −0.71, 0, 0.71 and 1 of the reach, closer together near the poles, where the width changes
  // fastest.
  const float angle = Pi * (1 - static_cast<float>(i) / static_cast<float>(count - 1));
  return Clamp(frame.sphereCenterZ + std::cos(angle) * SphereHeadAxialR() * scale, 0.0f, frame.height);
}

// The ball's width at a height, as a share of its widest.
float RagdollBindable::SphereDomeFactor(float z, float zCenter, float scale) const {
  const float reach = SphereHeadAxialR() * scale;
  if (reach <= 1e-5f) return 0;
  // Half the reach from the center leaves a width of 0.87; beyond the poles the max keeps the root
  // at 0.
  const float off = (z - zCenter) / reach;
  return std::sqrt(std::max(1 - off * off, 0.0f));
}

}  // namespace Doduva::Bola
