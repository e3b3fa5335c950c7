/*
 * Checks how a cylinder is fitted round scattered rope points: the axis gets a fixed sense, the
 * points are sorted into rows along it, and each row becomes as thick as its points lie from the
 * axis, plus a margin and within the limits. BuildLocal has a set length about an anchor, Build
 * stretches to its points, and BuildLocalContoured also follows the surface of a body. Rows are
 * recycled between calls, but not while a surface still holds them.
 */
#include "game/rope/coil/OrientedCylinderBuilder.h"

#include <gtest/gtest.h>

#include "AllocationCounter.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

constexpr OrientedCylinderBuilder::Limits Limits{
    .halfHeight = 0.45f, .radialMargin = 0.02f, .minRadius = 0.05f, .maxRadius = 0.32f};

TEST(OrientedCylinderBuilder, OppositeAxesAreOne) {
  EXPECT_EQ(Up, OrientedCylinderBuilder::Canonicalize({0, -1, 0}));
  EXPECT_EQ(Right, OrientedCylinderBuilder::Canonicalize({-2, 0, 0}));
  // If a tiny height decided here, noise could turn a level axis round.
  EXPECT_GT(OrientedCylinderBuilder::Canonicalize({-1, 5e-5f, 0}).x, 0);  // too level for its height to decide
  EXPECT_EQ(Up, OrientedCylinderBuilder::Canonicalize({}));
}

TEST(OrientedCylinderBuilder, IsAsThickAsThePointsLieApart) {
  // Rows 2 and 6 of 9, and a point beyond the end
  const Vec3 points[] = {{0.1f, 0.25f, 0}, {0, 0.65f, 0.3f}, {9, 2, 0}, {0.05f, 0.25f, 0}};
  // The axis is turned to Up, so the base lies 0.45 below the anchor, at the origin. The radii are
  // 0.1 + 0.02 and 0.3 + 0.02, blended to 0.22 halfway. The point at height 2 is left out, or its
  // 9 m would show.
  const CylinderSurface surface = OrientedCylinderBuilder::BuildLocal(points, {0, -1, 0}, {0, 0.45f, 0}, Limits);
  EXPECT_LT(Length(surface.basePoint), 1e-6f);
  EXPECT_FLOAT_EQ(0.9f, surface.height);
  EXPECT_FLOAT_EQ(0.32f, surface.radius);
  for (const auto& [z, radius] :
       {std::pair{0.05f, 0.12f}, {0.25f, 0.12f}, {0.45f, 0.22f}, {0.65f, 0.32f}, {0.9f, 0.32f}})
    EXPECT_NEAR(radius, surface.RadiusAt(z), 1e-5f) << z;
  // With a last point given, the radius is the one at its height, here 0.22. How far it lies aside
  // doesn't matter.
  EXPECT_NEAR(0.22f, OrientedCylinderBuilder::BuildLocal(points, Up, {0, 0.45f, 0}, Limits, Vec3(3, 0.45f, 0)).radius,
              1e-5f);

  const CylinderSurface bare =
      OrientedCylinderBuilder::BuildLocal({}, Up, {}, {.halfHeight = 0.01f, .minRadius = 0.05f});
  EXPECT_FLOAT_EQ(0.1f, bare.height);
  EXPECT_FLOAT_EQ(0.05f, bare.radius);
  EXPECT_EQ(0, bare.ProfileCount());
}

TEST(OrientedCylinderBuilder, SpansAllPoints) {
  const Vec3 heights[] = {{0, 1, 0}, {0, 1.9f, 0}}, wide[] = {{0.1f, 0, 0}, {0.2f, 1.85f, 0}};
  // The first list alone sets the length, 1 to 1.9 with 0.1 added at both ends. A wide point below
  // the base still counts towards the thickness near that end.
  const CylinderSurface surface = OrientedCylinderBuilder::Build(heights, wide, Up, 0.1f, Limits);
  EXPECT_NEAR(0.9f, surface.basePoint.y, 1e-5f);
  EXPECT_NEAR(1.1f, surface.height, 1e-5f);
  EXPECT_NEAR(0.22f, surface.radius, 1e-5f);
  EXPECT_NEAR(0.12f, surface.RadiusAt(0.15f), 1e-5f);
  EXPECT_NEAR(0.22f, surface.RadiusAt(0.95f), 1e-5f);
  EXPECT_EQ(0, OrientedCylinderBuilder::Build({heights, 1}, {}, Up, 0.1f, Limits).ProfileCount());
  EXPECT_FLOAT_EQ(0.2f, OrientedCylinderBuilder::Build({}, {}, Up, 0.1f, Limits).height);
}

TEST(OrientedCylinderBuilder, KeepsItsSenseWhileALevelBodySways) {
  const Vec3 points[] = {{0, 0.1f, 0}};
  auto limits = Limits;
  for (const float sway : {0.1f, 0.01f, -0.01f, -0.1f}) {
    // Each axis is handed on as the next sense. Without it the axis would turn round once the sway
    // drops below zero.
    limits.sense = OrientedCylinderBuilder::BuildLocal(points, {1, sway, 0}, {}, limits).axis;
    EXPECT_GT(limits.sense.x, 0.9f) << sway;
  }
}

TEST(OrientedCylinderBuilder, HugsTheBody) {
  const CylinderSurface body({0, 0, 0}, Up, 0.15f, 1.7f);
  const Vec3 points[] = {{0, 1.1f, 0}, {0.25f, 1.1f, 0}};
  const Vec3 anchor{0, 1.1f, 0};
  // Across the body: the rope's rows run along its height, where it is thicker than the limit.
  const CylinderSurface surface =
      OrientedCylinderBuilder::BuildLocalContoured(body, points, Right, anchor, Limits, anchor);
  ASSERT_TRUE(surface.IsPolar());
  EXPECT_NEAR(0.32f, surface.RadiusAt(0.45f, Up), 1e-4f);
  EXPECT_NEAR(0.145f, surface.RadiusAt(0.45f, Forward), 2e-3f);  // half a row beside the middle
  // A polar surface has no single radius, so it carries the mean at the anchor's height.
  EXPECT_NEAR(surface.MeanRadiusAt(0.45f), surface.radius, 1e-5f);
  // Beside the body the rows are as thick as the points say.
  EXPECT_NEAR(0.05f, surface.RadiusAt(0.0f, Up), 1e-5f);
  EXPECT_NEAR(0.05f, surface.RadiusAt(0.9f, Forward), 1e-5f);
}

TEST(OrientedCylinderBuilder, ReusesTheRowsOfForgottenSurfacesOnly) {
  const Vec3 thin[] = {{0.1f, 0, 0}}, thick[] = {{0.2f, 0, 0}};
  const CylinderSurface kept = OrientedCylinderBuilder::BuildLocal(thin, Up, {}, Limits);
  CylinderSurface last;
  int allocations = 0;
  for (int step = 0; step < 6; ++step) {
    // While a new surface is built, last still holds the previous rows, so two sets take turns.
    // The first two steps may allocate them, later ones may not.
    if (step == 2) allocations = Allocations();
    last = OrientedCylinderBuilder::BuildLocalContoured(kept, thick, Right, {}, Limits, {});
  }
  EXPECT_EQ(allocations, Allocations());
  // Had its rows been reused, the thick points would have left 0.22 here.
  EXPECT_FLOAT_EQ(0.12f, kept.RadiusAt(0.45f));
}

}  // namespace
