/*
 * Checks the frame that a bundle of bodies is wrapped in, and the polar tables built on it, which
 * hold ThetaBins radii for each row height. Bodies come in as circles, and a starts array tells
 * which belong to which row: row r takes those from starts[r] up to starts[r + 1]. Contact weights
 * come last, from the same circles and the finished radii.
 */
#include "game/rope/coil/ClusterHullBuilder.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

using Circle = ClusterHullBuilder::Circle;
constexpr int Bins = ClusterHullBuilder::ThetaBins;

SharedRow Heights(std::vector<float> heights) { return std::make_shared<std::vector<float>>(std::move(heights)); }

TEST(ClusterWrapFrame, StandsSquareAndSharesItsRows) {
  const SharedRow rows = Heights({0, 1});
  // The axis loses its length and the reference its part along the axis, so {1, 5, 0} becomes
  // Right.
  const ClusterWrapFrame frame({1, 2, 3}, {0, 2, 0}, 1, {1, 5, 0}, rows);
  EXPECT_EQ(Up, frame.axis);
  EXPECT_EQ(Right, frame.refU);
  EXPECT_EQ(-Forward, frame.refV);
  EXPECT_EQ(rows, frame.zRows);
  EXPECT_EQ(Vec3(1, 3, 3), frame.RowCenter(1));
  // A reference along the axis has no sideways part left, so another direction has to stand in. A
  // zero axis counts as Up.
  EXPECT_EQ(Cross(Up, Right), ClusterWrapFrame({}, {}, 1, Up, rows).refU);
  EXPECT_EQ(Cross(Right, Forward), ClusterWrapFrame({}, Right, 1, Right, rows).refU);
}

TEST(ClusterHullBuilder, StretchesABandRoundTheBodies) {
  const ClusterWrapFrame frame({}, Up, 1, Right, Heights({0.5f}));
  std::array<float, Bins> radii;
  const Circle middle[] = {{{0, 9, 0}, 0.3f}};
  ClusterHullBuilder::BuildPolarRows(middle, frame, 0.12f, radii);
  for (const float radius : radii) EXPECT_NEAR(0.3f, radius, 1e-5f);

  const Circle pair[] = {{{0.5f, 0, 0}, 0.3f}, {{-0.5f, 0, 0}, 0.3f}};
  ClusterHullBuilder::BuildPolarRows(pair, frame, 0.12f, radii);
  EXPECT_NEAR(0.8f, radii[0], 1e-4f);
  EXPECT_NEAR(0.3f, radii[Bins / 4], 1e-4f);  // straight from one body to the other

  const Circle aside[] = {{{0.5f, 0, 0}, 0.3f}};
  ClusterHullBuilder::BuildPolarRows(aside, frame, 0.12f, radii);
  EXPECT_NEAR(0.8f, radii[0], 1e-4f);
  // The body doesn't reach round the axis to this side, so the minimum holds.
  EXPECT_FLOAT_EQ(0.12f, radii[Bins / 2]);
  ClusterHullBuilder::BuildPolarRows({}, frame, 0, radii);
  // Even with a minimum of 0 and no bodies the radius doesn't fall below 0.02.
  EXPECT_FLOAT_EQ(0.02f, radii[5]);
}

TEST(ClusterHullBuilder, LeaningRowsAreCutInTheirOwnPlane) {
  const Vec3 axis = AngleAxis(30, Forward) * Up, across = AngleAxis(30, Forward) * Right;
  const ClusterWrapFrame frame({}, axis, 1, across, Heights({0.5f}));
  const Circle body[] = {{axis * 0.5f, 0.3f}};
  const int starts[] = {0, 1};
  std::array<float, Bins> radii;
  // In the row's own plane the circle stays a circle. The other method takes it for an upright
  // body, which gives 0.3 / cos 30, about 0.346, along the slope.
  ClusterHullBuilder::BuildPolarRowsInPlane(body, starts, frame, 0.1f, radii, false);
  for (const float radius : radii) EXPECT_NEAR(0.3f, radius, 1e-5f);
  ClusterHullBuilder::BuildPolarRows(body, starts, frame, 0.1f, radii, false);
  EXPECT_NEAR(0.3f / std::cos(30 * DegToRad), radii[0], 1e-3f);  // the upright body, cut aslant
  EXPECT_NEAR(0.3f, radii[Bins / 4], 1e-3f);
}

TEST(ClusterHullBuilder, EmptyRowsCopyTheNearestFilledOne) {
  const ClusterWrapFrame frame({}, Up, 1, Right, Heights({0, 1, 2, 3, 4}));
  const Circle bodies[] = {{{}, 0.2f}, {{}, 0.4f}};
  // Rows 1 to 3 are empty. Row 2 is as far from row 0 as from row 4 and takes the lower one's 0.2.
  const int starts[] = {0, 1, 1, 1, 1, 2};
  std::array<float, 5 * Bins> radii{};
  for (const bool inherit : {false, true}) {
    ClusterHullBuilder::BuildPolarRowsInPlane(bodies, starts, frame, 0.1f, radii, inherit);
    const float expected[] = {0.2f, inherit ? 0.2f : 0.1f, inherit ? 0.2f : 0.1f, inherit ? 0.4f : 0.1f, 0.4f};
    for (int row = 0; row < 5; ++row) EXPECT_NEAR(expected[row], radii[row * Bins + 7], 1e-5f) << row;
  }
  // There is room for one row where five are due, so nothing is written.
  std::array<float, Bins> tooShort{};
  ClusterHullBuilder::BuildPolarRowsInPlane(bodies, starts, frame, 0.1f, tooShort, true);
  EXPECT_EQ(0.0f, tooShort[0]);
}

TEST(ClusterHullBuilder, ContactFadesWithTheGap) {
  const ClusterWrapFrame frame({}, Up, 1, Right, Heights({0, 1}));
  const Circle pair[] = {{{0.5f, 0, 0}, 0.3f}, {{-0.5f, 0, 0}, 0.3f}};
  const int starts[] = {0, 2, 2};
  std::array<float, 2 * Bins> radii, weights;
  ClusterHullBuilder::BuildPolarRowsInPlane(pair, starts, frame, 0.1f, radii, true);
  ClusterHullBuilder::MarkBodyContact(pair, starts, frame, radii, 0.4f, weights);
  EXPECT_NEAR(1.0f, weights[0], 1e-4f);
  const float gap = std::hypot(0.5f, 0.3f) - 0.3f;  // between the two bodies
  EXPECT_NEAR(1 - SmoothStep01(gap / 0.4f), weights[Bins / 4], 1e-3f);
  // Its radii were copied from row 0, but that doesn't make it a contact.
  EXPECT_EQ(0.0f, weights[Bins]);  // a row without bodies
}

}  // namespace
