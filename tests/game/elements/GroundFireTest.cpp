// What fire leaves of the ground, and of what stands on it.
#include "engine/picture/Renderer.h"
#include "game/elements/fire/ground/BurntPropRetirer.h"
#include "game/elements/fire/ground/FlammableGround.h"
#include "game/elements/fire/ground/GroundFireSpots.h"
#include "game/things/TrashCanIgnition.h"
#include "tests/game/gimmicks/GimmickStage.h"

namespace Doduva {
namespace {

// Each test starts from the level and rules of the stage it inherits. Grass added here burns for
// one second, and the waits in the tests are measured against that.
struct GroundFireTest : GimmickStage {
  Bola::GrassBurnable& AddGrass(Vec3 at) {
    auto& grass = AddObject("Grass", at).Add<Bola::GrassBurnable>();
    grass.burnSeconds = 1;
    return grass;
  }
  // The mark prefab and the ground's renderer are handed over before Pass runs the first frames,
  // so the component has both when it starts working.
  FlammableGround& AddGround() {  // 60 × 60 m
    auto& mark = (new SceneObject("Mark"))->Add<Bola::GroundScorchMark>();
    SceneObject& ground = Instantiate(*Assets::Template("Props/Ground"), &level);
    auto& flammable = AddObject("FlammableGround").Add<FlammableGround>();
    flammable.markPrefab = &mark;
    flammable.grounds = {ground.Get<Renderer>()};
    Pass(0.05f);
    return flammable;
  }
  // Reports a burning spot straight through the static hook, so a test can place fire without
  // grass and its burn time.
  static void Burn(Vec3 at) { (*Bola::GroundFireSpots::FireSpotPlaced)(at); }
};

TEST_F(GroundFireTest, FiresScorchTheGroundAndTheOldestMarksGoFirst) {
  AddGround();
  Burn(Zero);
  // The feature key is set only after this check, so the same burn must leave nothing here.
  EXPECT_FALSE(level.InChildren<Bola::GroundScorchMark>()) << "the level doesn't have it";

  rules.levelFeatureKeys = {"FlammableGround"};
  const FlammableGround& ground = AddGround();
  const struct {
    Vec3 at;
    // A running total after the case, not the number it adds.
    int marks;
  } cases[] = {{{30.2f, 0, 0}, 1}, {{30.3f, 0, 0}, 1}, {{0, 1.5f, 0}, 1}, {{1, 0.2f, 0}, 2}};
  for (const auto& one : cases) {
    Burn(one.at);
    EXPECT_EQ(ground.MarkCount(), one.marks) << one.at.x << ", " << one.at.y;
  }
  AddGrass({4, 0.4f, 4}).RequestIgnite(ElementOf(Kind::Fire));
  const auto* ofGrass = level.AllInChildren<Bola::GroundScorchMark>().back();
  EXPECT_NEAR(ofGrass->Owner().Position().y, 0.01f, 1e-4f) << "on the ground, not in the air";
  EXPECT_NEAR(ofGrass->Radius(), 1.3f, 1e-4f);
  EXPECT_EQ(ofGrass->Reveal01(), 0);
  Pass(1.3f);
  EXPECT_EQ(ofGrass->Reveal01(), 1);

  Ref<const Bola::GroundScorchMark> first = level.InChildren<Bola::GroundScorchMark>();
  // Two marks from the cases, one from the grass and fourteen here make 17. Only 16 are kept, so
  // the first must go.
  for (int i = 0; i < 14; ++i) Burn({static_cast<float>(i), 0, 2});
  Pass(0.05f);
  EXPECT_EQ(ground.MarkCount(), 16);
  EXPECT_FALSE(first);
}

TEST_F(GroundFireTest, ABinBurstsWhenRubbishBurnsBesideIt) {
  // The bins stand 2.1 m and 2.4 m from the fire, so its reach must end between the two.
  auto& near = Instantiate(*Assets::Template("Props/FlammableTrashCan"), {2.1f, 0, 0}, Quat(), &level);
  auto& far = Instantiate(*Assets::Template("Props/FlammableTrashCan"), {-2.4f, 0, 0}, Quat(), &level);
  Pass(0.5f);
  AddGrass(Zero).RequestIgnite(ElementOf(Kind::Fire));
  Pass(0.4f);
  EXPECT_TRUE(near.Get<Bola::TrashCanBurst>()->HasBurst());
  EXPECT_FALSE(far.Get<Bola::TrashCanBurst>()->HasBurst());
}

TEST_F(GroundFireTest, WhatBurnsAwayIsNoTargetAnyMoreUnlessWaterSavesIt) {
  for (const bool isDoused : {false, true}) {
    auto& grass = AddGrass({isDoused ? 9.0f : 0.0f, 0, 0});
    SceneObject& chair = AddObject("Chair", grass.Owner().Position());
    chair.Add<BoxCollider>();
    const auto& prop = chair.Add<Bola::BindableProp>();
    grass.Owner().Add<BurntPropRetirer>().props = {&chair};
    grass.RequestIgnite(ElementOf(Kind::Fire));
    Pass(0.5f);
    EXPECT_TRUE(prop.AcceptsWrap());
    // The water comes halfway through the one-second burn. The next wait ends at 1.5 s, when
    // undoused grass has burnt out and its prop is retired.
    if (isDoused) grass.ExtinguishByWater();
    Pass(1);
    EXPECT_EQ(prop.AcceptsWrap(), isDoused);
    EXPECT_EQ(chair.Get<Collider>()->IsEnabled(), isDoused);
  }
}

}  // namespace
}  // namespace Doduva
