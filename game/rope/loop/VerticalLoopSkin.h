// Ties a point of the rope to the nearest bones of a person.
#pragma once

#include <array>
#include <span>

#include "engine/base/Maths.h"

namespace Doduva::Bola {

using Engine::Vec3;

struct VerticalLoopSkinBone {
  int bone = 0;   // RagdollPartId
  Vec3 a{}, b{};  // ends of the bone, world
};

class VerticalLoopSkin {
 public:
  static constexpr int MaxInfluences = 3;
  static constexpr float Falloff = 0.04f;  // metres, times the person's size

  struct Weights {
    int count = 0;
    std::array<int, MaxInfluences> bones{};      // nearest first
    std::array<float, MaxInfluences> weights{};  // together 1
  };
  static Weights Weigh(Vec3 point, std::span<const VerticalLoopSkinBone> segments, float falloff);

  // To the line through a and b, plus the way past the nearer end: bones along which the point lies come first.
  static float DistanceToSegment(Vec3 point, Vec3 a, Vec3 b);
};

}  // namespace Doduva::Bola
