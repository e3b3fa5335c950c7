// Pillars, barrels and beams.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/things/BindableBeam.h"
#include "game/things/BindableCylinder.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Posts are built by hand from one bare collider each, and the rope is played by calling the
// IBindable methods directly, so no bola is thrown. Between those calls World::Frame lets a post
// fall or sway.
struct PostsTest : testing::Test, NewWorld {
  static BindableCylinder& AddCylinder() {
    auto& object = *new SceneObject("Cylinder");
    auto& capsule = object.Add<CapsuleCollider>();
    // Centre 1 and height 2 make the capsule reach from y = 0 to y = 2, so the origin is the foot
    // of the post. The surface checks of the pillar rest on this.
    capsule.SetCenter({0, 1, 0});
    capsule.SetRadius(0.3f);
    capsule.SetHeight(2);
    return object.Add<BindableCylinder>();
  }
  static BindableBeam& AddBeam(Vec3 size) {
    auto& object = *new SceneObject("Beam");
    object.Add<BoxCollider>().SetSize(size);
    return object.Add<BindableBeam>();
  }
  // Plays one whole wrap in the order hit, cue, bound, with 20 frames of 0.02 s, thus 0.4 s,
  // between hit and cue.
  static void Wrap(IBindable& target) {
    target.OnBindStarted({0, 1, 0}, {0, 0, 12});
    for (int i = 0; i < 20; ++i) World::Frame(0.02f);
    target.OnBindReactionCue();
    target.OnBound({0, 1, 0}, {0, 0, 12}, Zero);
  }
  template <class... Args>
  static std::shared_ptr<int> Count(Event<Args...>& event) {
    auto count = std::make_shared<int>(0);
    event.Add([count](Args...) { ++*count; });
    return count;
  }
};

TEST_F(PostsTest, ABarrelFallsAndCountsOnce) {
  BindableCylinder& barrel = AddCylinder();
  const auto bound = Count(barrel.BoundEvent());
  EXPECT_TRUE(BolaGameController::CountsForClear(barrel));
  Wrap(barrel);
  Wrap(barrel);
  EXPECT_EQ(*bound, 1);
  EXPECT_TRUE(barrel.IsBound());
  for (int i = 0; i < 20; ++i) World::Frame(0.02f);
  // The blow went along +z. A dot product above 0.2 means a lean that way of more than about 11.5
  // degrees.
  EXPECT_GT(Dot(barrel.Owner().Up(), Forward), 0.2f);
}

TEST_F(PostsTest, AFallingBarrelFallsOnWhenItIsHitAgain) {
  BindableCylinder& barrel = AddCylinder();
  Wrap(barrel);
  for (int i = 0; i < 10; ++i) World::Frame(0.02f);
  const float lean = Angle(barrel.Owner().Up(), Up);
  // A second hit must not start the fall afresh: after another 0.2 s the lean has to exceed 1.5
  // times the one measured just before it.
  barrel.OnBindStarted({0, 1, 0}, {0, 0, 12});
  for (int i = 0; i < 10; ++i) World::Frame(0.02f);
  EXPECT_GT(Angle(barrel.Owner().Up(), Up), lean * 1.5f);
}

TEST_F(PostsTest, APillarStandsFirmHoweverOftenItIsHit) {
  BindableCylinder& pillar = AddCylinder();
  pillar.staticPillar = true;
  const auto bound = Count(pillar.BoundEvent());
  EXPECT_FALSE(BolaGameController::CountsForClear(pillar));
  for (int i = 0; i < 3; ++i) {  // a hit while it still sways
    pillar.OnBindStarted({0, 1, 0}, {0, 0, 12});
    World::Frame(0.02f);
    World::Frame(0.02f);
  }
  pillar.OnBound({0, 1, 0}, {0, 0, 12}, Zero);
  EXPECT_EQ(*bound, 0);
  EXPECT_FALSE(pillar.IsBound());
  EXPECT_FALSE(pillar.Owner().Get<Rigidbody>());
  // Taken right after the last hit, so the surface a rope anchors to must stay upright whatever
  // the pillar's sway shows.
  const Sim::CylinderSurface surface = pillar.GetAnchorSurface();
  EXPECT_LT(Angle(surface.axis, Up), 0.01f);
  EXPECT_NEAR(surface.height, 2, 1e-4f);
  EXPECT_NEAR(surface.basePoint.y, 0, 1e-4f);
}

TEST_F(PostsTest, ABeamCountsOnlyWhenAsked) {
  struct Case {
    bool counts, ties;
    int boundEvents;
  };
  // Counting wins over tying: with both set the beam is no static anchor and tells BoundEvent once
  // for two wraps. WrapCompletedEvent comes with each wrap in all three cases.
  for (const Case& use : {Case{false, false, 0}, {false, true, 0}, {true, true, 1}}) {
    BindableBeam& beam = AddBeam({4, 0.3f, 0.3f});
    beam.countTowardClear = use.counts;
    beam.staticBindAnchor = use.ties;
    const auto bound = Count(beam.BoundEvent()), wrapped = Count(beam.WrapCompletedEvent);
    EXPECT_EQ(beam.IsStaticAnchor(), use.ties && !use.counts);
    EXPECT_EQ(BolaGameController::CountsForClear(beam), use.counts);
    Wrap(beam);
    Wrap(beam);
    EXPECT_EQ(*bound, use.boundEvents);
    EXPECT_EQ(*wrapped, 2);
  }
}

TEST_F(PostsTest, CoilsLieFlatOnABeam) {
  BindableBeam& beam = AddBeam({4, 0.2f, 0.2f});
  const Sim::CylinderSurface surface = beam.GetHitSurface();
  ASSERT_TRUE(surface.IsPolar());
  EXPECT_LT(Distance(surface.basePoint, {-2, 0, 0}), 1e-4f);
  EXPECT_NEAR(surface.height, 4, 1e-4f);
  // The mean radius keeps the girth of the square section: 4 * 0.2 / (2 * pi) = 0.12732. By
  // direction it is 0.1 to a face and 0.1 * sqrt(2) = 0.14142 to an edge.
  EXPECT_NEAR(surface.radius, 0.12732f, 1e-4f);
  EXPECT_NEAR(surface.RadiusAt(2, Up), 0.1f, 1e-4f);
  EXPECT_NEAR(surface.RadiusAt(2, Normalize(Up + Forward)), 0.14142f, 1e-4f);

  beam.wrapAxis = BeamWrapAxis::CustomLocal;  // no section is known across an oblique axis
  beam.customLocalWrapAxis = {1, 1, 0};
  EXPECT_FALSE(beam.GetHitSurface().IsPolar());
  // When two sides are equally long, the earlier axis is taken: x before y, and y before z.
  EXPECT_LT(Angle(AddBeam({2, 2, 1}).LocalAxis(), Right), 0.01f);
  EXPECT_LT(Angle(AddBeam({1, 2, 2}).LocalAxis(), Up), 0.01f);
}

}  // namespace
}  // namespace Doduva::Bola
