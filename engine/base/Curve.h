// Values over time as a designer draws them: curves, colour gradients and smooth noise.
#pragma once

#include <initializer_list>
#include <vector>

#include "engine/base/Maths.h"

namespace Engine {

// Cubic between its keys, holding its ends. Without keys it means "not set".
class Curve {
 public:
  struct Key {
    float time = 0, value = 0;
    float in = 0, out = 0;  // slopes before and after the key; flat unless given
  };
  std::vector<Key> keys;  // in order of time

  Curve() = default;
  Curve(std::initializer_list<Key> keys) : keys(keys) {}
  static Curve Constant(float value) { return {{0, value}}; }
  static Curve Linear(float time0, float value0, float time1, float value1);
  static Curve EaseInOut(float time0, float value0, float time1, float value1);  // flat at both ends

  bool IsSet() const { return !keys.empty(); }
  float At(float time) const;  // 0 without keys
  friend bool operator==(const Curve&, const Curve&);
};

struct Gradient {
  struct ColorKey {
    float time = 0;
    Color color;
  };  // its alpha is ignored
  struct AlphaKey {
    float time = 0, alpha = 1;
  };
  std::vector<ColorKey> colors;
  std::vector<AlphaKey> alphas;

  static Gradient Of(Color from, Color to);
  Color At(float time) const;  // white without keys
};

// Two-dimensional gradient noise in 0..1, the same for the same point on every machine.
float Noise(float x, float y);

}  // namespace Engine
