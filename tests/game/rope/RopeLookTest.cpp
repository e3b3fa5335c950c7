/*
 * Checks when a rare rope comes up and how a blinking one swings in brightness.
 */
#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "game/rope/RareRopeMath.h"
#include "game/rope/RopeBlinkMath.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

TEST(RareRopeMath, ComesRoundWithinItsInterval) {
  RandomStream random(5);
  int count = 100, next = 0, last = 100, rares = 0;
  for (int i = 0; i < 2000; ++i) {
    const auto shot = RareRopeMath::Advance(count, next, 20, 30, random);
    count = shot.count;
    next = shot.next;
    if (!shot.isRare) continue;
    EXPECT_GE(count - last, 20);
    EXPECT_LE(count - last, 30);
    last = count;
    ++rares;
  }
  EXPECT_GT(rares, 60);
  // Bounds below 1 are raised to 1, so a rare rope is at least one shot away.
  EXPECT_EQ(1, RareRopeMath::RollInterval(0, -3, random));
  EXPECT_FALSE(RareRopeMath::TryPickTint({}, random));
}

TEST(RopeBlinkMath, SwingsBetweenItsBrightnesses) {
  EXPECT_NEAR(1, RopeBlinkMath::Wave01(0.0625f, 4), 1e-5f);
  EXPECT_NEAR(0, RopeBlinkMath::Wave01(0.1875f, 4), 1e-5f);
  EXPECT_EQ(1, RopeBlinkMath::Wave01(0.1875f, 0));
  // The negative minimum counts as 0, and halfway from 0 to 3 is 1.5.
  EXPECT_FLOAT_EQ(1.5f, RopeBlinkMath::Intensity(-1, 3, 0.5f));
}

}  // namespace
