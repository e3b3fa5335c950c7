/*
 * Draws a drag line as magnetic field lines, with the north pole at its start and the south pole
 * at its end. The constructor traces half of each line once, in halves of the distance between the
 * poles, and Show stretches these shapes to the present drag and builds the mesh anew. AddHalfLine
 * is called for both poles and, except on the axial line, for both sides, and cuts each half off
 * at the reach. flow_ shifts the dashes so that they run from north to south.
 */
#include "game/elements/magnet/MagnetDragFieldView.h"

#include "engine/core/Time.h"
#include "game/elements/magnet/BolaMagnetLookProfile.h"

namespace Doduva::Bola {

namespace {
constexpr float Farthest = 4;  // that lines are traced, in halves of the line
}

MagnetDragFieldView::MagnetDragFieldView(SceneObject& parent, std::shared_ptr<const BolaMagnetLookProfile> look)
    : look_(std::move(look)), mesh_("MagnetFieldMesh", parent, look_->dragFieldMaterial, true) {
  // Without a material lines_ stays empty, and Show then adds nothing to the mesh.
  if (!look_->dragFieldMaterial) return;
  const int count = Clamp(look_->dragFieldLinesPerSide, 0, 64);
  const auto trace = [this](float angle) {
    lines_.push_back(MagnetFieldLineMath::Trace(angle, look_->dragFieldSpacing, Farthest, look_->dragFieldFalloff));
  };
  for (int i = 0; i < count; ++i)
    trace(MagnetFieldLineMath::EmitAngle(i, count, look_->dragFieldEmitMinDegrees, look_->dragFieldEmitMaxDegrees));
  // Leaves straight away from the other pole. It has to be added last, because Show knows it by
  // its place at the end of lines_.
  if (look_->dragFieldAxialLine) trace(Pi);
}

Quat MagnetDragFieldView::BallRotation(Vec3 self, Vec3 other, bool /*isStart*/) {
  // Turns the ball's up toward the other one. Two balls in the same place give no direction, so
  // they stay unturned.
  return Distance(self, other) > 1e-4f ? FromToRotation(Up, Normalize(other - self)) : Quat();
}

void MagnetDragFieldView::Show(Vec3 start, Vec3 end, float /*lineWidth*/) {
  const BolaMagnetLookProfile& look = *look_;
  // A long frame counts as 0.1 s at most, so the dashes don't leap after a hitch.
  flow_ = Repeat(flow_ + std::min(Time::RealDelta(), 0.1f) * look.dragFieldFlowSpeed * look.dragFieldDashesPerMeter, 1);
  mesh_.Begin();
  const Vec3 axis = (end - start) * 0.5f, across = Cross(axis, mesh_.toCamera);
  const float half = Length(axis);
  // With no length, or seen exactly along the axis, there is no side to spread the lines to, and
  // the mesh gets no lines.
  if (half > 1e-4f && Length(across) > 1e-6f) {
    // Only the sideways part is squashed: 0.5 halves how far lines bulge and leaves the poles
    // where they are.
    const Vec3 side = Normalize(across) * (half * Clamp(look.dragFieldSquash, 0.1f, 1.0f));
    const float cut = MagnetFieldLineMath::ResolveCutRadius(half, look.dragFieldReachRatio, look.dragFieldReachMin,
                                                            look.dragFieldReachMax, Farthest);
    for (std::size_t i = 0; i < lines_.size(); ++i) {
      const bool isAxial = look.dragFieldAxialLine && i + 1 == lines_.size();  // has no side
      for (const bool isNorth : {true, false}) {
        // The south half is the north half with its axis turned round, so one traced shape serves
        // both.
        AddHalfLine(lines_[i], (start + end) * 0.5f, isNorth ? axis : -axis, side, cut * half, isNorth);
        if (!isAxial) AddHalfLine(lines_[i], (start + end) * 0.5f, isNorth ? axis : -axis, -side, cut * half, isNorth);
      }
    }
  }
  mesh_.End();
}

// A line that reaches farther than is shown fades out and narrows there.
void MagnetDragFieldView::AddHalfLine(const MagnetFieldLineMath::HalfLine& line, Vec3 middle, Vec3 axis, Vec3 side,
                                      float reach, bool isNorth) {
  const BolaMagnetLookProfile& look = *look_;
  std::vector<Vec3> points;
  std::vector<float> arcs;
  bool isWhole = line.closed;
  for (const Vec2 point : line.points) {
    Vec3 at = middle + axis * point.x + side * point.y;
    const float away = Distance(at, middle);
    if (away > reach) {
      isWhole = false;
      if (points.empty()) return;
      // Ends the line about where it crosses the reach: with a reach of 2 m, a last point at 1.8 m
      // and the next at 2.2 m, it stops halfway between them.
      at = Lerp(points.back(), at, InverseLerp(Distance(points.back(), middle), away, reach));
    }
    arcs.push_back(points.empty() ? 0 : arcs.back() + Distance(at, points.back()));
    points.push_back(at);
    if (away > reach) break;
  }
  if (points.size() < 2 || arcs.back() <= 1e-6f) return;
  // The south half counts its dashes back from the whole line's length. Both halves give the value
  // for length in the middle, where they meet, so the pattern has no seam.
  const float length = arcs.back(), loop = isWhole ? 2 * length : 0;
  const Color pole = isNorth ? look.dragFieldColorNorth : look.dragFieldColorSouth;
  const Color light = (pole * std::max(look.dragFieldIntensity, 0.0f)).WithAlpha(pole.a);

  std::uint32_t before = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const Vec3 way = points[std::min(i + 1, points.size() - 1)] - points[i == 0 ? 0 : i - 1];
    // With a length of 2 m and a fraction of 0.25, the last 0.5 m fades, and 1.75 m along it is at
    // 0.5. The lower limit avoids dividing by zero.
    const float fade = isWhole ? 1 : Clamp01((length - arcs[i]) / std::max(length * look.dragFieldFadeFraction, 1e-5f));
    const Vec3 out = Normalize(Cross(way, mesh_.toCamera)) * (look.dragFieldWidth / 2 * fade);
    const float dots = look.dragFieldDashesPerMeter * (isNorth ? arcs[i] : loop - arcs[i]) - flow_;
    const std::uint32_t first = mesh_.Add(points[i] - out, light.WithAlpha(light.a * fade), {dots, 0});
    mesh_.Add(points[i] + out, light.WithAlpha(light.a * fade), {dots, 1});
    if (i > 0) mesh_.AddQuad(before, before + 1, first + 1, first);
    before = first;
  }
}

}  // namespace Doduva::Bola
