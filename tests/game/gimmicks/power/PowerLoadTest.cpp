// What a generator feeds: a fan, and rockets in a silo.
#include "engine/physics/Rigidbody.h"
#include "game/gimmicks/power/HeavyDoorMath.h"
#include "game/gimmicks/power/MissileSilo.h"
#include "game/gimmicks/power/PoweredFan.h"
#include "game/gimmicks/power/SiloHatch.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Checks what a generator's stages do at the receiving end, with OnPower called straight and no
// generator in between. For a fan, stage 2 pushes people over and stage 3 ends in its breaking;
// for a silo, stage 1 raises the rockets and the later stages launch them. Silos keeps its object
// inactive until the missiles are listed, each a child of its own hatch. The swing of a heavy door
// is checked apart, as plain functions of size and time.
TEST_F(GimmickStage, AFanBlowsPeopleOverAndBreaks) {
  auto& fan = AddObject("Fan").Add<PoweredFan>();
  auto& blade = AddObject("Blade", {0, 1.5f, 0}).Add<BoxCollider>();
  fan.bladeColliders = {&blade};
  // The draught takes the one 2 m in front and spares those 1 m behind and 5 m ahead.
  const auto &before = AddBystander({0, 0, 2}), &behind = AddBystander({0, 0, -1}), &far = AddBystander({0, 0, 5});
  fan.OnPower(1);
  Pass(0.5f);
  EXPECT_EQ(fan.PushCount(), 0);
  fan.OnPower(2);
  Pass(0.5f);
  EXPECT_EQ(fan.PushCount(), 1);
  EXPECT_TRUE(before.StandingSupportSuppressed());
  EXPECT_FALSE(behind.StandingSupportSuppressed() || far.StandingSupportSuppressed());

  fan.OnPower(3);
  // The fan is due to break after 0.9 + 1.5 = 2.4 s, between the looks at 2.2 and 2.7 s.
  Pass(2.2f);
  EXPECT_FALSE(fan.IsBroken()) << "0.9 s up to full speed, 1.5 s at it";
  Pass(0.5f);
  EXPECT_TRUE(fan.IsBroken());
  // The blade was given a collider and no Rigidbody, so breaking must have added one. The
  // assertion keeps the line after it from reading through null.
  const auto* flying = blade.Owner().Get<Rigidbody>();
  ASSERT_TRUE(flying);
  EXPECT_FALSE(flying->IsKinematic());
}

struct Silos : GimmickStage {
  MissileSilo* silo = nullptr;

  Silos() {
    SceneObject& place = AddObject("Silo");
    place.SetActive(false);
    silo = &place.Add<MissileSilo>();
    for (const float x : {-2.0f, 0.0f, 2.0f}) {
      SceneObject& hatch = AddObject("Hatch", {x, 0, 0});
      hatch.Add<SiloHatch>();
      silo->missiles.push_back(
          Instantiate(*Assets::Template("Props/FireworkRocket"), &hatch).Get<Bola::FireworkRocket>());
    }
    place.SetActive(true);
  }
};

TEST_F(Silos, MissilesRiseThenFlyOneByOne) {
  const auto& first = *silo->missiles[0];
  EXPECT_LT(first.Owner().Position().y, -2);
  EXPECT_FALSE(first.CanIgnite());
  silo->OnPower(1);
  Pass(1.5f);
  EXPECT_FALSE(silo->IsLive(0)) << "0.4 s for the hatch, 1.2 s to rise";
  // 0.4 + 1.2 = 1.6 s lies between the two looks. The third missile isn't up by then, so they rise
  // in turn.
  Pass(0.2f);
  EXPECT_TRUE(silo->IsLive(0) && !silo->IsLive(2));
  silo->OnPower(2);
  Pass(0.2f);
  EXPECT_TRUE(first.IsBurning());
  EXPECT_FALSE(silo->IsGateOpen());
  // The gate stays shut while the launched rocket burns and is open once it has exploded.
  Pass(2);
  EXPECT_TRUE(first.HasExploded());
  EXPECT_TRUE(silo->IsGateOpen());
}

TEST_F(Silos, OneThatFireSetsOffWhereItStandsIsPassedOver) {
  silo->OnPower(1);
  // This order to launch comes before the rise is over; it is kept and carried out when the first
  // missile is up.
  silo->OnPower(2);
  Pass(2.1f);
  EXPECT_TRUE(silo->missiles[0]->IsBurning()) << "as soon as it was up";
  silo->missiles[1]->TryIgniteExternally();
  Pass(0.1f);
  EXPECT_FALSE(silo->IsGateOpen()) << "the first still flies";
  // The second already burns, so stage 3 goes to the third, and the count of 3 includes the one
  // lit from outside.
  silo->OnPower(3);
  Pass(0.1f);
  EXPECT_TRUE(silo->missiles[2]->IsBurning());
  EXPECT_EQ(silo->LaunchedCount(), 3);
}

TEST_F(Silos, TheirDoorsThrowOffWhoeverStandsOnThem) {
  const auto &on = AddBystander({0, 0.1f, 0}), &beside = AddBystander({1, 0, 0});
  silo->OnPower(1);
  Pass(0.6f);
  EXPECT_GT(HeightOf(on, Bola::PartId::Hips), 2);
  EXPECT_FALSE(beside.StandingSupportSuppressed());
}

TEST(HeavyDoors, RestWhereTheGroundHoldsThem) {
  // The results fit 180 + asin((hinge - thickness / 2) / reach): the first case gives asin(0) and
  // so 180, the last asin(0.5) = 30 and so 210. A hinge higher than the reach stops at 270,
  // hanging straight down; one at 0, below half the thickness, gets 200.
  const struct {
    float hinge, reach, thickness, rests;
  } cases[] = {{0.05f, 1, 0.1f, 180}, {2, 1, 0.1f, 270}, {0, 1, 0.1f, 200}, {0.5f, 1, 0, 210}};
  for (const auto& door : cases)
    EXPECT_NEAR(HeavyDoorMath::LandingDeg(door.hinge, door.reach, door.thickness), door.rests, 0.01f);

  constexpr float rests = 200;
  const float lands = HeavyDoorMath::LandSeconds(rests), end = lands + HeavyDoorMath::SettleSeconds;
  EXPECT_NEAR(HeavyDoorMath::AngleDeg(HeavyDoorMath::RaiseSeconds, rests), 90, 0.5f);
  // Neighbours 5 ms apart may differ by 6 degrees at most, so a gap where one phase of the swing
  // hands over to the next would show.
  for (float t = 0; t < end; t += 0.005f)
    EXPECT_NEAR(HeavyDoorMath::AngleDeg(t, rests), HeavyDoorMath::AngleDeg(t + 0.005f, rests), 6) << "jumps at " << t;
  EXPECT_LT(HeavyDoorMath::AngleDeg(lands + 0.05f, rests), rests - 5) << "bounces";
  EXPECT_NEAR(HeavyDoorMath::AngleDeg(end, rests), rests, 0.01f);
}

}  // namespace
}  // namespace Doduva
