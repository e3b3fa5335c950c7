// One global random stream for the game, and separate seeded generators beside it.
#pragma once

#include <cstdint>

#include "engine/base/Maths.h"

namespace Engine {

// The same seed gives the same numbers on every machine.
class RandomStream {
 public:
  explicit RandomStream(std::uint64_t seed);  // 0 is a seed like any other
  std::uint32_t Bits();
  double Double();                     // [0, 1)
  int Below(int n);                    // [0, n); 0 when n ≤ 0
  int Between(int low, int pastHigh);  // [low, pastHigh)
  float Value();                       // [0, 1], both ends
  float Range(float low, float high);  // both ends

 private:
  std::uint64_t state_;
};

// The game's own stream. Where rules give an order of draws, keep it.
namespace Random {
void Seed(std::uint64_t seed);
std::uint64_t ClockSeed();  // for generators that seed themselves; from the run's --seed when it has one
void SetClockSeed(std::uint64_t seed);
float Value();                             // [0, 1]
float Range(float low, float high);        // both ends
int Range(int low, int pastHigh);          // [low, pastHigh)
float Jittered(float value, float share);  // up to that share more or less; draws nothing for 0
int Int();                                 // the whole signed 32-bit range
Vec3 OnUnitSphere();
Vec3 InUnitSphere();
Vec2 InUnitCircle();
Quat Rotation();
}  // namespace Random

}  // namespace Engine
