/*
 * Computes menu shapes pixel by pixel. A shape function clamps its sizes, makes a key of them and
 * hands over a function of the pixel's position; Drawn evaluates it only if the cache has no
 * picture under that key. Coverage turns a distance into an edge one pixel soft, so distances must
 * reach it in pixels and positive inside, which is why the result of BoxDistance is negated first.
 * Positions count from the lower left corner.
 */
#include "game/ui/hud/UiSpriteFactory.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/core/PerRun.h"

namespace Doduva::UI {

namespace {
using Picture = UiSpriteFactory::Picture;
using Factory = UiSpriteFactory;

PerRun<std::map<std::string, Picture>> cache;

// Asks for the colour of every pixel, at its middle, unless there is such a picture already.
template <class ColorAt>
Picture Drawn(std::string key, int width, int height, ColorAt colorAt, float border = 0) {
  // The key has to name everything that changes the pixels, or two shapes would share one picture.
  // Sizes go in after clamping, so Circle(4) and Circle(8) are the same.
  Picture& sprite = (*cache)[key];
  if (sprite) return sprite;
  const auto texture = std::make_shared<Texture>(width, height);
  texture->name = "UiSprite_" + key;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) texture->Set(x, y, colorAt(Vec2(x, y) + 0.5f));
  texture->Changed();
  return sprite = Sprite::Of(texture, Vec4(border));
}

template <class AlphaAt>
Picture White(std::string key, int width, int height, AlphaAt alphaAt, float border = 0) {
  return Drawn(
      std::move(key), width, height, [&](Vec2 at) { return Color(1, 1, 1, Clamp01(alphaAt(at))); }, border);
}
}  // namespace

// Pictures still held elsewhere live on through their shared pointers; the next request draws a
// new one.
void UiSpriteFactory::ReleaseAll() { cache->clear(); }

// ---- Distances and colours -----------------------------------------------------------------------------

float UiSpriteFactory::BoxDistance(Vec2 point, Vec2 center, Vec2 half, float radius) {
  // Measures to the box shrunk by the radius, then takes the radius off, which rounds the corners.
  // With half (10, 10) and radius 2, a point 12 to the right gives beyond (4, -8), so 4 + 0 - 2 =
  // 2.
  const Vec2 beyond = glm::abs(point - center) - (half - radius);
  return Length(glm::max(beyond, Vec2(0))) + std::min(std::max(beyond.x, beyond.y), 0.0f) - radius;
}

float UiSpriteFactory::SegmentDistance(Vec2 point, Vec2 a, Vec2 b) {
  const Vec2 way = b - a;
  // This is the length squared, as the projection needs it. Ends that nearly coincide count as the
  // one point a, which avoids a division by zero.
  const float length = glm::dot(way, way);
  return Length(point - (length > 1e-4f ? a + way * Clamp01(glm::dot(point - a, way) / length) : a));
}

Color UiSpriteFactory::Over(Color below, Color above, float alpha) {
  alpha = Clamp01(alpha);
  // Colours aren't premultiplied, so the sum is divided by the whole alpha: over an empty pixel
  // the upper colour stays pure, without a dark edge.
  const float left = below.a * (1 - alpha), whole = alpha + left;
  if (whole <= 0) return {0, 0, 0, 0};
  const auto mix = [&](float lower, float upper) { return (lower * left + upper * alpha) / whole; };
  return {mix(below.r, above.r), mix(below.g, above.g), mix(below.b, above.b), whole};
}

// ---- Plain shapes --------------------------------------------------------------------------------------

Picture UiSpriteFactory::White1x1() {
  return White("white", 1, 1, [](Vec2) { return 1.0f; });
}

Picture UiSpriteFactory::Circle(int size) {
  const int n = std::clamp(size, 8, 512);
  const float half = static_cast<float>(n) / 2;
  return White(fmt::format("circle_{}", n), n, n, [=](Vec2 at) { return Coverage(half - Length(at - half)); });
}

Picture UiSpriteFactory::DashedCircle(int size, float thickness, int dashes) {
  const int n = std::clamp(size, 16, 512);
  const float half = static_cast<float>(n) / 2;
  return White(fmt::format("dashed_{}_{}_{}", n, thickness, dashes), n, n, [=](Vec2 at) {
    const Vec2 way = at - half;
    const float phase = (std::atan2(way.y, way.x) + Pi) / (2 * Pi) * static_cast<float>(dashes);
    // The first half of each period is drawn, the second left out. The ring touches the picture's
    // edge: size 100 and thickness 4 put its middle at radius 48.
    return phase - std::floor(phase) > 0.5f ? 0
                                            : Coverage(thickness / 2 - std::abs(thickness / 2 - half + Length(way)));
  });
}

Picture UiSpriteFactory::RoundedRect(int radius, bool topOnly) {
  // Two pixels stay between the corners for slicing to stretch: radius 10 gives 22 pixels with
  // borders of 10.
  const int r = std::clamp(radius, 2, 128), n = 2 * r + 2;
  const auto corner = static_cast<float>(r), size = static_cast<float>(n);
  return White(
      fmt::format("round_{}{}", r, topOnly ? "_top" : ""), n, n,
      [=](Vec2 at) {
        if (topOnly && at.y <= size / 2) return 1.0f;
        return Coverage(corner - Length(at - glm::clamp(at, Vec2(corner), Vec2(size - corner))));
      },
      corner);
}

Picture UiSpriteFactory::Rays(int size, int count) {
  const int n = std::clamp(size, 16, 512);
  const float half = static_cast<float>(n) / 2;
  return White(fmt::format("rays_{}_{}", n, count), n, n, [=](Vec2 at) {
    const Vec2 way = at - half;
    const float radius = Length(way), phase = std::atan2(way.y, way.x) / (2 * Pi) * static_cast<float>(count);
    const float arc = 2 * Pi * radius / static_cast<float>(count);  // pixels from ray to ray
    // A ray fills half its period; times arc, that share becomes pixels for Coverage. With 12
    // rays, at radius 60, arc is about 31.4, so a ray reaches 7.9 to either side.
    const float inside = (0.25f - std::abs(phase - std::round(phase))) * arc;
    return Coverage(inside) * std::pow(Clamp01(1 - radius / half), 0.7f);
  });
}

Picture UiSpriteFactory::TriangleUp(int width, int height) {
  const int w = std::clamp(width, 8, 256), h = std::clamp(height, 8, 256);
  const Vec2 size(w, h);
  // The half width shrinks evenly from the whole base at y = 0 to nothing at the top.
  return White(fmt::format("tri_{}_{}", w, h), w, h,
               [=](Vec2 at) { return Coverage((1 - at.y / size.y) * size.x / 2 - std::abs(at.x - size.x / 2)); });
}

Picture UiSpriteFactory::HorizontalFade(int size) {
  const int w = std::clamp(size, 4, 256);
  return White(fmt::format("hfade_{}", w), w, 4, [w](Vec2 at) { return std::pow(at.x / static_cast<float>(w), 2.0f); });
}

// ---- Icons; lengths are shares of their size -----------------------------------------------------------

Picture UiSpriteFactory::Padlock(int size) {
  const int n = std::clamp(size, 16, 256);
  const auto c = static_cast<float>(n);
  return White(fmt::format("padlock_{}", n), n, n, [c](Vec2 at) {
    const float body = -BoxDistance(at, Vec2(0.5f, 0.31f) * c, Vec2(0.3f, 0.22f) * c, 0.09f * c);
    const Vec2 way = at - Vec2(0.5f, 0.53f) * c;  // from the middle of the shackle
    // The lower half is put far outside, which leaves an arch that ends on the body's upper edge:
    // 0.31 + 0.22 = 0.53.
    const float shackle = way.y < 0 ? -c : 0.045f * c - std::abs(Length(way) - 0.175f * c);
    const float disc = Length(at - Vec2(0.5f, 0.34f) * c) - 0.07f * c;
    const float slot = std::max({at.y - 0.34f * c, 0.18f * c - at.y, std::abs(way.x) - 0.0315f * c});
    // disc and slot are negative inside; the smaller of them is the keyhole, whose coverage is cut
    // out of the lock's.
    return std::min(Coverage(std::max(body, shackle)), 1 - Coverage(-std::min(disc, slot)));
  });
}

Picture UiSpriteFactory::Cart(int size) {
  const int n = std::clamp(size, 16, 256);
  const auto c = static_cast<float>(n);
  return White(fmt::format("cart_{}", n), n, n, [c](Vec2 at) {
    // The basket widens upwards from a half width of 0.2 to 0.28, so its upper left corner is at
    // 0.56 - 0.28 = 0.28, where the handle starts.
    const float halfWidth = 0.2f * c + 0.08f * c * Clamp01((at.y - 0.34f * c) / (0.3f * c));
    const float basket = -std::max({0.34f * c - at.y, at.y - 0.64f * c, std::abs(at.x - 0.56f * c) - halfWidth});
    const Vec2 corner = Vec2(0.28f, 0.64f) * c, bend = Vec2(0.16f, 0.8f) * c, grip = Vec2(0.08f, 0.8f) * c;
    const float handle = 0.045f * c - std::min(SegmentDistance(at, corner, bend), SegmentDistance(at, bend, grip));
    const float wheels =
        0.085f * c - std::min(Length(at - Vec2(0.42f, 0.16f) * c), Length(at - Vec2(0.72f, 0.16f) * c));
    return Coverage(std::max({basket, handle, wheels}));
  });
}

namespace {
// The face is drawn on 40 × 40 units from the upper left corner.
constexpr float FaceUnits = 40;

// Distances to the strokes of an eye that is crossed out; mirrored: the right one.
float CrossDistance(Vec2 at, bool mirror) {
  // The strokes cross at (13.6, 20.5), the middle of the left eye's white; mirrored, 40 - 13.6 =
  // 26.4 is that of the right.
  if (mirror) at.x = FaceUnits - at.x;
  return std::min(Factory::SegmentDistance(at, {10.9f, 17.8f}, {16.3f, 23.2f}),
                  Factory::SegmentDistance(at, {16.3f, 17.8f}, {10.9f, 23.2f}));
}

float MouthDistance(Vec2 at) {
  const Vec2 start(16.5f, 31.5f), middle(20, 29.3f), end(23.5f, 31.5f);
  constexpr int Pieces = 8;
  float nearest = Infinity;
  Vec2 last = start;
  for (int i = 1; i <= Pieces; ++i) {
    const float t = static_cast<float>(i) / Pieces;
    // A quadratic curve in eight straight pieces. It doesn't touch middle, but passes y = 30.4 at
    // t = 0.5; y grows downwards here, so the corners of the mouth hang.
    const Vec2 next = start * ((1 - t) * (1 - t)) + middle * (2 * t * (1 - t)) + end * (t * t);
    nearest = std::min(nearest, Factory::SegmentDistance(at, last, next));
    last = next;
  }
  return nearest;
}

constexpr Color Rgb(int r, int g, int b) {
  return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255, 1};
}
}  // namespace

Picture UiSpriteFactory::EnemyFaceCross(int size, bool rim) {
  const int n = std::clamp(size, 16, 256);
  const float scale = static_cast<float>(n) / FaceUnits;  // pixels a unit
  return Drawn(fmt::format("enemyFaceCross_{}{}", n, rim ? "_rim" : ""), n, n, [=](Vec2 pixel) {
    // Texture rows count from below, the face's units from above.
    const Vec2 at(pixel.x / scale, FaceUnits - pixel.y / scale);
    Color color(0, 0, 0, 0);
    // Each layer covers those added before it, so the calls below stand in painting order. Scaling
    // turns units into pixels, which keeps edges equally soft at any size.
    const auto add = [&](float inside, Color layer) { color = Over(color, layer, Coverage(inside * scale)); };
    const auto disc = [&](Vec2 center, float radius) { return radius - Length(at - center); };

    constexpr Color skin = Rgb(255, 197, 61), white = Rgb(255, 255, 255), cross = Rgb(20, 23, 51),
                    line = Rgb(43, 26, 77);
    if (rim) add(disc({20, 21}, 17), Rgb(58, 38, 0));
    add(disc({20, 21}, 15.5f), skin);
    add(disc({13.6f, 20.5f}, 6.1f), white);
    add(disc({26.4f, 20.5f}, 6.1f), white);
    add(1.25f - CrossDistance(at, false), cross);
    add(1.25f - CrossDistance(at, true), cross);
    add(1.2f - SegmentDistance(at, {9.5f, 9.8f}, {16, 12.4f}), line);
    add(1.2f - SegmentDistance(at, {30.5f, 9.8f}, {24, 12.4f}), line);
    add(1.1f - MouthDistance(at), line);
    return color;
  });
}

}  // namespace Doduva::UI
