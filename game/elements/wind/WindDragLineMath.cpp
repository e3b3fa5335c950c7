#include "game/elements/wind/WindDragLineMath.h"

#include <array>

namespace Doduva::Bola {

float WindDragLineMath::HelixFrontWeight(float phase) { return SmoothStep01((std::cos(phase) + 0.25f) * 2); }

// ---- On a ball
// ---------------------------------------------------------------------------------------------------------

Vec2 WindDragLineMath::SpiralPoint(int i) {
  constexpr float turns = 1.6f, radius = 0.78f, inner = 0.06f;
  const float share = static_cast<float>(i) / SpiralSegments, angle = 2 * Pi * turns * share;
  return Vec2(std::cos(angle), -std::sin(angle)) * ((inner + (1 - inner) * share) * radius);
}

float WindDragLineMath::SpiralTaper(float u) {
  return std::pow(1 - Clamp01(u), 0.85f) * std::min(0.25f + 10 * Clamp01(u), 1.0f);
}

// Asked for every pixel of a texture while the finger goes down: the spiral is reckoned once.
WindDragLineMath::Edge WindDragLineMath::SpiralEdge(Vec2 point) {
  struct Node {
    Vec2 at;
    float width;
  };
  static const auto nodes = [] {
    constexpr float widest = 0.3f;
    std::array<Node, SpiralSegments + 1> made;
    for (int i = 0; i <= SpiralSegments; ++i)
      made[static_cast<std::size_t>(i)] = {SpiralPoint(i),
                                           widest * SpiralTaper(static_cast<float>(i) / SpiralSegments)};
    return made;
  }();
  Edge nearest{Infinity, 0};
  for (std::size_t i = 1; i < nodes.size(); ++i) {
    const Node &from = nodes[i - 1], &to = nodes[i];
    const Vec2 way = to.at - from.at;
    const float t = Clamp01(Dot(point - from.at, way) / std::max(Dot(way, way), 1e-8f));
    const float width = Lerp(from.width, to.width, t), distance = Distance(point, from.at + way * t) - width / 2;
    if (distance < nearest.distance) nearest = {distance, width};
  }
  return nearest;
}

Vec2 WindDragLineMath::CrescentPoint(float angle, float radius) {
  constexpr float flat = 0.55f, tilt = -0.35f;  // of its ellipse; radians
  const float x = radius * std::cos(angle), y = flat * radius * std::sin(angle);
  return {std::cos(tilt) * x - std::sin(tilt) * y, -std::sin(tilt) * x - std::cos(tilt) * y};
}

float WindDragLineMath::CrescentTaper(float u) {
  return (0.55f + 0.45f * Clamp01(u)) * std::pow(std::max(std::sin(Pi * Clamp01(u)), 0.0f), 0.9f);
}

// ---- The glow
// ----------------------------------------------------------------------------------------------------------

Color WindDragLineMath::GlowTexel(float distance, float sigma, Color glow, float feather) {
  const float away = std::abs(distance), spread = std::sqrt(2.0f) * std::max(sigma, 0.001f);
  const float lit = Clamp01((std::erf((away + 0.5f) / spread) - std::erf((away - 0.5f) / spread)) / 2);
  const float core = Clamp01((0.5f - away) / std::max(feather, 0.0001f) + 0.5f);
  return Lerp(glow.WithAlpha(lit), Color::White, core);
}

}  // namespace Doduva::Bola
