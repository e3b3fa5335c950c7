/*
 * Checks things that stay put until something sets them free: a stack behind wedges, a sign and a
 * plate on a rack. Each is held at first, then gets a hit, a blast or another cause, and is judged
 * by its velocity, its layer or whether its body is still kinematic. The cases that must not
 * release anything matter as much as the others, since a level would otherwise come apart by
 * itself. Repeated hits and empty entries in the lists are part of the tests.
 */
#include <gtest/gtest.h>

#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/gimmicks/towers/BolaHitTopple.h"
#include "game/gimmicks/towers/ChockedStackRelease.h"
#include "game/gimmicks/towers/SleepingLooseBody.h"
#include "game/things/explosive/Blast.h"
#include "game/throw/bola/BolaView.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct LooseThingsTest : testing::Test, NewWorld {
  static Rigidbody& AddBox(std::string name, Vec3 position, Vec3 size = One, SceneObject* parent = nullptr) {
    auto& object = *new SceneObject(std::move(name), parent);
    object.SetPosition(position);
    object.Add<BoxCollider>().SetSize(size);
    return object.Add<Rigidbody>();
  }
  static void Hit(Bola::IBolaObstacleHitReceiver& receiver, Vec3 direction) {
    receiver.OnBolaObstacleHit({.direction = direction});
  }
};

struct Charge : Component, Bola::IIgnitionExplosionSource {
  Event<Vec3>& Exploded() override { return exploded; }
  Event<Vec3> exploded;
};

TEST_F(LooseThingsTest, AStackRollsDownhillOnceItsWedgesAreKickedOut) {
  auto& charge = (new SceneObject("Charge"))->Add<Charge>();
  auto& stack = (new SceneObject("Stack"))->Add<ChockedStackRelease>();
  // The turn by 90 degrees makes the stack's own forward point along x, which is where the barrel
  // has to roll.
  stack.Owner().SetRotation(AngleAxis(90, Up));
  // Empty entries are skipped.
  stack.rollers = {&AddBox("Barrel", {0, 5, 0}), nullptr};
  stack.chocks = {&AddBox("Left", {1, 5, 0.2f}), &AddBox("Right", {1, 5, -0.2f})};
  for (const auto* bodies : {&stack.rollers, &stack.chocks})
    for (const auto& body : *bodies)
      if (body) body->SetKinematic(true);
  stack.rollers[0]->SetMaxAngularSpeed(50);
  stack.releaseOnExplosion = {&charge};
  // Enabled again once releaseOnExplosion is filled.
  stack.SetEnabled(false);
  stack.SetEnabled(true);

  // Right between the wedges, but without the charge as its source. The next blast is 8 m and more
  // away and still counts, because the source decides and not the distance.
  Bola::Blast{{1, 5, 0}}.GoOff();
  EXPECT_FALSE(stack.IsReleased()) << "it waits for another one";
  Bola::Blast{{9, 0, 0}, &charge.Owner()}.GoOff();
  EXPECT_TRUE(stack.IsReleased());
  EXPECT_FALSE(stack.Release("bola"));
  EXPECT_LT(Distance(stack.rollers[0]->Velocity(), {1, 0, 0}), 1e-4f);
  EXPECT_EQ(stack.rollers[0]->MaxAngularSpeed(), 50);
  for (const auto& chock : stack.chocks) {
    // Each wedge gets 2 m/s along the ground and 3 m/s upward. They lie at z = 0.2 and -0.2, which
    // sends them apart.
    EXPECT_NEAR(Length(Flat(chock->Velocity())), 2, 1e-3f);
    EXPECT_NEAR(chock->Velocity().y, 3, 1e-3f);
  }
  EXPECT_GT(Distance(stack.chocks[0]->Velocity(), stack.chocks[1]->Velocity()), 1) << "to different sides";
}

TEST_F(LooseThingsTest, ASignTipsOverAlongTheShotAndBolasFlyPastIt) {
  Rigidbody& body = AddBox("Sign", {0, 5, 0});
  auto& sign = body.Owner().Add<BolaHitTopple>();
  // In half a second a loose body would have fallen more than 1 m.
  Pass(0.5f);
  EXPECT_NEAR(body.Position().y, 5, 1e-2f) << "its joint holds it";
  Hit(sign, {1, -1, 0});
  // The velocity below is still that of the first hit: its direction {1, -1, 0} is flattened to x,
  // and the second one adds nothing.
  Hit(sign, Forward);
  EXPECT_LT(Distance(body.Velocity(), {2.5f, 1.2f, 0}), 1e-4f);
  EXPECT_LT(body.AngularVelocity().z, -2) << "its top goes first";
  // The layer stays for a while after the first hit, so that more bolas can strike the sign; it
  // changes between 0.4 s and 0.7 s.
  const int layer = sign.Owner().Layer();
  Pass(0.4f);
  EXPECT_EQ(sign.Owner().Layer(), layer);
  Hit(sign, Forward);
  // Three hits have come by now, two of them in the same frame, and two are counted.
  EXPECT_EQ(sign.HitCount(), 2);
  Pass(0.3f);
  EXPECT_EQ(sign.Owner().Layer(), Layers::Named("Debris"));
  EXPECT_LT(body.Position().y, 5.2f);
}

TEST_F(LooseThingsTest, ASignThatIsLetGoFallsAndBolasFlyPastThePartsThatItNames) {
  Rigidbody& body = AddBox("Sign", {0, 5, 0});
  auto& board = *new SceneObject("Board", &body.Owner());
  auto& sign = body.Owner().Add<BolaHitTopple>();
  // Only the colliders in this list change their layer, so the sign's own object keeps its layer.
  sign.hitColliders = {&board.Add<BoxCollider>(), nullptr};
  sign.Release();
  Pass(0.7f);
  EXPECT_LT(body.Position().y, 4);
  EXPECT_EQ(board.Layer(), Layers::Named("Debris"));
  EXPECT_NE(sign.Owner().Layer(), Layers::Named("Debris"));
}

TEST_F(LooseThingsTest, APlateStaysOnItsRackUntilSomethingDisturbsIt) {
  enum class Cause { None, RackSettles, RackMoves, Bola, Blow, Magnet, Ice };
  using enum Cause;
  for (const auto& [cause, wakes] : {std::pair(None, false),
                                     {RackSettles, false},
                                     {RackMoves, true},
                                     {Bola, true},
                                     {Blow, true},
                                     {Magnet, true},
                                     {Ice, false}}) {
    SCOPED_TRACE(static_cast<int>(cause));
    // The end of the loop destroys all roots, so each cause finds just its own rack and plate. The
    // plate is a child of the rack and follows it while it sleeps.
    Rigidbody &rack = AddBox("Rack", Zero), &plate = AddBox("Plate", {0, 0.9f, 0}, One, &rack.Owner());
    rack.SetUseGravity(false);
    plate.SetKinematic(true);
    auto& sleeper = plate.Owner().Add<SleepingLooseBody>();
    sleeper.holder = &rack;
    sleeper.SetEnabled(false);
    sleeper.SetEnabled(true);
    // Slow motion right after enabling, over within 0.1 s, is no reason to wake. Later the rack
    // moves at 2 m/s, and that is.
    if (cause == RackSettles) rack.SetVelocity({0.4f, 0, 0});
    Pass(0.1f);
    if (cause == RackSettles) rack.SetVelocity(Zero);
    Pass(0.5f);
    if (cause == RackMoves) rack.SetVelocity({2, 0, 0});
    if (cause == Bola) Hit(sleeper, Forward);
    // The gap between ball and plate is 0.3 m, which takes about 0.1 s at 3 m/s, well within the
    // 0.2 s below.
    if (cause == Blow) AddBox("Ball", {0, 2.2f, 0}).SetVelocity({0, -3, 0});
    if (cause == Magnet || cause == Ice) {
      auto element = std::make_shared<Bola::BolaElementDefinition>();
      element->kind = cause == Magnet ? Bola::BolaElementKind::Magnet : Bola::BolaElementKind::Ice;
      // The reaction is about 15 m from the plate, and a magnet still wakes it.
      Bola::ElementFieldHub::NotifyBindReaction((new SceneObject("Bola"))->Add<Bola::BolaView>(), {9, 9, 9}, element);
    }
    Pass(0.2f);
    EXPECT_EQ(sleeper.IsWoken(), wakes);
    EXPECT_EQ(plate.IsKinematic(), !wakes);
    if (cause == RackMoves) {
      EXPECT_GT(plate.Velocity().x, 1) << "goes on with it";
      // Once awake, the plate leaves the rack's hierarchy, or it would go on being moved as its
      // child.
      EXPECT_FALSE(plate.Owner().IsBelow(rack.Owner()));
    }
    while (!World::Roots().empty()) DestroyNow(World::Roots().front());
  }
}

}  // namespace
}  // namespace Doduva
