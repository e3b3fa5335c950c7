// A fuse box: its door, its lamps and its water.
#include "game/gimmicks/power/BreakerPanel.h"

#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Checks how a fuse box answers four things: being wrapped trips it, water nearby shorts its
// lamps, current flying through starts a surge, and after EnableAnyHitTrip another element trips
// it as well. The box is built inactive so that a test can first fill in cables, lamps and
// streams; Begin then wakes it, and Land, Fly and Pass drive it. Tripped feeds a counter, which
// tells a trip from a short or a surge, as those two leave it at 0.
struct BreakerPanels : GimmickStage {
  BreakerPanel* panel = nullptr;
  int tripped = 0;

  BreakerPanels() {
    SceneObject& box = AddObject("Panel");
    box.SetActive(false);
    panel = &box.Add<BreakerPanel>();
    panel->electricDef = ElementOf();
    auto& door = *new SceneObject("Door", &box);
    door.SetLocalPosition({0, 0.8f, 0.3f});
    panel->door = &door.Add<Rigidbody>();
    panel->Tripped.Add(panel, [this] { ++tripped; });
  }
  LineRenderer& AddCable(Vec3 from, Vec3 to) {
    auto& cable = AddObject("Cable").Add<LineRenderer>();
    cable.points = {from, to};
    return cable;
  }
  void Begin() { panel->Owner().SetActive(true); }
  // Takes a new bola for each sweep, so that two flights count as two bolas and not as one seen
  // twice.
  void Fly(Vec3 from, Vec3 to, Kind kind = Kind::Electric) {
    Bola::ElementFieldHub::NotifyFlightSweep(NewBola(), from, to, ElementOf(kind));
  }
};

TEST_F(BreakerPanels, WhateverWrapsItTakesItsDoorOff) {
  // They stand on either side of the shock's reach: 2.4 m is hit and 2.9 m isn't.
  const auto &near = AddBystander({2.4f, 0, 0}), &far = AddBystander({2.9f, 0, 0});
  Begin();
  panel->Owner().Get<Bola::BindableProp>()->OnBindReactionCue();
  EXPECT_FALSE(panel->Opened()) << "its element may still be told of";
  Pass(0.1f);
  EXPECT_EQ(tripped, 1);
  EXPECT_TRUE(IsShocked(near));
  EXPECT_FALSE(IsShocked(far));
  EXPECT_FALSE(panel->door->IsKinematic());
  EXPECT_GT(panel->door->Velocity().z, 2);
  EXPECT_FALSE(panel->Shorted() || panel->Burning());
}

TEST_F(BreakerPanels, WaterNearItBurnsOutTheLamps) {
  SceneObject& lamp = AddObject("Lamp", {4, 2.3f, 0});
  panel->cables = {&AddCable({1, 0, 0}, {4, 0, 0})};
  panel->lamps = {&lamp};
  panel->lampLights = {&lamp.Add<Light>()};
  const auto& below = AddBystander({4, 0, 0});
  Begin();
  // The limit for water lies between these two landings, 2.1 m and 1.9 m from the box.
  Land({2.1f, 0, 0}, Kind::Water);
  EXPECT_FALSE(panel->Shorted());
  Land({1.9f, 0, 0}, Kind::Water);
  EXPECT_TRUE(panel->Shorted());
  // The lamp hangs at the cable's far end, 3 / 8 = 0.375 s away, so the shock below it must fall
  // between 0.3 and 0.5 s.
  Pass(0.3f);
  EXPECT_FALSE(IsShocked(below)) << "3 m at 8 m/s";
  Pass(0.2f);
  EXPECT_TRUE(IsShocked(below));
  EXPECT_EQ(panel->LitLamps(), 1) << "it flickers";
  Pass(0.6f);
  EXPECT_EQ(panel->LitLamps(), 0);
  EXPECT_FALSE(panel->lampLights[0]->IsEnabled());
  EXPECT_EQ(tripped, 0);
}

TEST_F(BreakerPanels, CurrentBlowsUpTheGateAndDrivesTheWater) {
  auto& stream = AddObject("Stream", {0, 0, 20}).Add<WaterCurrent>();
  stream.Water().waterSurfaceY = 1;
  auto& gate = AddObject("Gate", {0, 0, 10}).Add<Rigidbody>();
  gate.SetKinematic(true);
  panel->surgeCurrents = {&stream};
  panel->surgeRiseMeters = 0.5f;
  panel->surgeCables = {&AddCable({0, 0, 1}, {0, 0, 8})};
  panel->surgeBlastBodies = {&gate};
  Begin();
  Fly({2, 1, -2}, {2, 1, 2});
  Fly({0, 1, -2}, {0, 1, 2}, Kind::Water);
  EXPECT_FALSE(panel->SurgeStarted()) << "past it; another element";
  Fly({0, 1, -2}, {0, 1, 2});
  EXPECT_TRUE(panel->SurgeStarted());
  Pass(0.4f);
  EXPECT_FALSE(panel->Blasted()) << "7 m at 14 m/s";
  // The gate is due after 7 / 14 = 0.5 s; the longer wait also lets the stream reach its strength
  // and the surface rise from 1 to 1 + 0.5 m.
  Pass(1.5f);
  EXPECT_TRUE(panel->Blasted());
  EXPECT_FALSE(gate.IsKinematic());
  EXPECT_NEAR(stream.Strength(), 3.5f, 0.01f);
  EXPECT_NEAR(stream.Water().SurfaceY(), 1.5f, 0.01f);
  EXPECT_EQ(tripped, 0);
}

TEST_F(BreakerPanels, WhereAnyHitTripsItFlyingThroughIsEnough) {
  Begin();
  Fly({0, 1, -2}, {0, 1, 2});
  EXPECT_EQ(tripped, 0);
  panel->EnableAnyHitTrip();
  // Ice will do now, and the second flight shows that a tripped box doesn't trip again.
  Fly({0, 1, -2}, {0, 1, 2}, Kind::Ice);
  Fly({0, 1, -2}, {0, 1, 2}, Kind::Ice);
  EXPECT_EQ(tripped, 1);
}

}  // namespace
}  // namespace Doduva
