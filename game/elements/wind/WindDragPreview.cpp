/*
 * Rebuilds the drag line from scratch at each Show, in two layers: streaks behind the line and its
 * glow go to the back one, the rest to the front one. Everything is filled in between Begin and
 * End, and sizes are multiples of the line width.
 */
#include "game/elements/wind/WindDragPreview.h"

#include "engine/core/Time.h"
#include "game/elements/wind/BolaWindLookProfile.h"

namespace Doduva::Bola {

WindDragPreview::WindDragPreview(SceneObject& parent, std::shared_ptr<const BolaWindLookProfile> look)
    : look_(std::move(look)),
      back_("WindDragBack", parent, *look_, true),
      front_("WindDragFront", parent, *look_, true, 1) {}

void WindDragPreview::Show(Vec3 start, Vec3 end, float lineWidth) {
  back_.Begin();
  front_.Begin();
  // A line without length has no direction to wind round, but its end balls are still drawn.
  if (Distance(start, end) > 1e-5f) AddLine(start, end, lineWidth);
  if (look_->dragEndOrbs && look_->dragEndOrbSize > 0) {
    const float radius = look_->dragEndOrbSize * lineWidth / 2;
    // Only the fraction of a turn is kept: 0.5 turns per second after 3 s is 1.5, so 0.5, so half
    // a turn.
    const float rotation = 2 * Pi * Repeat(Time::RealNow() * look_->dragEndOrbSpin, 1);
    AddOrb(start, radius, rotation);
    AddOrb(end, radius, -rotation);
  }
  back_.End(-0.004f);
  front_.End(0.008f);
}

void WindDragPreview::AddLine(Vec3 start, Vec3 end, float width) {
  const BolaWindLookProfile& look = *look_;
  const std::array ends{start, end};
  front_.AddStrip(ends, look.dragCenterLineWidth * width, look.dragCenterLineColor);

  const float length = Distance(start, end);
  const int samples =
      Clamp(static_cast<int>(std::ceil(length / (std::max(look.dragHelixStep, 0.05f) * width))), 24, 200);
  std::vector<Vec3> line;
  for (int i = 0; i <= samples; ++i)
    line.push_back(Lerp(start, end, static_cast<float>(i) / static_cast<float>(samples)));
  WindGlowLayer::AddHelix(front_, back_, line, length,
                          {.count = look.dragHelixCount,
                           .flow = Repeat(Time::RealNow() * look.dragHelixSpeed, 1),
                           .amplitude = look.dragHelixAmplitude * width,
                           .turnLength = std::max(look.dragHelixWavelength * width, 1e-5f),
                           .frontWidth = look.dragHelixFrontWidth * width,
                           .backWidth = look.dragHelixBackWidth * width,
                           .frontColor = look.dragHelixFrontColor,
                           .backColor = look.dragHelixBackColor});
  const Color glow = look.dragCoreGlowColor;
  back_.AddStrip(ends, 0.9f * width, glow.WithAlpha(glow.a * look.dragCoreGlow), WindGlowLayer::Glow::White);
}

void WindDragPreview::AddOrb(Vec3 center, float radius, float rotation) {
  front_.AddCrescents(center, radius, rotation, *look_);
  front_.AddOrbBody(center, radius, *look_);
  // CrescentPoint mirrors y, so its angle runs the other way from AddSpiral's; the minus makes
  // spiral and crescents turn the same way.
  front_.AddSpiral(center, radius, -rotation, look_->dragSpiralColor);
}

}  // namespace Doduva::Bola
