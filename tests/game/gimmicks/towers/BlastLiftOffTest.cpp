/*
 * Sets off blasts around a kinematic piece and checks when it comes loose and how it moves then. A
 * blast near enough starts a delay, after which the body is released with its launch speeds and
 * the spin of the ride it was part of. Calling Launch() directly skips the blast.
 */
#include <gtest/gtest.h>

#include "game/gimmicks/towers/BlastLiftOff.h"
#include "game/things/explosive/Blast.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct Wheel : Component, ISpinningRide {
  Vec3 WorldAngularVelocity() const override { return {0, 1, 0}; }
};

struct BlastLiftOffTest : testing::Test, NewWorld {
  BlastLiftOffTest() {
    piece.SetPosition({0, 2, 3});
    body.SetKinematic(true);
    piece.Add<BoxCollider>().SetSize({1, 2, 1});
    lift.body = &body;
    // Enables it afresh now that its body is set.
    lift.SetEnabled(false);
    lift.SetEnabled(true);
  }
  SceneObject& piece = *new SceneObject("Piece");
  Rigidbody& body = piece.Add<Rigidbody>();
  BlastLiftOff& lift = piece.Add<BlastLiftOff>();
};

TEST_F(BlastLiftOffTest, ARoofFliesUpAndAwayOnce) {
  lift.delaySeconds = 0.1f;
  lift.inheritSpinFrom = &piece.Add<Wheel>();
  // 10 m from the piece along z.
  Bola::Blast{{0, 0, -7}}.GoOff();
  Pass(0.2f);
  EXPECT_TRUE(body.IsKinematic()) << "too far away";

  Bola::Blast{{0, 0, 0}}.GoOff();
  // This one would push toward negative z. The velocity of +3 along z below shows that the first
  // blast decides.
  Bola::Blast{{0, 0, 5}}.GoOff();
  EXPECT_TRUE(lift.Launched());
  EXPECT_TRUE(body.IsKinematic());
  Pass(0.12f);
  EXPECT_NEAR(body.Velocity().y, 11, 0.5f);
  EXPECT_NEAR(body.Velocity().z, 3, 0.1f);
  EXPECT_GT(body.AngularVelocity().x, 2) << "its top goes first";
  EXPECT_NEAR(body.AngularVelocity().y, 1, 0.1f) << "as the ride turned";
}

struct Charge : Component, Bola::IIgnitionExplosionSource {
  Event<Vec3> exploded;
  Event<Vec3>& Exploded() override { return exploded; }
};

TEST_F(BlastLiftOffTest, ARoofFliesOnlyAtTheExplosiveItNames) {
  auto& own = (new SceneObject("Charge"))->Add<Charge>();
  lift.explosives = {&own};
  // The list still has its entry when the charge is gone, and that must not turn into a piece that
  // answers to every blast.
  DestroyNow(&own.Owner());
  Bola::Blast{{0, 0, 3}}.GoOff();
  EXPECT_FALSE(lift.Launched());
}

TEST_F(BlastLiftOffTest, APostFallsOverAboutItsFoot) {
  piece.Get<BoxCollider>()->SetCenter({0, 1, 0});
  lift.motion = BlastLiftOff::Motion::Topple;
  lift.upSpeed = lift.outSpeed = 0;
  lift.headingOverride = {1, 0, 0};
  lift.Launch(Zero);
  // The box is 2 m high and its centre 1 m above the foot, so 140 degrees per second about the
  // foot moves the centre at 140 * DegToRad * 1 m/s, while the foot itself stands still.
  EXPECT_NEAR(body.Velocity().x, 140 * DegToRad, 1e-3f);
  EXPECT_LT(Length(body.VelocityAt(piece.Position())), 1e-3f);
}

}  // namespace
}  // namespace Doduva
