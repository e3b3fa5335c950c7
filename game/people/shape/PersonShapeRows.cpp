// How thick a person is over its height, and the rows of radii that the rope reads from that.
#include "game/people/shape/PersonShape.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

namespace {

constexpr float MinRadius = 0.01f;  // m, for people of any size

}  // namespace

// ---- The surface -------------------------------------------------------------------------------

Sim::CylinderSurface PersonShape::BuildSurface(const BodyFrame& frame, float scale) {
  const float radius = measures_.WrapRadiusEff() * scale;
  const bool hasCurves = BodyMeasures::IsShape(measures_.SideCurve(UseArmProfile()));
  return hasCurves ? BuildCurvedSurface(frame, radius, scale) : BuildZoneSurface(frame, radius, scale);
}

Sim::CylinderSurface PersonShape::BuildZoneSurface(const BodyFrame& frame, float radius, float scale) {
  if (measures_.wrapZones.empty()) return {frame.basePoint, frame.axis, radius, frame.height};
  const auto breaks = rows_.Take(measures_.wrapZones.size()), radii = rows_.Take(measures_.wrapZones.size());
  for (std::size_t i = 0; i < measures_.wrapZones.size(); ++i) {
    (*breaks)[i] = Clamp01(measures_.wrapZones[i].CenterFrac()) * frame.curveHeight;
    (*radii)[i] = measures_.wrapZones[i].radius * scale;
  }
  SortByZ(*breaks, *radii);
  return {frame.basePoint, frame.axis, radius, frame.height, breaks, radii};
}

void PersonShape::SortByZ(std::span<float> z, std::span<float> r) {
  for (std::size_t i = 1; i < z.size(); ++i) {
    for (std::size_t place = i; place > 0 && z[place - 1] > z[place]; --place) {
      std::swap(z[place - 1], z[place]);
      std::swap(r[place - 1], r[place]);
    }
  }
}

// The curves with arms were measured with both of them hanging. Raised ones are not in the rope's way.
float PersonShape::ArmsAtBody(Vec3 axis) const {
  const auto share = [&](PartId shoulder, PartId elbow) {
    const float along = Dot(Normalize(PartPosition(shoulder) - PartPosition(elbow)), axis);
    return SmoothStep01((along - 0.2f) / 0.5f);  // from 78 to 45 degrees off the body
  };
  return (share(PartId::LeftUpperArm, PartId::LeftLowerArm) + share(PartId::RightUpperArm, PartId::RightLowerArm)) *
         0.5f;
}

// Rows evenly over the body, and more of them over a ball for a head, which would be a barrel otherwise.
Sim::CylinderSurface PersonShape::BuildCurvedSurface(const BodyFrame& frame, float radius, float scale) {
  const Curve &side = measures_.SideCurve(UseArmProfile()), &front = measures_.FrontCurve(UseArmProfile());
  const float arms = UseArmProfile() && HasParts() ? ArmsAtBody(frame.axis) : 1;
  const bool hasBall = measures_.SphereHeadActive() && !std::isnan(frame.sphereCenterZ);
  const int bodyRows = Clamp(measures_.profileSamples, 4, 32),
            ballRows = hasBall ? Clamp(measures_.sphereHeadSamples, 3, 17) : 0;
  const auto rowCount = static_cast<std::size_t>(bodyRows + ballRows);
  const auto breaks = rows_.Take(rowCount), sides = rows_.Take(rowCount);
  const auto fronts = BodyMeasures::IsShape(front) ? rows_.Take(rowCount) : nullptr;
  const float room = wrapSurfaceBuildDepth_ > 0 ? measures_.CoilRoom() : 0;

  int bodyRow = 0, ballRow = 0;
  for (std::size_t row = 0; row < rowCount; ++row) {
    const float bodyShare = static_cast<float>(bodyRow) / static_cast<float>(bodyRows - 1);
    const float bodyZ = bodyRow < bodyRows ? bodyShare * frame.curveHeight : Infinity;
    const float ballZ = ballRow < ballRows ? SphereSampleZ(ballRow, ballRows, frame, scale) : Infinity;
    const bool isBodyRow = bodyZ <= ballZ;
    ++(isBodyRow ? bodyRow : ballRow);

    const float z = isBodyRow ? bodyZ : ballZ;
    const float share = isBodyRow ? bodyShare : ballZ / std::max(frame.curveHeight, 1e-4f);
    const float dome = hasBall ? SphereDomeFactor(z, frame.sphereCenterZ, scale) : 0;
    const auto radiusOf = [&](const Curve& curve, const Curve& bare, float ballRadius) {
      const float body = arms < 1 ? Lerp(bare.At(share), curve.At(share), arms) : curve.At(share);
      return std::max({share <= 1 ? body * scale : 0, dome * ballRadius * scale, MinRadius}) + room;
    };
    (*breaks)[row] = z;
    (*sides)[row] = radiusOf(side, measures_.fittedSideRadiusCurve, measures_.SphereHeadRadiusEff());
    if (fronts) (*fronts)[row] = radiusOf(front, measures_.fittedFrontRadiusCurve, measures_.SphereHeadFrontR());
  }
  if (!fronts) return {frame.basePoint, frame.axis, radius, frame.height, breaks, sides};
  return {frame.basePoint, frame.axis, radius, frame.height, breaks, sides, fronts, frame.bodyRight};
}

// From pole to pole, at equal angles.
float PersonShape::SphereSampleZ(int i, int count, const BodyFrame& frame, float scale) const {
  const float angle = Pi * (1 - static_cast<float>(i) / static_cast<float>(count - 1));
  return Clamp(frame.sphereCenterZ + std::cos(angle) * measures_.SphereHeadAxialR() * scale, 0.0f, frame.height);
}

// The ball's width at a height, as a share of its widest.
float PersonShape::SphereDomeFactor(float z, float zCenter, float scale) const {
  const float reach = measures_.SphereHeadAxialR() * scale;
  if (reach <= 1e-5f) return 0;
  const float off = (z - zCenter) / reach;
  return std::sqrt(std::max(1 - off * off, 0.0f));
}

}  // namespace Doduva::Bola
