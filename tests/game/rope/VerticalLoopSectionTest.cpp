/*
 * Checks the outline of a rope loop that runs round a person from crotch to head, first as plain
 * geometry and then as built from a body. The geometry tests construct sections by hand, so that
 * perimeter, sideways offset and body radii have values one can work out on paper. The builder
 * tests start from a LoopPerson, change its bones or height and measure the section that comes
 * back. GapToBody links the two: it takes section points out of their plane into the world and
 * compares them with the body's surface.
 */
#include "game/rope/loop/VerticalLoopSection.h"

#include <gtest/gtest.h>

#include "LoopPerson.h"
#include "game/rope/loop/VerticalLoopSectionBuilder.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

constexpr float Rope = 0.015f;
constexpr int Rows = 24;

// A square of side 1 with its lower left corner at (0, 0).
VerticalLoopSection Square(const VerticalLoopBandLine& band = {}) {
  return {VerticalLoopFrame(), band, {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, 0.0f};
}

// How far the points of the band's middle line lie off the body, less the rope: the smallest and the largest.
std::pair<float, float> GapToBody(const VerticalLoopSection& section, const CylinderSurface& body) {
  std::pair<float, float> gap{Infinity, -Infinity};
  for (const Vec2 uv : section.points) {
    const Vec3 point = section.frame.ToWorld(uv.x, uv.y, section.band.At(uv.y));
    const float z = body.AxialCoord(point);
    if (z < 0 || z > body.height || uv.y <= 0) continue;  // under the crotch and over the head
    const Vec3 out = point - body.AxisPointAt(z);
    // The radius depends on direction as well as height, so the offset from the axis gives both
    // the distance and the way in which to look up the radius. A result of 0 means that the rope
    // just touches.
    const float distance = Length(out) - body.RadiusAt(z, Normalize(out)) - Rope;
    gap = {std::min(gap.first, distance), std::max(gap.second, distance)};
  }
  return gap;
}

TEST(VerticalLoopSection, ArcsRunRoundTheOutline) {
  const VerticalLoopSection section = Square();
  EXPECT_FLOAT_EQ(4.0f, section.Perimeter());
  for (const float arc : {0.0f, 0.3f, 1.0f, 2.75f, 3.9f}) {
    EXPECT_NEAR(arc, section.NearestArc(section.EvalArc(arc)), 1e-5f);
    EXPECT_LT(Distance(section.EvalArc(arc), section.EvalArc(arc - 4.0f)), 1e-5f);
    EXPECT_LT(Distance(section.EvalArc(arc), section.EvalArc(arc + 8.0f)), 1e-5f);
  }
  EXPECT_EQ(Vec2(-1, 0), section.TangentArc(2.5f));
  EXPECT_EQ(Vec2(0, 1), VerticalLoopSection({}, {}, {{0, 0}, {0, 0}}, 0).TangentArc(0.5f));
}

TEST(VerticalLoopSection, LeaningPlaneIsLongerAndBendsAtItsPivot) {
  // The upright edges rise 1 and shift 1 sideways, which makes each of them the root of 2 long;
  // the level ones keep length 1.
  EXPECT_FLOAT_EQ(2.0f + 2.0f * std::sqrt(2.0f), Square({.tiltSlope = 1, .tiltBelow = true}).Perimeter());
  // Two offsets add up: 0.2 per unit of height towards the head, and 0.5 per unit above the pivot.
  // At 0.8 that is 0.16 + 0.5 * 0.4; at 0.2, below the pivot, the tilt adds nothing.
  const VerticalLoopBandLine bent{.headLateral = 0.2f, .headHeight = 1, .tiltSlope = 0.5f, .tiltPivot = 0.4f};
  EXPECT_FLOAT_EQ(0.04f, bent.At(0.2f));
  EXPECT_FLOAT_EQ(0.16f + 0.2f, bent.At(0.8f));
  EXPECT_FLOAT_EQ(0.0f, bent.TiltSlopeAt(0.4f));
  EXPECT_FLOAT_EQ(0.0f, bent.CenterSlopeAt(1.0f));
}

TEST(VerticalLoopSection, BodyRadiiGoRoundAndHoldTheirEnds) {
  VerticalLoopSection section;
  EXPECT_EQ(0.0f, section.BodyRadiusAt(0, 0));
  // The radii form two rows of four: 1 to 4 at height -1 and 5 to 8 at height 1, with a quarter
  // turn between columns. Heights beyond the rows take the nearer row, and angles wrap, so -Pi / 2
  // reads the fourth column.
  section.AttachBody(-1, 1, 0, {1, 2, 3, 4, 5, 6, 7, 8}, 2, 4);
  EXPECT_FLOAT_EQ(4.0f, section.BodyRadiusAt(-9, -Pi / 2));
  EXPECT_FLOAT_EQ(4.0f, section.BodyRadiusAt(-1, 1.5f * Pi));
  EXPECT_FLOAT_EQ(2.5f, section.BodyRadiusAt(-1, 1.75f * Pi));  // between the last column and the first
  EXPECT_FLOAT_EQ(5.0f, section.BodyRadiusAt(9, 0));
  EXPECT_FLOAT_EQ(4.5f, section.MeanBodyRadiusAt(0));
  section.BodyRadiusAt(NaN, NaN);  // stays within the grid
}

TEST(VerticalLoopSectionBuilder, RunsOverTheHeadAndBetweenTheLegs) {
  LoopPerson person;
  person.bones.leftArm = person.bones.rightArm = {};
  const auto section = VerticalLoopSectionBuilder::Build(person.body, {1, 0.3f, 0}, person.bones, Rope, Rows);
  ASSERT_TRUE(section);
  EXPECT_EQ(2 * (Rows + 1) + 8, static_cast<int>(section->points.size()));
  EXPECT_EQ(Vec3(1, 0, 0), section->SpinAxis());  // upright without a pivot
  const auto [nearest, farthest] = GapToBody(*section, person.body);
  EXPECT_NEAR(0.0f, nearest, 1e-3f);
  EXPECT_NEAR(0.0f, farthest, 1e-3f);
  EXPECT_FLOAT_EQ(-Rope, section->points.front().y);  // under the crotch
  const float top =
      std::max_element(section->points.begin(), section->points.end(), [](Vec2 a, Vec2 b) { return a.y < b.y; })->y;
  EXPECT_NEAR(1.7f + Rope, section->frame.ToWorld(0, top, 0).y, 1e-4f);
  EXPECT_NEAR(2 * 0.1033f - 0.12f - 2 * Rope, section->BandWidth(), 1e-3f);  // what the thighs let through
}

TEST(VerticalLoopSectionBuilder, RefusesWhatCannotBeLooped) {
  const LoopPerson person;
  const auto build = [](const LoopPerson& person, Vec3 axis) {
    return VerticalLoopSectionBuilder::Build(person.body, axis, person.bones, Rope, Rows) != nullptr;
  };
  EXPECT_TRUE(build(person, AngleAxis(7, Forward) * Up));
  EXPECT_FALSE(build(person, AngleAxis(5, Forward) * Up));  // spun about the body: an ordinary coil
  LoopPerson sunken = person;
  sunken.bones.crotchDrop = 2;
  EXPECT_FALSE(build(sunken, Right));
  LoopPerson stump = person;
  stump.body.height = 0.85f;
  EXPECT_FALSE(build(stump, Right));
  EXPECT_FALSE(VerticalLoopSectionBuilder::BuildBodyFrame(stump.body, Up, Right, stump.bones, Rope));
}

TEST(VerticalLoopSectionBuilder, LeansWithTheThrowAndStaysOnTheBody) {
  LoopPerson person;
  person.bones.leftArm = person.bones.rightArm = {};
  struct Case {
    float degrees, slope;
    bool below;  // the plane leaves the body above the crotch
  };
  // The expected slope is the negated tangent of the angle: 0.0875 for 5 degrees, 0.577 for 30. At
  // 70 degrees it stops at 1.732, the tangent of 60, so the spin axis is compared only up to 60.
  for (const Case& c :
       {Case{0, 0, false}, Case{-5, 0.0875f, false}, Case{-30, 0.577f, true}, Case{70, -1.732f, true}}) {
    SCOPED_TRACE(c.degrees);
    const Vec3 axis = AngleAxis(c.degrees, Forward) * Right;
    const auto section =
        VerticalLoopSectionBuilder::Build(person.body, axis, person.bones, Rope, Rows, Vec3(0, 1.2f, -0.15f));
    ASSERT_TRUE(section);
    EXPECT_NEAR(c.slope, section->band.tiltSlope, 1e-3f);
    EXPECT_EQ(c.below, section->band.tiltBelow);
    if (std::abs(c.degrees) <= 60) {
      EXPECT_LT(Distance(axis, section->SpinAxis()), 1e-4f);
    }
    EXPECT_GT(GapToBody(*section, person.body).first, -0.01f);
    EXPECT_EQ(section->points.front().y > 0, c.below);
  }
}

TEST(VerticalLoopSectionBuilder, LeadsTheRopePastArms) {
  LoopPerson person;
  person.bones.leftArm = person.bones.rightArm = {};
  const auto bare = VerticalLoopSectionBuilder::Build(person.body, Right, person.bones, Rope, Rows);
  // Both arms in the loop's way, their elbows close before the chest or stretched out.
  for (const bool close : {true, false}) {
    const float out = close ? 0.2f : 0.35f;
    person.bones.leftArm = {{0, 1.35f, 0.1f}, {0, 1.2f, out}, {0, 1.0f, out}, 0.045f};
    person.bones.rightArm = person.bones.leftArm;
    const auto section = VerticalLoopSectionBuilder::Build(person.body, Right, person.bones, Rope, Rows);
    float farthest = 0, thinnest = 1;
    for (std::size_t i = 0; i < section->points.size(); ++i) {
      // Both sections have the same number of rows, so equal indices can be compared. Points
      // within 0.05 of the middle are left out of the ratio, as a tiny divisor would swamp it.
      const float before = std::abs(bare->points[i].x) - Rope, now = std::abs(section->points[i].x) - Rope;
      farthest = std::max(farthest, now);
      if (before > 0.05f) thinnest = std::min(thinnest, now / before);
    }
    // Elbows at 0.2 push the rope out to 0.2 + 0.045; at 0.35 they leave it on the body, where it
    // dips to 0.6 of the bare distance.
    EXPECT_NEAR(close ? out + 0.045f : 0.14f, farthest, 5e-3f);  // round the outside of the arms, or of the body
    EXPECT_NEAR(close ? 1.0f : 0.6f, thinnest, 1e-4f);           // into the armpit, but not through the body
  }
}

TEST(VerticalLoopSectionBuilder, BodyFrameLeansWithTheDrawnAxis) {
  const LoopPerson person;
  const Vec3 drawn = Normalize(Vec3(0.3f, 1, 0.2f));
  for (const Vec3 axis : {drawn, -drawn}) {
    const auto frame = VerticalLoopSectionBuilder::BuildBodyFrame(person.body, axis, Right, person.bones, Rope);
    ASSERT_TRUE(frame && frame->HasBody());
    // The turns lie across the drawn axis: the way to their high side is square to it.
    EXPECT_NEAR(0.0f, Dot(drawn, frame->frame.lateral + frame->frame.up * frame->band.tiltSlope), 1e-5f);
    // Cosine goes with forward and sine with lateral, so their z parts give the angle that points
    // along world z.
    EXPECT_NEAR(0.13f,
                frame->BodyRadiusAt(frame->frame.ToLocal({0, 0.9f, 0}).y,
                                    std::atan2(frame->frame.lateral.z, frame->frame.forward.z)),
                5e-3f);
    EXPECT_EQ(2u, frame->armsLocal.size());
  }
  // A body frame carries no outline, hence the zero perimeter; an upright axis also leaves the
  // given lateral direction as it is.
  const auto upright = VerticalLoopSectionBuilder::BuildBodyFrame(person.body, Up, Forward, person.bones, Rope);
  EXPECT_EQ(0.0f, upright->band.tiltSlope);
  EXPECT_EQ(Forward, upright->frame.lateral);
  EXPECT_EQ(0.0f, upright->Perimeter());
}

}  // namespace
