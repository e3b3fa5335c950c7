/*
 * Runs HeadsApart::Part on heads for a second at a time and checks where their middles settle:
 * apart, still at their neck's length, and upright again where nothing crowds them.
 */
#include "game/throw/bundle/HeadsApart.h"

#include <gtest/gtest.h>

namespace Doduva::Bola {
namespace {

using Head = HeadsApart::Head;

Head HeadAt(float x, float mostDegrees = 40) {
  const Vec3 middle{x, 0.2f, 0};
  return {.neck = {x, 0, 0}, .upright = middle, .middle = middle, .halfSize = Vec3(0.2f), .mostDegrees = mostDegrees};
}

void Settle(std::vector<Head>& heads) {
  for (int frame = 0; frame < 60; ++frame) HeadsApart::Part(heads, 1 / 60.0f);
}

TEST(HeadsApartTest, MakeRoomAndKeepIt) {
  std::vector heads{HeadAt(-0.1f), HeadAt(0.1f)};
  Settle(heads);
  const Vec3 left = heads[0].middle;
  EXPECT_GT(Distance(left, heads[1].middle), 0.36f);
  EXPECT_NEAR(Distance(left, heads[0].neck), 0.2f, 1e-4f) << "it stays on its neck";
  HeadsApart::Part(heads, 1 / 60.0f);
  EXPECT_LT(Distance(left, heads[0].middle), 0.001f) << "at rest";
}

TEST(HeadsApartTest, OneThatTheRopeHoldsStaysAndTheOtherGivesWay) {
  // Zero degrees leave the first head no lean, so the second must make all the room.
  std::vector heads{HeadAt(-0.1f, 0), HeadAt(0.1f)};
  Settle(heads);
  EXPECT_LT(Distance(heads[0].middle, heads[0].upright), 1e-4f);
  EXPECT_GT(heads[1].middle.x, 0.2f);
}

TEST(HeadsApartTest, ComesBackWhereThereIsRoom) {
  std::vector heads{HeadAt(0)};
  // Leaning, but still at the neck's length: the root of 0.12² + 0.16² is 0.2.
  heads[0].middle = Vec3(0.12f, 0.16f, 0);
  Settle(heads);
  Settle(heads);
  EXPECT_LT(Distance(heads[0].middle, heads[0].upright), 0.01f);
}

}  // namespace
}  // namespace Doduva::Bola
