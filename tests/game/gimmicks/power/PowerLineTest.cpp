// A power line shocks those who hold it, and what becomes of them.
#include "engine/physics/Collider.h"
#include "game/gimmicks/power/PerchWindToppler.h"
#include "game/gimmicks/power/PoleSafetyStrap.h"
#include "game/gimmicks/power/PowerLineConductor.h"
#include "game/gimmicks/power/PowerLineCrewRaise.h"
#include "game/gimmicks/power/PowerLineZapDrop.h"
#include "game/gimmicks/power/PowerPoleSurge.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Person = Bola::RagdollBindable;

// Checks how a shock travels along a power line and what becomes of the people on it. A strike
// reaches linemen through the wire, or climbs a pole and goes on to the next one in its chain;
// wind and a raised crew act on the same line. The fixture owns one wire, 24 m long, and
// AddLineman and AddPole place people and poles to meet it. A pole is given the wire as its
// conductor, and a test that wants sparks passed on sets the chain itself. The timed checks look
// just before and just after the moment a shock is due.
struct PowerLines : GimmickStage {
  PowerLineConductor& wire = AddObject("Wire", {0, 3.9f, 0}).Add<PowerLineConductor>();

  PowerLines() { wire.spanSize = {24, 0.3f, 0.6f}; }
  Person& AddLineman(float x) {
    // The perch's top is at 1.95 + 0.05 = 2 m, right under the feet.
    AddObject("Perch", {x, 1.95f, 0}).Add<BoxCollider>().SetSize({0.6f, 0.1f, 0.6f});
    return AddBystander({x, 2, 0});
  }
  PowerPoleSurge& AddPole(float x) {
    auto& pole = AddObject("Pole", {x, 0, 0}).Add<PowerPoleSurge>();
    pole.conductor = &wire;
    pole.climbTopLocal = {0, 4, 0};
    pole.boxCenter = {0, 2, 0};
    // Reaches from 0.25 to 3.75 m, just short of the top at 4 m.
    pole.boxSize = {0.5f, 3.5f, 0.5f};
    return pole;
  }
};

TEST_F(PowerLines, OnlyThoseWhoHoldTheWireFeelIt) {
  const Person &lineman = AddLineman(0), &below = AddBystander({1, 0, 0});
  Person& bound = AddLineman(2);
  Bind(bound, 2.9f, 3.2f);

  Land({0, 5, 0});
  EXPECT_FALSE(IsShocked(lineman)) << "over the wire";
  // 9 m from the lineman but inside the span, which ends at 12 m, so it is the wire that brings
  // him the shock.
  Land({9, 4, 0});
  EXPECT_TRUE(IsShocked(lineman));
  EXPECT_FALSE(IsShocked(below) || IsShocked(bound));
  EXPECT_EQ(wire.LastStruckCount(), 1);
}

TEST_F(PowerLines, WaterShortsItAMomentLater) {
  const Person& lineman = AddLineman(0);
  wire.electricDef = ElementOf();
  Land({0, 4, 0}, Kind::Water);
  EXPECT_TRUE(wire.ShortPending());
  Pass(0.3f);
  EXPECT_FALSE(IsShocked(lineman));
  Pass(0.1f);
  EXPECT_TRUE(IsShocked(lineman));
}

TEST_F(PowerLines, SparksReachOnePoleAfterTheOther) {
  PowerPoleSurge &first = AddPole(0), &second = AddPole(10);
  first.chain = second.chain = {&first, &second};
  const Person &here = AddLineman(0.4f), &there = AddLineman(9.6f);

  Land({0, 2, 0});
  Pass(0.36f);
  EXPECT_FALSE(IsShocked(here)) << "2 m up at 8 m/s, and a moment more";
  Pass(0.08f);
  EXPECT_TRUE(IsShocked(here));
  EXPECT_FALSE(IsShocked(there));
  // The first was shocked by 0.44 s, and 10 m at 8 m/s add 1.25 s. The second's turn must come
  // between 1.54 and 1.7 s.
  Pass(1.1f);
  EXPECT_FALSE(IsShocked(there));
  Pass(0.16f);
  EXPECT_TRUE(IsShocked(there)) << "10 m of wire later";
  EXPECT_FALSE(first.Energizing());
}

TEST_F(PowerLines, TheyLetGoOneByOneAndFallPastTheirPerches) {
  rules.levelFeatureKeys = {"PowerLineZapDrop"};
  const Person &far = AddLineman(-4), &first = AddLineman(0), &near = AddLineman(2);
  Pass(0.1f);
  wire.StrikeNear({0, 4, 0}, 1, ElementOf(), -1);
  EXPECT_TRUE(IsShocked(first));
  // The farther from the strike, the later it is felt: within 0.2 s at 2 m, between 0.2 and 0.34 s
  // at 4 m.
  Pass(0.2f);
  EXPECT_TRUE(IsShocked(near));
  EXPECT_FALSE(IsShocked(far));
  Pass(0.14f);
  EXPECT_TRUE(IsShocked(far));
  EXPECT_GT(GimmickRagdoll::BodyPoint(&first).y, 2.5f) << "holds on";
  Pass(2.5f);
  // The test adds no PowerLineZapDrop; with the key set, one is found on the wire's own object.
  EXPECT_EQ(wire.Owner().Get<PowerLineZapDrop>()->DroppedCount(), 3);
  for (const Person* person : {&far, &first, &near}) {
    EXPECT_LT(GimmickRagdoll::BodyPoint(person).y, 0.7f);
    EXPECT_TRUE(person->StandingSupportSuppressed()) << "down for good";
  }
}

TEST_F(PowerLines, WindBlowsOffWhoStandsHighAndItsStrapSnaps) {
  auto& zone = AddObject("Zone", {0, 3, 0}).Add<PerchWindToppler>();
  zone.pushSpeed = 2;
  Person& lineman = AddLineman(0.5f);
  AddBystander({-1, 0, 0});
  // The strap is handed neither a person nor a LineRenderer: it stands 0.4 m from the lineman and
  // has its 14 points after 0.1 s.
  auto& strap = AddObject("Strap", {0.5f, 3, 0.4f}).Add<PoleSafetyStrap>();
  Pass(0.1f);
  EXPECT_EQ(strap.Owner().Get<LineRenderer>()->points.size(), 14u);

  Land({0.5f, 5, 0}, Kind::Wind);
  Land({0.5f, 5, 0}, Kind::Wind);
  // Whoever stands on the ground isn't counted, and the second gust doesn't raise the count to 2.
  EXPECT_EQ(zone.LastToppledCount(), 1);
  Pass(2);
  EXPECT_LT(GimmickRagdoll::BodyPoint(&lineman).y, 1);
  EXPECT_TRUE(strap.Broken() && strap.Owner().Get<LineRenderer>()->points.empty());
}

TEST_F(PowerLines, AHigherCrewTakesTheWholeLineAlongOnce) {
  PowerPoleSurge& pole = AddPole(0);
  const Bounds before = pole.StrikeBounds();
  auto& raise = AddObject("Raise").Add<PowerLineCrewRaise>();
  // Switching it off and on must not lift the line again: one rise of 2.6 m puts the wire at 3.9 +
  // 2.6 = 6.5 m and the pole's top at 4 + 2.6 = 6.6 m.
  raise.SetEnabled(false);
  raise.SetEnabled(true);
  EXPECT_FLOAT_EQ(wire.WorldBounds().center.y, 6.5f);
  EXPECT_FLOAT_EQ(pole.TopWorld().y, 6.6f);
  // The pole's box is stretched and not moved, so its lower part can still be struck.
  EXPECT_FLOAT_EQ(pole.StrikeBounds().Min().y, before.Min().y);
  EXPECT_FLOAT_EQ(pole.StrikeBounds().Max().y, before.Max().y + 2.6f);
}

}  // namespace
}  // namespace Doduva
