// Necks, trunks and legs of animals as the rope sees them.
#include <gtest/gtest.h>

#include "game/levels/clear/BolaGameController.h"
#include "game/things/creatures/BindableCurveRegion.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

using Region = BindableCurveRegion;

// One region spans two bones 2 m apart along +z. The order of the members matters: Bone parents to
// animal, so animal has to be initialised before shoulder and head.
struct BindableCurveRegionTest : testing::Test, NewWorld {
  SceneObject& animal = *new SceneObject("Horse");
  SceneObject &shoulder = Bone({0, 1, 0}), &head = Bone({0, 1, 2});
  Region& neck = animal.Add<Region>();

  SceneObject& Bone(Vec3 at) {
    auto& bone = *new SceneObject("Bone", &animal);
    bone.SetPosition(at);
    return bone;
  }
  BindableCurveRegionTest() {
    neck.axisBoneA = &shoulder;
    neck.axisBoneB = &head;
  }
};

TEST_F(BindableCurveRegionTest, ReachesALittleBeyondItsTwoBones) {
  const Sim::CylinderSurface surface = neck.GetHitSurface();
  EXPECT_LT(Distance(surface.axis, Forward), 1e-4f);
  // The region is a tenth longer than the 2 m between its bones, and the surplus of 0.2 m is
  // shared by both ends, hence the base at z = -0.1.
  EXPECT_NEAR(surface.height, 2.2f, 1e-4f);
  EXPECT_LT(Distance(surface.basePoint, {0, 1, -0.1f}), 1e-4f);
  EXPECT_FLOAT_EQ(surface.radius, 0.3f);
  EXPECT_NEAR(surface.RadiusAt(1), 0.25f, 1e-4f);

  neck.baseShiftAlongAxis = 0.5f;
  neck.basePointLocalOffset = {0, -0.2f, 0};
  // The scale enlarges all but the distance of the bones. Height: 2 + 2 * 0.2 = 2.4. Base: y = 1 -
  // 2 * 0.2 = 0.6 and z = -0.2 + 2 * 0.5 = 0.8.
  neck.overallScale = 2;
  const Sim::CylinderSurface large = neck.GetHitSurface();
  EXPECT_LT(Distance(large.basePoint, {0, 0.6f, 0.8f}), 1e-4f);
  EXPECT_NEAR(large.height, 2.4f, 1e-4f);
  EXPECT_NEAR(large.RadiusAt(1), 0.5f, 1e-4f);

  neck.overallScale = 1;
  neck.heightMode = Region::HeightMode::Explicit;
  // Too small a height is raised to 0.05, so the surface can't collapse.
  neck.explicitHeight = 0.02f;
  EXPECT_FLOAT_EQ(neck.GetHitSurface().height, 0.05f);
}

TEST_F(BindableCurveRegionTest, StandsUprightWhenABoneIsMissing) {
  // With one end unknown there is no axis to derive, so the explicit height serves although the
  // height mode wasn't changed.
  neck.axisBoneB = nullptr;
  const Sim::CylinderSurface surface = neck.GetHitSurface();
  EXPECT_LT(Distance(surface.axis, Up), 1e-4f);
  EXPECT_FLOAT_EQ(surface.height, neck.explicitHeight);
}

TEST_F(BindableCurveRegionTest, IsAsThickAsItsCurves) {
  neck.sideRadiusCurve = Curve::Linear(0, 0.4f, 1, 0.2f);
  // The number of samples is held between 4 and 32: 2 gives 4 rows, 40 gives 32.
  for (const auto& [samples, rows] : {std::pair(2, 4), {16, 16}, {40, 32}}) {
    neck.profileSamples = samples;
    EXPECT_EQ(neck.GetHitSurface().ProfileCount(), rows);
  }
  neck.frontRadiusCurve = Curve::Linear(0, 0.1f, 1, 0.1f);
  const Sim::CylinderSurface oval = neck.GetHitSurface();
  ASSERT_TRUE(oval.IsElliptic());
  // 1.1 is the middle of the 2.2 m, where the side curve has come from 0.4 halfway down to 0.2.
  // Right reads the side curve, Up the front curve.
  EXPECT_NEAR(oval.RadiusAt(1.1f, Right), 0.3f, 0.01f);
  EXPECT_NEAR(oval.RadiusAt(1.1f, Up), 0.1f, 1e-3f);

  // A right vector along the axis leaves no sideways direction, so the section falls back to
  // round.
  neck.localRight = Forward;  // along the neck
  EXPECT_FALSE(neck.GetHitSurface().IsElliptic());
  // Flat curves yield no profile at all. Then wrapRadius is the thickness, not the curve's 0.4.
  neck.sideRadiusCurve = Curve::Constant(0.4f);
  EXPECT_EQ(neck.GetHitSurface().ProfileCount(), 0);
  EXPECT_FLOAT_EQ(neck.GetHitSurface().RadiusAt(1), neck.wrapRadius);
}

TEST_F(BindableCurveRegionTest, TellsOfEveryHitButIsBoundOnce) {
  std::string told;
  neck.RegionHitEvent.Add([&](Region&) { told += "hit "; });
  neck.RegionReactionEvent.Add([&](Region&) { told += "wrapped "; });
  neck.BoundEvent().Add([&](IBindable&) { told += "bound "; });
  neck.RegionBoundEvent.Add([&](Region&) { told += "neck "; });
  // The second round adds just its hit: cue and bound are swallowed once the region is bound.
  // LastHit still moves on to the newer point, z = 1.
  for (int i = 0; i < 2; ++i) {
    neck.OnBindStarted({0, 1, static_cast<float>(i)}, Forward);
    neck.OnBindReactionCue();
    neck.OnBound(Zero, Forward, Up);
  }
  EXPECT_EQ(told, "hit wrapped bound neck hit ");
  EXPECT_FLOAT_EQ(neck.LastHit()->point.z, 1);
  EXPECT_FALSE(BolaGameController::CountsForClear(neck));
  // Being bound doesn't close a region to further ropes; ExcludeFromWrap does.
  EXPECT_TRUE(neck.AcceptsWrap());
  neck.ExcludeFromWrap();
  EXPECT_FALSE(neck.AcceptsWrap());
}

TEST_F(BindableCurveRegionTest, ItsRopeBendsWithItsBones) {
  std::array<Vec3, ICoilFollowSource::MaxNodes> nodes;
  neck.enableCoilFollow = true;
  neck.coilFollowBones = {&shoulder, &head};
  EXPECT_FALSE(neck.CoilFollowEnabled()) << "two bones don't bend";
  SceneObject &a = Bone({0, 1.2f, 0.7f}), &b = Bone({0, 1.2f, 1.4f});
  neck.coilFollowBones = {&shoulder, &a, &b, &head};
  // An index past the end is drawn back to the last bone, here 9 to 3. That makes the head the
  // reference for roll, as its rotation shows below.
  neck.coilRollAnchorIndex = 9;
  EXPECT_TRUE(neck.CoilFollowEnabled());
  const ICoilFollowSource::BodyCurve curve = neck.GetBodyCurveNodes(nodes);
  EXPECT_EQ(curve.count, 4);
  EXPECT_EQ(curve.rollAnchor, 3);
  EXPECT_LT(Distance(nodes[2], b.Position()), 1e-4f);
  head.SetRotation(Euler(0, 0, 30));
  EXPECT_LT(Angle(neck.CoilRollReference(), head.Rotation()), 0.1f);
  // One lost bone switches the whole curve off, though three would be left; the count of 0 tells
  // callers to use no nodes.
  DestroyNow(&a);
  EXPECT_FALSE(neck.CoilFollowEnabled());
  EXPECT_EQ(neck.GetBodyCurveNodes(nodes).count, 0);
}

TEST_F(BindableCurveRegionTest, ItsRopeKeepsItsThicknessOnABoneOfAnySize) {
  shoulder.SetLocalScale({2, 0.5f, 1});
  neck.regionKind = BindRegionKind::Neck;
  neck.anchorBone = &shoulder;
  // The anchor undoes the uneven scale of its bone: below a scale of {2, 0.5, 1} it needs {0.5, 2,
  // 1} to come out at 1. It is made once, and later calls return the same object.
  const SceneObject* root = neck.AttachRoot();
  EXPECT_EQ(root, neck.AttachRoot());
  EXPECT_EQ(root->Name(), "CoilAnchor_Neck");
  EXPECT_EQ(root->Parent(), &shoulder);
  EXPECT_LT(Distance(root->Scale(), Vec3(1)), 1e-4f);
}

}  // namespace
}  // namespace Doduva::Bola
