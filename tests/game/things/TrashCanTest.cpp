// Dustbins that spit out what is in them, and litter that sticks to people.
#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "game/levels/Level.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/TrashCanBurst.h"
#include "game/things/TrashCling.h"
#include "game/things/explosive/BindExplosive.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva::Bola {
namespace {

// Each test gets a fresh can in the air with no floor below. Contacts are made up and handed over
// directly, so speed and impulse can be chosen apart from each other.
struct TrashCanTest : testing::Test, NewWorld {
  SceneObject& level = *new SceneObject("Level");
  TrashCanBurst& can =
      *Instantiate(*Assets::Template("Props/TrashCan"), {0, 5, 0}, Quat(), &level).Get<TrashCanBurst>();

  Rigidbody& BodyOf(const char* name) const { return *level.Descendant(name)->Get<Rigidbody>(); }
  static Contact Blow(float speed, float impulse) { return {.relativeVelocity = {0, 0, speed}, .impulse = impulse}; }
};

TEST_F(TrashCanTest, OnlyAHardBlowBurstsItOnceItHasSettled) {
  // The same blow of 5 m/s and impulse 9 is tried three times. It bursts the can only when the can
  // has settled and no rope has pulled on it just before.
  can.OnContactBegin(Blow(5, 9));
  EXPECT_FALSE(can.HasBurst()) << "still settling";
  Pass(1.6f);
  // Both limits must be passed: the first blow is strong but too slow, the second fast but too
  // weak.
  can.OnContactBegin(Blow(1.5f, 40));
  can.OnContactBegin(Blow(5, 6));
  can.Owner().Get<BindableProp>()->OnBindProgress(0.4f);
  can.OnContactBegin(Blow(5, 9));
  EXPECT_FALSE(can.HasBurst()) << "pulled against others by the rope that winds";
  // The protection by bind progress runs out within 0.2 s.
  Pass(0.2f);
  can.OnContactBegin(Blow(5, 9));
  EXPECT_TRUE(can.HasBurst());
}

TEST_F(TrashCanTest, ABoundCanThrowsItsLidFastestAndKeepsNothing) {
  auto& prop = *can.Owner().Get<BindableProp>();
  prop.OnBindStarted(Zero, Zero);
  EXPECT_FALSE(can.HasBurst());
  prop.OnBindReactionCue();
  ASSERT_TRUE(can.HasBurst());
  EXPECT_FALSE(can.Owner().Child("Contents"));
  // The lid is looked up below the level, as the can's Contents child is gone after the burst.
  const Rigidbody& lid = BodyOf("Lid");
  EXPECT_NEAR(lid.Mass(), 1.2f, 1e-4f);
  const float speed = Length(lid.Velocity());
  EXPECT_GE(speed, 6.29f);
  EXPECT_LE(speed, 10.51f);
  EXPECT_GT(lid.Velocity().y, 4);
  EXPECT_NEAR(BodyOf("Pizza").Mass(), 0.25f, 1e-4f);
  EXPECT_TRUE(level.Descendant("Pizza")->Get<Renderer>()->IsVisible());

  // A second burst must change nothing. No frame runs in between, so the speed can be compared
  // exactly.
  can.Burst("again");
  EXPECT_EQ(Length(lid.Velocity()), speed);
  Pass(0.5f);
  EXPECT_GT(level.Descendant("Lid")->Position().y, can.Owner().Position().y + 1.5f);
}

TEST_F(TrashCanTest, LitterSticksToPeopleOnlyWhileItFlies) {
  // The numbers in the call are the least age, 0.08 s, and the least speed, 1.2 m/s. Litter 0.05 s
  // old is too young, 1 m/s too slow, and 7 s lies past a window of 6 s. A window of 0 sets no
  // limit, so 70 s still sticks. Litter that isn't live doesn't stick.
  const struct {
    bool live;
    float age, window, speed;
    bool sticks;
  } cases[] = {{true, 0, 6, 5, false}, {true, 0.05f, 6, 5, false}, {true, 2, 6, 1.5f, true}, {true, 2, 6, 1, false},
               {true, 7, 6, 5, false}, {true, 70, 0, 5, true},     {false, 2, 6, 5, false}};
  for (const auto& one : cases)
    EXPECT_EQ(TrashCling::ShouldStick(one.live, one.age, 0.08f, one.window, one.speed, 1.2f), one.sticks)
        << one.age << " s, " << one.speed << " m/s";

  auto& person = *new SceneObject("Person", &level);
  person.Add<RagdollBindable>();
  auto& chest = *new SceneObject("Chest", &person);
  auto& skin = chest.Add<BoxCollider>();
  can.Burst("test");
  auto& pizza = *level.Descendant("Pizza");
  auto& cling = *pizza.Get<TrashCling>();
  Contact hit{.other = &skin, .relativeVelocity = {0, 0, 3}};
  cling.OnContactBegin(hit);
  EXPECT_FALSE(cling.IsStuck()) << "all litter still lies in each other";
  Pass(0.2f);
  Contact litter = hit;
  // The same blow against other litter, so that just the thing it met can make the difference.
  litter.other = level.Descendant("Sock")->Get<Collider>();
  cling.OnContactBegin(litter);
  EXPECT_FALSE(cling.IsStuck());
  cling.OnContactBegin(hit);
  EXPECT_TRUE(cling.IsStuck());
  // It hangs on the bone whose collider it met, not on the person's root, and so follows that
  // limb.
  EXPECT_EQ(pizza.Parent(), &chest);
  chest.SetPosition({50, 0, 0});
  Pass(0.2f);
  EXPECT_GT(pizza.Position().x, 40) << "goes where its owner goes";
}

TEST_F(TrashCanTest, WhatHasGoneOffIsNotAimedAtWhereALevelSaysSo) {
  for (const bool isOn : {false, true}) {
    auto& place = *new SceneObject("Place");
    if (isOn) place.Add<Level>().levelFeatureKeys = {"ConsumedPropUntarget"};
    auto& barrel =
        *Instantiate(*Assets::Template("Props/ExplosiveBarrel"), {20, 0, 0}, Quat(), &place).Get<BindExplosive>();
    // With the model left standing, the level's key alone decides whether ropes may still aim at
    // the barrel.
    barrel.hidesModel = false;
    barrel.TryDetonateNow();
    EXPECT_EQ(barrel.Owner().Get<BindableProp>()->AcceptsWrap(), !isOn);
  }
}

}  // namespace
}  // namespace Doduva::Bola
