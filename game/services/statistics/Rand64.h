// A small, quick random stream of its own, for whoever samples distributions.
#pragma once

#include <concepts>
#include <cstdint>

#include "game/services/Names.h"

namespace Pelko::Statistics {

class Rand64 {
 public:
  explicit Rand64(std::int64_t seed = 0);  // 0: from the clock

  double NextDouble();  // [0, 1)

  template <std::integral T>
  T Range(T min, T maxExclusive) {
    if (maxExclusive <= min) RefuseSpan();
    Update();
    // Unsigned, so that a span may be wider than the largest signed number.
    const auto low = static_cast<std::uint64_t>(min);
    return static_cast<T>(low + x_ % (static_cast<std::uint64_t>(maxExclusive) - low));
  }

  static void Test();  // logs how evenly it draws

 private:
  void Update();
  [[noreturn]] static void RefuseSpan();

  std::uint64_t x_;  // never 0
};

}  // namespace Pelko::Statistics
