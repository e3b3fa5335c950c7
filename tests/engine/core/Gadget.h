// A component with a field of every kind.
#pragma once

#include <map>
#include <optional>

#include "engine/core/Assets.h"
#include "tests/engine/core/Telling.h"

namespace Engine {

// Test data for code that goes through the fields of a component: Gadget mixes plain values, math
// types, containers, nested structs, references and a shared asset. Many defaults differ from zero
// or empty, so that a value which gets lost on the way shows.
enum class Mood : int { Calm, Angry };

struct Spring {
  float strength = 1;
  int turns = 3;
  Spring() = default;
  Spring(float strength) : strength(strength) {}
  FIELDS(strength, turns)
};

class Paint : public Asset {
 public:
  Color color;
  float gloss = 0.5f;
  std::shared_ptr<Paint> under;
  FIELDS(color, gloss, under)
};

struct ILit {
  virtual ~ILit() = default;
  int light = 7;
};
// ILit is the second base, so its part lies at another address than the Component part, and a
// Ref<ILit> has to cope with that.
class Bulb : public Component, public ILit {
 public:
  float watts = 40;
  FIELDS(watts)
};

class Gadget : public Component {
 public:
  bool on = false;
  int count = 2;
  std::uint8_t small = 1;
  float size = 1.5f;
  std::string text = "default";
  Vec3 offset{1, 2, 3};
  Quat turn;
  Color color;
  Curve curve;
  Gradient gradient;
  LayerMask layers;
  Mood mood = Mood::Calm;
  Spring spring;
  std::vector<Spring> springs{{1.0f}, {2.0f}};
  std::vector<bool> flags;
  std::map<std::string, int> prices{{"nut", 1}};
  std::optional<float> limit = 5.0f;
  Ref<SceneObject> target;
  Ref<ILit> lit;
  std::vector<Ref<Bulb>> bulbs;
  std::shared_ptr<Paint> paint;
  FIELDS(on, count, small, size, text, offset, turn, color, curve, gradient, layers, mood, spring, springs, flags,
         prices, limit, target, lit, bulbs, paint)
};

}  // namespace Engine
