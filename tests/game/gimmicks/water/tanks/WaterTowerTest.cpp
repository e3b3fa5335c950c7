// A rope brings a water tower down, and what it holds takes along whoever stands before it.
#include "engine/core/Assets.h"
#include "game/gimmicks/water/WaterCurrent.h"
#include "game/gimmicks/water/tanks/WaterTankTopple.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// The tank tips toward negative z, so one bystander stands in the path of its water and the other
// 2.5 to the side. Both stay in the scene throughout, which lets a test check that the flood takes
// the first and spares the second.
struct WaterTowers : GimmickStage {
  SceneObject& tower = Instantiate(*Assets::Template("Props/WaterTower"), {0, 0, 3.4f}, Quat(), &level);
  WaterTankTopple& tank = *tower.InChildren<WaterTankTopple>();
  Bola::RagdollBindable &before = AddBystander({-0.8f, 0, -1.7f}), &beside = AddBystander({2.5f, 0, 2});

  // The element has to reach the tank before the cue brings it down, because the cue starts the
  // topple. Without a kind the tank spills plain water.
  void Tie(Kind kind = Kind::None) {
    if (kind != Kind::None) tank.OnElementBindReaction(ElementOf(kind), Zero);
    tank.Owner().Get<Bola::BindableProp>()->OnBindReactionCue();
  }
};

TEST_F(WaterTowers, FloodWhoStandsBeforeThem) {
  Pass(1);
  EXPECT_LT(tank.TiltDegrees(), 1) << "stands firm";
  Tie();
  Pass(0.3f);
  EXPECT_TRUE(tank.IsTipping() && !tank.HasSpilled());
  Pass(2.5f);
  EXPECT_GT(tank.TiltDegrees(), 75);
  EXPECT_TRUE(before.StandingSupportSuppressed());
  EXPECT_FALSE(beside.StandingSupportSuppressed());
  EXPECT_EQ(tank.Flood().KnockedCount(), 1);
  EXPECT_FALSE(IsShocked(before));
  Pass(4);
  EXPECT_EQ(tank.flood->Get<WaterCurrent>()->Strength(), 0) << "the water stands";
  EXPECT_FALSE(tank.gush->IsPlaying());
  EXPECT_LT(Length(Part(before, Bola::PartId::Hips).body->Velocity()), 0.2f);
  EXPECT_LT(HeightOf(before, Bola::PartId::Hips), 0.4f);
}

TEST_F(WaterTowers, ShockThoseInTheirWater) {
  Tie(Kind::Electric);
  Pass(1.2f);
  EXPECT_FALSE(IsShocked(before));
  // The water needs time to arrive, so the test goes frame by frame and stops at the first shock,
  // after 100 frames at the latest.
  for (int i = 0; i < 100 && !IsShocked(before); ++i) World::Frame(Step);
  EXPECT_TRUE(IsShocked(before));
  EXPECT_FALSE(IsShocked(beside));
}

TEST_F(WaterTowers, FreezeAndLoseABlockOfIce) {
  const auto& inItsWay = AddBystander({0, 0, -1.2f});
  Tie(Kind::Electric);
  // Ice replaces the charge the tank already has, and electricity that comes after the ice no
  // longer changes it.
  tank.OnElementBindReaction(ElementOf(Kind::Ice), Zero);
  tank.OnElementBindReaction(ElementOf(Kind::Electric), Zero);
  EXPECT_TRUE(tank.IsFrozen() && !tank.IsElectrified()) << "for good";
  Pass(4);
  EXPECT_FALSE(tank.Flood().IsRunning());
  EXPECT_FALSE(tank.iceBlock->IsBelow(tank.Owner()));
  EXPECT_LT(tank.iceBlock->Position().z, tank.Owner().Position().z - 2);
  EXPECT_TRUE(inItsWay.StandingSupportSuppressed());
}

TEST(TankFlood, SlowsDownTowardItsEnd) {
  EXPECT_FLOAT_EQ(TankFlood::FrontDistance(0, 0.9f, 4), 0);
  // Half of the 0.9 seconds already covers 3 of the 4 units, since 4 * (1 - 0.5 * 0.5) = 3. Past
  // the end the front stays at 4.
  EXPECT_FLOAT_EQ(TankFlood::FrontDistance(0.45f, 0.9f, 4), 3);
  EXPECT_FLOAT_EQ(TankFlood::FrontDistance(2, 0.9f, 4), 4);
}

TEST(WaterTongue, ReachesWhoStandsInIt) {
  // With a foot radius of 0.2 the back ends at 0.5 + 0.2 = 0.7, so z 0.65 is reached and 0.75
  // isn't. Half way along, the half width is 1, so x 1.1 is in and 1.3 is out. The front gets no
  // such margin. The last case lies within the straight sides, yet outside the tongue, so its
  // front corners are cut off.
  const WaterTongue tongue{
      .direction = -Forward, .back = 0.5f, .front = 3, .spreadLength = 3, .startHalfWidth = 0.5f, .endHalfWidth = 1.5f};
  const struct {
    Vec3 foot;
    bool reached;
  } cases[] = {{{0, 0, -2}, true},       {{0, 0, -3.1f}, false},    {{0, 0, 0.65f}, true},    {{0, 0, 0.75f}, false},
               {{1.1f, 0, -1.5f}, true}, {{1.3f, 0, -1.5f}, false}, {{1.4f, 0, -2.9f}, false}};
  for (const auto& [foot, reached] : cases) EXPECT_EQ(tongue.Reaches(foot, 0.2f), reached) << foot.x << ", " << foot.z;
}

}  // namespace
}  // namespace Doduva
