/*
 * Tests a gunner who fires when he is bound and is carried up by it, along with the parts he
 * relies on: the gun's fire rate, the counting of marks in a looping motion, and the cadence of
 * bursts and pauses. The fixture hangs a gun on a person's arm before it adds the RifleGunner,
 * which then holds that gun. The last two tests work on plain numbers and need no people.
 */
#include "game/people/kinds/gunner/GunCameraAim.h"
#include "game/people/kinds/gunner/GunFireController.h"
#include "game/people/kinds/gunner/GunFireMath.h"
#include "game/people/kinds/gunner/RifleGunner.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva::Bola {
namespace {

using Guns::BurstCadence;
using Guns::GunFireController;
using Guns::GunFireMath;

struct GunnerTest : GimmickStage {
  std::shared_ptr<Guns::GunProfile> profile = std::make_shared<Guns::GunProfile>();
  GunnerTest() { profile->slowScale = 1; }

  GunFireController& AddGun(SceneObject* hand) {
    auto& object = *new SceneObject("Gun", hand);
    // Switched off until the profile is set, so the gun never starts without one.
    object.SetActive(false);
    auto& gun = object.Add<GunFireController>();
    gun.profile = profile;
    object.SetActive(true);
    return gun;
  }
  RifleGunner& AddGunner() {
    auto& person = AddBystander({});
    // The gun points forward and about 17 degrees down, as the slope is 0.3 to 1.
    AddGun(Part(person, PartId::RightLowerArm).physBone.get()).Owner().SetRotation(LookRotation({0, -0.3f, 1}));
    return person.Owner().Add<RifleGunner>();
  }
};

TEST_F(GunnerTest, TenShotsASecondAndNoneMadeUpForAfterAHitch) {
  auto& gun = AddGun(&level);
  gun.SetFiring(true);
  Pass(1);
  EXPECT_NEAR(gun.ShotCount(), 10, 1);
  const int before = gun.ShotCount();
  // One frame of 0.3 s is worth three shots at ten a second; at most two may come of it.
  World::Frame(0.3f);
  EXPECT_LE(gun.ShotCount() - before, 2);
  profile->fireRate = 0;
  const int last = gun.ShotCount();
  Pass(1);
  EXPECT_EQ(gun.ShotCount(), last);
}

TEST_F(GunnerTest, BoundHeTakesOffAndComesDownAgain) {
  auto& gunner = AddGunner();
  Pass(0.5f);
  EXPECT_EQ(gunner.gun->ShotCount(), 0);
  // The gate is open while he merely stands, yet no shot has been fired: it takes the binding as
  // well.
  EXPECT_TRUE(gunner.IsGateOpen());
  auto& person = *gunner.Owner().Get<RagdollBindable>();
  Bind(person, 0.8f, 1.2f);
  Pass(2);
  EXPECT_GT(gunner.MaxRisen(), 1);
  EXPECT_FALSE(gunner.IsGateOpen());
  Pass(1.2f);
  EXPECT_TRUE(gunner.IsBurstDone());
  Pass(5);
  EXPECT_TRUE(gunner.IsLanded());
  EXPECT_TRUE(gunner.IsGateOpen());
  EXPECT_LT(gunner.MaxRisen(), 7);
}

TEST_F(GunnerTest, DownHeIsDownThoughHeHops) {
  auto& gunner = AddGunner();
  auto& person = *gunner.Owner().Get<RagdollBindable>();
  Pass(0.5f);
  Bind(person, 0.8f, 1.2f);
  while (!gunner.IsBurstDone()) Pass(0.1f);
  for (int i = 0; i < 15; ++i) {
    Pass(0.25f);
    // A push upwards every quarter of a second, for 3.75 s in all, keeps him from lying still. He
    // has to count as landed all the same.
    person.controller->Nudge({0, 1.5f, 0});
  }
  EXPECT_TRUE(gunner.IsLanded());
}

TEST_F(GunnerTest, MarksFireOnceEachAlsoAcrossTheLoop) {
  constexpr float marks[] = {0.1f, 0.6f};
  // From 0.9 to 1.15 the loop starts again and passes 0.1 at 1.1, but doesn't get to 0.6.
  EXPECT_EQ(GunFireMath::CrossedMarks(0.9f, 1.15f, marks), 1);
  EXPECT_EQ(GunFireMath::CrossedMarks(0.05f, 0.7f, marks), 2);
  // A step of 2.1 loops passes four marks and counts none, so a jump in time sets off no volley.
  EXPECT_EQ(GunFireMath::CrossedMarks(0.2f, 2.3f, marks), 0);
}

TEST_F(GunnerTest, BurstsPauseAndGoOn) {
  BurstCadence cadence;
  // The shots are given as 5 to 3, larger end first; a draw of 0 still gives 3 and a draw of 1
  // gives 5.
  cadence.Start({{5, 3}, {1, 1}}, 0.5f, 1);
  EXPECT_FALSE(cadence.Tick(0.4f, 0));
  EXPECT_TRUE(cadence.Tick(0.2f, 0));
  EXPECT_EQ(cadence.ShotsLeft(), 3);
  for (int i = 0; i < 3; ++i) cadence.OnShot(0);
  EXPECT_FALSE(cadence.Tick(0.9f, 0));
  EXPECT_TRUE(cadence.Tick(0.2f, 1));
  EXPECT_EQ(cadence.ShotsLeft(), 5);
  // A burst of no shots means firing without end, so even the first wait of 0.5 s falls away.
  cadence.Start({{0, 0}, {1, 1}}, 0.5f, 1);
  EXPECT_TRUE(cadence.Tick(0, 0)) << "without pauses";
}

}  // namespace
}  // namespace Doduva::Bola
