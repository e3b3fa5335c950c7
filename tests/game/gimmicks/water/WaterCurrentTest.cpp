// Streams and whirlpools carry what floats, and take people off their feet.
#include "game/gimmicks/water/WaterCurrent.h"

#include "game/gimmicks/water/FreezableWater.h"
#include "game/gimmicks/water/PulledPlug.h"
#include "game/gimmicks/water/RagdollSurfaceFloat.h"
#include "game/levels/LevelFx.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

using Bola::PartId;

struct WaterCurrents : GimmickStage {
  // Must stay declared before stream, which is added to the same object. Sharing that object gives
  // both the same WaterBody, so what freezes is also what flows.
  FreezableWater& ice = AddObject("Stream").Add<FreezableWater>();
  WaterCurrent& stream = ice.Owner().Add<WaterCurrent>();

  WaterCurrents() {  // 4 × 20 m and 0.6 m deep; it runs along −z, at its banks with 0.48 m/s
    auto& water = stream.Water();
    water.boxCenter = {0, 0.3f, 0};
    water.boxSize = {4, 0.6f, 20};
    water.waterSurfaceY = 0.6f;
  }
  Rigidbody& AddCrate(float x, float mass) {
    auto& crate = AddObject("Crate", {x, 0.7f, 0});
    crate.Add<BoxCollider>().SetSize(Vec3(0.4f));
    crate.Add<Rigidbody>().SetMass(mass);
    return *crate.Get<Rigidbody>();
  }
};

TEST_F(WaterCurrents, CarryLightThingsUntilTheyFreeze) {
  // The heaviest thing carried weighs at least 60 and less than 61, so one kilogram decides
  // between drifting afloat and lying on the bottom.
  const Rigidbody &light = AddCrate(0.5f, 60), &heavy = AddCrate(-0.5f, 61);
  Pass(3);
  EXPECT_LT(light.Position().z, -1.5f);
  EXPECT_NEAR(light.Position().y, 0.6f, 0.1f) << "it floats";
  EXPECT_NEAR(heavy.Position().z, 0, 0.05f);
  EXPECT_LT(heavy.Position().y, 0.25f);

  Land({0, 0.6f, 0}, Kind::Ice);
  // Gives the crate a second to come to rest before its place is noted; the two seconds after that
  // must not move it.
  Pass(1);
  const float held = light.Position().z;
  Pass(2);
  EXPECT_NEAR(light.Position().z, held, 0.05f);
}

TEST_F(WaterCurrents, TakeOffTheirFeetWhomTheyReachFastEnough) {
  // Lies between the 0.48 m/s at the banks and the speed in the middle, so only the one at x = 0
  // is swept away. The one at 1.9 stands in the water too, whose edge is at 2.
  stream.sweepStandingSpeed = 1;
  const auto &middle = AddBystander({0, 0, 0}), &bank = AddBystander({1.9f, 0, 0}), &ashore = AddBystander({3, 0, 0});
  Pass(2.5f);
  EXPECT_TRUE(middle.StandingSupportSuppressed());
  EXPECT_FALSE(bank.StandingSupportSuppressed() || ashore.StandingSupportSuppressed());
  EXPECT_LT(Part(middle, PartId::Hips).body->Position().z, -1);
  EXPECT_GT(HeightOf(middle, PartId::Torso), 0.4f) << "floats";
}

TEST_F(WaterCurrents, BreakLooseOnceWhoHoldsTheirPlugIsBound) {
  stream.sweepStandingSpeed = 2;
  // The holder stands at x = 5, well outside the water, so it can only be his being bound that
  // changes the stream for the bather.
  auto &bather = AddBystander({0, 0, 0}), &holder = AddBystander({5, 0, 0});
  stream.Owner().Add<PulledPlug>().holder = &holder;
  Pass(1);
  EXPECT_FALSE(bather.StandingSupportSuppressed());
  Bind(holder, 0.9f, 1.2f);
  Pass(1);
  EXPECT_TRUE(bather.StandingSupportSuppressed());
}

TEST_F(WaterCurrents, FloatWhoIsBoundInThem) {
  auto& person = AddBystander({0, 0, 0});
  // Nobody takes away his standing support here, as other tests do. Floating has to begin by
  // itself some time after the binding, and only then does the stream carry him.
  Bind(person, 0.9f, 1.2f);
  Pass(0.5f);
  EXPECT_EQ(stream.FloatingCount(), 0) << "he hops first";
  Pass(3);
  EXPECT_EQ(stream.FloatingCount(), 1);
  EXPECT_LT(Part(person, PartId::Hips).body->Position().z, -1);
}

TEST_F(WaterCurrents, CarryIceThatStandsHighAboveThem) {
  LevelFx::SetLevelRoot(&level);
  auto& person = AddBystander({0, 0, 0});
  Pass(0.1f);
  Freeze(person);
  Pass(4);
  EXPECT_LT(Part(person, PartId::Hips).body->Position().z, -1);
}

TEST_F(WaterCurrents, SurgesRunOut) {
  auto& flood = AddObject("Flood");
  // Inactive while it is put together, so that startActive is already false when the current
  // wakes; otherwise it would wake with the default.
  flood.SetActive(false);
  auto& current = flood.Add<WaterCurrent>();
  current.startActive = false;
  flood.SetActive(true);
  EXPECT_EQ(current.Strength(), 0);
  // Strength falls evenly from 1 over the given 4 s: half is left after 2 s, and after 4.1 s it
  // stays at 0 instead of going below.
  current.Surge(4);
  EXPECT_EQ(current.Strength(), 1);
  Pass(2);
  EXPECT_NEAR(current.Strength(), 0.5f, 0.02f);
  Pass(2.1f);
  EXPECT_EQ(current.Strength(), 0);
}

TEST_F(WaterCurrents, WindStrengthensWhirlpoolsForAWhile) {
  Land({0, 1, 0}, Kind::Wind);
  EXPECT_EQ(stream.Strength(), 1) << "a stream";
  // The same wind at the same point did nothing a moment ago, so the mode alone decides whether
  // wind counts.
  stream.mode = CurrentMode::Vortex;
  Land({0, 1, 0}, Kind::Fire);
  Land({3, 1, 0}, Kind::Wind);
  EXPECT_EQ(stream.Strength(), 1) << "another element; beside it";
  Land({0, 1, 0}, Kind::Wind);
  EXPECT_FLOAT_EQ(stream.Strength(), stream.windBoostMultiplier);
  Pass(4.1f);
  EXPECT_EQ(stream.Strength(), 1);
}

TEST(WaterCurrentMath, WhirlpoolsTurnFastestAtTheirCoreAndSinkInTheMiddle) {
  const auto speed = [](float x) {
    // Centre, point, top speed, core radius, inward speed and sense of turning. The point's height
    // of 5 plays no part.
    return WaterCurrentMath::VortexVelocityAt(Zero, {x, 5, 0}, 1.6f, 0.7f, 0.3f, true);
  };
  EXPECT_EQ(speed(0), Zero);
  // Inside the core speed grows with distance, 1.6 × 0.35 / 0.7 = 0.8; outside it falls with
  // distance, 1.6 × 0.7 / 1.4 = 0.8. Both meet at 1.6 on the core's edge. The centre has no
  // direction to turn in, so it must give exactly zero.
  EXPECT_NEAR(speed(0.35f).z, -0.8f, 1e-4f) << "clockwise from above";
  EXPECT_NEAR(speed(0.7f).z, -1.6f, 1e-4f);
  EXPECT_NEAR(speed(1.4f).z, -0.8f, 1e-4f);
  EXPECT_NEAR(speed(1.4f).x, -0.3f, 1e-4f) << "inward";

  const WaterFunnel funnel{.radius = 2, .depth = 0.4f};
  // Distance is measured level, so the point's height of 1 doesn't make the dip any shallower; at
  // the radius it has run out.
  EXPECT_FLOAT_EQ(funnel.DipAt({0, 1, 0}), 0.4f);
  EXPECT_EQ(funnel.DipAt({2, 0, 0}), 0);
  EXPECT_LT(funnel.NormalAt({0.5f, 0, 0}).x, 0) << "its slope faces the middle";
}

TEST_F(WaterCurrents, PeopleFloatAtSeaAndLieAshore) {
  auto &swimmer = AddTarget({2, 0, 0}), &stranded = AddTarget({-2, 0, 0});
  for (auto* person : {&swimmer, &stranded}) {
    person->controller->EnsureDynamicMode();
    // Without support and with slack joints nobody can stand, so the height of the torso shows
    // only whether the water bears him.
    person->SuppressStandingSupport();
    person->controller->Relax();
    auto& floating = person->Owner().Add<RagdollSurfaceFloat>();
    // Both get the same settings and differ only in where they are: at x = 2 there is water to
    // float on, at x = −2 there is none.
    floating.Configure(1.5f, {4, 1, 0}, 0);
    floating.Begin();
  }
  Pass(4);
  EXPECT_NEAR(HeightOf(swimmer, PartId::Torso), 1.5f, 0.2f);
  EXPECT_LT(HeightOf(stranded, PartId::Torso), 0.6f);
  // After stopping he has to sink, which shows that nothing but this component held him up.
  swimmer.Owner().Get<RagdollSurfaceFloat>()->Stop();
  Pass(2);
  EXPECT_LT(HeightOf(swimmer, PartId::Torso), 0.6f);
}

}  // namespace
}  // namespace Doduva
