/*
 * Evaluates keyed curves and colour gradients at a time, and makes repeatable noise from a point.
 * Curves and gradients hold their end values outside their keys; between them they find the first
 * later key and blend it with the one before, which needs keys in order of time. Noise keeps no
 * state: it hashes the corners of a grid cell and blends their slopes.
 */
#include "engine/base/Curve.h"

#include <algorithm>

namespace Engine {

Curve Curve::Linear(float time0, float value0, float time1, float value1) {
  // Keys at one time get a flat slope instead of a division by zero. From (0, 1) to (2, 5) the
  // slope is 2, and At(1) gives 3.
  const float slope = time1 == time0 ? 0.0f : (value1 - value0) / (time1 - time0);
  return {{time0, value0, slope, slope}, {time1, value1, slope, slope}};
}

Curve Curve::EaseInOut(float time0, float value0, float time1, float value1) {
  return {{time0, value0}, {time1, value1}};
}

float Curve::At(float time) const {
  if (keys.empty()) return 0.0f;
  // Written as a negation so that a NaN time also ends here. Past both exits, `next` has a key
  // before it and is never the end.
  if (!(time > keys.front().time)) return keys.front().value;
  if (time >= keys.back().time) return keys.back().value;
  const auto next =
      std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
  const Key &a = *(next - 1), &b = *next;
  const float span = b.time - a.time;
  // A cubic Hermite blend. Slopes are per unit of time while t runs 0..1, hence the factor span.
  const float t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * a.out * span + (3 * t2 - 2 * t3) * b.value +
         (t3 - t2) * b.in * span;
}

bool operator==(const Curve& a, const Curve& b) {
  return std::equal(a.keys.begin(), a.keys.end(), b.keys.begin(), b.keys.end(), [](const auto& x, const auto& y) {
    return x.time == y.time && x.value == y.value && x.in == y.in && x.out == y.out;
  });
}

Gradient Gradient::Of(Color from, Color to) { return {{{0, from}, {1, to}}, {{0, from.a}, {1, to.a}}}; }

namespace {
// The two keys round a time and the share of the way between them.
template <class Key, class Mix>
auto Between(const std::vector<Key>& keys, float time, Mix mix) {
  // Needs at least one key, so callers check for empty lists first.
  if (time <= keys.front().time) return mix(keys.front(), keys.front(), 0.0f);
  if (time >= keys.back().time) return mix(keys.back(), keys.back(), 0.0f);
  const auto next = std::find_if(keys.begin(), keys.end(), [&](const Key& key) { return key.time > time; });
  const Key &a = *(next - 1), &b = *next;
  return mix(a, b, (time - a.time) / (b.time - a.time));
}
}  // namespace

Color Gradient::At(float time) const {
  Color color;
  if (!colors.empty())
    color =
        Between(colors, time, [](const ColorKey& a, const ColorKey& b, float t) { return Lerp(a.color, b.color, t); });
  // Alpha has keys and times of its own and replaces whatever the colour keys blended.
  color.a = alphas.empty() ? 1.0f : Between(alphas, time, [](const AlphaKey& a, const AlphaKey& b, float t) {
    return Lerp(a.alpha, b.alpha, t);
  });
  return color;
}

float Noise(float x, float y) {
  const auto slope = [](int ix, int iy, float dx, float dy) {
    // Unsigned arithmetic lets negative cells and overflow wrap in a defined way.
    std::uint32_t h = static_cast<std::uint32_t>(ix) * 374761393u + static_cast<std::uint32_t>(iy) * 668265263u;
    h = (h ^ (h >> 13)) * 1274126177u;
    h ^= h >> 16;
    constexpr float d = 0.70710678f;
    constexpr float directions[8][2] = {{1, 0}, {d, d}, {0, 1}, {-d, d}, {-1, 0}, {-d, -d}, {0, -1}, {d, -d}};
    return directions[h & 7][0] * dx + directions[h & 7][1] * dy;
  };
  const int ix = FloorToInt(x), iy = FloorToInt(y);
  const float fx = x - static_cast<float>(ix), fy = y - static_cast<float>(iy);
  const auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
  const float top = LerpUnclamped(slope(ix, iy + 1, fx, fy - 1), slope(ix + 1, iy + 1, fx - 1, fy - 1), fade(fx));
  const float bottom = LerpUnclamped(slope(ix, iy, fx, fy), slope(ix + 1, iy, fx - 1, fy), fade(fx));
  // Unit slopes reach at most about 0.7071 either way, so the factor makes that 0.5.
  // Whole-numbered points give exactly 0.5.
  return Clamp01(0.5f + LerpUnclamped(bottom, top, fade(fy)) * 0.70710678f);
}

}  // namespace Engine
