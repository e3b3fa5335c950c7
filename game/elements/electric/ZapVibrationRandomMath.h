// What makes each trembling person another one: chance that is always the same for the same person.
#pragma once

#include <cstdint>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

// Turns an integer seed into repeatable values, so that the same person gets the same ones in each
// frame without anything being stored. The hash feeds the signed values, the phase and the arm
// roll; HipsJitter takes no seed and differs between people only by the phase it is given.
class ZapVibrationRandomMath {
 public:
  static constexpr float DefaultArmRollDeg = 15;
  static constexpr float DefaultHipsJitterM = 0.015f;

  static float Hash01(int seed) {  // lowbias32
    auto x = static_cast<std::uint32_t>(seed);
    x ^= x >> 16;
    x *= 0x7FEB352Du;
    x ^= x >> 15;
    x *= 0x846CA68Bu;
    x ^= x >> 16;
    // 24 bits fit a float exactly, so the result stays below 1.
    return static_cast<float>(x & 0xFFFFFF) / 16777216.0f;
  }
  static float HashSigned(int seed) { return 2 * Hash01(seed) - 1; }
  static float SeedPhase(int instanceId) { return Hash01(instanceId) * 2 * Pi; }  // rad

  static Vec3 ArmRollEuler(int instanceId, int partIndex, float maxDeg) {
    if (maxDeg <= 0) return Zero;
    // Multiplied as unsigned, because large ids wrap around there, while an int overflow would be
    // undefined.
    const auto seed = static_cast<int>(static_cast<std::uint32_t>(instanceId) * 73856093u +
                                       static_cast<std::uint32_t>(partIndex) * 19349663u);
    return Vec3(HashSigned(seed), HashSigned(seed + 1), HashSigned(seed + 2)) * maxDeg;
  }
  static Vec3 HipsJitter(float elapsed, float hz, float amplitudeM, float phase) {
    if (hz <= 0 || amplitudeM <= 0) return Zero;
    const float turn = 2 * Pi * hz * elapsed;
    return Vec3(std::sin(turn + phase), 0.6f * std::sin(1.31f * turn + phase + 2.1f),
                std::sin(0.87f * turn + phase + 4.2f)) *
           amplitudeM;
  }
};

}  // namespace Doduva::Bola
