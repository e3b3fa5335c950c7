/*
 * Checks how a hanging beam answers a bola. The first test feeds the velocity formula by itself,
 * with a kick of 2 and a limit of 4. The second hangs a 300 kg beam from a joint, kicks it and
 * lets it swing through a row of people; those who stand are reported to the game controller as
 * forfeited, while the bound one isn't counted.
 */
#include "game/gimmicks/vehicles/PendulumKnock.h"

#include "engine/physics/Joint.h"
#include "game/levels/clear/BolaGameController.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;
using Pendulum = PendulumKnock;

TEST(PendulumKnockTest, ABolaTurnsTheSwingAndAddsToIt) {
  const struct {
    Vec3 current, shot;
    float expected;
    const char* why;
  } cases[] = {{Zero, {0, 0.3f, 5}, 2, "from rest"},
               {{3, 1, 0}, Forward, std::sqrt(13.0f), "in quadrature, whatever the height"},
               {{3.9f, 0, 0}, Forward, 4, "up to its limit"},
               {{0, 0, 3}, Up, std::sqrt(13.0f), "a shot from below goes on with it"},
               {Zero, Up, 0, "and can't start it"}};
  for (const auto& each : cases) {
    // Speeds add as squares: 3 across and a kick of 2 give sqrt(9 + 4) = 3.61, all of it along the
    // shot. From 3.9 it would be sqrt(15.21 + 4) = 4.38, so the limit of 4 holds. The shot's own
    // length and the upright part of the swing don't matter.
    const Vec3 kicked = Pendulum::KickedVelocity(each.current, each.shot, 2, 4);
    EXPECT_NEAR(kicked.z, each.expected, 1e-3f) << each.why;
    EXPECT_NEAR(kicked.x, 0, 1e-3f) << each.why;
  }
}

struct PendulumSwings : GimmickStage {
  PendulumSwings() {
    game = &level.Add<Bola::BolaGameController>();
    SceneObject& beam = AddObject("Beam", {0, 1.2f, 0});
    beam.Add<BoxCollider>().SetSize({2.4f, 0.4f, 0.3f});
    body = &beam.Add<Rigidbody>();
    body->SetMass(300);
    auto& joint = beam.Add<ConfigurableJoint>();
    // Puts the pivot 5 m above the beam's centre. With the three linear axes locked the beam can
    // turn about it but not leave it.
    joint.anchor = {0, 5, 0};
    joint.linearX = joint.linearY = joint.linearZ = JointMotion::Locked;
    joint.Apply();
    pendulum = &beam.Add<Pendulum>();
  }
  Bola::BolaGameController* game;
  Rigidbody* body;
  Pendulum* pendulum;
};

TEST_F(PendulumSwings, ThroughARowAndThrowsTheBoundWithoutCountingThem) {
  const auto &first = AddBystander({-0.8f, 0, 0.6f}), &second = AddBystander({0, 0, 0.6f});
  auto& bound = AddBystander({0.8f, 0, 0.6f});
  Pass(0.1f);
  Bind(bound, 0.7f, 1.1f);
  pendulum->kickSpeed = 3;
  EXPECT_TRUE(pendulum->Kick(Forward));
  EXPECT_FALSE(pendulum->Kick(Forward)) << "the same bola once more";
  EXPECT_NEAR(pendulum->SwingSpeed(), 3, 0.05f);
  Pass(0.6f);
  EXPECT_EQ(pendulum->ForfeitCount(), 2);
  EXPECT_TRUE(game->IsForfeited(&first) && game->IsForfeited(&second));
  // Two people were forfeited, yet their common reason is listed once.
  EXPECT_EQ(game->ForfeitReasonList(), std::vector<std::string>{"pendulum"});
  EXPECT_GT(body->Position().z, 0.8f) << "they don't stop it";
  Pass(2);
  EXPECT_LT(HeightOf(first, PartId::Head), 0.8f);
}

}  // namespace
}  // namespace Doduva
