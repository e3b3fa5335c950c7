/*
 * Throws a simulated bola at cylinders that stand for people and follows it through its states:
 * flight, wrapping, settling and bound, or a miss with or without a fall. Throw builds the rope,
 * records the callbacks as text and steps the simulation; the tests register targets and set
 * providers before the first step, then compare events, states and positions of the rope. Targets
 * that move or vanish do so through the providers, which the simulation asks for the surface as it
 * runs.
 */
#include "game/rope/BolaSimulation.h"

#include <gtest/gtest.h>

#include "game/rope/RopeRenderPathBuilder.h"
#include "tests/game/rope/AllocationCounter.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

constexpr float Dt = 0.02f;
// HitTargetId gives back this id and not the place in the order of registration.
constexpr int Target = 7;

// A bola thrown forward from the origin, with its rope as the stroke was drawn, and everything it reports.
struct Throw {
  BolaSimulation bola;
  // Each callback adds its name and a blank, so one comparison checks which came, how often and in
  // what order.
  std::string events;
  int pulses = 0;

  // 33 points evenly spaced and centred on the origin: with a cord of 2.5 they run from -1.25 to
  // 1.25, about 0.078 apart.
  static std::vector<Vec3> Rope(Vec3 along, float cord) {
    std::vector<Vec3> points(33);
    for (int i = 0; i < 33; ++i) points[i] = along * (cord * (static_cast<float>(i) / 32.0f - 0.5f));
    return points;
  }

  explicit Throw(const BolaSimParams& params, Vec3 along = Right, float cord = 2.5f, Vec3 flight = Forward)
      : bola(params, Rope(along, cord), cord, flight, Cross(flight, along), 1) {
    // The callbacks hold the address of this Throw, so it must stay where it was made and not be
    // copied or moved.
    const auto note = [this](const char* what) { return [this, what] { events += what; }; };
    bola.OnHit = note("hit ");
    bola.OnBindReactionCue = note("cue ");
    bola.OnBound = note("bound ");
    bola.OnBounced = note("bounced ");
    bola.OnMissed = note("missed ");
    bola.OnSpinPulse = bola.OnWrapPulse = [this] { ++pulses; };
  }

  // Steps until the state is reached; the number of steps, or −1 after ten seconds.
  int StepUntil(BolaState state) {
    for (int step = 0; step <= 500; ++step) {
      // Looked at before stepping, so a state that already holds gives 0. Callers that need
      // progress therefore ask for more than 0, which rules out -1 too.
      if (bola.State() == state) return step;
      // The surface comes first, so that the step works with the target as it stands now.
      bola.RefreshWrapSurface();
      bola.Step(Dt);
    }
    return -1;
  }
};

// By default the post reaches from -0.9 to 0.9, with the height of the flight, 0, in its middle.
CylinderSurface Post(Vec3 foot = {0, -0.9f, 5}, Vec3 axis = Up) { return {foot, axis, 0.25f, 1.8f}; }

// A rope that winds no more than its own length.
BolaSimParams Tuning() {
  BolaSimParams params;
  params.fullBodyWrap = false;
  params.wrapCordScale = 1;
  params.maxTurnsPerSide = 3;
  return params;
}

// Follows one throw from the hand to the hanging weights, checking at each change of state that
// exactly the events due by then have come.
TEST(BolaSimulation, WindsRoundAPostAndHolds) {
  BolaSimParams params = Tuning();
  params.spinPulsesPerRev = params.wrapPulsesPerTurn = 4;
  Throw shot(params);
  shot.bola.RegisterTarget(Post(), Target, false, true);

  ASSERT_GT(shot.StepUntil(BolaState::Wrapping), 10);
  EXPECT_EQ("hit ", shot.events);
  EXPECT_EQ(Target, shot.bola.HitTargetId());
  EXPECT_NEAR(5, shot.bola.HitPoint().z, 0.3f);
  // At four pulses to a revolution, two mean that the bola has made about half a turn before it
  // hits.
  EXPECT_EQ(2, shot.pulses);
  shot.pulses = 0;

  ASSERT_GT(shot.StepUntil(BolaState::Settle), 5);
  // The cue comes while the rope still winds, and the report of the binding waits until it has
  // settled.
  EXPECT_EQ("hit cue ", shot.events);
  EXPECT_GT(shot.pulses, 0);
  // Settling takes about 15 steps of 0.02 s, that is 0.3 s.
  EXPECT_NEAR(15, shot.StepUntil(BolaState::Bound), 1);
  EXPECT_EQ("hit cue bound ", shot.events);
  EXPECT_EQ(1, shot.bola.WrapProgress01());

  // The coil lies on the post, and both weights hang loose.
  std::vector<Vec3> coil;
  ASSERT_GT(shot.bola.CollectCommittedPoints(coil), 15);
  // With the height taken out, every point lies 0.0075 outside the post's radius of 0.25.
  for (const Vec3& point : coil) EXPECT_NEAR(0.2575f, Length(Flat(point - Vec3{0, 0, 5})), 1e-3f);
  const auto tail = shot.bola.TryBeginBoundTail();
  ASSERT_TRUE(tail);
  EXPECT_GT(tail->freeCountA, 0);
  EXPECT_GT(tail->freeCountB, 0);

  const RopeState& rope = shot.bola.Rope();
  // These are copies, while rope is a reference to the live state: the anchors must stay put as
  // the tails swing.
  const Vec3 anchorA = rope.cur[tail->anchorIndexA], anchorB = rope.cur[tail->anchorIndexB];
  const CylinderSurface post = Post();
  // Six seconds without a floor, so nothing but the post and the anchors holds the tails.
  for (int i = 0; i < 300; ++i) shot.bola.StepBoundTail(Dt, anchorA, anchorB, &post, -Infinity, 0);
  EXPECT_LT(rope.cur[0].y, anchorA.y - 0.1f);
  EXPECT_NEAR(rope.cordLength, rope.MeasurePolylineLength(), 0.1f);
}

// The rope flies at 0, only 0.1 above the floor, so its ends come down on it while they wind.
TEST(BolaSimulation, LooseEndsRoundAnklesLieOnTheFloor) {
  constexpr float FloorY = -0.1f;
  BolaSimParams params = Tuning();
  params.weightRadius = 0.05f;
  Throw shot(params);
  shot.bola.RegisterTarget(Post({0, FloorY, 5}), Target, false, true);
  shot.bola.floorProvider = [](int) { return FloorY; };
  ASSERT_GT(shot.StepUntil(BolaState::Wrapping), 0);
  float lowest = Infinity;
  for (int step = 0; step < 100 && shot.bola.State() != BolaState::Bound; ++step) {
    shot.bola.Step(Dt);
    // Followed through every step, since an end could dip through the floor and be back above it
    // once bound.
    lowest = std::min({lowest, shot.bola.Rope().cur.front().y, shot.bola.Rope().cur.back().y});
  }
  EXPECT_EQ(BolaState::Bound, shot.bola.State());
  // The ends are the centres of the weights and rest one radius above the floor, at -0.05.
  EXPECT_NEAR(FloorY + params.weightRadius, lowest, 0.001f);
}

TEST(BolaSimulation, CoilsLieAboveTheShoes) {
  constexpr float FloorY = -0.1f, Top = FloorY + 1.8f;
  for (const float shoes : {0.3f, 1.9f}) {  // the latter of somebody who stands above those bound with him
    Throw shot(Tuning());
    shot.bola.RegisterTarget(Post({0, FloorY, 5}), Target, false, true);
    shot.bola.floorProvider = [](int) { return FloorY; };
    shot.bola.shoeHeightProvider = [shoes](int) { return shoes; };
    ASSERT_GT(shot.StepUntil(BolaState::Bound), 0);
    std::vector<Vec3> coil;
    ASSERT_GT(shot.bola.CollectCommittedPoints(coil), 10);
    for (const Vec3& point : coil) {
      // Shoes of 0.3 keep the coil above 0.2. Shoes of 1.9 would lift it to 1.8, over the top at
      // 1.7, so there the bound is 0.3 below the top, at 1.4.
      EXPECT_GT(point.y, std::min(FloorY + shoes, Top - 0.3f));
      EXPECT_LT(point.y, Top);
    }
  }
}

// The ropes are compared without any tolerance, and the post stands off the middle so that the two
// sides wind differently.
TEST(BolaSimulation, TheSameThrowFliesTheSameToTheBit) {
  const auto fly = [] {
    Throw shot(Tuning());
    shot.bola.RegisterTarget(Post({0.4f, -0.9f, 5}), Target, false, true);
    shot.StepUntil(BolaState::Bound);
    return shot.bola.Rope().cur;
  };
  EXPECT_EQ(fly(), fly());
}

TEST(BolaSimulation, StepsWithoutAllocating) {
  Throw shot(Tuning());
  shot.bola.RegisterTarget(Post(), Target, false, true);
  shot.bola.wrapSurfaceProvider = [](int, const WrapSurfaceQuery&) { return Post(); };
  // Made before the counting starts, so that only its work in each step is counted.
  RopeRenderPathBuilder picture(6);
  const auto allocations = [&](BolaState state) {
    const int before = Allocations();
    // If the state never comes up, the loop doesn't run and -1 fails the test, where a 0 would
    // pass for success.
    int counted = -1;
    while (shot.bola.State() == state) {
      counted = Allocations() - before;  // without the last step, for the hit itself plans the coil
      shot.bola.RefreshWrapSurface();
      shot.bola.Step(Dt);
      picture.Build(shot.bola);
    }
    return counted;
  };
  // The three calls share one throw and must keep this order, for each goes on where the last one
  // stopped.
  EXPECT_EQ(0, allocations(BolaState::Flight));
  EXPECT_EQ(0, allocations(BolaState::Wrapping));
  EXPECT_EQ(0, allocations(BolaState::Settle));
}

TEST(BolaSimulation, AMissFallsBouncesAndRests) {
  BolaSimParams params = Tuning();
  params.physicsFallEnabled = true;
  params.noiseSeed = 321;
  Throw shot(params);
  shot.bola.SetMissedFallEnvironment(-1.5f, 0.08f);

  // 25 m at 12 m/s take about 104 steps of 0.02 s, after which the bola gives up its flight.
  EXPECT_NEAR(25 / (12 * Dt), shot.StepUntil(BolaState::MissedFall), 2);
  EXPECT_TRUE(shot.bola.MissedFallFromDistanceCutoff());
  float hardest = 0, rebound = 0;
  while (shot.bola.State() == BolaState::MissedFall) {
    shot.bola.Step(Dt);
    hardest = std::max(hardest, shot.bola.MissedFallContactSpeed());
    // Upward speed counts only after the first contact, so it can come from nothing but the
    // bounce.
    if (hardest > 0) rebound = std::max(rebound, shot.bola.Rope().Velocity(0, Dt / 8).y);
  }
  EXPECT_EQ("missed ", shot.events);
  EXPECT_LT(shot.bola.MissedFallTime(), 6);
  // A free fall of 1.42 m under ordinary gravity ends at about 5.3 m/s.
  EXPECT_GT(hardest, 4);
  EXPECT_GT(rebound, 1);
  EXPECT_EQ(-1.5f, shot.bola.MissedFallContactPoint().y);
  const RopeState& rope = shot.bola.Rope();
  // The floor at -1.5 and the 0.08 given with it keep the end of the rope at -1.42 or above.
  EXPECT_GE(rope.cur.front().y, -1.42f - 1e-4f);
  for (const Vec3& point : rope.cur) EXPECT_NEAR(-1.45f, point.y, 0.1f);

  // Its floor goes, and it falls on without another report.
  ASSERT_TRUE(shot.bola.ResumeMissedFall());
  // The fall has to be resumed first; then half a second without a floor is enough to sink well
  // below the old one.
  shot.bola.SetMissedFallEnvironment(-Infinity, 0);
  for (int i = 0; i < 25; ++i) shot.bola.Step(Dt);
  EXPECT_LT(rope.cur.front().y, -2);
  EXPECT_EQ("missed ", shot.events);
}

// A stroke drawn along the post: what becomes of it depends on the rules and on who else is near.
TEST(BolaSimulation, ASteepStrokeIsGivenItsOwnTreatment) {
  // The post alone turns an upright rope away, unless the rope may lean. A level beam behind it
  // lies across such a rope, and then the throw ends bound; somebody bound already is passed
  // without a bounce.
  enum Rule { Drifts, Falls, MayLean, MayNotLean, BeamBehind, BoundAlready };
  const std::pair<Rule, const char*> strokes[] = {
      {Drifts, "bounced missed "},     {Falls, "bounced missed "},     {MayLean, "hit cue bound "},
      {MayNotLean, "bounced missed "}, {BeamBehind, "hit cue bound "}, {BoundAlready, "missed "},
  };
  for (const auto& [rule, events] : strokes) {
    SCOPED_TRACE(rule);
    BolaSimParams params = Tuning();
    params.bounceEnabled = true;
    params.physicsFallEnabled = rule == Falls;
    params.verticalStrokeClampWrap = rule == MayLean || rule == MayNotLean;
    Throw shot(params, Up);
    shot.bola.RegisterTarget(Post(), Target, rule == BoundAlready, true);
    if (rule == BeamBehind) shot.bola.RegisterTarget(Post({-0.9f, 0, 5.8f}, Right), Target + 1, false, true);
    shot.bola.clampWrapTargetQuery = [&, may = rule == MayLean](int, Vec3, Vec3 axis) {
      // The axis offered to the query is not the upright one but one leaned 44 degrees from it.
      EXPECT_NEAR(44, Angle(axis, Up), 0.1f);
      return may;
    };
    // The rules end in different states, so every throw runs the full ten seconds, which would
    // also show an event that comes too late or twice.
    for (int i = 0; i < 500; ++i) shot.bola.Step(Dt);
    EXPECT_EQ(events, shot.events);
  }
}

TEST(BolaSimulation, ASteepStrokeLoopsLengthwiseRoundAPerson) {
  // An outline round the post, two metres high, from the side
  const VerticalLoopFrame frame{.origin = {0, 0, 5}, .up = Up, .lateral = Right, .forward = Cross(Up, Right)};
  std::vector<Vec2> outline;
  for (int i = 0; i < 24; ++i) {
    const float angle = static_cast<float>(i) * Pi / 12;
    // An ellipse 0.6 wide and 2 high, one point every 15 degrees: point 0 is (0.3, 0) and point 6
    // is (0, 1).
    outline.push_back({0.3f * std::cos(angle), std::sin(angle)});
  }
  const auto section = std::make_shared<VerticalLoopSection>(frame, VerticalLoopBandLine{}, outline, 0.015f);

  for (const bool lying : {false, true}) {
    BolaSimParams params = Tuning();
    params.bounceEnabled = true;
    params.verticalStrokeLoopWrap = !lying;
    params.downedWrap = lying ? DownedWrapArm::Loop : DownedWrapArm::None;
    // Once round the outline is about 4.4, more than the usual cord of 2.5 could cover.
    Throw shot(params, Up, 5);
    shot.bola.RegisterTarget(Post(), Target, false, true);
    int asked = 0;
    shot.bola.verticalLoopProvider = [&](int, Vec3, float, std::optional<Vec3> pivot) {
      // Only the first request, at the hit, comes with a pivot.
      EXPECT_EQ(asked++ == 0, pivot.has_value());
      return section;
    };
    // Both queries agree to everything, so the parameters alone decide which of the two loops is
    // made.
    shot.bola.downedWrapTargetQuery = shot.bola.verticalLoopTargetQuery = [](int, Vec3, Vec3) { return true; };
    shot.bola.floorProvider = [](int) { return -0.5f; };
    ASSERT_GT(shot.StepUntil(BolaState::Bound), 0);
    EXPECT_EQ(2, asked);  // at the hit and, to fit the pose that was bound, at the end
    EXPECT_EQ(lying, shot.bola.DownedLoopWrap());
    EXPECT_FALSE(shot.bola.TryGetWrapCoverage());

    std::vector<Vec3> coil;
    ASSERT_GT(shot.bola.CollectCommittedPoints(coil), 10);
    float lowest = 0, highest = 0;
    for (const Vec3& point : coil) {
      lowest = std::min(lowest, point.y);
      highest = std::max(highest, point.y);
    }
    EXPECT_NEAR(1, highest, 0.1f);
    // The floor lifts only the loop round somebody lying: -0.5 and the 0.015 of the section make
    // -0.485. The upright one follows the outline down to -1.
    EXPECT_NEAR(lying ? -0.485f : -1, lowest, 0.1f);
  }
}

TEST(BolaSimulation, StrokesWithoutAShapeMissQuietly) {
  const float cords[] = {2.5f, 0.0f, NaN};
  // NaN, no length, or a rope along the flight, whose cross product with it is zero: none of them
  // spans a plane to spin in.
  const Vec3 ropes[] = {Vec3(NaN), Vec3(NaN, 1, 0), Zero, Forward};
  for (const float cord : cords)
    for (const Vec3& rope : ropes)
      for (const bool falls : {false, true}) {
        BolaSimParams params = Tuning();
        params.physicsFallEnabled = falls;
        Throw shot(params, rope, cord);
        shot.bola.RegisterTarget(Post({9, 0, 5}), Target, false, true);
        // A fall needs a rope with a shape, so even with falling enabled these end in Missed, and
        // 0 steps is allowed.
        EXPECT_GE(shot.StepUntil(BolaState::Missed), 0);
        EXPECT_EQ("missed ", shot.events);
      }
}

TEST(BolaSimulation, SkimsAlongAFloorBeforeItBounces) {
  BolaSimParams params = Tuning();
  params.envFloorGraceDistance = 2;
  Throw shot(params);
  shot.bola.Step(Dt);
  // A contact without a normal is no contact.
  EXPECT_FALSE(shot.bola.TryEnvContact(Zero, Zero, 0.1f));
  EXPECT_TRUE(shot.bola.TryEnvContact({0, 0.2f, 0}, Up, 0.1f));
  // The first contact has already lifted the rope clear of this floor, so the same one is refused.
  EXPECT_FALSE(shot.bola.TryEnvContact({0, 0.2f, 0}, Up, 0.1f));
  shot.bola.Step(Dt);
  // The floor at 0.2 and the radius of 0.1 put the middle of the rope at 0.3; averaging the ends
  // takes out any slant.
  EXPECT_NEAR(0.3f, (shot.bola.Rope().cur.front().y + shot.bola.Rope().cur.back().y) / 2, 1e-4f);
  // Nine steps at 12 m/s cover 2.16 m, past the 2 m for which the floor is only skimmed.
  for (int i = 0; i < 9; ++i) shot.bola.Step(Dt);
  EXPECT_EQ("bounced ", shot.events);
  EXPECT_NEAR(0.2f, shot.bola.HitPoint().y, 1e-4f);

  Throw wall(params);
  // A wall that faces the flight gets no such grace: the bounce comes at once and turns the flight
  // back, and a second one is refused.
  EXPECT_TRUE(wall.bola.TryEnvContact({0, 0, 1}, -Forward, 0.1f));
  EXPECT_EQ("bounced ", wall.events);
  EXPECT_LT(wall.bola.FlightVelocity().z, 0);
  EXPECT_FALSE(wall.bola.TryBounceOff({0, 0, 1}, -Forward));
}

TEST(BolaSimulation, PassesOthersAndTheBoundWhileItCanReachWhomItIsMeantFor) {
  for (const bool isBound : {false, true})
    for (const bool inReach : {true, false}) {
      Throw shot(Tuning());
      shot.bola.RegisterTarget(Post({0, -0.9f, 3}), 1, isBound, true);
      // The second post stands either straight behind the first or 40 m aside, far beyond the
      // rope.
      shot.bola.RegisterTarget(Post({inReach ? 0.0f : 40.0f, -0.9f, 6}), 2, false, true);
      shot.bola.SetAimIntentRole(1, isBound ? AimIntentRole::Aimed : AimIntentRole::Other);
      shot.bola.SetAimIntentRole(2, AimIntentRole::Aimed);
      shot.StepUntil(BolaState::Wrapping);
      // While the second can be reached, the first is flown through; otherwise the first takes the
      // rope, even if it is bound already.
      EXPECT_EQ(inReach ? 2 : 1, shot.bola.HitTargetId()) << (isBound ? "bound" : "other");
    }
}

TEST(BolaSimulation, MeetsWhomItIsMeantForOnBothSidesOfItsCourse) {
  for (float side = -0.8f; side <= 0.8f; side += 0.2f)
    for (float way = 3; way < 7; way += 0.5f) {
      Throw shot(Tuning());
      shot.bola.RegisterTarget(Post({side, -0.9f, way}), Target, false, true);
      shot.bola.SetAimIntentRole(Target, AimIntentRole::Aimed);
      // Half the cord reaches 1.25 to the side, but only while the rope lies across its course;
      // coming end on, it could slip past a post 0.8 aside. The spin is therefore fitted to the
      // target, which must be registered and have its role by now.
      shot.bola.SpinToMeetAimed();
      EXPECT_GT(shot.StepUntil(BolaState::Wrapping), 0) << side << " m beside, " << way << " m away";
    }
}

TEST(BolaSimulation, TurnsTowardWhomItFliesThroughNotTowardAChildBelow) {
  for (const float side : {-0.8f, 0.8f}) {
    Throw shot(Tuning());
    CylinderSurface child = Post({-side, -1, 4});
    // From -1 this reaches up to -0.1, so the rope passes just over the child's head.
    child.height = 0.9f;
    shot.bola.RegisterTarget(child, 1, false, true);
    shot.bola.RegisterTarget(Post({side, -0.9f, 4.5f}), Target, false, true);
    for (const int id : {1, Target}) shot.bola.SetAimIntentRole(id, AimIntentRole::Aimed);
    // The child counts as within reach although it is flown over, so there really is a choice whom
    // to turn toward.
    ASSERT_TRUE(shot.bola.CanReachTarget(1));
    shot.bola.SpinToMeetAimed();
    EXPECT_GT(shot.StepUntil(BolaState::Wrapping), 0) << side;
  }
}

TEST(BolaSimulation, WeightsSwingRoundTheTargetAndNeverJump) {
  BolaSimParams params = Tuning();
  params.chiralityMode = ChiralityMode::ForcedOpposite;
  // A cord 4.5 times as long in the coil has much more to wind, the case in which a weight might
  // be pulled along too fast.
  params.wrapCordScale = 4.5f;
  for (float side = -0.8f; side <= 0.8f; side += 0.2f) {
    Throw shot(params);
    shot.bola.RegisterTarget(Post({side, -0.9f, 4}), Target, false, true);
    shot.bola.SetAimIntentRole(Target, AimIntentRole::Aimed);
    shot.bola.SpinToMeetAimed();
    ASSERT_GT(shot.StepUntil(BolaState::Wrapping), 0);
    const std::vector<Vec3>& rope = shot.bola.Rope().cur;
    float farthest = 0;
    while (shot.bola.State() == BolaState::Wrapping) {
      // Copied before the step, because rope refers to the points that the step moves.
      const Vec3 first = rope.front(), last = rope.back();
      shot.bola.Step(Dt);
      farthest = std::max({farthest, Distance(first, rope.front()), Distance(last, rope.back())});
    }
    EXPECT_LT(farthest, 0.75f) << side;  // as in flight, and a little for the pull
  }
}

TEST(BolaSimulation, TheCoilRunsNoFasterRoundABundleThanAWeightFlies) {
  BolaSimParams params = Tuning();
  params.wrapCordScale = 4.5f;
  Throw shot(params);
  CylinderSurface bundle = Post();
  // More than three times the usual radius, so each turn takes far more rope than round one
  // person.
  bundle.radius = 0.8f;
  shot.bola.RegisterTarget(bundle, Target, false, true);
  ASSERT_GT(shot.StepUntil(BolaState::Wrapping), 0);
  float farthest = 0;
  while (shot.bola.State() != BolaState::Bound) {
    const std::array<float, 2> before = shot.bola.LaidRope();
    shot.bola.Step(Dt);
    // Both amounts of laid rope are turned into points on the same path after the step, so what is
    // measured is how far the coil's front ran in one step.
    for (const int side : {WrapPath::SideA, WrapPath::SideB})
      farthest = std::max(farthest, Distance(shot.bola.Wrap()->Eval(side, before[side]),
                                             shot.bola.Wrap()->Eval(side, shot.bola.LaidRope()[side])));
  }
  // A weight at 25 m/s covers 0.5 m in a step, and 0.03 is allowed on top.
  EXPECT_LT(farthest, 25 * Dt + 0.03f);
  EXPECT_NEAR(shot.bola.Wrap()->sMax[WrapPath::SideA], shot.bola.LaidRope()[WrapPath::SideA], 0.001f);
}

TEST(BolaSimulation, FallsWhenItsTargetIsOutOfReach) {
  BolaSimParams params = Tuning();
  params.physicsFallEnabled = true;
  for (const BolaState until : {BolaState::Flight, BolaState::Wrapping}) {
    Throw shot(params);
    shot.bola.RegisterTarget(Post(), Target, false, true);
    // In the first round the target is gone before the rope arrives; in the second it goes while
    // the rope is winding.
    bool isGone = until == BolaState::Flight;  // before it is hit
    int missed = 0;
    shot.bola.OnMissed = [&] { ++missed; };
    shot.bola.wrapSurfaceProvider = [&](int, const WrapSurfaceQuery&) {
      return isGone ? CylinderSurface::OutOfReach() : Post();
    };
    ASSERT_GT(shot.StepUntil(isGone ? BolaState::MissedFall : BolaState::Wrapping), 0);
    isGone = true;
    // Takes 0 steps in the first round, which is falling already, and some in the second.
    ASSERT_GE(shot.StepUntil(BolaState::MissedFall), 0);
    EXPECT_EQ(missed, 1);
    // With the target lost, the id is negative again.
    EXPECT_LT(shot.bola.HitTargetId(), 0);
  }
}

TEST(BolaSimulation, CoilsRideAlongWithATargetThatMoves) {
  BolaSimParams params = Tuning();
  params.singleWrapBand = true;
  Throw shot(params);
  shot.bola.RegisterTarget(Post(), Target, false, true);
  Vec3 moved{};
  bool rests = false;
  // The surface follows only the level part of the movement, while the anchor below gives all of
  // it. The coil must sink by 0.2 too, so it has to follow the anchor.
  shot.bola.wrapSurfaceProvider = [&](int, const WrapSurfaceQuery&) { return Post(Vec3{0, -0.9f, 5} + Flat(moved)); };
  shot.bola.wrapAnchorProvider = [&](int) { return moved; };
  // After at least 0.2 s the settling may end early if the query says that the target rests, and
  // otherwise it goes on for 3 s.
  shot.bola.wrapOverrideProvider = [](int) { return WrapOverrides{.settleDuration = 3, .minSettleDuration = 0.2f}; };
  shot.bola.settleConvergedQuery = [&](int) { return rests; };
  ASSERT_GT(shot.StepUntil(BolaState::Settle), 0);

  const auto middle = [&] {
    std::vector<Vec3> coil;
    shot.bola.CollectCommittedPoints(coil);
    Vec3 sum{};
    for (const Vec3& point : coil) sum += point;
    return sum / static_cast<float>(coil.size());
  };
  for (int i = 0; i < 5; ++i) shot.bola.Step(Dt);
  const Vec3 before = middle();
  moved = {0.5f, -0.2f, 0};
  shot.bola.RefreshWrapSurface();
  shot.bola.Step(Dt);
  EXPECT_LT(Distance(before + moved, middle()), 0.01f);

  for (int i = 0; i < 20; ++i) shot.bola.Step(Dt);
  // 26 steps, 0.52 s, have passed since settling began: more than the shortest time, but the
  // target doesn't rest yet.
  EXPECT_EQ(BolaState::Settle, shot.bola.State());
  rests = true;
  shot.bola.Step(Dt);
  EXPECT_EQ(BolaState::Bound, shot.bola.State());
}

TEST(BolaSimulation, AHitByAWeightStillLeavesBothSidesSomeRope) {
  Throw shot(Tuning());
  // The post stands where the left weight flies, so the hit falls at the very end of the rope.
  shot.bola.RegisterTarget(Post({-1.25f, -0.9f, 1}), Target, false, true);
  ASSERT_GE(shot.StepUntil(BolaState::Wrapping), 0);
  // The point of the hit is moved inward until the shorter side has 0.35 of rope; the smaller of
  // the two sides is taken, whichever end was hit.
  EXPECT_NEAR(0.35f, std::min(shot.bola.SHit(), 2.5f - shot.bola.SHit()), 1e-5f);
}

TEST(BolaSimulation, SlantedStrokesBlendByTheirTilt) {
  // The weight rises evenly from 0 at 10 degrees to 1 at 45: 27.5 lies halfway and gives 0.5.
  const float weights[][2] = {{0, 0}, {10, 0}, {27.5f, 0.5f}, {45, 1}, {90, 1}};
  for (const auto& [theta, weight] : weights) {
    EXPECT_FLOAT_EQ(weight, BolaSimulation::TiltBlendWeight(theta, 10, 45));
    EXPECT_FLOAT_EQ(weight / 2, BolaSimulation::ClusterTiltBlendWeight(true, theta, 10, 45, 0.5f));
  }
  // With both limits equal there is no slope to divide by, and the weight steps from 0 to 1 just
  // past the limit.
  EXPECT_EQ(0, BolaSimulation::TiltBlendWeight(20, 20, 20));
  EXPECT_EQ(1, BolaSimulation::TiltBlendWeight(21, 20, 20));

  BolaSimParams params = Tuning();
  params.tiltBlendTangle = true;
  Throw shot(params, Normalize(Vec3{1, 0.6f, 0}));
  shot.bola.RegisterTarget(Post(), Target, false, true);
  shot.bola.tiltBlendTargetQuery = [](int, Vec3, Vec3) { return true; };
  ASSERT_GT(shot.StepUntil(BolaState::Bound), 0);
  // The arc tangent of 0.6 is 30.96 degrees, the tilt of the stroke against the level.
  EXPECT_NEAR(30.96f, shot.bola.TiltBlendThetaDeg(), 0.1f);
  EXPECT_GT(shot.bola.TiltBlendW(), 0.5f);
  EXPECT_FALSE(shot.bola.TiltBlendCluster());

  // Only a slanted stroke may blend. A level one must not, whether the body leans or the flight
  // dips 0.6 for each metre forward; the second arrives at about -3, just above the foot at -3.2.
  const struct {
    Vec3 flight;
    CylinderSurface body;
  } level[] = {{Forward, Post({0, -0.9f, 5}, Normalize(Vec3{0.1f, 1, -0.6f}))},  // at somebody who bends over,
               {Normalize(Vec3{0, -0.6f, 1}), Post({0, -3.2f, 5})}};             // at somebody's feet
  for (const auto& [flight, at] : level) {
    const CylinderSurface body = at;
    Throw across(params, Right, 2.5f, flight);
    across.bola.RegisterTarget(body, Target, false, true);
    across.bola.tiltBlendTargetQuery = shot.bola.tiltBlendTargetQuery;
    // Keeps the axis of the latest request, which must still be straight up.
    Vec3 asked{};
    across.bola.wrapSurfaceProvider = [&](int, const WrapSurfaceQuery& query) {
      asked = query.desiredAxis;
      return body;
    };
    ASSERT_GT(across.StepUntil(BolaState::Bound), 0);
    EXPECT_EQ(0, across.bola.TiltBlendW());
    EXPECT_LT(Distance(asked, Up), 0.01f);
  }
}

TEST(BolaSimulation, IsDrawnInOneUnbrokenLine) {
  Throw shot(Tuning());
  shot.bola.RegisterTarget(Post(), Target, false, true);
  RopeRenderPathBuilder picture(6);
  // In flight the picture is just the 33 points of the rope.
  EXPECT_EQ(33, picture.Build(shot.bola));
  EXPECT_EQ(0, picture.coilCount);

  shot.StepUntil(BolaState::Bound);
  const int count = picture.Build(shot.bola);
  // The vertices run from tail A through the coil to tail B, and none may be left over between
  // them.
  EXPECT_EQ(count, picture.tailACount + picture.coilCount + picture.tailBCount);
  EXPECT_GT(picture.tailACount, 0);
  EXPECT_GT(picture.coilCount, 60);
  EXPECT_GT(picture.tailBCount, 0);
  // The widest gaps to expect are at the joins between tail and coil, so no step may be much
  // longer than the rope's own 0.078.
  for (int i = 1; i < count; ++i) EXPECT_LT(Distance(picture.buffer[i - 1], picture.buffer[i]), 0.12f) << i;
  // Vertices of a tail belong to neither side, and the coil begins with side 0 and ends with side
  // 1.
  EXPECT_EQ(-1, picture.VertexSide(0));
  EXPECT_EQ(0, picture.VertexSide(picture.tailACount));
  EXPECT_EQ(1, picture.VertexSide(picture.tailACount + picture.coilCount - 1));
}

}  // namespace
