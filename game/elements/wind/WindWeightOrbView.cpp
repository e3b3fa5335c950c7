/*
 * Draws the glow of the air on a bola anew at each Tick, between Begin and End of one shared
 * layer. Two phases, counted in turns, carry the motion from frame to frame: one turns the
 * weights, the other moves the streaks along the rope. With 0 seconds both stand still, yet
 * everything is still drawn.
 */
#include "game/elements/wind/WindWeightOrbView.h"

#include "engine/picture/Renderer.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/rope/coil/ArcLengths.h"

namespace Doduva::Bola {

// The layer is built from *look_, so the look must not be null.
WindWeightOrbView::WindWeightOrbView(SceneObject& bola, std::shared_ptr<const BolaWindLookProfile> look)
    : look_(std::move(look)), layer_("WindWeightOrbs", bola, *look_, false) {}

void WindWeightOrbView::Tick(const MeshRenderer* weightA, const MeshRenderer* weightB, float seconds,
                             const LineRenderer* flyingRope) {
  // Kept within one turn, so that the numbers don't grow and lose precision in a long flight.
  spin_ = Repeat(spin_ + seconds * look_->dragEndOrbSpin, 1);
  flow_ = Repeat(flow_ + seconds * look_->ropeHelixSpeed, 1);
  layer_.Begin();
  if (flyingRope && look_->ropeHelix) AddRopeHelix(*flyingRope);
  if (look_->weightOrbs) {
    // The two weights turn in opposite directions.
    AddWeight(weightA, 2 * Pi * spin_);
    AddWeight(weightB, -2 * Pi * spin_);
  }
  layer_.End();
}

void WindWeightOrbView::AddRopeHelix(const LineRenderer& rope) {
  const BolaWindLookProfile& look = *look_;
  const float width = rope.width;
  if (width <= 0 || rope.points.size() < 2) return;
  Sim::ArcLengths arcs(rope.points.size());
  for (std::size_t i = 1; i < rope.points.size(); ++i) arcs.Add(Distance(rope.points[i - 1], rope.points[i]));
  const float length = arcs.Total();
  if (length < 1e-6f) return;

  // One sample for every 0.3 widths, within 24 to 160: a rope of 2 m and width 0.1 gets 67.
  // Spacing them by arc length keeps them even where the rope's own points are not.
  const int samples = Clamp(static_cast<int>(std::ceil(length / (0.3f * width))), 24, 160);
  std::vector<Vec3> line;
  for (int i = 0; i <= samples; ++i) {
    const auto [piece, t] = arcs.Locate(length * static_cast<float>(i) / static_cast<float>(samples));
    const auto before = static_cast<std::size_t>(piece);
    const Vec3 point = Lerp(rope.points[before], rope.points[before + 1], t);
    line.push_back(rope.worldSpace ? point : rope.Owner().PointToWorld(point));
  }
  WindGlowLayer::AddHelix(layer_, layer_, line, length,
                          {.count = look.ropeHelixCount,
                           .flow = flow_,
                           .amplitude = look.ropeHelixAmplitude * width,
                           .turnLength = std::max(look.ropeHelixWavelength * width, 1e-5f),
                           .frontWidth = look.ropeHelixFrontWidth * width,
                           .backWidth = look.ropeHelixBackWidth * width,
                           .frontColor = look.ropeHelixFrontColor,
                           .backColor = look.ropeHelixBackColor,
                           .depth = 0.6f * width,
                           .tapersToEnds = true});
}

void WindWeightOrbView::AddWeight(const MeshRenderer* weight, float rotation) {
  if (!weight || !weight->IsVisible()) return;
  const Vec3 scale = weight->Owner().Scale(), center = weight->Owner().Position();
  // Half the longest side, so a weight scaled 0.2, 0.3, 0.2 counts as a ball of radius 0.15.
  const float radius = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}) / 2;
  if (radius <= 1e-5f) return;
  layer_.AddCrescents(center, radius, rotation, *look_);
  // Moved toward the eye by slightly more than the radius, the spiral lies just in front of the
  // ball instead of inside it. It turns against the crescents.
  layer_.AddSpiral(center + layer_.DirectionToEye(center) * (1.05f * radius), radius, -rotation,
                   look_->dragSpiralColor);
}

}  // namespace Doduva::Bola
