#include "game/elements/wind/WindDragLineMath.h"

#include <vector>

namespace Doduva::Bola {

float WindDragLineMath::HelixFrontWeight(float phase) { return SmoothStep01((std::cos(phase) + 0.25f) * 2); }

// ---- On a ball

Vec2 WindDragLineMath::SpiralPoint(int i) {
  constexpr float turns = 1.6f, radius = 0.78f, inner = 0.06f;
  const float share = static_cast<float>(i) / SpiralSegments, angle = 2 * Pi * turns * share;
  return Vec2(std::cos(angle), -std::sin(angle)) * ((inner + (1 - inner) * share) * radius);
}

float WindDragLineMath::SpiralTaper(float u) {
  return std::pow(1 - Clamp01(u), 0.85f) * std::min(0.25f + 10 * Clamp01(u), 1.0f);
}

// Asked for every pixel of a texture while the finger goes down: the spiral is reckoned once, and most of it is passed
// over as too far away, the sooner since the first few pieces come from all over it.
WindDragLineMath::Edge WindDragLineMath::SpiralEdge(Vec2 point) {
  struct Piece {
    Vec2 from, way, middle;
    float fromWidth, toWidth;
    float reach;  // from its middle to the farthest of its edge
  };
  static const auto pieces = [] {
    constexpr float widest = 0.3f;
    constexpr int stride = 8;
    const auto width = [](int i) { return widest * SpiralTaper(static_cast<float>(i) / SpiralSegments); };
    std::vector<Piece> made;
    for (int first = 0; first < stride; ++first)
      for (int i = first; i < SpiralSegments; i += stride) {
        const Vec2 from = SpiralPoint(i), way = SpiralPoint(i + 1) - from;
        made.push_back({from, way, from + way / 2.0f, width(i), width(i + 1),
                        (Length(way) + std::max(width(i), width(i + 1))) / 2});
      }
    return made;
  }();
  Edge nearest{Infinity, 0};
  for (const Piece& piece : pieces) {
    const float near = nearest.distance + piece.reach;
    const Vec2 away = point - piece.middle;
    if (near <= 0 || Dot(away, away) >= near * near) continue;
    const float t = Clamp01(Dot(point - piece.from, piece.way) / std::max(Dot(piece.way, piece.way), 1e-8f));
    const float width = Lerp(piece.fromWidth, piece.toWidth, t);
    const float distance = Distance(point, piece.from + piece.way * t) - width / 2;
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

Color WindDragLineMath::GlowTexel(float distance, float sigma, Color glow, float feather) {
  const float away = std::abs(distance), spread = std::sqrt(2.0f) * std::max(sigma, 0.001f);
  const float lit = Clamp01((std::erf((away + 0.5f) / spread) - std::erf((away - 0.5f) / spread)) / 2);
  const float core = Clamp01((0.5f - away) / std::max(feather, 0.0001f) + 0.5f);
  return Lerp(glow.WithAlpha(lit), Color::White, core);
}

}  // namespace Doduva::Bola
