// Whom sharks go for, and how they fly and shake their heads.
#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva {

class SharkLungeMath {
 public:
  struct Prey {
    Vec3 point{};
    bool isBound = false, isAvailable = true;
  };
  // For each shark in turn, by its mouth: the nearest who is still free, then the nearest who is bound, each only once;
  // −1 when nobody is left.
  static std::vector<int> AssignTargets(const std::vector<Vec3>& mouths, const std::vector<Prey>& prey);

  // Near enough, or the target is behind the mouth already.
  static bool ReachedBite(Vec3 mouth, Vec3 target, Vec3 direction, float reach);
  static float ShakeAmplitude(float elapsed, float wild, float wildSeconds, float calm);  // degrees; s
};

}  // namespace Doduva
