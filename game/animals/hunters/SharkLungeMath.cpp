/*
 * Plain calculations for the sharks, without any state: who goes for whom, when a bite lands and
 * how far the head shakes.
 */
#include "game/animals/hunters/SharkLungeMath.h"

#include <algorithm>
#include <tuple>

namespace Doduva {

std::vector<int> SharkLungeMath::AssignTargets(const std::vector<Vec3>& mouths, const std::vector<Prey>& prey) {
  std::vector<int> targets;
  for (const Vec3 mouth : mouths) {
    int best = -1;
    const auto rank = [&](int index) {
      const Prey& one = prey[static_cast<std::size_t>(index)];
      // Tuples compare from the left and false sorts before true, so a free person 9 m away beats
      // a bound one at 2 m.
      return std::tuple(one.isBound, Distance(one.point, mouth));
    };
    for (int i = 0; i < std::ssize(prey); ++i) {
      if (!prey[static_cast<std::size_t>(i)].isAvailable || std::ranges::count(targets, i) > 0) continue;
      if (best < 0 || rank(i) < rank(best)) best = i;
    }
    targets.push_back(best);
  }
  return targets;
}

bool SharkLungeMath::ReachedBite(Vec3 mouth, Vec3 target, Vec3 direction, float reach) {
  return Distance(mouth, target) <= reach || Dot(target - mouth, direction) <= 0;
}

float SharkLungeMath::ShakeAmplitude(float elapsed, float wild, float wildSeconds, float calm) {
  constexpr float calmingSeconds = 0.5f;
  // From 30° to 10° it gives 20° a quarter of a second after wildSeconds.
  return Lerp(wild, calm, (elapsed - wildSeconds) / calmingSeconds);
}

}  // namespace Doduva
