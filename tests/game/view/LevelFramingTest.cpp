/*
 * Checks the rules for where enemies may stand before the camera, and the sums behind them. The
 * first test hands positions to the placement checks and compares the verdict and the messages
 * they add to a list. The second one tries how many people fit in a row at a given depth, and how
 * far two people cover each other on the screen.
 */
#include <gtest/gtest.h>

#include "game/view/camera/LevelFraming.h"

namespace Doduva {
namespace {

TEST(LevelFraming, TellsWhoStandsBadly) {
  const struct {
    const char* what;
    std::vector<Vec3> positions;
    // Parts of the messages, in the order in which they have to come.
    std::vector<const char*> problems;
  } cases[] = {
      {"well", {{0, 0, -4.5f}, {1, 0, 0}}, {}},
      {"nobody", {}, {"敵の配置が空"}},
      {"behind the camera", {{0, 0, -11}, {0, 0, -4}}, {"カメラの背後"}},
      {"too near", {{0, 0, -8}}, {"足元が画面下で切れる"}},
      {"too far to the side",
       {{2.5f, 0, -5}},
       {"[0] 細長い端末で画面外へ出る＝狙えない（x=2.50 > 上限 0.69／奥行き 5.00m）"}},
      {"too far away", {{0, 0, -2}, {0, 0, 2}}, {"[1] 遠すぎて", "主役（最も手前の敵）が遠い"}},
  };
  for (const auto& [what, positions, expected] : cases) {
    LevelFraming::Problems problems;
    EXPECT_EQ(LevelFraming::CheckPlacement(positions, problems), expected.empty()) << what;
    // Stops here when the counts differ, since the loop below reads both lists by the same index.
    ASSERT_EQ(problems.size(), expected.size()) << what;
    for (std::size_t i = 0; i < expected.size(); ++i)
      EXPECT_NE(problems[i].find(expected[i]), std::string::npos) << problems[i];
  }

  // All four checks add to this one list, so the two that fail must leave two messages.
  LevelFraming::Problems problems;
  EXPECT_TRUE(LevelFraming::CheckVerticalPlacement({{0, 0, -4}}, problems, 0.9f, 1.8f));
  EXPECT_FALSE(LevelFraming::CheckVerticalPlacement({{0, 4, -4}}, problems, 0.9f, 1.8f));
  EXPECT_TRUE(LevelFraming::CheckScreenSeparation({{-1, 0, -4}, {1, 0, -4}}, problems));
  // 0.3 m to the side isn't enough when one stands 4 m behind the other.
  EXPECT_FALSE(LevelFraming::CheckScreenSeparation({{0, 0, -4}, {0.3f, 0, 0}}, problems));
  EXPECT_EQ(problems.size(), 2u);
}

TEST(LevelFraming, ARowFitsWhereItFits) {
  EXPECT_EQ(LevelFraming::MaxRowCountAtDepth(10), 5);
  EXPECT_EQ(LevelFraming::MaxRowCountAtDepth(1.6f), 0);
  for (int count = 1; count < 6; ++count) {
    // One centimetre to either side of the least depth decides whether the last person still fits.
    const float depth = LevelFraming::MinDepthForRow(count);
    EXPECT_EQ(LevelFraming::MaxRowCountAtDepth(depth + 0.01f), count);
    EXPECT_EQ(LevelFraming::MaxRowCountAtDepth(depth - 0.01f), count - 1);
  }
  const auto front = LevelFraming::ScreenRect01({0, 0, -5}, 0.35f, 1.8f, LevelFraming::NarrowHalfWidthPerDepth);
  const auto back = LevelFraming::ScreenRect01({0.3f, 0, 0}, 0.35f, 1.8f, LevelFraming::NarrowHalfWidthPerDepth);
  EXPECT_TRUE(LevelFraming::RectsOverlap(front, back));
  EXPECT_GT(LevelFraming::OverlapFraction(back, front), 0.3f);
  // A rectangle without width has no area to divide by, and the answer is 0.
  EXPECT_EQ(LevelFraming::OverlapFraction({0, 0, 0, 1}, front), 0);
}

}  // namespace
}  // namespace Doduva
