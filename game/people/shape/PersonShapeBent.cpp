// The body as a chain from the feet to the head, and the surface of a body that is bent, curled up or bound: a straight
// cylinder would stand in the air behind its back.
#include <numeric>

#include "engine/core/Time.h"
#include "game/people/shape/PersonShape.h"
#include "game/rope/coil/BodyCurveSurfaceMath.h"
#include "game/rope/coil/ClusterHullBuilder.h"
#include "game/rope/coil/ClusterWrapFrame.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva::Bola {

using Sim::BodyCurveSurfaceMath;
using Sim::ClusterHullBuilder;

namespace {
// m from the bottom, of evenly spread rows.
float RowHeight(float height, int row, int rows) {
  // Needs at least two rows, or it divides by zero; MeasureBody asks for 4 or more. Ten rows over
  // 1.8 m lie 0.2 m apart, the first at the bottom and the last at the full height.
  return height * static_cast<float>(row) / static_cast<float>(rows - 1);
}
}  // namespace

std::optional<PersonShape::Nodes> PersonShape::BodyNodes() const {
  if (!HasParts()) return std::nullopt;
  // A lower leg's bone begins at the knee, so its position stands for the knee. Both legs are
  // merged into one line down the middle; how far they stand apart is added later, in RowRadius or
  // LegSpread.
  const auto between = [this](PartId left, PartId right) { return (PartPosition(left) + PartPosition(right)) * 0.5f; };
  return Nodes{between(PartId::LeftFoot, PartId::RightFoot), between(PartId::LeftLowerLeg, PartId::RightLowerLeg),
               PartPosition(PartId::Hips), PartPosition(PartId::Torso), PartPosition(PartId::Head)};
}

// ---- Cross-sections ----------------------------------------------------------------------------

std::optional<PersonShape::Circle> PersonShape::TryGetBodyRowCircle(Vec3 rowPoint, Vec3 rowAxis) {
  const auto nodes = BodyNodes();
  if (!nodes) return std::nullopt;
  const Vec3 bodyAxis = DirectionOr(nodes->back() - nodes->front(), rowAxis);
  // The margin lets a row just past the feet or the head still count as meeting the chain. Farther
  // out only the ball of the head can be met.
  const auto cut =
      BodyCurveSurfaceMath::ChainPlaneIntersect(*nodes, rowPoint, rowAxis, measures_.axialMargin * BindScale());
  if (!cut) return TryGetSphereHeadRowCircle(nodes->back(), rowPoint, rowAxis, bodyAxis);
  // The share of the height is counted along the chain here, so a folded body still reads its
  // knees and hips at their own places in the radius profile.
  return {{cut->center, RowRadius(*nodes, cut->segment, cut->arcFraction, rowPoint, rowAxis, bodyAxis)}};
}

// Of one circle that holds all of the body there: both legs, and the ball of a head.
float PersonShape::RowRadius(const Nodes& nodes, int segment, float heightFrac, Vec3 rowPoint, Vec3 rowAxis,
                             Vec3 bodyAxis) {
  constexpr float LegThickness = 0.06f;  // m round each leg's bones
  float radius = SampleClusterRadiusProfile(heightFrac);
  if (const auto head = TryGetSphereHeadRowCircle(nodes.back(), rowPoint, rowAxis, bodyAxis))
    radius = std::max(radius, head->radius);
  // Segment 0 is the shins, 1 the thighs; from the hips upward there is only the trunk and no legs
  // to hold together.
  if (segment > 1) return radius;
  const bool isShin = segment == 0;
  // Thighs are taken as far apart as the knees and shins as far apart as the feet, over their
  // whole length. Only the distance across the row counts: feet 0.4 m apart give 0.2 + 0.06 = 0.26
  // m at scale 1.
  const Vec3 apart = PartPosition(isShin ? PartId::RightFoot : PartId::RightLowerLeg) -
                     PartPosition(isShin ? PartId::LeftFoot : PartId::LeftLowerLeg);
  return std::max(radius, Length(ProjectOnPlane(apart, rowAxis)) * 0.5f + LegThickness * BindScale());
}

std::optional<PersonShape::Circle> PersonShape::TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) {
  const auto nodes = BodyNodes();
  if (!nodes) return std::nullopt;
  const Vec3 feet = nodes->front(), head = nodes->back();
  const float scale = BindScale(), margin = measures_.axialMargin * scale, length = Distance(feet, head);
  if (length < measures_.minBodyAxisLength * scale) return Circle{(*nodes)[2], Radius()};  // curled up: a ball

  const Vec3 bodyAxis = Normalize(head - feet);
  const auto cut = BodyCurveSurfaceMath::ChainPlaneIntersect(*nodes, rowPoint, rowAxis, margin);
  // A cut exactly at the head, though the row's plane passes more than 0.1 mm from it, is the
  // chain's end taken within the margin. Such a row lies above the bone, where the ball knows the
  // body better than the chain does.
  const bool isPastHead = !cut || (cut->center == head && std::abs(Dot(head - rowPoint, rowAxis)) > 1e-4f);
  if (isPastHead)
    if (const auto ball = TryGetSphereHeadRowCircle(head, rowPoint, rowAxis, bodyAxis)) return ball;
  if (!cut) return std::nullopt;
  // Counted along the straight line from feet to head, with a margin at both ends: for a length of
  // 1.5 m and margins of 0.1 m, a cut 0.75 m up gives 0.85 / 1.7 = 0.5.
  const float heightFrac = (margin + Dot(cut->center - feet, bodyAxis)) / (length + 2 * margin);
  return Circle{cut->center, RowRadius(*nodes, cut->segment, heightFrac, rowPoint, rowAxis, bodyAxis)};
}

std::optional<PersonShape::Circle> PersonShape::TryGetSphereHeadRowCircle(Vec3 head, Vec3 rowPoint, Vec3 rowAxis,
                                                                          Vec3 bodyAxis) const {
  const float scale = BindScale(), reach = measures_.SphereHeadAxialR() * scale;
  if (losesHead || !measures_.SphereHeadActive() || reach <= 1e-5f) return std::nullopt;
  const Vec3 center = head + bodyAxis * (measures_.SphereHeadCenterOffsetEff() * scale);
  // The ball is an ellipsoid, and width is the square of what is left of its girth at this
  // distance from the centre. Halfway to the crown it is 1 - 0.25 = 0.75, so the circle has 0.87
  // of the full radius.
  const float off = Dot(center - rowPoint, rowAxis), width = 1 - (off / reach) * (off / reach);
  if (width <= 1e-6f) return std::nullopt;
  // Moved along the row's axis into its plane, so the centre lies in the row even when the ball's
  // own centre does not.
  return Circle{center - rowAxis * off,
                std::sqrt(width) * std::max(measures_.SphereHeadRadiusEff(), measures_.SphereHeadFrontR()) * scale};
}

// The wider of side and front, measured once in a person's life.
float PersonShape::SampleClusterRadiusProfile(float frac) {
  std::vector<float>& profile = clusterRadiusProfile_;
  if (profile.empty()) {
    // Asks whether arms are allowed at all, not UseArmProfile(), which changes during a wrap;
    // otherwise the kept profile would depend on who asked first.
    const bool withArms = measures_.ArmProfileAllowed();
    const Curve &side = measures_.SideCurve(withArms), &front = measures_.FrontCurve(withArms);
    // Kept without the person's scale, which is applied on reading. At least 4 samples are needed,
    // since reading takes size() - 2 as the last lower neighbour.
    profile.resize(static_cast<std::size_t>(Clamp(measures_.profileSamples, 4, 32)));
    for (std::size_t i = 0; i < profile.size(); ++i) {
      const float t = static_cast<float>(i) / static_cast<float>(profile.size() - 1);
      const float across = BodyMeasures::IsShape(side) ? side.At(t) : measures_.WrapRadiusEff();
      profile[i] = std::max({across, BodyMeasures::IsShape(front) ? front.At(t) : 0, 0.01f});
    }
  }
  // With 5 samples a share of 0.6 falls at place 2.4, so 0.4 of the way from sample 2 to sample 3.
  // At a share of 1 the lower neighbour is held at 3 and the blend reaches sample 4 without
  // reading past the end.
  const float place = Clamp01(frac) * static_cast<float>(profile.size() - 1);
  const std::size_t below = std::min(static_cast<std::size_t>(place), profile.size() - 2);
  return Lerp(profile[below], profile[below + 1], place - static_cast<float>(below)) * BindScale();
}

std::optional<std::array<PersonShape::Circle, 2>> PersonShape::TryGetClusterLegRowCircles(Vec3 rowPoint, Vec3 rowAxis,
                                                                                          float shinRadius,
                                                                                          float thighRadius) {
  if (!HasParts()) return std::nullopt;
  const auto crossing = [&](PartId from, PartId to) -> std::optional<Vec3> {
    const Vec3 a = PartPosition(from), b = PartPosition(to);
    const float below = Dot(a - rowPoint, rowAxis), above = Dot(b - rowPoint, rowAxis);
    // Both ends on the same side of the row means no crossing. Otherwise the distances give the
    // place: -0.1 m and 0.3 m cross at 0.1 / 0.4 = 0.25 of the way. A bone lying within the row
    // has no single crossing and gives its start.
    if (below * above > 0) return std::nullopt;
    return LerpUnclamped(a, b, std::abs(above - below) > 1e-6f ? -below / (above - below) : 0);
  };
  const auto circleOf = [&](const auto& leg) -> std::optional<Circle> {  // thigh, shin, foot
    // The shin is asked first, so a folded leg that meets the row twice counts with its shin.
    if (const auto shin = crossing(leg[2], leg[1])) return Circle{*shin, shinRadius * BindScale()};
    if (const auto thigh = crossing(leg[1], leg[0])) return Circle{*thigh, thighRadius * BindScale()};
    return std::nullopt;
  };
  const auto left = circleOf(LeftLegChain), right = circleOf(RightLegChain);
  // One leg alone is no answer; the caller gets both circles or none.
  if (!left || !right) return std::nullopt;
  return std::array{*left, *right};
}

// ---- A body that is a little out of line -------------------------------------------------------

namespace {
constexpr std::size_t PostureAngles = 32;
constexpr float Cos45 = 0.70710678f;

// From a point to the ellipse with these half axes round a centre, along a unit direction.
float ReachOfEllipse(Vec2 direction, Vec2 center, Vec2 halfAxes) {
  constexpr float Least = 0.02f;  // m; also where the ellipse lies elsewhere
  // Divided by the half axes, the ellipse becomes a unit circle and the reach the larger root of a
  // quadratic, the far side as seen from the point. A circle of 0.2 m centred 0.1 m ahead gives
  // (2.5 + 5) / 25 = 0.3 m.
  const Vec2 way = direction / halfAxes, off = center / halfAxes;
  const float along = Dot(way, off), square = Dot(way, way), root = along * along - square * (Dot(off, off) - 1);
  return root < 0 ? Least : std::max((along + std::sqrt(root)) / square, Least);
}

// The same to a rope stretched round two legs that stand so far from their middle, one on either side.
float ReachOfLegs(Vec2 direction, Vec2 center, Vec2 apart, float radius) {
  float reach = std::max(ReachOfEllipse(direction, center + apart, Vec2(radius)),
                         ReachOfEllipse(direction, center - apart, Vec2(radius)));
  const float length = glm::length(apart);
  if (length < 1e-4f) return reach;
  const Vec2 along = apart / length, across(-along.y, along.x);
  // Two straight lines touch both circles, one radius to either side of the line between the legs.
  // Seen from the middle, legs 0.15 m out with a radius of 0.08 m are both missed straight ahead,
  // and only this line gives the 0.08 m.
  for (const float side : {-radius, radius}) {  // the rope from one to the other
    const float way = Dot(direction, across);
    const float at = std::abs(way) > 1e-4f ? (Dot(center, across) + side) / way : 0;
    // Beyond the legs' centres the line no longer bounds the outline and the circles do. A ray
    // along the line has at = 0 and changes nothing.
    if (std::abs(Dot(direction * at - center, along)) <= length) reach = std::max(reach, at);
  }
  return reach;
}

// Of one of two legs round which a rope is as thick as an ellipse there.
float LegRadius(Vec2 halfAxes) {
  // Picks the radius at which two legs set at halfAxes.x minus that radius reach as far at 45
  // degrees as the ellipse does. Half axes of 0.2 and 0.15 m give (0.177 - 0.141) / 0.293, about
  // 0.12 m.
  const float corner = glm::length(halfAxes) * Cos45, sideShare = halfAxes.x * Cos45;
  return Clamp((corner - sideShare) / (1 - Cos45), 0.02f, std::min(halfAxes.x, halfAxes.y));
}

// Its reach all round; gives the mean.
template <class Reach>
float WriteOutline(std::span<float> radii, const Reach& reach) {
  // Worked out once and shared by all rows: 32 directions, 11.25 degrees apart, starting at u and
  // turning toward v. radii must have room for that many.
  static const auto Directions = [] {
    std::array<Vec2, PostureAngles> directions;
    for (std::size_t i = 0; i < PostureAngles; ++i) {
      const float angle = 2 * Pi * static_cast<float>(i) / PostureAngles;
      directions[i] = {std::cos(angle), std::sin(angle)};
    }
    return directions;
  }();
  std::transform(Directions.begin(), Directions.end(), radii.begin(), reach);
  return std::accumulate(radii.begin(), radii.end(), 0.0f) / PostureAngles;
}
}  // namespace

// How much farther than the hip joint the right foot and knee stand from the middle, along two directions; last the
// hips. The left ones stand opposite.
std::array<Vec2, 3> PersonShape::LegSpread(Vec3 u, Vec3 v) const {
  const auto apart = [&](PartId left, PartId right) {
    const Vec3 way = (PartPosition(right) - PartPosition(left)) * 0.5f;
    return Vec2(Dot(way, u), Dot(way, v));
  };
  // The straight outline already sets the legs as far apart as its width asks, so only what goes
  // beyond the hip joints is added. Feet 0.4 m apart under joints 0.2 m apart give 0.2 - 0.1 = 0.1
  // m for each leg.
  const Vec2 hips = apart(PartId::LeftUpperLeg, PartId::RightUpperLeg);
  return {apart(PartId::LeftFoot, PartId::RightFoot) - hips, apart(PartId::LeftLowerLeg, PartId::RightLowerLeg) - hips,
          Vec2(0)};
}

// Knees stand before the line from the feet to the head, a round back behind it, and legs stand apart. Each row of
// coils lies where the body is.
Sim::CylinderSurface PersonShape::FollowPosture(const Sim::CylinderSurface& straight) {
  const auto body = BodyNodes();
  // Without a whole body, side and front radii or a fitted profile there is nothing to shift, and
  // the straight surface goes back as it came.
  if (!body || !straight.IsElliptic() || !measures_.UseFittedProfile()) return straight;
  // A sixth node carries the chain on from the neck to the middle of the head, so rows up there
  // follow a bowed head.
  const std::array nodes{(*body)[0], (*body)[1], (*body)[2], (*body)[3], (*body)[4], HeadCenter()};
  // The rows are centred on the bones below, which would lose the offset that the straight axis
  // contains; it is added again. Its y lies along the axis and does not matter to a row.
  const Vec3 u = straight.refU, v = straight.refV,
             wanted = (u * measures_.positionOffset.x - v * measures_.positionOffset.z) * BindScale();
  const auto spread = LegSpread(u, v);
  const float room = measures_.CoilRoom();
  const auto rows = static_cast<std::size_t>(straight.ProfileCount());
  const auto radii = rows_.Take(rows * PostureAngles), means = rows_.Take(rows);
  for (std::size_t row = 0; row < rows; ++row) {
    const Vec3 center = straight.AxisPointAt((*straight.profileZ)[row]);
    // The endless margin is why cut is read without a test: a row beyond the chain settles for its
    // end.
    const auto cut = BodyCurveSurfaceMath::ChainPlaneIntersect(nodes, center, straight.axis,
                                                               Infinity);  // the nearest end, if need be
    const Vec3 off = cut->center - center + wanted;
    const auto segment = static_cast<std::size_t>(cut->segment);
    const Vec2 middle{Dot(off, u), Dot(off, v)}, halfAxes{(*straight.profileR)[row], (*straight.profileR2)[row]};
    const auto outline = std::span(*radii).subspan(row * PostureAngles, PostureAngles);
    if (segment < 2) {
      // The room for the coils is taken off before the legs' radius is found and put back after,
      // or it would count as thickness of the leg and change how far apart the legs are set.
      const float radius = LegRadius(halfAxes - room) + room;
      // The spread runs from the feet's to the knees' over the shin, and from the knees' to zero
      // at the hips over the thigh, so the outline closes up without a step toward the trunk.
      const Vec2 apart = Vec2(halfAxes.x - radius, 0) + Lerp(spread[segment], spread[segment + 1], cut->t);
      (*means)[row] =
          WriteOutline(outline, [&](Vec2 direction) { return ReachOfLegs(direction, middle, apart, radius); });
    } else {
      (*means)[row] =
          WriteOutline(outline, [&](Vec2 direction) { return ReachOfEllipse(direction, middle, halfAxes); });
    }
  }
  return {straight.basePoint,
          straight.axis,
          straight.radius,
          straight.height,
          straight.profileZ,
          means,
          radii,
          PostureAngles,
          u};
}

// ---- The bent surface --------------------------------------------------------------------------

std::optional<Sim::CylinderSurface> PersonShape::TryBuildBodyCurveSurface(bool forHit) {
  const WrapFxSettings& fx = BolaLauncher::WrapFx();
  // HasParts() has to come before the build. False also means that the body is straight, and
  // callers then go on to their cylinders.
  if (!fx.active || !fx.wrapFxBodyCurveSurface || !HasParts() || !EnsureBodyCurveSurface(fx)) return std::nullopt;
  // Flying ropes and coils share the same rows; only the single radius differs.
  return MeasuredSurface(forHit ? bodyCurve_.hitRadius : Radius());
}

Sim::CylinderSurface PersonShape::MeasuredSurface(float radius) const {
  const BodyCurveBuild& build = bodyCurve_;
  return {build.basePoint, build.axis,  radius,       build.height,
          build.zRows,     build.meanR, build.polarR, ClusterHullBuilder::ThetaBins,
          build.refU};
}

// Once a step for all who ask.
bool PersonShape::EnsureBodyCurveSurface(const WrapFxSettings& fx) {
  BodyCurveBuild& build = bodyCurve_;
  // The time is noted before the build, so a failure is also remembered and not tried again until
  // the clock moves on.
  if (build.builtTime == Time::Now()) return build.valid;
  build.builtTime = Time::Now();
  const int interval = fx.wrapFxBodyCurveInterval;
  // With an interval of 3, two steps keep the old rows and the third measures anew. This holds
  // only while the surface is valid; a body that was straight is looked at again in every step.
  if (interval > 1 && build.valid && ++build.frameCounter % interval != 0) return true;
  return build.valid = BuildBodyCurveSurface(fx);
}

bool PersonShape::BuildBodyCurveSurface(const WrapFxSettings& fx) {
  const auto line = TryEstimateBodyAxis();
  const auto nodes = BodyNodes();
  if (!line || !nodes) return false;
  // IsBodyBent still reads the old value of engaged for its hysteresis, before the result replaces
  // it.
  bodyCurve_.engaged = IsBodyBent(*nodes, *line, fx);
  return bodyCurve_.engaged && MeasureBody(*nodes, *line, fx);
}

bool PersonShape::MeasureBody(const Nodes& nodes, const AxisLine& line, const WrapFxSettings& fx) {
  const BodyFrame frame = BodyAxisFrame(line.origin, line.axis);
  return MeasureBodyRows(nodes, frame, Clamp(fx.wrapFxBodyCurveRows, 4, 24)) && FillBodyRows(frame, fx);
}

bool PersonShape::IsBodyBent(const Nodes& nodes, const AxisLine& line, const WrapFxSettings& fx) const {
  constexpr float Hysteresis = 0.7f;  // once bent, it counts as straight only well below the threshold
  const float scale = BindScale();
  // Tied or with head and feet close together it is bent whatever the deviation, so the threshold
  // is left out.
  if (isTied || Distance(nodes.front(), nodes.back()) < measures_.minBodyAxisLength * scale) return true;
  // With a threshold of 0.1 m the body becomes bent above 0.1 m and straight again at 0.07 m, so
  // it does not flicker between two surfaces. At least 1 mm is asked, or a setting of 0 would let
  // rounding count as a bend.
  const float threshold =
      std::max(fx.wrapFxBodyCurveBendThreshold * scale, 0.001f) * (bodyCurve_.engaged ? Hysteresis : 1);
  return BodyCurveSurfaceMath::MaxDeviation(nodes, line.origin, line.axis) > threshold;
}

// The body's circles in each row; false when no row meets it.
bool PersonShape::MeasureBodyRows(const Nodes& nodes, const BodyFrame& frame, int rows) {
  BodyCurveBuild& build = bodyCurve_;
  build.circles.clear();
  build.rowStarts.clear();
  for (int i = 0; i < rows; ++i) {
    // Noted before the row is tested, so an empty row keeps its place. Rows with 1, 0 and 2
    // circles give the starts 0, 1, 1, 3; the last, added after the loop, closes the final row.
    build.rowStarts.push_back(static_cast<int>(build.circles.size()));
    const Vec3 center = frame.basePoint + frame.axis * RowHeight(frame.height, i, rows);
    const auto first = TryGetBodyRowCircle(center, frame.axis);
    if (!first) continue;
    build.circles.push_back(*first);
    AddFurtherCircles(nodes, center, frame.axis, first->center);
  }
  build.rowStarts.push_back(static_cast<int>(build.circles.size()));
  return !build.circles.empty();
}

// Legs and back of somebody curled up lie side by side in the same row.
void PersonShape::AddFurtherCircles(const Nodes& nodes, Vec3 rowPoint, Vec3 rowAxis, Vec3 firstCenter) {
  const float margin = measures_.axialMargin * BindScale(),
              stretched = BodyCurveSurfaceMath::Length(nodes) + 2 * margin;
  const Vec3 bodyAxis = DirectionOr(nodes.back() - nodes.front(), rowAxis);
  float passed = margin;
  for (std::size_t i = 0; i + 1 < nodes.size(); ++i) {
    // Each piece is cut on its own and without a margin, so only true crossings count; the whole
    // chain would give a single one.
    const auto piece = std::span(nodes).subspan(i, 2);
    const float length = Distance(piece[0], piece[1]);
    const auto cut = BodyCurveSurfaceMath::ChainPlaneIntersect(piece, rowPoint, rowAxis, 0);
    // The share of the height runs along the chain, margins included. With margins of 0.1 m, a
    // chain of 1.6 m and shins and thighs of 0.4 m, a cut halfway up the thigh is at (0.5 + 0.2) /
    // 1.8 = 0.39.
    if (cut && !SamePoint(cut->center, firstCenter))
      bodyCurve_.circles.push_back(
          {cut->center,
           RowRadius(nodes, static_cast<int>(i), (passed + cut->t * length) / stretched, rowPoint, rowAxis, bodyAxis)});
    passed += length;
  }
}

bool PersonShape::FillBodyRows(const BodyFrame& frame, const WrapFxSettings& fx) {
  BodyCurveBuild& build = bodyCurve_;
  const int rows = static_cast<int>(build.rowStarts.size()) - 1;
  const auto rowCount = static_cast<std::size_t>(rows), bins = static_cast<std::size_t>(ClusterHullBuilder::ThetaBins);
  if (!build.zRows || build.zRows->size() != rowCount) {  // surfaces of another size keep their rows
    build.zRows = std::make_shared<std::vector<float>>(rowCount);
    build.meanR = std::make_shared<std::vector<float>>(rowCount);
    build.polarR = std::make_shared<std::vector<float>>(rowCount * bins);
  }
  // The heights must be written before rowFrame is made from them, and the radii are then measured
  // in that frame.
  for (int i = 0; i < rows; ++i) (*build.zRows)[static_cast<std::size_t>(i)] = RowHeight(frame.height, i, rows);

  const float scale = BindScale();
  const Sim::ClusterWrapFrame rowFrame(frame.basePoint, frame.axis, frame.height, frame.bodyRight, build.zRows);
  // Changes the circles in place, so this may run only once after each MeasureBodyRows; a second
  // run would add the room twice.
  for (Circle& circle : build.circles) circle.radius += measures_.CoilRoom();
  ClusterHullBuilder::BuildPolarRowsInPlane(build.circles, build.rowStarts, rowFrame, 0.02f * scale, *build.polarR,
                                            true);
  float largest = 0;
  for (std::size_t row = 0; row < rowCount; ++row) {
    const auto radii = std::span(*build.polarR).subspan(row * bins, bins);
    (*build.meanR)[row] = std::accumulate(radii.begin(), radii.end(), 0.0f) / static_cast<float>(bins);
    largest = std::max(largest, *std::max_element(radii.begin(), radii.end()));
  }
  // Taken from rowFrame, not from frame, because the radii were measured round its axes.
  build.basePoint = rowFrame.basePoint;
  build.axis = rowFrame.axis;
  build.refU = rowFrame.refU;
  build.height = frame.height;
  const float usual = Radius();
  // The widest reach, but no less than the usual radius and no more than the setting. With a usual
  // 0.25 m and a limit of 0.4 m, 0.1 becomes 0.25, 0.3 stays and 0.6 becomes 0.4; a limit below
  // the usual radius has no effect.
  build.hitRadius = std::min(std::max(largest, usual), std::max(usual, fx.wrapFxBodyCurveHitRadiusMax * scale));
  return true;
}

}  // namespace Doduva::Bola
