// Crates, bins and barrels, alone and in a bundle.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/levels/Level.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/things/BindableProp.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// The throw flies along +z and hits the near side, so pushes should go towards +z.
constexpr Vec3 Flight{0, 0, 12}, Hit{0, 0.9f, -0.3f};

struct BindablePropTest : testing::Test, NewWorld {
  // 1 m high, its foot on the ground.
  static BindableProp& Add(bool kinematic = false) {
    auto& object = *new SceneObject("Bin");
    auto& body = object.Add<Rigidbody>();
    body.SetMass(10);
    // Without gravity a change of speed comes from the prop's own pushes. With 10 kg, an impulse
    // of 20 makes 2 m/s.
    body.SetUseGravity(false);
    body.SetKinematic(kinematic);
    auto& prop = object.Add<BindableProp>();
    prop.localCenter = {0, 0.5f, 0};
    return prop;
  }
  // Runs one frame first, because a push shows in the velocity after the physics has stepped.
  static Vec3 VelocityAfter(BindableProp& prop) {
    World::Frame(0.02f);
    return prop.Body()->Velocity();
  }
};

TEST_F(BindablePropTest, IsAsLargeAsItsCapsuleOrAsItSays) {
  auto& object = *new SceneObject("Tank");
  object.SetLocalScale({1, 2, 3});
  auto& capsule = object.Add<CapsuleCollider>();
  capsule.SetRadius(0.5f);
  capsule.SetHeight(2);
  capsule.SetAxis(2);
  auto& tank = object.Add<BindableProp>();
  // The capsule lies along z, so its height grows with the z scale, 2 * 3 = 6, and its radius with
  // the larger of the other two, 0.5 * 2 = 1. Its foot is half the height from the middle, at z =
  // -3.
  Sim::CylinderSurface surface = tank.GetHitSurface();
  EXPECT_NEAR(surface.radius, 1, 1e-4f);
  EXPECT_NEAR(surface.height, 6, 1e-4f);
  EXPECT_LT(Distance(surface.basePoint, {0, 0, -3}), 1e-4f);

  tank.autoSizeFromCapsule = false;
  tank.height = 0.4f;
  // An axis of zero has no direction, so up is used in its place.
  tank.localWrapAxis = Zero;
  surface = tank.GetHitSurface();
  EXPECT_NEAR(surface.height, 0.6f, 1e-4f);
  EXPECT_LT(Angle(surface.axis, Up), 0.01f);
}

TEST_F(BindablePropTest, LeansAwayFromWhoLooksDownOnIt) {
  BindableProp& prop = Add();
  prop.tiltAcrossViewDeg = 20;
  auto& viewer = *new SceneObject("Viewer");
  viewer.Add<Camera>();
  ASSERT_TRUE(Camera::Main());
  // The prop's middle is at 0.5, so the viewer is 5 m above and 5 m behind it and looks down at 45
  // degrees.
  viewer.SetPosition({0, 5.5f, -5});
  const Vec3 leaning = prop.GetHitSurface().axis;
  EXPECT_NEAR(Angle(leaning, Up), 20, 0.1f);
  EXPECT_GT(leaning.z, 0);
  EXPECT_TRUE(prop.AcceptsClusterAxis(Up, 1)) << "it joins others as it really stands";
  // From straight above no side is the far one, so it doesn't lean.
  viewer.SetPosition({0, 5, 0});
  EXPECT_NEAR(Angle(prop.GetHitSurface().axis, Up), 0, 0.1f);
}

TEST_F(BindablePropTest, IsNudgedAndToppledAloneButNotInABundle) {
  for (const bool bundled : {false, true}) {
    BindableProp& prop = Add(true);
    prop.boundToppleImpulse = 20;
    if (bundled) prop.OnClusterCaptured();
    prop.OnBindStarted(Hit, Flight);
    // The hit frees the body even in a bundle; what the bundle prevents is the push.
    EXPECT_FALSE(prop.Body()->IsKinematic());
    const float nudged = VelocityAfter(prop).z;
    EXPECT_NEAR(nudged, bundled ? 0 : 0.2f, 0.02f);
    prop.OnBound(Hit, Flight, Zero);
    // The nudge is subtracted, so the topple is measured alone: 20 / 10 = 2 m/s.
    EXPECT_NEAR(VelocityAfter(prop).z - nudged, bundled ? 0 : 2, 0.05f);
    EXPECT_EQ(prop.Body()->AngularVelocity().x > 0.5f, !bundled) << "over, away from the thrower";
    // The next round puts its prop in the same place, so this one must be gone at once.
    DestroyNow(&prop.Owner());
  }
}

TEST_F(BindablePropTest, TellsOfEveryHitButIsBoundOnce) {
  BindableProp& prop = Add();
  std::string told;
  prop.BindStartedEvent.Add([&] { told += "hit "; });
  prop.BindReactionEvent.Add([&](IBindable&) { told += "wrapped "; });
  prop.BoundEvent().Add([&](IBindable&) { told += "bound "; });
  for (int i = 0; i < 2; ++i) {
    prop.OnBindStarted(Hit, Flight);
    prop.OnBindReactionCue();
    prop.OnBound(Hit, Flight, Zero);
  }
  // The second round adds a hit and nothing else, as being wrapped and bound are told once.
  EXPECT_EQ(told, "hit wrapped bound hit ");
  EXPECT_FALSE(BolaGameController::CountsForClear(prop));
  EXPECT_TRUE(prop.AcceptsWrap());
  prop.SetEnabled(false);
  EXPECT_FALSE(prop.AcceptsWrap());
  prop.SetEnabled(true);
  prop.ExcludeFromWrapTargeting();
  EXPECT_FALSE(prop.AcceptsWrap());
}

TEST_F(BindablePropTest, TheLevelWaitsForNothingThatIsUsedUp) {
  auto& level = *new SceneObject("Level");
  level.Add<Level>();
  BindableProp &bound = Add(), &burst = Add();
  for (BindableProp* prop : {&bound, &burst}) {
    // Both are marked and placed under the level before the controller is added, so its first
    // frame counts them.
    prop->countTowardClear = true;
    prop->Owner().SetParent(&level);
  }
  auto& controller = level.Add<BolaGameController>();
  World::Frame(0.02f);
  ASSERT_EQ(controller.RequiredCount(), 2);
  bound.OnBound(Hit, Flight, Zero);
  // Bound first and used up afterwards, it has done its part. The other is used up unbound and so
  // is given up by the level.
  bound.ExcludeFromWrapTargeting();
  EXPECT_EQ(controller.ForfeitCount(), 0);
  burst.ExcludeFromWrapTargeting();
  EXPECT_TRUE(controller.IsForfeited(&burst));
}

TEST_F(BindablePropTest, ShowsABundleHowItLies) {
  BindableProp& prop = Add();
  // Turned by 30 degrees and upside down: refused at a limit of 25, accepted at 35.
  const Vec3 leaning = AngleAxis(30, Right) * -Up;  // which way round doesn't matter
  EXPECT_FALSE(prop.AcceptsClusterAxis(leaning, 25));
  EXPECT_TRUE(prop.AcceptsClusterAxis(leaning, 35));

  Sim::CylinderSurface body = prop.ClusterBodySurface();
  // The body reaches one radius past both ends: from -0.3 to 1.3, which is 1 + 2 * 0.3 = 1.6 high.
  EXPECT_NEAR(body.basePoint.y, -0.3f, 1e-4f);
  EXPECT_NEAR(body.height, 1.6f, 1e-4f);
  EXPECT_NEAR(body.radius, 0.3f, 1e-4f);
  const auto above = prop.TryGetClusterRowCircle({0, 1.05f, 0}, Up);
  ASSERT_TRUE(above);
  // A point a little above the top, at 1.05, is brought back to the end at 1; at 1.1 it is too far
  // off.
  EXPECT_LT(Distance(above->center, Up), 1e-4f);
  EXPECT_FALSE(prop.TryGetClusterRowCircle({0, 1.1f, 0}, Up));
  EXPECT_FALSE(prop.TryGetClusterRowCircle({0, -0.1f, 0}, Up));
  // Across the prop the circle must go round its whole height, hence a radius of 0.5 about the
  // middle.
  const auto along = prop.TryGetClusterRowCircle({0, 0.2f, 0}, Right);
  ASSERT_TRUE(along);
  EXPECT_NEAR(along->radius, 0.5f, 1e-4f);
  EXPECT_NEAR(along->center.y, 0.5f, 1e-4f);

  prop.localWrapAxis = Right;  // a log
  body = prop.ClusterBodySurface();
  // Lying down, the two sizes change places: half of 1.6 is the radius and twice 0.3 the height.
  EXPECT_NEAR(body.radius, 0.8f, 1e-4f);
  EXPECT_NEAR(body.height, 0.6f, 1e-4f);
}

TEST_F(BindablePropTest, FliesWithItsBundleAndOutOfIt) {
  BindableProp& prop = Add();
  prop.OnClusterCaptured();
  const Vec3 center = prop.ClusterCenterOfMass() - Right;
  prop.ApplyClusterRigidField({0, 1, 0}, {0, 0, 2}, center);  // 1 m beside the middle of a bundle that turns
  // The bundle rises at 1 m/s, and its turn of 2 rad/s adds 2 m/s at a distance of 1 m.
  EXPECT_NEAR(VelocityAfter(prop).y, 3, 0.05f);
  EXPECT_NEAR(prop.Body()->AngularVelocity().z, 2, 0.05f);

  BindableProp& fixed = Add(true);
  fixed.Body()->SetLockRotation(true);
  fixed.Body()->SetLockMotion(true);
  // The launch has to undo both the kinematic state and the locks, or the body would stay where it
  // is.
  fixed.ReleaseBindAndLaunch({0, 4, 0});
  EXPECT_FALSE(fixed.Body()->IsRotationLocked());
  EXPECT_NEAR(VelocityAfter(fixed).y, 4, 0.05f);

  EXPECT_EQ(fixed.ClusterAnchorBody(), fixed.Body());
  fixed.clusterEligible = false;
  EXPECT_FALSE(fixed.ClusterAnchorBody()) << "it is always bound alone";
}

}  // namespace
}  // namespace Doduva::Bola
