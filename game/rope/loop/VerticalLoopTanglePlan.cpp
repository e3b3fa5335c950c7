/*
 * Draws from a seed how the leftover rope is tangled. The constructor picks what is caught and
 * which arm; Make then picks the catching side and shares out rings and slacks. Hash01 keeps no
 * state, so the order of the draws doesn't matter, but a changed channel changes the tangle of a
 * seed.
 */
#include "game/rope/loop/VerticalLoopTanglePlan.h"

#include <algorithm>
#include <cmath>

namespace Doduva::Bola::Sim {

float VerticalLoopTanglePlan::Hash01(float seed, float channel) {
  const float value = std::sin(channel * 78.233f + seed * 12.9898f) * 43758.546875f;
  return std::isnan(value) ? 0.0f : value - std::floor(value);
}

VerticalLoopTanglePlan::VerticalLoopTanglePlan(float seed) : seed(seed) {
  constexpr int Catches[] = {CatchArm, CatchThighs, CatchArm | CatchThighs};
  catchMask = Catches[std::min(static_cast<int>(Hash01(seed, 61.1f) * 3.0f), 2)];
  armPick = Hash01(seed, 62.3f) >= 0.5f ? 1 : 0;
}

VerticalLoopTanglePlan VerticalLoopTanglePlan::Make(float seed, float leftover0, float leftover1, float budget0,
                                                    float budget1, float perimeter) {
  VerticalLoopTanglePlan plan(seed);
  const bool even = !(std::abs(leftover0 - leftover1) > 1e-4f);
  plan.catchSide = (even ? budget0 >= budget1 : leftover0 > leftover1) ? 0 : 1;

  const bool few = Hash01(seed, 0.31f) < 0.5f, tidy = Hash01(seed, 0.77f) < 0.6f;
  const float half = std::max(0.0f, perimeter) * 0.5f;
  // With a perimeter of 2, leftovers of 1.2 and 1.0 tangle both sides; 1.2 and 0.9 tangle the
  // catching side alone, and the other keeps zeros.
  if (leftover0 >= half && leftover1 >= half) {
    const int other = 1 - plan.catchSide;
    plan.rings[plan.catchSide] = few ? 1 : 2;
    plan.slacks[plan.catchSide] = 1;
    plan.rings[other] = 1;
    plan.slacks[other] = tidy ? 0 : 1;
  } else {
    plan.rings[plan.catchSide] = few ? MinRings : MaxRings;
    plan.slacks[plan.catchSide] = tidy ? MinSlacks : MaxSlacks;
  }
  return plan;
}

}  // namespace Doduva::Bola::Sim
