/*
 * Decides which bones a rope point follows and how strongly. Weigh measures the point against each
 * segment with DistanceToSegment, keeps the nearest bones in order of distance, turns the
 * distances into weights that fall off exponentially, drops the faint ones and scales the rest to
 * a sum of 1. Without segments the count stays 0 and nothing is divided.
 */
#include "game/rope/loop/VerticalLoopSkin.h"

#include <algorithm>

namespace Doduva::Bola {

using namespace Engine;

// Overshoot counts in full on top of the distance to the endless line. From (0,0,0) to (2,0,0),
// the point (3,1,0) has t = 1.5: 1 to the line plus 2 * 0.5 past the end gives 2.
float VerticalLoopSkin::DistanceToSegment(Vec3 point, Vec3 a, Vec3 b) {
  const Vec3 way = b - a;
  const float squared = LengthSquared(way);
  if (squared < 1e-12f) return Distance(point, a);
  const float t = Dot(point - a, way) / squared;
  return Distance(point, a + way * t) + std::sqrt(squared) * std::max({0.0f, t - 1.0f, -t});
}

VerticalLoopSkin::Weights VerticalLoopSkin::Weigh(Vec3 point, std::span<const VerticalLoopSkinBone> segments,
                                                  float falloff) {
  constexpr float MinWeight = 0.05f;  // weaker bones let go

  // The nearest bones, each once, by distance
  Weights nearest;
  std::array<float, MaxInfluences> distances{};
  const auto remove = [&](int i) {
    for (--nearest.count; i < nearest.count; ++i) {
      nearest.bones[i] = nearest.bones[i + 1];
      distances[i] = distances[i + 1];
    }
  };
  const auto insert = [&](int bone, float distance) {
    int place = nearest.count;
    while (place > 0 && distance < distances[place - 1]) --place;
    if (place == MaxInfluences) return;
    nearest.count = std::min(nearest.count + 1, MaxInfluences);
    for (int i = nearest.count - 1; i > place; --i) {
      nearest.bones[i] = nearest.bones[i - 1];
      distances[i] = distances[i - 1];
    }
    nearest.bones[place] = bone;
    distances[place] = distance;
  };
  for (const VerticalLoopSkinBone& segment : segments) {
    const float distance = DistanceToSegment(point, segment.a, segment.b);
    const auto end = nearest.bones.begin() + nearest.count;
    const int known = static_cast<int>(std::find(nearest.bones.begin(), end, segment.bone) - nearest.bones.begin());
    if (known < nearest.count) {
      if (!(distance < distances[known])) continue;
      // A bone with several segments holds one place, that of its nearest segment, so the old
      // entry must go before the new one is sorted in.
      remove(known);
    }
    insert(segment.bone, distance);
  }

  std::array<float, MaxInfluences> pull{};
  float sum = 0.0f;
  // Measured from the nearest bone, whose pull is therefore 1. With falloff 0.04, distances 0.10,
  // 0.14 and 0.22 pull 1, 0.37 and 0.05; the third has a share of 0.035 and is dropped, which
  // leaves weights of about 0.73 and 0.27.
  for (int i = 0; i < nearest.count; ++i)
    sum += pull[i] = std::exp((distances[0] - distances[i]) / std::max(falloff, 1e-4f));

  Weights kept;
  float keptSum = 0.0f;
  for (int i = 0; i < nearest.count; ++i) {
    if (i > 0 && pull[i] / sum < MinWeight) continue;
    kept.bones[kept.count] = nearest.bones[i];
    kept.weights[kept.count++] = pull[i];
    keptSum += pull[i];
  }
  for (int i = 0; i < kept.count; ++i) kept.weights[i] /= keptSum;
  return kept;
}

}  // namespace Doduva::Bola
