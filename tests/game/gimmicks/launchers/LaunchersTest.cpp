// What throws people into the air: seesaw, trampoline, ball.
#include "engine/picture/Camera.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/gimmicks/launchers/EnemyTopSpinner.h"
#include "game/gimmicks/launchers/RubberBallBounce.h"
#include "game/gimmicks/launchers/SeesawLauncher.h"
#include "game/gimmicks/launchers/TrampolineBed.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/shape/PersonShape.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::RagdollBindable;

struct LaunchersTest : GimmickStage {
  static Vec3 HipsOf(const RagdollBindable& person) { return GimmickRagdoll::BodyPoint(&person); }
  // This lets the given time pass while it watches, so whatever is checked after it sees a later
  // moment. The peak is taken over every step, not just at the end.
  static float HighestOf(const RagdollBindable& person, LaunchersTest& stage, float seconds) {
    float highest = 0;
    stage.Pass(seconds, [&] { highest = std::max(highest, HipsOf(person).y); });
    return highest;
  }

  SeesawLauncher& AddSeesaw(std::vector<RagdollBindable*> riders) {
    auto& board = AddObject("Board", {0, Pivot, 0});
    auto& box = board.Add<BoxCollider>();
    // The board's top lies at the height of its object, and its ends are 1.9 m from the pivot
    // along x.
    box.SetCenter({0, -0.05f, 0});
    box.SetSize({3.8f, 0.1f, 0.7f});
    board.Add<Rigidbody>().SetKinematic(true);
    auto& seesaw = board.Add<SeesawLauncher>();
    // The riders are set before the first step, so the board knows them by the time it starts to
    // run.
    seesaw.riders.assign(riders.begin(), riders.end());
    Pass(0.1f);
    return seesaw;
  }
  void DropCrate(Vec3 at, float mass) {
    auto& crate = AddObject("Crate", at);
    crate.Add<BoxCollider>().SetSize(Vec3(0.3f));
    crate.Add<Rigidbody>().SetMass(mass);
  }
  // The top of the fabric is at the object's height, and its edges lie 1.35 m from the middle.
  TrampolineBed& AddTrampoline(std::vector<RagdollBindable*> bouncers) {
    auto& bed = AddObject("Bed", {0, Top, 0});
    auto& thin = bed.Add<BoxCollider>();
    thin.SetCenter({0, -0.02f, 0});
    thin.SetSize({2.7f, 0.04f, 2.7f});
    auto& trampoline = bed.Add<TrampolineBed>();
    trampoline.bedCollider = &thin;
    trampoline.bouncers.assign(bouncers.begin(), bouncers.end());
    return trampoline;
  }
  static constexpr float Pivot = 0.6f, Top = 0.8f;  // m
};

TEST_F(LaunchersTest, ALoadOnTheRaisedEndThrowsWhoeverStandsOnTheOther) {
  // The end at negative x starts out raised and the other lowered, so a load has to come down on
  // the left to throw the person on the right.
  RagdollBindable &raised = AddBystander({-1.5f, Pivot, 0}), &lowered = AddBystander({1.5f, Pivot, 0});
  auto& game = level.Add<Bola::BolaGameController>();
  SeesawLauncher& seesaw = AddSeesaw({&raised, &lowered});
  seesaw.forfeitOnLand = true;
  EXPECT_GT(HipsOf(raised).y, HipsOf(lowered).y + 0.6f) << "they stand on the board";

  // Neither the mass nor the fall is enough here: 3 kg from 0.9 m leave the board as it is, 15 kg
  // from 1.5 m flip it.
  DropCrate({-1, Pivot + 0.9f, 0}, 3);
  Pass(1);
  EXPECT_EQ(seesaw.FlipCount(), 0) << "too light";
  DropCrate({-1, Pivot + 1.5f, 0}, 15);
  Pass(0.7f);
  EXPECT_EQ(seesaw.FlipCount(), 1);
  // Riders on the end that goes down aren't thrown, so one flip with two riders makes one launch.
  EXPECT_EQ(seesaw.LaunchCount(), 1);
  EXPECT_GT(HighestOf(lowered, *this, 1), 4.5f);
  EXPECT_FALSE(game.IsForfeited(&lowered)) << "a rope may still catch her";
  // His hips are 0.8 m above his feet and his end has sunk by 0.36 m, which makes 1.04 m.
  EXPECT_NEAR(HipsOf(raised).y, Pivot + 0.8f - 0.36f, 0.1f) << "he has ridden down";
  Pass(3);
  EXPECT_LT(std::abs(HipsOf(lowered).x), 2.5f) << "and she comes down on it";
  EXPECT_EQ(game.ForfeitReasonList(), std::vector<std::string>{"seesaw"});
}

TEST_F(LaunchersTest, WhoNeverComesDownFromASeesawIsOutAllTheSame) {
  RagdollBindable& rider = AddBystander({1.5f, Pivot, 0});
  auto& game = level.Add<Bola::BolaGameController>();
  SeesawLauncher& seesaw = AddSeesaw({&rider});
  seesaw.forfeitOnLand = true;
  // Flipped directly, with no crate, so the rider is the only one involved.
  seesaw.TryFlip(1);
  Pass(0.3f);
  // Taking away his mean velocity in every step keeps him from coming down.
  const auto hold = [&] { rider.shape.AddMotion(-rider.shape.AverageVelocity(), Zero, Zero); };  // in the air
  Pass(3.8f, hold);
  // 4.1 s after the flip he is still in the game, at 4.5 s he is out. The time limit keeps a
  // person who never lands from staying in for good.
  EXPECT_FALSE(game.IsForfeited(&rider));
  Pass(0.4f, hold);
  EXPECT_TRUE(game.IsForfeited(&rider));
}

TEST_F(LaunchersTest, WhoWasThrownOffASeesawRidesNoMore) {
  RagdollBindable &rider = AddBystander({1.5f, Pivot, 0}), &bound = AddBystander({-1.5f, Pivot, 0});
  SeesawLauncher& seesaw = AddSeesaw({&rider, &bound});
  // He is thrown off to the side first, so when the board flips later nobody is left on that end.
  // The flip counts, but it launches nobody.
  GimmickRagdoll::Launch(&rider, {6, 2, 0}, 0);
  Pass(2);
  // This holds for one bind, so it has to come before it.
  bound.SuppressBindPopOnce();
  Bind(bound, Pivot + 1, Pivot + 1.4f);
  bound.SuppressStandingSupport();  // he falls over
  EXPECT_LT(HighestOf(rider, *this, 3), 0.7f);
  EXPECT_GE(seesaw.FlipCount(), 1) << "the bound are a load";
  EXPECT_EQ(seesaw.LaunchCount(), 0);
}

TEST_F(LaunchersTest, WhoeverFreezesOnTheRaisedEndOfASeesawIsALoad) {
  RagdollBindable& lowered = AddBystander({1.5f, Pivot, 0});
  SeesawLauncher& seesaw = AddSeesaw({&lowered});
  auto& crystal = AddObject("Crystal", {-1.4f, Pivot + 0.8f, 0});
  crystal.Add<BoxCollider>();
  // A kinematic crystal can't fall onto the board, so the flip has to come from its being there
  // and not from an impact.
  crystal.Add<Rigidbody>().SetKinematic(true);
  crystal.Add<Bola::IceCrystalKnockback>();
  Pass(0.5f);
  EXPECT_EQ(seesaw.FlipCount(), 1);
  EXPECT_EQ(seesaw.LaunchCount(), 1);
}

TEST(SeesawTest, WindLiftsTheLighterEnd) {
  // Counts decide first. On a tie the third value does: with one on each side and -1 down, the
  // answer is -1. With nobody and no side down it is 1.
  const struct {
    int onNegative, onPositive, down, light;
  } cases[] = {{1, 0, 1, 1}, {0, 2, 1, -1}, {1, 1, -1, -1}, {0, 0, 0, 1}};
  for (const auto& [onNegative, onPositive, down, light] : cases)
    EXPECT_EQ(SeesawLauncher::LightSide(onNegative, onPositive, down), light);
  // 7.74 is twice 0.4887 / 0.2 × 1.8 × 0.88, and it lies within the range of 5.5 to 9.5 given
  // last.
  EXPECT_NEAR(SeesawLauncher::FlipLaunchSpeed(0.4887f, 0.2f, 1.8f, 0.88f, {5.5f, 9.5f}), 7.74f, 0.01f);
}

TEST_F(LaunchersTest, TrampolinesBounceTheBoundOffAndLetOthersComeToRest) {
  RagdollBindable &bound = AddBystander({0.3f, 3, 0}), &limp = AddBystander({-0.6f, 2.5f, 0});
  // Neither of the two is named as a bouncer; the bed has to treat them as bodies that fall on it.
  TrampolineBed& bed = AddTrampoline({});
  Pass(0.1f);
  bound.MarkBoundExternally();
  for (RagdollBindable* person : {&bound, &limp}) GimmickRagdoll::Drop(person);
  while (bed.BounceCount() == 0) Pass(Step);
  Pass(0.1f);
  EXPECT_GT(HighestOf(bound, *this, 0.8f), Top + 2);
  Pass(5);
  EXPECT_GT(Length(Flat(HipsOf(bound))), 1.3f) << "off it";
  // The count must stand still for 2 s, or the limp one would be kicked up anew by each touch.
  const int bounces = bed.BounceCount();
  Pass(2);
  EXPECT_EQ(bed.BounceCount(), bounces) << "nobody hops on for ever";
}

TEST_F(LaunchersTest, WhomARopeHitsInTheFabricComesOutOnTop) {
  RagdollBindable& hopper = AddBystander({0.2f, Top, 0});
  AddTrampoline({&hopper});
  float lowest = 9, highest = 0;
  // 1.02 s is long enough to see both ends of a hop: 0.28 m into the fabric and 0.75 m above it.
  Pass(1.02f, [&] {
    lowest = std::min(lowest, hopper.Owner().Position().y - Top);
    highest = std::max(highest, hopper.Owner().Position().y - Top);
  });
  EXPECT_NEAR(lowest, -0.28f, 0.02f);
  EXPECT_NEAR(highest, 0.75f, 0.02f);
  while (hopper.Owner().Position().y - Top > -0.2f) Pass(Step);
  // The rope hits while he is more than 0.2 m below the top. No part of him may then stay caught
  // under the fabric.
  hopper.OnBindStarted({0.2f, Top + 1, 0.2f}, {0, 0, -6});
  Pass(1.5f);
  for (const auto& part : hopper.controller->Parts()) EXPECT_GT(part.body->Position().y, Top - 0.02f);
}

TEST_F(LaunchersTest, FireBurnsAHoleUnderWhoeverHops) {
  RagdollBindable& hopper = AddBystander({0.2f, Top, 0});
  TrampolineBed& bed = AddTrampoline({&hopper});
  Pass(0.1f);
  Land({0, Top, 2.5f}, Kind::Fire);
  EXPECT_EQ(bed.State(), TrampolineBed::BedState::Intact) << "too far";
  // The fabric ends at 1.35 m, so fire 0.15 m beyond its edge still catches, while 1.15 m was too
  // far. The ice that follows doesn't put it out.
  Land({0, Top, 1.5f}, Kind::Fire);
  Land({0, Top, 1.5f}, Kind::Ice);
  Pass(2.5f);
  EXPECT_EQ(bed.State(), TrampolineBed::BedState::Holed);
  // Hips below 0.6 m are under the fabric at 0.8 m, so he has dropped through the hole.
  EXPECT_LT(HipsOf(hopper).y, 0.6f);
}

TEST_F(LaunchersTest, AStruckBallLeapsAsideAndRollsOverPeople) {
  const Vec3 flight = Forward;
  // Thirty degrees aside give sin 30° = 0.5 across and cos 30° = 0.866 ahead. The 0.3 of height in
  // the first case drops out, as the ball leaps along the floor.
  const struct {
    Vec3 toCenter;
    float side;
    Vec3 way;
  } cases[] = {{{0, 0.3f, 1}, 1, {0.5f, 0, 0.866f}},  // straight on: to the side that is named
               {{0, 0, 1}, -1, {-0.5f, 0, 0.866f}},
               {{-1, 0, 0}, 1, {-0.707f, 0, 0.707f}}};  // struck at its right: halfway
  for (const auto& [toCenter, side, way] : cases)
    EXPECT_LT(Distance(RubberBallBounce::HitDirection(toCenter, flight, 0.5f, 30, side), way), 0.01f);

  auto& game = level.Add<Bola::BolaGameController>();
  // Seen from the ball she stands about 33° to the right, close to the 30° by which it leaps aside
  // when it is struck straight on.
  RagdollBindable& person = AddBystander({1.3f, 0, 2});
  auto& ball = AddObject("Ball", {0, 0.5f, 0});
  ball.Add<SphereCollider>().SetRadius(0.5f);
  auto& bounce = ball.Add<RubberBallBounce>();
  ball.Get<HeavyImpactKnockOut>()->forfeitReason = "rubber_ball";
  Pass(0.1f);
  bounce.OnBolaObstacleHit({0, 0.5f, -0.5f}, flight);
  // A second hit at the same moment must not count as another bounce.
  bounce.OnBolaObstacleHit({0, 0.5f, -0.5f}, flight);
  EXPECT_EQ(bounce.BounceCount(), 1);
  Pass(1);
  EXPECT_TRUE(game.IsForfeited(&person));
  EXPECT_EQ(game.ForfeitReasonList(), std::vector<std::string>{"rubber_ball"});
}

TEST_F(LaunchersTest, ATopGoesOnSpinningInItsRope) {
  RagdollBindable& top = AddBystander({});
  auto& spinner = top.Owner().Add<EnemyTopSpinner>();
  Pass(0.3f);
  EXPECT_NEAR(spinner.CurrentSpinDegPerSec(), 270, 20);
  Bind(top, 0.7f, 1.1f);
  Pass(1);
  EXPECT_FALSE(spinner.IsSpinning());
  // 8 rad/s are about 458° per second, faster than the 270° before. The spinner has stopped by
  // then, so this is the turning of the body itself.
  EXPECT_GT(top.AverageAngularVelocity().y, 8);
  // What points along the given direction is removed, here 2 upward; what points against it, like
  // -2, is left as it was.
  EXPECT_EQ(EnemyTopSpinner::RemoveComponentAlong({1, 2, 0}, Up), Right);
  EXPECT_EQ(EnemyTopSpinner::RemoveComponentAlong({1, -2, 0}, Up), Vec3(1, -2, 0));
}

}  // namespace
}  // namespace Doduva
