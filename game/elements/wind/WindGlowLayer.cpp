/*
 * Builds the glowing meshes of the wind look: strips, helices, balls, spirals and crescents, flat
 * to the camera. They all share one painted texture, whose lowest rows hold the cross-section of a
 * blurred line and whose upper part holds a spiral, so a whole layer needs a single material.
 * Paint and the texture coordinates in the Add methods must agree on the reaches and on
 * RowsBelowSpiral. Helices and crescents end up in AddStrip, which adds pairs of vertices and
 * joins each to the one before.
 */
#include "game/elements/wind/WindGlowLayer.h"

#include "engine/core/PerRun.h"
#include "engine/picture/Material.h"
#include "game/elements/wind/BolaWindLookProfile.h"
#include "game/elements/wind/WindDragLineMath.h"

namespace Doduva::Bola {

namespace {

using Maths = WindDragLineMath;

constexpr float TextureReach = 4;    // line widths to each side that a row of the texture spans,
// Must stay below TextureReach, or strips would sample beyond the texture's sides.
constexpr float StripReach = 2.75f;  // and those that a strip shows of it
constexpr float SpiralReach = 1.2f;  // radii
constexpr int RowsBelowSpiral = 3;

// Used for painting and for texel_, so that both reckon with the same number of rows.
int TextureSize(const BolaWindLookProfile& look) { return Clamp(look.dragFxTextureSize, 32, 256); }

// Two rows across a line, coloured and white, one empty row, and a spiral.
std::shared_ptr<Texture> Paint(const BolaWindLookProfile& look) {
  const Color glow = look.dragCoreGlowColor;
  const int size = TextureSize(look);
  auto texture = std::make_shared<Texture>(size, size + RowsBelowSpiral);
  const auto share = [size](int i) { return (static_cast<float>(i) + 0.5f) / static_cast<float>(size); };
  for (int x = 0; x < size; ++x) {
    // Runs over the middles of the pixels: with 128 of them the first lies at -3.97 line widths.
    const float across = (share(x) * 2 - 1) * TextureReach;
    for (const int row : {0, 1}) {
      const Color color =
          Maths::GlowTexel(across, 1.1f, row == 0 ? glow : Color::White, 2 * TextureReach / static_cast<float>(size));
      // Fades from full at 1.75 widths to nothing at 2.75, where a strip ends, so that its border
      // doesn't show.
      texture->Set(x, row, color.WithAlpha(color.a * SmoothStep01(StripReach - std::abs(across))));
    }
    // Keeps the white row from bleeding into the spiral when the texture is filtered; it has the
    // glow's colour, but no alpha.
    texture->Set(x, 2, glow.WithAlpha(0));
    for (int y = 0; y < size; ++y) {
      const float pixel = 2 * SpiralReach / static_cast<float>(size);
      const Maths::Edge edge = Maths::SpiralEdge(Vec2(share(x) * 2 - 1, share(y) * 2 - 1) * SpiralReach);
      // At least a pixel wide, so the tapering ends neither divide by zero nor get thinner than
      // the texture can show.
      const float width = std::max(pixel, edge.width);
      const Color color =
          Maths::GlowTexel(std::max(edge.distance / width + 0.5f, 0.0f), 0.125f / width, glow, pixel / width);
      texture->Set(x, y + RowsBelowSpiral, color.WithAlpha(std::pow(color.a, 2.2f)));
    }
  }
  texture->Changed();
  return texture;
}

// Remembers which texture and source material the copy was made from, so that a change of either
// makes a new one.
struct Painted {
  std::shared_ptr<Texture> glow;
  std::shared_ptr<Material> from, material;
};
PerRun<Painted> painted;  // shared by all layers of a look

// Needs a dragFxMaterial. The material is copied, so setting the texture leaves the profile's own
// untouched; the texture is painted on the spot if OnLoaded hasn't delivered it yet.
std::shared_ptr<Material> GlowMaterial(const BolaWindLookProfile& look) {
  if (!look.glow) look.glow = Paint(look);  // it was made by code
  if (painted->from != look.dragFxMaterial || painted->glow != look.glow) {
    *painted = {look.glow, look.dragFxMaterial, std::make_shared<Material>(*look.dragFxMaterial)};
    painted->material->SetTexture("_BaseMap", look.glow);
  }
  return painted->material;
}

}  // namespace

// Painting takes longer than the first stroke of a level may wait.
void BolaWindLookProfile::OnLoaded() {
  if (dragFxMaterial) Assets::Beside([this] { glow = Paint(*this); });
}

WindGlowLayer::WindGlowLayer(const char* name, SceneObject& parent, const BolaWindLookProfile& look, bool undimmed,
                             int order)
    : FacingMesh(name, parent, GlowMaterial(look), undimmed, order),
      texel_(1.0f / static_cast<float>(TextureSize(look) + RowsBelowSpiral)) {}

// ---- Strips

Vec2 WindGlowLayer::InPlane(Vec3 way) const {
  const Vec2 flat(Dot(way, right), Dot(way, up));
  // A way straight at the camera has no direction on the screen; a fixed one avoids dividing by
  // zero.
  return Dot(flat, flat) > 1e-12f ? Normalize(flat) : Vec2(1, 0);
}

// The second vertex always follows the first, which is why the index of the first is enough for
// AddQuad. Across the texture the pair spans 0.5 ± 0.34, the part that StripReach covers.
std::uint32_t WindGlowLayer::AddPair(Vec3 point, Vec2 normal, float half, Color color, float v) {
  constexpr float edge = StripReach / TextureReach / 2;
  const Vec3 out = FromPlane(normal) * half;
  const std::uint32_t first = Add(point + out, color, {0.5f - edge, v});
  Add(point - out, color, {0.5f + edge, v});
  return first;
}

void WindGlowLayer::AddStrip(std::span<const Vec3> points, float width, Color color, Glow glow, bool hasCaps,
                             std::span<const float> alphas, std::span<const float> widths) {
  if (width <= 0 || points.size() < 2 || color.a <= 0) return;
  const auto normalOf = [](Vec2 way) { return Vec2(-way.y, way.x); };
  // The v coordinate hits the middle of row 0 or 1, so the neighbouring row doesn't mix in. The
  // width is that of the bright core; the mesh reaches 2.75 times as far to each side.
  const float v = (glow == Glow::Colored ? 0.5f : 1.5f) * texel_, half = StripReach * width, cap = hasCaps ? width : 0;
  const std::size_t last = points.size() - 1;
  const auto halfAt = [&](std::size_t i) { return widths.empty() ? half : half * widths[i]; };
  const auto wayAfter = [&](std::size_t i) {
    return InPlane(points[std::min(i + 1, last)] - points[std::min(i, last - 1)]);
  };

  // Starts with an invisible pair, one width before the first point, so the end fades out. Without
  // caps it lies on the first point itself.
  std::uint32_t before =
      AddPair(points[0] - FromPlane(wayAfter(0)) * cap, normalOf(wayAfter(0)), halfAt(0), color.WithAlpha(0), v);
  const auto join = [&](std::uint32_t pair) {
    AddQuad(before, before + 1, pair + 1, pair);
    before = pair;
  };
  for (std::size_t i = 0; i <= last; ++i) {
    const Vec2 in = normalOf(wayAfter(i == 0 ? 0 : i - 1)), out = normalOf(wayAfter(i)), sum = in + out;
    // The mean of both normals, stretched so that the strip keeps its width in a bend: at a right
    // angle the dot product is 0.71 and the stretch 1.41. It stops at 2, and a full reversal uses
    // the outgoing normal.
    const Vec2 normal = Dot(sum, sum) > 1e-6f ? Normalize(sum) : out;
    const float miter = 1 / std::max(Dot(normal, out), 0.5f);
    const float alpha = alphas.empty() ? color.a : color.a * Clamp01(alphas[i]);
    join(AddPair(points[i], normal * miter, halfAt(i), color.WithAlpha(alpha), v));
  }
  join(AddPair(points[last] + FromPlane(wayAfter(last)) * cap, normalOf(wayAfter(last)), halfAt(last),
               color.WithAlpha(0), v));
}

// Goes along every strand once for each layer and collects the points that show there. Where a
// strand passes to the other side the run is closed and becomes a strip of its own; near the
// crossing both layers show it in part, with alphas that add up to 1.
void WindGlowLayer::AddHelix(WindGlowLayer& front, WindGlowLayer& back, std::span<const Vec3> line, float length,
                             const WindHelix& helix) {
  const int strands = std::min(helix.count, Maths::MaxHelixStrands);
  if (line.size() < 2 || strands < 1) return;
  std::vector<Vec3> run;
  std::vector<float> alphas, widths;
  for (const bool isFront : {false, true}) {
    WindGlowLayer& layer = isFront ? front : back;
    const auto finish = [&] {
      layer.AddStrip(run, isFront ? helix.frontWidth : helix.backWidth, isFront ? helix.frontColor : helix.backColor,
                     Glow::Colored, true, alphas, widths);
      run.clear();
      alphas.clear();
      widths.clear();
    };
    for (int strand = 0; strand < strands; ++strand) {
      for (std::size_t i = 0; i < line.size(); ++i) {
        const float u = static_cast<float>(i) / static_cast<float>(line.size() - 1);
        // Three strands start a third of a turn apart; a line of length 2 with a turn length of
        // 0.5 winds four times.
        const float turns = static_cast<float>(strand) / static_cast<float>(strands) + length * u / helix.turnLength;
        const float phase = 2 * Pi * (turns - helix.flow), weight = Maths::HelixFrontWeight(phase);
        // Zero at both ends, so the strands meet on the line there.
        const float shown = isFront ? weight : 1 - weight, pinch = std::sin(Pi * u);
        if (shown <= 0) {
          finish();
          continue;
        }
        const Vec2 way = layer.InPlane(line[std::min(i + 1, line.size() - 1)] - line[i == 0 ? 0 : i - 1]);
        const Vec3 side = layer.FromPlane({way.y, -way.x});
        run.push_back(line[i] + side * (pinch * helix.amplitude * std::sin(phase)) +
                      layer.toCamera * (isFront ? helix.depth : -helix.depth));
        alphas.push_back(shown);
        widths.push_back(helix.tapersToEnds ? std::min(4 * pinch, 1.0f) : 1);
      }
      finish();
    }
  }
}

// ---- Balls

void WindGlowLayer::AddOrbBody(Vec3 center, float radius, const BolaWindLookProfile& look) {
  constexpr int segments = 40;
  const Vec3 light = center + (up * 0.4f - right * 0.35f) * radius;
  // The bright middle of the coloured row, where the texture is white and only the vertex colours
  // count.
  const Vec2 plain(0.5f, 0.5f * texel_);
  const Color shadow = look.dragOrbShadowColor, edge = look.dragOrbEdgeColor;
  struct Ring {
    float radius, towardLight;
    Color color;
  };
  // From outside inward: three rings of shadow, then the ball with a soft rim. The last ring is
  // pulled wholly onto the light and shrinks to a point.
  const Ring rings[] = {{1.5f, 0, shadow.WithAlpha(0)},
                        {1.25f, 0, shadow.WithAlpha(shadow.a * 0.16f)},
                        {0.95f, 0, shadow.WithAlpha(shadow.a * 0.5f)},
                        {1.03f, 0, edge.WithAlpha(0)},
                        {1, 0, edge},
                        {1, 0.45f, look.dragOrbMidColor},
                        {1, 1, look.dragOrbHighlightColor}};
  std::uint32_t before = 0;
  for (std::size_t ring = 0; ring < std::size(rings); ++ring) {
    const Ring& now = rings[ring];
    std::uint32_t first = 0;
    for (int i = 0; i <= segments; ++i) {
      const float angle = 2 * Pi * static_cast<float>(i) / segments;
      const Vec3 rim = center + FromPlane({std::cos(angle), std::sin(angle)}) * (radius * now.radius);
      const std::uint32_t at = Add(Lerp(rim, light, now.towardLight), now.color, plain);
      if (i == 0) first = at;
      const bool joins = ring != 0 && ring != 3;  // the shadow ends where the ball begins
      // Vertices of a ring are numbered in a row, so at - first is the place in the ring and finds
      // its partner in the ring before.
      if (i > 0 && joins) AddQuad(before + at - first - 1, before + at - first, at, at - 1);
    }
    before = first;
  }
}

// The square reaches as far as the painted spiral, 1.2 radii, and skips the three rows beneath it.
void WindGlowLayer::AddSpiral(Vec3 center, float radius, float angle, Color color) {
  const Vec3 x = FromPlane(Vec2(std::cos(angle), std::sin(angle)) * (SpiralReach * radius));
  const Vec3 y = FromPlane(Vec2(-std::sin(angle), std::cos(angle)) * (SpiralReach * radius));
  const float bottom = RowsBelowSpiral * texel_;
  const std::uint32_t first = Add(center - x - y, color, {0, bottom});
  Add(center + x - y, color, {1, bottom});
  Add(center + x + y, color, {1, 1});
  Add(center - x + y, color, {0, 1});
  AddQuad(first, first + 1, first + 2, first + 3);
}

void WindGlowLayer::AddCrescents(Vec3 center, float radius, float rotation, const BolaWindLookProfile& look) {
  constexpr int segments = 16;
  std::array<Vec3, segments + 1> points;
  std::array<float, segments + 1> widths;
  for (int blade = 0; blade < Maths::CrescentCount; ++blade) {
    const auto k = static_cast<float>(blade);
    for (int i = 0; i <= segments; ++i) {
      // The blades start half a turn apart, and each covers 0.3 of a turn, or 108 degrees.
      const float u = static_cast<float>(i) / segments, angle = Pi * k + 1.3f * rotation + 2 * Pi * 0.3f * u;
      points[static_cast<std::size_t>(i)] =
          center + FromPlane(Maths::CrescentPoint(angle, (1.38f + 0.14f * k) * radius));
      widths[static_cast<std::size_t>(i)] = Maths::CrescentTaper(u);
    }
    const Color color = blade == 0 ? look.dragCrescentColorA : look.dragCrescentColorB;
    // The second blade is thinner and fainter: 0.16 radii instead of 0.2, alpha 0.75 instead of
    // 0.9. Caps aren't needed, as the taper closes both tips.
    AddStrip(points, 0.2f * radius * (1 - 0.2f * k), color.WithAlpha(color.a * (0.9f - 0.15f * k)), Glow::Colored,
             false, {}, widths);
  }
}

}  // namespace Doduva::Bola
