/*
 * A 64-bit xorshift stream: each draw scrambles the state first and then derives its number from
 * it, so equal seeds other than 0 give equal sequences.
 */
#include "game/services/statistics/Rand64.h"

#include <stdexcept>

#include "engine/base/Random.h"
#include "engine/core/Log.h"

namespace Pelko::Statistics {

Rand64::Rand64(std::int64_t seed) : x_(static_cast<std::uint64_t>(seed)) {
  // A state of 0 would stay 0 for good, whatever is shifted and xored.
  if (x_ == 0) x_ = std::max<std::uint64_t>(Random::ClockSeed(), 1);
}

void Rand64::Update() {
  // Each of these steps can be undone, so a nonzero state can't become 0.
  x_ ^= x_ >> 21;
  x_ ^= x_ << 35;
  x_ ^= x_ >> 4;
}

double Rand64::NextDouble() {
  Update();
  // The highest states are rounded up to 1 on their way into a double.
  return std::min(static_cast<double>(x_ - 1) * 0x1p-64, 1 - 0x1p-53);
}

void Rand64::RefuseSpan() { throw std::invalid_argument("Rand64.Range() : maxExclusive must be greater than min"); }

void Rand64::Test() {
  constexpr int count = 100000;
  Rand64 random;
  std::vector<int> counters(count);
  double sum = 0;
  for (int i = 0; i < count; ++i) {
    const double value = random.NextDouble();
    ++counters[static_cast<std::size_t>(value * count)];
    sum += value;
  }
  // With as many draws as counters, an even stream hits about 1 − 1/e of them, some 63200.
  const auto filled = count - std::count(counters.begin(), counters.end(), 0);
  Log::Info(fmt::format("Average: {} filled={}", sum / count, filled));
}

}  // namespace Pelko::Statistics
