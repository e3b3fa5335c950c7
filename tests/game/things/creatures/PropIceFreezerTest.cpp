// Mechanical animals in ice.
#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ice/IPropFreezeReceiver.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/things/creatures/BindableCurveRegion.h"
#include "game/things/creatures/PropIceFreezer.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Counts what it is told. It sits on the tail, so a count of 1 shows that the news reaches
// children of the frozen animal.
struct Listener : Component, IPropFreezeReceiver {
  int told = 0;
  void OnPropFrozen(const std::shared_ptr<BolaElementDefinition>&) override { ++told; }
};

// 1 m across, 2 m high, on the ground.
struct PropIceFreezerTest : testing::Test, NewWorld {
  std::shared_ptr<BolaElementDefinition> ice = Assets::Load<BolaElementDefinition>("Elements/Ice");
  SceneObject& animal = *new SceneObject("Giraffe");
  PropIceFreezer& freezer = animal.Add<PropIceFreezer>();
  PropIceFreezerTest() {
    // Nothing holds the animal up, so without this it would fall while time passes.
    animal.Add<Rigidbody>().SetUseGravity(false);
    auto& body = *new SceneObject("Body", &animal);
    // A unit cube centred at y = 1 and scaled to {1, 2, 1} fills x from -0.5 to 0.5 and y from 0
    // to 2. The distances in the tests are measured from these faces.
    body.SetLocalPosition(Up);
    body.SetLocalScale({1, 2, 1});
    body.Add<MeshRenderer>().mesh = Mesh::Cube();
    body.Add<BoxCollider>();
    freezer.target = &animal;
  }
};

TEST_F(PropIceFreezerTest, OnlyIceThatStrikesItFreezesIt) {
  const auto fire = Assets::Load<BolaElementDefinition>("Elements/Fire");
  ASSERT_TRUE(ice && fire);
  EXPECT_FALSE(freezer.TryFreeze({0, 1, 0}, fire));
  EXPECT_FALSE(freezer.TryFreeze({0, 1, 0}, nullptr));
  EXPECT_FALSE(freezer.TryFreeze({1.2f, 1, 0}, ice)) << "0.7 m beside it";
  EXPECT_FALSE(freezer.TryFreeze({0, 2.6f, 0}, ice));
  // Side and height are judged apart: this point is sqrt(0.5^2 + 0.4^2) = 0.64 m away and freezes
  // it, while 0.6 m straight above doesn't.
  EXPECT_TRUE(freezer.TryFreeze({1, 2.4f, 0}, ice)) << "0.5 m beside it, 0.4 m above";
  EXPECT_FALSE(freezer.TryFreeze({0, 1, 0}, ice)) << "frozen already";
}

TEST_F(PropIceFreezerTest, StopsDeadInACrystalOfItsSize) {
  Rigidbody& body = *animal.Get<Rigidbody>();
  auto& tail = *new SceneObject("Tail", &animal);
  // Kinematic beforehand, yet it has to be among the two frozen bodies.
  tail.Add<Rigidbody>().SetKinematic(true);
  auto& sensor = animal.Add<SphereCollider>();
  // A trigger stops nobody, and it stays enabled while the solid collider of the body is switched
  // off.
  sensor.SetTrigger(true);
  auto& animator = animal.Add<Animator>();
  auto& neck = animal.Add<BindableCurveRegion>();
  auto& listener = tail.Add<Listener>();
  body.SetVelocity({3, 0, 0});
  World::Frame(0.02f);
  // Taken after one frame of motion. At 3 m/s the body would be 1.5 m further on after the 0.5 s
  // below.
  const Vec3 place = body.Position();

  freezer.Freeze(ice);
  Pass(0.5f);
  EXPECT_LT(Distance(body.Position(), place), 1e-4f);
  EXPECT_TRUE(body.IsKinematic());
  EXPECT_EQ(animator.speed, 0);
  EXPECT_FALSE(animal.Child("Body")->Get<BoxCollider>()->IsEnabled());
  EXPECT_TRUE(sensor.IsEnabled());
  EXPECT_FALSE(neck.AcceptsWrap());
  EXPECT_EQ(listener.told, 1);
  std::vector<Rigidbody*> frozen;
  freezer.CollectFrozenBodies(frozen);
  EXPECT_EQ(frozen.size(), 2u);

  ASSERT_TRUE(freezer.Crystal());
  EXPECT_NEAR(freezer.LastFit().height, 2, 0.01f);
  // The crystal must at least cover the half width of 0.5. The corners of the body lie sqrt(0.5) =
  // 0.71 from its axis, which the upper bound leaves room for.
  EXPECT_GE(freezer.LastFit().radius, 0.5f);
  EXPECT_LT(freezer.LastFit().radius, 0.8f);
}

TEST_F(PropIceFreezerTest, MeasuresBySkinUnlessThatCannotBeRight) {
  // The stride is rounded up so that the limit holds: 15000 / 6000 = 2.5 becomes 3, which leaves
  // 5000 points. A limit of 0 gives 1 and must not be divided by.
  EXPECT_EQ(PropIceFreezer::SampleStride(15000, 6000), 3);
  EXPECT_EQ(PropIceFreezer::SampleStride(6000, 6000), 1);
  EXPECT_EQ(PropIceFreezer::SampleStride(100, 0), 1);

  const std::array<Vec3, 3> skin{Vec3(-1, 0.2f, 0), Vec3(3, 1, 0), Vec3(1, 1.7f, 0.5f)};
  // Over x the points reach from -1 to 3, so the middle is 1 and the radius 2. The lowest is at
  // 0.2 and the highest at 1.7, hence a height of 1.5.
  const CrystalFit fit = PropIceFreezer::FitFromPoints(skin);
  EXPECT_LT(Distance(fit.basePoint, {1, 0.2f, 0}), 0.05f);
  EXPECT_NEAR(fit.radius, 2, 0.05f);
  EXPECT_NEAR(fit.height, 1.5f, 1e-4f);

  // A fit is held against the bounds of the body. Somewhat too tall passes, but far too tall, far
  // too flat, very wide or without any radius is refused.
  const Bounds body{Up, {1, 1, 1}};
  const struct {
    float radius, height;
    bool plausible;
  } cases[]{{1, 2, true}, {1, 3.4f, true}, {1, 6, false}, {1, 0.4f, false}, {13, 2, false}, {0, 2, false}};
  for (const auto& [radius, height, plausible] : cases)
    EXPECT_EQ(PropIceFreezer::IsFitPlausible({.radius = radius, .height = height}, body, 12), plausible)
        << radius << " " << height;
}

}  // namespace
}  // namespace Doduva::Bola
