// A level that is set aside in the middle of everything, and taken up again.
#include "engine/core/Event.h"
#include "engine/core/PerRun.h"
#include "engine/core/Tween.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

// Sets a level aside, lets another world run meanwhile, takes the level up again and checks that
// it goes on where it stopped. Busy counts the frames, signals, finished timers and switches that
// reach it, so that a call at the wrong time shows in a number. The fixture puts one Busy on a
// level object, and what a test hangs below that object is set aside with it. The order is the
// same throughout: build, step, SetAside, step or change things, TakeUp, step again.
struct Busy final : Component {
  int frames = 0, heard = 0, done = 0, switches = 0;
  void OnFrame() override { ++frames; }
  void OnEnable() override { ++switches; }
  void OnDisable() override { ++switches; }
};

struct AsideTest : Stage {
  void SetUp() override {
    Stage::SetUp();
    level = &Thing(Zero);
    busy = &level->Add<Busy>();
    // Being added has already counted as one switch; the tests want only those that come later.
    busy->switches = 0;
  }
  Rigidbody& Dropped(Vec3 at, SceneObject* parent) {
    Rigidbody& ball = Ball(at);
    ball.Owner().SetParent(parent);
    return ball;
  }

  SceneObject* level = nullptr;
  Busy* busy = nullptr;
};

TEST_F(AsideTest, GoesOnAsIfNoTimeHadPassed) {
  Event<> signal;
  signal.Add(busy, [this] { ++busy->heard; });
  busy->After(0.5f, [this] { ++busy->done; });
  Tween::LocalMove(Thing(Zero, level), Right, {.seconds = 0.5f, .ended = [this] { ++busy->done; }});
  SceneObject& brief = Thing(Zero, level);
  const Ref<SceneObject> waste = &Thing(Zero, level);
  Destroy(&brief, 0.5f);
  const Ref<SceneObject> briefly = &brief;
  // Ten steps of 0.02 s use up 0.2 s of the 0.5 s timers. The 100 frames aside must not count, so
  // 13 steps more make 0.46 s and leave them pending, and another 4 make 0.54 s and end them.
  Steps(10);
  Destroy(waste.get());
  SetAside(*level);
  const int frames = busy->frames;

  for (int i = 0; i < 100; ++i) {
    signal();
    World::Frame(Step);
  }
  EXPECT_EQ(FindFirst<Busy>(), nullptr);
  EXPECT_TRUE(waste) << "it ends in its own time";
  EXPECT_EQ(std::tuple(busy->frames, busy->heard, busy->done, busy->switches), std::tuple(frames, 0, 0, 0));

  TakeUp(*level);
  signal();
  Steps(13);
  EXPECT_FALSE(waste);
  EXPECT_TRUE(briefly);
  EXPECT_EQ(std::tuple(busy->frames, busy->heard, busy->done, busy->switches), std::tuple(frames + 13, 1, 0, 0));
  Steps(4);
  EXPECT_EQ(busy->done, 2);
  EXPECT_FALSE(briefly);
}

TEST_F(AsideTest, BodiesKeepTheirMotionAndMeetNothingElse) {
  const auto fall = [this](bool isInterrupted) {
    // Both runs start from an empty world with the same bodies, so their results may be compared
    // for exact equality.
    World::Reset();
    level = &Thing(Zero);
    Floor().Owner().SetParent(level);
    Rigidbody& ball = Dropped({0, 3, 0}, level);
    Rigidbody& lying = Dropped({4, 0.5f, 0}, level);
    auto& witness = lying.Owner().Add<Witness>();
    Steps(20);
    if (isInterrupted) {
      SetAside(*level);
      Rigidbody& other = Ball({0, 0, 0});
      Steps(50);
      EXPECT_LT(other.Owner().Position().y, -3) << "no floor, and nobody in its way";
      // Gone before the level returns, so that it can't meet the level's bodies and disturb the
      // comparison.
      DestroyNow(&other.Owner());
      TakeUp(*level);
    }
    EXPECT_EQ(witness.begins.size(), 1u);
    Steps(15);
    EXPECT_EQ(witness.begins.size(), 1u) << "it has lain there all the time";
    EXPECT_TRUE(witness.ends.empty());
    return ball.Owner().Position();
  };
  const Vec3 expected = fall(false), actual = fall(true);
  EXPECT_EQ(expected, actual);
}

TEST_F(AsideTest, WhatIsDoomedEndsInTheWorldThatItStandsIn) {
  Rigidbody& before = Ball({0, 3, 0});
  Steps(2);
  Destroy(&before.Owner());
  SetAside(*level);
  Rigidbody& meanwhile = Ball({0, 3, 0});
  Steps(2);
  const Ref<SceneObject> gone = &meanwhile.Owner();
  Destroy(gone.get());
  TakeUp(*level);
  EXPECT_FALSE(gone);
  Ball({0, 3, 0});
  Steps(2);
}

TEST_F(AsideTest, BodiesTakeOrdersMeanwhile) {
  Rigidbody& ball = Dropped({0, 3, 0}, level);
  Rigidbody& held = Dropped({2, 3, 0}, level);
  Rigidbody& big = Dropped({4, 3, 0}, level);
  held.SetKinematic(true);
  Rigidbody& outside = Ball({-2, 3, 0});  // of the level, but of its world
  Steps(2);
  SetAside(*level);
  Rigidbody& other = Ball({0, 0, 0});
  Steps(2);
  DestroyNow(&outside.Owner());
  ball.SetKinematic(true);
  ball.SetPosition({0, 5, 0});
  held.SetKinematic(false);
  // The ray 0.9 above its centre, at the end, hits only with the new radius of 1; the old one was
  // 0.5.
  big.Owner().Get<SphereCollider>()->SetRadius(1);
  Steps(2);
  // The ball was just put at this very place, but in the world aside, so a ray through the world
  // in play must miss it.
  EXPECT_FALSE(Physics::Ray({0, 5, -3}, Forward, 5));
  DestroyNow(&other.Owner());
  TakeUp(*level);
  Steps(10);
  EXPECT_TRUE(Physics::Ray({0, 5.4f, -3}, Forward, 5));
  EXPECT_LT(held.Position().y, 2.95f);
  EXPECT_TRUE(Physics::Ray({4, big.Position().y + 0.9f, -3}, Forward, 5));
}

TEST_F(AsideTest, WhatIsSwitchedOrDestroyedMeanwhileIsToldInItsOwnWorld) {
  Rigidbody& ball = Dropped({0, 3, 0}, level);
  auto& off = Thing(Zero, level);
  auto& busyToo = off.Add<Busy>();
  Steps(2);
  SetAside(*level);
  Steps(2);
  off.SetActive(false);
  // The 1 is from being added. OnDisable waits for TakeUp, which then makes it 2.
  EXPECT_EQ(busyToo.switches, 1);
  DestroyNow(&ball.Owner());
  Steps(2);
  TakeUp(*level);
  EXPECT_EQ(busyToo.switches, 2);
  Steps(2);

  Dropped({0, 3, 0}, level);
  Steps(2);
  SetAside(*level);
  Ball({0, 3, 0});
  Steps(2);
  World::Reset();  // with one world in play and one aside
  Ball({0, 3, 0});
  Steps(2);
}

}  // namespace
}  // namespace Engine
