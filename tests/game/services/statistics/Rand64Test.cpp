/*
 * Pins the numbers that Rand64 draws for a given seed, so that a change to the generator shows. It
 * also checks that Range includes its lower end, excludes its upper one and refuses a range that
 * is empty or reversed.
 */
#include <stdexcept>

#include <gtest/gtest.h>

#include "game/services/statistics/Rand64.h"

namespace Pelko::Statistics {
namespace {

TEST(Rand64, DrawsTheSameForTheSameSeed) {
  EXPECT_NEAR(Rand64(1).NextDouble(), 1.979e-9, 1e-12);
  Rand64 random(1);
  EXPECT_EQ(random.Range(0, 10), 7);
  EXPECT_EQ(random.Range(0, 10), 9);
  EXPECT_EQ(random.Range(0, 10), 3);
}

TEST(Rand64, StaysInItsRange) {
  using Limits = std::numeric_limits<std::int64_t>;
  Rand64 random(7);
  bool below = false, above = false;
  for (int i = 0; i < 1000; ++i) {
    const int value = random.Range(-3, 2);
    EXPECT_TRUE(value >= -3 && value < 2) << value;
    const std::int64_t wide = random.Range(Limits::min(), Limits::max());  // wider than the largest signed number
    (wide < 0 ? below : above) = true;
  }
  // Among 1000 draws over nearly all signed numbers both signs must turn up; a width that
  // overflowed could leave one side out.
  EXPECT_TRUE(below && above);
  EXPECT_THROW(random.Range(2, 2), std::invalid_argument);
  EXPECT_THROW(random.Range(2, -2), std::invalid_argument);
}

}  // namespace
}  // namespace Pelko::Statistics
