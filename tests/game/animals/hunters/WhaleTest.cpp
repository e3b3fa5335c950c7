// A whale leaps through whoever is bound, and fetches those ashore.
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/animals/hunters/OrcaLeapDevour.h"
#include "game/things/BindableProp.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// The sea begins at z = 0.
struct Whale : GimmickStage {
  // The hunt has no prey until AddPrey or a test fills its list, and without Patrol it has no
  // route.
  OrcaLeapDevour& hunt = AddObject("Hunt").Add<OrcaLeapDevour>();

  Whale() {
    hunt.leaper = &AddObject("Whale");
    // The mouth is a child of the whale, 1.5 in front of it, so it follows every turn of the body.
    hunt.mouth = new SceneObject("Mouth", hunt.leaper.get());
    hunt.mouth->SetPosition({0, 0, 1.5f});
    hunt.waterSurfaceY = 0;
  }
  void Patrol(Vec3 from, Vec3 to) {
    // Patrolling and landing on the beach are switched on together, so a test that calls Patrol
    // can also serve prey on land.
    hunt.patrol = hunt.beachLandPrey = true;
    hunt.patrolPointA = &AddObject("A", from);
    hunt.patrolPointB = &AddObject("B", to);
  }
  BoundEnemyDevour& AddPrey(Vec3 at) {
    auto& thing = AddObject("Thing", at);
    thing.Add<Bola::BindableProp>();
    auto& prey = thing.Add<BoundEnemyDevour>();
    // The position in this list is the index by which a test finds its prey again.
    hunt.preys.emplace_back(&prey);
    return prey;
  }
  static void Tie(const BoundEnemyDevour& prey) {
    auto& target = *prey.Owner().Get<Bola::BindableProp>();
    // Both steps of a bind run at once, at the thing's own position, without a rope or a frame
    // between them.
    target.OnBindStarted(prey.Owner().Position(), Forward);
    target.OnBound(prey.Owner().Position(), Forward, Up);
  }
  // Seconds that the level has to wait.
  float Eat(const BoundEnemyDevour& prey) {
    Tie(prey);
    float seconds = 0;
    // Runs until the gate opens again, for 20 s at most. A hunt that gets stuck therefore returns
    // about 20 and fails the limit of 12 in the tests.
    for (; !hunt.IsGateOpen() && seconds < 20; seconds += Step) World::Frame(Step);
    return seconds;
  }
};

TEST_F(Whale, IsBackAtSeaFromAnywhereOnItsRoute) {
  Patrol({-4, 0, 1}, {4, 0, 5});
  hunt.preys.reserve(100);
  for (int i = 0; i < 100; ++i)
    AddPrey({std::sin(static_cast<float>(i)) * 3, 0, -0.3f - static_cast<float>(i % 9) / 2});
  Pass(0.1f);
  for (int i = 0; i < 100; ++i) {
    // The second half of the meals is struck along the x axis, so both directions have to bring
    // the whale home.
    if (i == 50) hunt.strikeAxis = Right;
    // Waits between 0 and 2.2 s, so that the bind catches the whale at ever different points of
    // its route.
    Pass(0.1f * static_cast<float>(i % 23));
    const BoundEnemyDevour& prey = *hunt.preys[static_cast<std::size_t>(i)];
    EXPECT_LT(Eat(prey), 12) << i;
    EXPECT_TRUE(prey.IsDevoured()) << i;
    // The coordinate is positive on the water side: when the gate opens, the mouth must have left
    // the beach.
    EXPECT_GT(hunt.ShoreCoord(hunt.Animal().mouth), 0) << i;
  }
}

TEST_F(Whale, SlidesToItsPreyAndStopsThere) {
  Patrol({-3, 0, 4}, {3, 0, 4});
  const BoundEnemyDevour& prey = AddPrey({0.5f, 0, -3});
  Pass(0.1f);
  Tie(prey);
  // The loop stops on the first frame of swallowing, when the mouth should already be at rest over
  // the prey. A hunt that never gets there ends after 500 frames and fails below.
  for (int i = 0; i < 500 && hunt.BeachStage() != OrcaBeachLanding::Stage::Swallow; ++i) World::Frame(Step);
  EXPECT_LT(Length(Flat(hunt.Animal().mouth - prey.Owner().Position())), 0.25f);
  EXPECT_FLOAT_EQ(hunt.Animal().mouth.y, hunt.beachMouthHeight);
  EXPECT_TRUE(prey.IsDevourStarted());
}

TEST_F(Whale, EatsInTheOrderInWhichTheyWereBound) {
  const BoundEnemyDevour &first = AddPrey({2, 0, 5}), &second = AddPrey({-2, 0, 5});
  Pass(0.1f);
  // Without a patrol there is nothing to show before the first bind, so the whale stays hidden.
  EXPECT_FALSE(hunt.leaper->IsActive());
  Tie(first);
  Tie(second);
  EXPECT_FALSE(hunt.IsGateOpen());
  // The mouth meets the prey half way through the leap, after the delay. The extra 0.06 s puts the
  // check just past that moment.
  Pass(hunt.leapDelaySeconds + hunt.leapSeconds / 2 + 0.06f);
  EXPECT_TRUE(first.IsDevourStarted() && !second.IsDevourStarted());
  EXPECT_LT(Distance(hunt.Animal().mouth, {2, hunt.preyHopHeight, 5}), 0.4f) << "caught where it has hopped to";
  Pass(3);
  EXPECT_TRUE(second.IsDevoured() && hunt.IsGateOpen());
  EXPECT_FALSE(hunt.leaper->IsActive()) << "out of sight again";
}

TEST_F(Whale, ComesUpSatedAfterItsLastMealOnly) {
  Patrol({-4, 0, 2}, {4, 0, 2});
  hunt.strikeAxis = Right;
  hunt.sated = &AddObject("Sated");
  hunt.sated->SetActive(false);
  const auto &ashore = AddPrey({0, 0, -1}), &afloat = AddPrey({0, 0, 1});
  Pass(0.1f);
  Eat(ashore);
  // One of two is eaten, so the sated whale must not appear yet.
  EXPECT_FALSE(hunt.sated->IsActive());
  EXPECT_LT(Eat(afloat), 12);
  EXPECT_TRUE(hunt.sated->IsActive());
  // The sated whale takes the place of the hunting one, so the two are not seen together.
  EXPECT_FALSE(hunt.leaper->IsActive());
}

TEST_F(Whale, LeapsThroughSomebodyAfloat) {
  Patrol({-3, 0, 5}, {3, 0, 5});
  hunt.strikeAxis = Right;
  // A bystander sinks or stands by himself; this switch keeps him afloat once bound, where a leap
  // can reach him.
  hunt.floatBoundPrey = true;
  auto& person = AddBystander({0, 0, 3});
  auto& prey = person.Owner().Add<BoundEnemyDevour>();
  // Replaces the list, because this prey is a person and does not come from AddPrey.
  hunt.preys = {&prey};
  Pass(0.1f);
  Bind(person, 0.9f, 1.2f);
  // Starts far below the surface at 0, so that any height the mouth reaches replaces it.
  float highest = -10;
  for (int i = 0; i < 600 && !hunt.IsGateOpen(); ++i, World::Frame(Step))
    highest = std::max(highest, hunt.Animal().mouth.y);
  // More than 1 above the water shows a real leap and not a slide.
  EXPECT_GT(highest, 1);
  EXPECT_TRUE(prey.IsDevoured());
  EXPECT_EQ(hunt.Phase(), OrcaLeapDevour::SwimPhase::HideAfterLeap);
}

TEST(LeapArc, PassesItsPreyAndTheSurface) {
  const LeapArc arc = LeapArc::Symmetric({0, 1, 0}, Right, -1, 3.5f, 1.1f);
  // The arc is 3.5 long and lasts 1.1 s. It starts half its length before the prey, at x = -1.75
  // and a depth of -1, and reaches the prey at half time, 0.55 s.
  EXPECT_LT(Distance(arc.MouthPoint(0), {-1.75f, -1, 0}), 1e-4f);
  EXPECT_LT(Distance(arc.MouthPoint(0.55f), {0, 1, 0}), 1e-4f);
  const auto crossing = arc.WaterCrossing(0);
  ASSERT_TRUE(crossing);
  EXPECT_NEAR(arc.MouthPoint(crossing->out).y, 0, 1e-4f);
  EXPECT_NEAR(arc.MouthPoint(crossing->in).y, 0, 1e-4f);
  // The top of the arc lies at 1, so it only touches a surface at that height, and a touch is no
  // crossing.
  EXPECT_FALSE(arc.WaterCrossing(1)) << "never comes out";

  const LeapArc entering = LeapArc::FromEntry({0, 1, 0}, {-4, 0, 0}, -1, 0, 0.75f, 1.75f, 0.55f);
  // Here the point of breaking through the surface is given, and the arc has to come out of the
  // water exactly there.
  EXPECT_LT(Distance(entering.MouthPoint(entering.WaterCrossing(0)->out), {-4, 0, 0}), 1e-3f);

  for (const float preyY : {-2.0f, 0.1f, 1.2f}) {
    const auto [through, seconds] = LeapArc::Through({0, -1, 0}, {0, preyY, 2}, 1.3f, 0.75f, 1.75f, 0.55f, Right);
    EXPECT_NEAR(through.MouthPoint(seconds).z, 2, 1e-4f) << preyY;
    // A prey at -2 lies under water, where the arc need not match its height. It still has to pass
    // over its z.
    if (preyY > 0) {
      EXPECT_NEAR(through.MouthPoint(seconds).y, preyY, 1e-3f);
    }
  }
}

}  // namespace
}  // namespace Doduva
