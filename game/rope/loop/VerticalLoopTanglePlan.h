// What the rope left over after a loop gets tangled in: how many rings round the body on each side, and which
// side also catches an arm or the thighs. The same seed always gives the same tangle.
#pragma once

#include <array>

namespace Doduva::Bola::Sim {

class VerticalLoopTanglePlan {
 public:
  static constexpr int CatchArm = 1, CatchThighs = 2;
  static constexpr int MinRings = 2, MaxRings = 3, MinSlacks = 1, MaxSlacks = 2;  // where only one side is tangled

  float seed = 0;
  std::array<int, 2> rings{};   // of side 0 and side 1
  std::array<int, 2> slacks{};  // loose rings that hang out
  int catchMask = 0;            // what the catching side catches: CatchArm, CatchThighs or both
  int armPick = 0;              // 0 or 1, into the arms there are
  int catchSide = 0;

  explicit VerticalLoopTanglePlan(float seed);

  // leftover: rope of each side beyond its loop; budget: all the rope it has; perimeter: once round the loop.
  static VerticalLoopTanglePlan Make(float seed, float leftover0, float leftover1, float budget0, float budget1,
                                     float perimeter);

  float SeedOf(int side) const { return seed + 1.37f * static_cast<float>(side); }
  int CatchOf(int side) const { return side == catchSide ? catchMask : 0; }

  // A number in [0, 1); every choice has a channel of its own.
  static float Hash01(float seed, float channel);
};

}  // namespace Doduva::Bola::Sim
