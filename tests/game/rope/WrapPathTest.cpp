/*
 * Checks rope wound round a cylinder that stands for a person, from the plan to the timing. A
 * WrapRequest describes the hit; WrapPathGenerator turns it into a WrapPath, either a helix or an
 * upright loop, and ApplyTiltBlend may then tilt a helix and let it end in tangles. The path
 * answers Eval and Tangent by arc length from the hit, separately for sides A and B, and
 * WrapScheduler tells how much of that arc is laid so far. Most tests take HitAt as their starting
 * point and change a few fields, so their expected numbers rest on its values.
 */
#include "game/rope/coil/WrapPath.h"

#include <gtest/gtest.h>

#include "game/rope/coil/WrapAxisResolver.h"
#include "game/rope/coil/WrapPathGenerator.h"
#include "game/rope/coil/WrapScheduler.h"

using namespace Engine;
using namespace Doduva::Bola::Sim;

namespace {

constexpr int SideA = WrapPath::SideA, SideB = WrapPath::SideB;
constexpr float Rope = 0.015f;

void ExpectNear(Vec3 expected, Vec3 actual, float tolerance = 1e-4f) {
  EXPECT_LT(Distance(expected, actual), tolerance) << "(" << actual.x << ", " << actual.y << ", " << actual.z << ")";
}

CylinderSurface Person(float height = 1.8f) { return CylinderSurface(Zero, Up, 0.25f, height); }

// A level rope flying forward hits a person in front, in the middle of the rope; its weights go round the body.
WrapRequest HitAt(float height) {
  WrapRequest request;
  // The hit lies one body radius and one rope radius from the axis, 0.25 + 0.015, so the rope's
  // middle line starts exactly on the path. Arc 1.2 is the middle of the rope, and the reserve of
  // 0.1 leaves 1.1 to wind on each side.
  request.hitPoint = {0, height, -0.265f};
  request.sHit = 1.2f;
  request.cordLength = 2.4f;
  request.ropeRadius = Rope;
  request.weightAPos = {-1.2f, height + 0.1f, -0.2f};
  request.weightBPos = {1.2f, height - 0.1f, -0.2f};
  request.weightAVel = request.weightBVel = Forward * 12.0f;
  request.flightDir = Forward;
  request.spinAxis = Up;
  request.pitchMin = 0.0053f;
  request.pitchMaxFactor = 0.35f;
  request.pitchMaxAbs = 0.012f;
  request.dangleReserve = 0.1f;
  request.maxTurnsPerSide = 3;
  request.coilSpacing = 0.1f;
  request.maxTurnsCap = 12;
  return request;
}

float Turns(const WrapPath& path, int side) { return path.sMax[side] / path.cordPerRadian[side] / (2 * Pi); }

// A body section of a loop: a box 0.4 deep and 1.2 high, which knows its body.
std::shared_ptr<const VerticalLoopSection> BoxSection() {
  // The outline measures 2 * (0.4 + 1.2) = 3.2 round. With the origin at 0.6, the body heights
  // from -0.6 to 1.2 cover 0 to 1.8 in the world, the height of Person.
  VerticalLoopFrame frame;
  frame.origin = {0, 0.6f, 0};
  auto section = std::make_shared<VerticalLoopSection>(
      frame, VerticalLoopBandLine{}, std::vector<Vec2>{{-0.2f, 0}, {0.2f, 0}, {0.2f, 1.2f}, {-0.2f, 1.2f}}, Rope);
  section->AttachBody(-0.6f, 1.2f, 0, std::vector<float>(8, 0.25f), 2, 4);
  return section;
}

// ---- Path ------------------------------------------------------------------------------------

TEST(WrapPath, BothSidesLeaveTheHitAndLieSideBySideOnTheSurface) {
  const WrapPath path = WrapPathGenerator::GenerateCylinderWrap(Person(), HitAt(1));
  for (int side : {SideA, SideB}) {
    ExpectNear({0, 1, -0.265f}, path.Eval(side, 0));
    for (float s = 0.1f; s < path.sMax[side]; s += 0.1f) {
      const Vec3 point = path.Eval(side, s);
      EXPECT_NEAR(0.265f, path.surface.DistanceToAxis(point), 1e-4f);
      EXPECT_NEAR(path.ZAt(side, s), point.y, 1e-5f);
      const Vec3 way = Normalize(path.Eval(side, s + 0.01f) - path.Eval(side, s - 0.01f));
      EXPECT_GT(Dot(way, path.Tangent(side, s)), 0.99f);
    }
  }
  // Both sides start at the same point, so they can lie a rope's width apart only once the ramp is
  // over.
  const float ramp = path.RampLength();
  EXPECT_GE(std::abs(path.ZAt(SideA, ramp) - path.ZAt(SideB, ramp)), 2 * Rope);
}

TEST(WrapPath, NeverLeavesTheTargetHoweverItWobblesLeansOrTightens) {
  WrapRequest request = HitAt(0.1f);
  request.jitterRadius = 0.5f;
  request.jitterPhaseRad = 1;
  request.jitterPitchFrac = 30;
  request.jitterSeed = 2;
  WrapPath path = WrapPathGenerator::GenerateCylinderWrap(Person(), request);
  WrapPathGenerator::ApplyTiltBlend(path, request, {.weight = 1, .turnTiltDeg = 70}, nullptr);
  // An offset of -1 is larger than the radius of 0.265 and is set after the path is planned, so
  // the limits below have to be kept by Eval itself.
  path.radiusOffset = -1;
  for (int side : {SideA, SideB})
    for (float s = 0; s < path.sMax[side]; s += 0.05f) {
      const Vec3 point = path.Eval(side, s);
      EXPECT_GE(path.surface.DistanceToAxis(point), Rope - 1e-5f);
      EXPECT_GE(point.y, Rope - 1e-5f);
      EXPECT_LE(point.y, 1.8f - Rope + 1e-5f);
    }
}

TEST(WrapPath, FollowsATargetThatMovesAndFalls) {
  WrapPath path = WrapPathGenerator::GenerateCylinderWrap(Person(), HitAt(1));
  const Quat fall = AngleAxis(80, Right);
  path.RebindSurface(CylinderSurface({3, 0, 0}, fall * Up, 0.25f, 1.8f));
  ExpectNear(Vec3(3, 0, 0) + fall * Vec3(0, 1, -0.265f), path.Eval(SideA, 0));
  // The new axis takes over the direction that marked angle 0, so nothing of u is left square to
  // it. The path must then find another unit vector across the axis.
  path.RebindSurface(CylinderSurface(Zero, path.u, 0.25f, 1.8f));  // along the old angle 0
  EXPECT_NEAR(0, Dot(path.u, path.surface.axis), 1e-5f);
  EXPECT_NEAR(1, Length(path.u), 1e-5f);
}

TEST(WrapPath, BakesAsManySamplesAsTheBufferHolds) {
  const WrapPath path = WrapPathGenerator::GenerateCylinderWrap(Person(), HitAt(1));
  Vec3 buffer[4];
  // The last argument is 5, yet the buffer has 4 places. The last sample still lies at the
  // requested arc, so a small buffer does not cut off the end of the rope.
  EXPECT_EQ(4, path.BakeSamples(SideA, 1, buffer, 5));
  ExpectNear(path.Eval(SideA, 1), buffer[3]);
  EXPECT_EQ(1, path.BakeSamples(SideA, 0, buffer, 5));
  EXPECT_EQ(0, path.BakeSamples(SideA, -1, buffer, 5));
  EXPECT_EQ(0, path.BakeSamples(SideA, 1, {}, 5));
}

TEST(WrapAxisResolver, SnapsToUprightOrLevel) {
  for (const auto& [spin, snapped] :
       {std::pair{Vec3(0.6f, 0.8f, 0), Up}, {Vec3(0.1f, -3, 0), -Up}, {Vec3(0.8f, 0.6f, 0), Right}, {Zero, Up}})
    ExpectNear(snapped, WrapAxisResolver::Resolve(spin, WrapAxisMode::SnapCardinal));
  ExpectNear({0.6f, 0.8f, 0}, WrapAxisResolver::Resolve({3, 4, 0}, WrapAxisMode::Continuous));
}

// ---- Plan of a helix -------------------------------------------------------------------------

TEST(WrapPathGenerator, WindsEachSideTheWayItsWeightMoves) {
  const auto sigma = [](auto change) {
    WrapRequest request = HitAt(1);
    change(request);
    return WrapPathGenerator::GenerateCylinderWrap(Person(), request).sigma;
  };
  using Sigma = std::array<float, 2>;
  const Sigma apart = sigma([](WrapRequest&) {});
  EXPECT_EQ((Sigma{1, -1}), apart);
  // With this velocity B alone would wind the same way as A, as it moves backward on the opposite
  // side of the body; the forced mode keeps it at -1.
  EXPECT_EQ((Sigma{1, -1}), sigma([](WrapRequest& r) {
              r.weightBVel = -Forward * 20.0f;  // B would fold back over the hit
              r.chirality = ChiralityMode::ForcedOpposite;
            }));
  EXPECT_EQ((Sigma{1, 1}), sigma([](WrapRequest& r) { r.chirality = ChiralityMode::ForcedSame; }));

  // Slow weights: the spin decides, else where the flight passes, else A goes round one way and B the other.
  const auto still = [&](float spinSign, Vec3 spinAxis, Vec3 flightDir) {
    return sigma([=](WrapRequest& r) {
      r.weightAVel = r.weightBVel = Zero;
      r.spinSign = spinSign;
      r.spinAxis = spinAxis;
      r.flightDir = flightDir;
    });
  };
  // The three calls go down that list: a spin about the body's axis gives both sides its sign, a
  // spin across it says nothing and the flight direction decides, and a flight along the axis
  // leaves the default of 1 and -1.
  EXPECT_EQ((Sigma{-1, -1}), still(-1, Up, Forward));
  EXPECT_EQ((Sigma{-1, 1}), still(-1, Right, -Forward));
  EXPECT_EQ((Sigma{1, -1}), still(-1, Right, Up));
}

TEST(WrapPathGenerator, GivesEverySideItsRopeRoomAndTurns) {
  WrapRequest request = HitAt(1);
  // Half of the rope, 1.2, less the reserve of 0.1 leaves 1.1. Scaled by 10 the rope would last
  // longer than maxTurnsPerSide allows, so three turns of about 1.67 each are the limit.
  EXPECT_NEAR(1.1f, WrapPathGenerator::GenerateCylinderWrap(Person(), request).sMax[SideA], 1e-4f);
  request.wrapCordScale = 10;
  EXPECT_NEAR(3, Turns(WrapPathGenerator::GenerateCylinderWrap(Person(), request), SideA), 1e-3f);
  request = HitAt(1.8f);  // nothing above for the side that climbs
  request.wrapCordScale = 10;
  const WrapPath atTop = WrapPathGenerator::GenerateCylinderWrap(Person(), request);
  EXPECT_EQ(0, atTop.sMax[SideA]);
  EXPECT_GT(atTop.sMax[SideB], 1);
}

TEST(WrapPathGenerator, CoversTheWholeHeight) {
  WrapRequest request = HitAt(0.5f);
  request.fullBodyWrap = true;
  // Above the hit lies 1.285 of height; at a spacing of 0.1 that is nearly 13 turns, more than the
  // cap of 12 in HitAt.
  request.maxTurnsCap = 20;
  const WrapPath path = WrapPathGenerator::GenerateCylinderWrap(Person(), request);
  EXPECT_NEAR(1.8f - Rope, path.ZAt(SideA, path.sMax[SideA]), 0.02f);
  EXPECT_NEAR(Rope, path.ZAt(SideB, path.sMax[SideB]), 0.02f);
  EXPECT_GT(path.sideLength[SideA], path.sMax[SideA]);
}

TEST(WrapPathGenerator, TurnsWithoutRoomAreLaidLowerOrGoToTheOtherSide) {
  WrapRequest request = HitAt(1.67f);  // room for one turn above, for sixteen below
  // Rope can lie up to 1.785, so 0.115 is left above the hit and 1.655 below. Three turns a side
  // fit once the start is moved down; nine a side would need 1.8 of the 1.77 there is, so A keeps
  // its one turn and the rest goes to B.
  request.coilSpacingOverride = 0.1f;
  request.turnsPerSideOverride = 3;
  const WrapPath lower = WrapPathGenerator::GenerateCylinderWrap(Person(), request);
  for (const int side : {SideA, SideB}) EXPECT_NEAR(3, Turns(lower, side), 1e-2f);

  request.turnsPerSideOverride = 9;
  const WrapPath full = WrapPathGenerator::GenerateCylinderWrap(Person(), request);
  EXPECT_NEAR(1, Turns(full, SideA), 1e-2f);
  EXPECT_GT(Turns(full, SideB), 15);
}

TEST(WrapPathGenerator, CentersACompactBandOnTheHit) {
  struct Case {
    float targetHeight, hit, cordScale;
  };
  for (const Case& c : {Case{1.8f, 1, 1}, {1.8f, 1, 10}, {1.8f, 1.75f, 10}, {1.8f, 0.02f, 10}, {0.3f, 0.05f, 10}}) {
    WrapRequest request = HitAt(c.hit);
    request.centerBandOnHit = true;
    request.wrapCordScale = c.cordScale;
    request.weightAVel.y = 6;  // steep coils, which would reach far
    request.weightBVel.y = -6;
    request.pitchMaxAbs = 0;
    const WrapPath path = WrapPathGenerator::GenerateCylinderWrap(Person(c.targetHeight), request);
    const float up = path.ZAt(SideA, path.sMax[SideA]), down = path.ZAt(SideB, path.sMax[SideB]);
    const float half = (up - down) / 2, top = c.targetHeight - Rope;
    EXPECT_LE(up - down, 0.55f + 1e-4f) << c.hit;
    EXPECT_LE(up, top + 1e-4f) << c.hit;
    EXPECT_GE(down, Rope - 1e-4f) << c.hit;
    // The band is centred on the hit unless an end of the body is in the way: a hit at 1.75 with a
    // half height of 0.275 puts the middle at 1.51. On the target 0.3 high the band can fill all
    // the room, and the middle of the body is expected.
    const float middle = half < (top - Rope) / 2 ? Clamp(c.hit, Rope + half, top - half) : c.targetHeight / 2;
    EXPECT_NEAR(middle, down + half, 0.02f) << c.hit;
  }
}

// ---- Vertical loop ---------------------------------------------------------------------------

// A rope in the loop's plane hits the front of the body, weight A above.
WrapRequest UprightHit() {
  WrapRequest request = HitAt(1);
  request.hitPoint.z = -0.2f;
  request.weightAPos = {0, 2.2f, -0.2f};
  request.weightBPos = {0, -0.2f, -0.2f};
  return request;
}

TEST(WrapPathGenerator, LoopsRoundTheBodyOnceAtMost) {
  WrapRequest request = UprightHit();
  WrapPath loop = WrapPathGenerator::GenerateVerticalLoop(Person(), BoxSection(), request);
  EXPECT_NEAR(1.1f, loop.sMax[SideA], 1e-4f);
  ExpectNear({0, 1, -0.2f}, loop.Eval(SideA, 0));
  EXPECT_GT(loop.Tangent(SideA, 0).y, 0.9f);
  EXPECT_LT(loop.Tangent(SideB, 0).y, -0.9f);

  request.wrapCordScale = 10;
  // However much rope there is, side B ends after one perimeter of 3.2. With tangles the two sides
  // together pass 6.5, more than two perimeters, so the rest of the rope must be in the tangles.
  EXPECT_NEAR(3.2f, WrapPathGenerator::GenerateVerticalLoop(Person(), BoxSection(), request).sMax[SideB], 1e-4f);
  request.verticalLoopTangle = true;
  const WrapPath tangled = WrapPathGenerator::GenerateVerticalLoop(Person(), BoxSection(), request);
  EXPECT_GT(tangled.sMax[SideA] + tangled.sMax[SideB], 6.5f);
  EXPECT_GE(tangled.sideLength[SideA], tangled.sMax[SideA]);
}

TEST(WrapPath, ALoopMovesWithItsBodyAndStaysAboveTheFloor) {
  WrapPath loop = WrapPathGenerator::GenerateVerticalLoop(Person(), BoxSection(), UprightHit());
  const Vec3 before = loop.Eval(SideB, 0.3f);
  const Quat lean = AngleAxis(30, Right);
  loop.RebindSurface(CylinderSurface({2, 0, 0}, lean * Up, 0.25f, 1.8f));
  ExpectNear(Vec3(2, 0, 0) + lean * before, loop.Eval(SideB, 0.3f));
  ExpectNear(lean * loop.LoopSpinAxis(), loop.LoopSpinAxisFollowed());

  // NaN switches the floor off. A real floor lifts a point that would lie below it straight up to
  // its height, leaving the other two coordinates alone.
  loop.SetLoopFloor(NaN);
  EXPECT_FALSE(loop.HasLoopFloor());
  const Vec3 free = loop.Eval(SideB, 0.3f);
  loop.SetLoopFloor(free.y + 0.5f);
  ExpectNear({free.x, free.y + 0.5f, free.z}, loop.Eval(SideB, 0.3f));
}

TEST(WrapPath, ALoopIsRefittedFromWhereItStarted) {
  WrapRequest request = UprightHit();
  request.wrapCordScale = 10;
  WrapPath loop = WrapPathGenerator::GenerateVerticalLoop(Person(), BoxSection(), request);
  VerticalLoopFrame frame;
  frame.origin = {0, 0.7f, 0};
  loop.RefitLoop(std::make_shared<VerticalLoopSection>(
      frame, VerticalLoopBandLine{}, std::vector<Vec2>{{-0.1f, 0}, {0.1f, 0}, {0.1f, 0.8f}, {-0.1f, 0.8f}}, Rope));
  // The new outline is only 0.2 deep, so the start moves in to -0.1 but keeps its height and its
  // upward direction.
  ExpectNear({0, 1, -0.1f}, loop.Eval(SideA, 0));
  EXPECT_GT(loop.Tangent(SideA, 0).y, 0.9f);
  EXPECT_NEAR(2, loop.Loop()->LoopSMax(SideA), 1e-4f);  // the smaller perimeter
}

// ---- Tilt blend ------------------------------------------------------------------------------

TEST(WrapPathGenerator, EndsATiltedCoilInTangles) {
  const auto body = [](Vec3 foot, Quat turn, float radius) {
    const auto radii = std::make_shared<std::vector<float>>(2, radius);
    const auto zs = std::make_shared<std::vector<float>>(std::initializer_list<float>{0, 1.8f});
    return CylinderSurface(foot, turn * Up, radius, 1.8f, zs, radii, radii, turn * Right);
  };
  WrapRequest request = HitAt(1);
  request.wrapCordScale = 10;
  const WrapPath plain = WrapPathGenerator::GenerateCylinderWrap(body(Zero, Quat(), 0.25f), request);
  WrapPath path = plain;
  WrapPathGenerator::ApplyTiltBlend(path, request, {.weight = 0, .turnTiltDeg = 25}, BoxSection());
  EXPECT_EQ(0, path.turnTiltTan);
  WrapPathGenerator::ApplyTiltBlend(path, request, {.weight = 1, .turnTiltDeg = 25, .maxLoops = 0}, BoxSection());
  EXPECT_GT(path.turnTiltTan, 0);
  EXPECT_FALSE(path.BlendFrame());

  WrapPathGenerator::ApplyTiltBlend(path, request, {.weight = 1, .turnTiltDeg = 25, .radiusFollow = true},
                                    BoxSection());
  ASSERT_TRUE(path.BlendFrame());
  for (int side : {SideA, SideB}) {
    if (!path.BlendTangleOf(side)) continue;
    // The joint is where the helix ends and the tangle begins. Tilting must leave the helix as
    // long as in the plain path, and the side's length has to cover the tangle as well as the
    // reserve.
    const float joint = path.HelixSMax(side);
    EXPECT_EQ(plain.sMax[side], joint);
    EXPECT_GT(path.sMax[side], joint + 1);
    EXPECT_GE(path.sideLength[side], path.sMax[side] + request.dangleReserve);
    ExpectNear(path.Eval(side, joint), path.Eval(side, joint + 1e-3f), 2e-3f);  // no gap in the rope

    // The tangle falls with the body and stands off it when it grows.
    const float s = joint + 1;
    const Vec3 before = path.Eval(side, s);
    WrapPath moved = path;
    // The new body is wider by 0.1, lies tilted and stands elsewhere. Measured against its own
    // axis, the same rope point keeps its height and moves out by that 0.1.
    moved.RebindSurface(body({5, 0, 0}, AngleAxis(60, Forward), 0.35f));
    const Vec3 after = moved.Eval(side, s);
    EXPECT_NEAR(path.surface.DistanceToAxis(before) + 0.1f, moved.surface.DistanceToAxis(after), 1e-4f);
    EXPECT_NEAR(path.surface.AxialCoord(before), moved.surface.AxialCoord(after), 1e-4f);
  }
}

TEST(WrapPathGenerator, SharesOutFewLoopsWithThePrimarySideFirst) {
  using Pair = std::array<int, 2>;
  struct Case {
    int primary, most;
    Pair rings, slacks;
  };
  // Five loops are asked for, so a limit of 5 or 9 changes nothing. With side 1 first and a limit
  // of 3, its one ring leaves two for side 0, which go to one ring and one slack rather than two
  // rings.
  for (const Case& c : {Case{0, 3, {2, 0}, {1, 0}},
                        {1, 3, {1, 1}, {1, 0}},
                        {0, 5, {2, 1}, {2, 0}},
                        {0, 9, {2, 1}, {2, 0}},
                        {0, 0, {0, 0}, {0, 0}}}) {
    Pair rings{2, 1}, slacks{2, 0};
    WrapPathGenerator::CapTangleLoops(rings, slacks, c.primary, c.most);
    EXPECT_EQ(c.rings, rings) << c.primary << " " << c.most;
    EXPECT_EQ(c.slacks, slacks) << c.primary << " " << c.most;
  }
}

// ---- Schedule --------------------------------------------------------------------------------

TEST(WrapScheduler, WindsEverFasterAndEndsWithinTheClamp) {
  WrapPath path(Person(), Right, -Forward, 1, Rope);
  path.sideLength = {1.2f, 1};
  path.sMax = {1, 0};
  path.cordPerRadian = {0.265f, 0.265f};
  // The durations 0.25 and 0.8 are the two clamps; the third speed ends between them at 0.5. Steps
  // of 50, 49 and 2 percent stop just before and just after the end. Less than half the arc at
  // half time shows the winding speeding up.
  for (const auto& [speed, duration] : {std::pair{100.0f, 0.25f}, {0.1f, 0.8f}, {5.28302f, 0.5f}}) {
    WrapScheduler scheduler(path, -speed, 0, 0.05f, {0.25f, 0.8f});
    EXPECT_EQ(0, scheduler.Progress01());
    scheduler.Advance(duration * 0.5f);
    const float halfway = scheduler.CommittedArc(SideA), slower = scheduler.FrontierAngularSpeed(SideA);
    EXPECT_LT(halfway, 0.5f);
    EXPECT_FLOAT_EQ(halfway, scheduler.Progress01());  // side B has nothing to lay
    scheduler.Advance(duration * 0.49f);
    EXPECT_FALSE(scheduler.IsComplete()) << speed;
    EXPECT_GT(scheduler.FrontierAngularSpeed(SideA), slower);
    scheduler.Advance(duration * 0.02f);
    EXPECT_TRUE(scheduler.IsComplete()) << speed;
  }
}

}  // namespace
