/*
 * Sends a charging gorilla along waypoints through bystanders and looks at what becomes of their
 * ragdolls. The first test follows one charge from its delayed start to the gorilla's
 * disappearance, including the forfeits recorded by the game controller. The second runs the same
 * charge twice to compare pushing with passing through.
 */
#include "game/animals/gorilla/GorillaCharge.h"

#include "game/levels/clear/BolaGameController.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;

struct GorillaChargeTest : GimmickStage {};

TEST_F(GorillaChargeTest, ThrowsEverybodyOnItsWayToTheSidesInTurnAndIsGone) {
  auto& game = level.Add<Bola::BolaGameController>();
  SceneObject& gorilla = AddObject("Gorilla");
  gorilla.Add<CapsuleCollider>().SetRadius(0.5f);
  auto& charge = gorilla.Add<GorillaCharge>();
  // The doubled point makes a leg of no length, which the charge has to get over before it turns
  // aside to the last point.
  charge.waypoints = {{0, 0, -5}, {0, 0, 2}, {0, 0, 2}, {3, 0, 6}};
  charge.startDelay = 0.5f;
  const std::vector<const Bola::RagdollBindable*> row{&AddBystander({0, 0, -1}), &AddBystander({0, 0, 0}),
                                                      &AddBystander({0, 0, 1})};
  // He stands nearest to the start and within the gorilla's radius of 0.5, so it is the rope
  // winding round him that spares him.
  auto& roped = AddBystander({0.3f, 0, -2.8f});
  Pass(0.02f);
  Wind(roped, 0.7f, 1.1f);
  Pass(0.75f);
  EXPECT_EQ(charge.KnockOutCount(), 3) << "a rope has the fourth";
  // The sides alternate in the order of the row: the first goes to positive x, the second to
  // negative, the third to positive again.
  float side = 1, fastest = 0;
  for (const auto* person : row) {
    EXPECT_GT(side * Part(*person, PartId::Hips).body->Position().x, 0.05f);
    side = -side;
    fastest = std::max(fastest, Length(Part(*person, PartId::Torso).body->AngularVelocity()));
    EXPECT_TRUE(game.IsForfeited(person));
  }
  EXPECT_GT(fastest, 10);
  // Three people were forfeited, yet the reason is listed once.
  EXPECT_EQ(game.ForfeitReasonList(), std::vector<std::string>{"gorilla"});
  Pass(1.5f);
  EXPECT_FALSE(gorilla.IsActive());
  Pass(1);
  for (const auto* person : row) EXPECT_LT(HeightOf(*person, PartId::Head), 0.8f);
}

TEST_F(GorillaChargeTest, PushesThemAheadUnlessItPassesThroughThem) {
  // Indexed by the flag: 0 holds the pushing run, 1 the run that passes through.
  float reached[2];
  for (const bool passes : {false, true}) {
    SceneObject& gorilla = AddObject("Gorilla");
    auto& body = gorilla.Add<CapsuleCollider>();
    body.SetRadius(0.5f);
    body.SetCenter({0, 0.9f, 0});
    auto& charge = gorilla.Add<GorillaCharge>();
    charge.waypoints = {{0, 0, -3}, {0, 0, 8}};
    charge.passThroughKnocked = passes;
    auto& person = AddBystander({0, 0, 0});
    Pass(1.2f);
    reached[passes] = Part(person, PartId::Hips).body->Position().z;
    // Both go before the next run, which uses the same path and the same spot.
    for (SceneObject* gone : {&person.Owner(), &gorilla}) DestroyNow(gone);
  }
  EXPECT_GT(reached[false], reached[true] + 1);
}

}  // namespace
}  // namespace Doduva
