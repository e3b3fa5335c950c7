// The dice of one face or one level's voices: the same seed gives the same choices.
#pragma once

#include <cmath>
#include <cstdint>
#include <optional>
#include <span>

#include "game/Names.h"

namespace Doduva {

class FaceSelectionRandom {
 public:
  explicit FaceSelectionRandom(std::uint32_t seed = 0) : state_(Mix(seed)) {}
  std::uint32_t State() const { return state_; }

  float Next01() {  // below 1
    state_ ^= state_ << 13;
    state_ ^= state_ >> 17;
    state_ ^= state_ << 5;
    return static_cast<float>(state_ & 0xFFFFFF) / 16777216.0f;
  }

  // By weight; what weighs nothing, or no number, is never picked. None when there is nothing to pick.
  std::optional<std::size_t> PickWeighted(std::span<const float> weights) {
    const auto safe = [](float weight) { return std::isfinite(weight) && weight > 0 ? weight : 0; };
    float sum = 0;
    for (const float weight : weights) sum += safe(weight);
    if (!(sum > 0) || !std::isfinite(sum)) return std::nullopt;
    const float drawn = Next01() * sum;
    std::size_t last = 0;
    float total = 0;
    for (std::size_t i = 0; i < weights.size(); ++i) {
      if (safe(weights[i]) == 0) continue;
      last = i;
      if ((total += weights[i]) > drawn) break;
    }
    return last;
  }

  static std::uint32_t Mix(std::uint32_t seed) {  // never 0, where the dice would stay
    constexpr std::uint32_t golden = 0x9E3779B9;
    std::uint32_t x = seed ^ golden;
    x = (x ^ (x >> 16)) * 0x85EBCA6B;
    x = (x ^ (x >> 13)) * 0xC2B2AE35;
    x ^= x >> 16;
    return x ? x : golden;
  }

 private:
  std::uint32_t state_;
};

}  // namespace Doduva
