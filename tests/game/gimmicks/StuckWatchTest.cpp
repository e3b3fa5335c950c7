// Whoever doesn't get on is noticed, and has time to turn round.
#include <gtest/gtest.h>

#include "game/gimmicks/StuckWatch.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

TEST(StuckWatchTest, NoticesWhoDoesntGetOn) {
  const NewWorld world;
  constexpr float Step = 0.02f, Least = 1;  // s, m/s
  StuckWatch watch;
  Vec3 at;
  const auto secondsUntilStuck = [&](float speed) {
    watch.Begin();
    for (int i = 1; i <= 100; ++i) {
      World::Frame(Step);
      at += Vec3(speed * Step, i % 2, 0);  // hopping up and down is no way
      if (watch.IsStuck(at, Least)) return static_cast<float>(i) * Step;
    }
    return Infinity;
  };
  EXPECT_EQ(secondsUntilStuck(1.2f), Infinity);
  EXPECT_NEAR(secondsUntilStuck(0.3f), 0.6f, 0.05f);
  EXPECT_NEAR(secondsUntilStuck(0), 0.6f, 0.05f) << "another way, and time to turn";
}

}  // namespace
}  // namespace Doduva
