/*
 * Drives a forklift at bystanders and checks that it lifts a bound person, sets him down at the
 * end of its run and backs off, toppling whoever stands in its way. Further tests have it wait
 * while a rope is still being wound, and react to electricity and a magnet.
 */
#include "game/gimmicks/vehicles/ForkliftShuttle.h"

#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;
using Phase = ForkliftShuttle::Phase;

struct ForkliftTest : GimmickStage {
  ForkliftShuttle& forklift = *Instantiate(*Assets::Template("Props/Forklift"), &level).Get<ForkliftShuttle>();
};

TEST_F(ForkliftTest, DeliversWhoeverLiesBoundBeforeIt) {
  auto &load = AddBystander({0, 0, 3.2f}), &other = AddBystander({0.3f, 0, 5.2f});
  Pass(0.1f);
  // Standing still, it lets the rope close and the man fall first, so that it meets him lying
  // down.
  forklift.driveSpeed = 0;
  Bind(load, 0.6f, 1.2f);
  load.SuppressStandingSupport();
  Pass(2);
  forklift.driveSpeed = 1.6f;
  float highest = 0;
  // Gives up after 700 * 0.02 = 14 s, so a forklift that doesn't get to reversing fails the checks
  // below instead of hanging the test.
  for (int i = 0; i < 700 && forklift.CurrentPhase() != Phase::Reverse; ++i) {
    Pass(0.02f);
    if (forklift.Carried()) highest = std::max(highest, HeightOf(load, PartId::Hips));
  }
  EXPECT_GT(highest, 0.4f) << "on its pallet";
  EXPECT_EQ(forklift.Carried(), nullptr);
  EXPECT_NEAR(forklift.Position(), 4.5f, 0.05f);
  EXPECT_EQ(forklift.ToppledCount(), 1) << "who stood there";
  EXPECT_LT(HeightOf(other, PartId::Head), 1.2f);
  Pass(4);
  EXPECT_EQ(forklift.Carried(), nullptr) << "he has arrived";
  EXPECT_GT(Part(load, PartId::Hips).body->Position().z, 4);
}

TEST_F(ForkliftTest, WaitsForTheRopeAndThenTakesHim) {
  auto& person = AddBystander({0, 0, 3.6f});
  Pass(0.1f);
  Wind(person, 0.7f, 1.1f);
  Pass(3);
  EXPECT_LT(forklift.Position() + forklift.frontReach, 3.6f) << "doesn't drive through him";
  EndBind(person, 0.7f);
  for (int i = 0; i < 400 && !forklift.Carried(); ++i) Pass(0.02f);
  EXPECT_EQ(forklift.Carried(), &person);
}

TEST_F(ForkliftTest, LurchesOffForElectricityAndComesLooseForAMagnet) {
  Pass(0.2f);
  Land({2.6f, 0, 0});
  EXPECT_FALSE(forklift.Boosting());
  Land({2.3f, 0, 0});
  EXPECT_TRUE(forklift.Boosting());
  Pass(0.4f);
  EXPECT_GT(forklift.Speed(), 3.5f);
  // The landing at 2.6 m was already too far to boost it, yet this bind works from 30 m.
  Bola::ElementFieldHub::NotifyBindReaction(NewBola(), {30, 0, 0}, ElementOf(Kind::Magnet));
  EXPECT_TRUE(forklift.Released());
  EXPECT_GT(forklift.Body()->Velocity().z, 3);
}

}  // namespace
}  // namespace Doduva
