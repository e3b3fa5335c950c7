// Long sequences: what they wait for, and what ends them.
#include "engine/core/Time.h"
#include "tests/engine/core/Telling.h"

using namespace Engine;

namespace {

// Runs coroutines on components and checks in which frame they go on. Start runs a routine at once
// up to its first wait, and World::Frame carries it further. A routine belongs to the component it
// was called on: it ends when that is destroyed or its object becomes inactive, though not when
// the component is merely disabled. Whoever waits for it goes on in any of these cases, even if it
// failed.
class RoutineTest : public SceneTest {};

struct Guard {  // tells that a routine's memory was given back
  std::string name;
  // A Guard is a local of the routine, so this runs when the routine returns or throws, and also
  // when its frame is destroyed in the middle of a wait.
  ~Guard() { told.push_back(name + " freed"); }
};

struct Player : Component {
  bool isOpen = false;

  Routine Waits() {
    told.push_back("begin");
    co_await NextFrame();
    told.push_back("frame");
    co_await Seconds(0.1f);
    told.push_back("seconds");
    co_await RealSeconds(0.1f);
    told.push_back("real seconds");
    co_await Until([this] { return isOpen; });
    told.push_back("open");
    co_await Until([this] { return isOpen; });  // is so already
    told.push_back("still open");
    // Even a wait of 0 lasts until the next frame, unlike an Until whose condition holds already.
    co_await Seconds(0);
    told.push_back("end");
  }
  // The name is taken by value, so it lives in the coroutine's own frame across the waits.
  Routine Inner(std::string name, int frames, bool fails = false) {
    const Guard guard{name};
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    if (fails) throw std::runtime_error(name + " failed");
    told.push_back(name);
  }
  Routine Outer() {
    co_await Inner("at once", 0);
    co_await Inner("one frame", 1);
    co_await Inner("bad", 1, true);
    co_await Nested(3);
    told.push_back("end");
  }
  Routine Nested(int depth) {
    if (depth > 0) co_await Nested(depth - 1);
    told.push_back(std::to_string(depth));
  }
  Routine WaitsFor(Player* other) {
    co_await other->Inner("other", 5);
    told.push_back("went on");
  }
  Routine ForEver() {
    const Guard guard{"ever"};
    for (;;) co_await NextFrame();
  }
};

TEST_F(RoutineTest, WaitsForFramesTimeAndConditions) {
  auto& player = Make("A").Add<Player>();
  const RoutineHandle handle = player.Start(player.Waits());
  EXPECT_EQ(Told(), Texts{"begin"});
  Time::SetScale(0.5f);
  const auto framesUntil = [&](const char* what) {
    int frames = 0;
    while (Told() != Texts{what} && frames < 100) ++frames, World::Frame(0.02f);
    return frames;
  };
  EXPECT_EQ(framesUntil("frame"), 1);
  // At scale 0.5 a frame brings 0.01 of game time, so 0.1 takes 10 frames. Real time is not scaled
  // and takes 5.
  EXPECT_EQ(framesUntil("seconds"), 10);
  EXPECT_EQ(framesUntil("real seconds"), 5);
  World::Frame(0.02f);
  player.isOpen = true;
  World::Frame(0.02f);
  EXPECT_EQ(Told(), (Texts{"open", "still open"}));
  EXPECT_TRUE(handle.IsRunning());
  EXPECT_EQ(framesUntil("end"), 1);
  EXPECT_FALSE(handle.IsRunning());
}

TEST_F(RoutineTest, GoesOnWhenTheOneItWaitsForHasEndedOrFailed) {
  auto& player = Make("A").Add<Player>();
  player.Start(player.Outer());
  EXPECT_EQ(Told(), (Texts{"at once", "at once freed"}));
  World::Frame(0);
  EXPECT_EQ(Told(), (Texts{"one frame", "one frame freed"}));
  World::Frame(0);
  // "bad" itself is missing, since the exception comes before that line. Nested never waits, so
  // all its depths and the end of Outer fall into the same frame.
  EXPECT_EQ(Told(), (Texts{"bad freed", "0", "1", "2", "3", "end"}));
  EXPECT_EQ(Logged(), Texts{"bad failed (A, Player)"});
}

TEST_F(RoutineTest, EndsWithItsObjectNotWithDisabling) {
  auto &a = Make("A"), &below = Make("B", &a);
  auto& player = below.Add<Player>();
  RoutineHandle handle = player.Start(player.ForEver());
  player.SetEnabled(false);
  World::Frame(0);
  EXPECT_TRUE(handle.IsRunning());
  a.SetActive(false);
  // Switching off a parent ends the routine at once, and switching it on again does not bring the
  // routine back.
  EXPECT_FALSE(handle.IsRunning());
  EXPECT_EQ(Told(), Texts{"ever freed"});
  a.SetActive(true);
  World::Frame(0);

  handle = player.Start(player.ForEver());
  DestroyNow(&player);
  EXPECT_FALSE(handle.IsRunning());
  EXPECT_EQ(Told(), Texts{"ever freed"});
  // The routine is over already, so this must do nothing.
  handle.Stop();

  a.SetActive(false);
  auto& hidden = below.Add<Player>();
  // On an inactive object the routine does not even reach "begin"; the attempt leaves one line in
  // the log.
  EXPECT_FALSE(hidden.Start(hidden.Waits()).IsRunning());
  EXPECT_EQ(Told(), Texts{});
  EXPECT_EQ(Logged().size(), 1u);
}

TEST_F(RoutineTest, OutlivesTheObjectThatItWaitsFor) {
  auto &a = Make("A").Add<Player>(), &b = Make("B").Add<Player>();
  a.Start(a.WaitsFor(&b));
  World::Frame(0);
  Destroy(&b.Owner());
  World::Frame(0);
  // Inner was called on b and ends with it, before it could tell "other". The waiting routine of a
  // goes on one frame later.
  EXPECT_EQ(Told(), Texts{"other freed"});
  World::Frame(0);
  EXPECT_EQ(Told(), Texts{"went on"});
}

struct Patient : Component {
  Routine WaitsForEndOf(RoutineHandle other) {
    co_await Ended(std::move(other));
    told.push_back("it is over");
  }
};

TEST_F(RoutineTest, GoesOnWhenTheOneItWaitsForIsStopped) {
  auto& player = Make("A").Add<Player>();
  auto& patient = Make("B").Add<Patient>();
  RoutineHandle other = player.Start(player.ForEver());
  patient.Start(patient.WaitsForEndOf(other));
  World::Frame(0);
  EXPECT_EQ(Told(), Texts{});
  other.Stop();
  World::Frame(0);
  EXPECT_EQ(Told(), (Texts{"ever freed", "it is over"}));
}

struct Suicidal : Component {
  RoutineHandle handle;
  Routine Ends(bool byHandle) {
    const Guard guard{"own"};
    // Besides testing a later frame, this wait lets Start return first, so that the handle is set
    // before the routine uses it.
    co_await NextFrame();
    if (byHandle)
      handle.Stop();
    else
      DestroyNow(&Owner());
    // Ending itself cannot cut off running code: the routine goes on to the next co_await, and its
    // frame is freed only there.
    told.push_back("goes on to its next wait");
    co_await NextFrame();
    told.push_back("never");
  }
};

TEST_F(RoutineTest, MayEndItself) {
  for (const bool byHandle : {true, false}) {
    auto& suicidal = Make("A").Add<Suicidal>();
    suicidal.handle = suicidal.Start(suicidal.Ends(byHandle));
    for (int i = 0; i < 3; ++i) World::Frame(0);
    EXPECT_EQ(Told(), (Texts{"goes on to its next wait", "own freed"}));
  }
}

struct Careful : Component {
  Routine Tries() {
    try {
      // Answers false when first asked, during Start, and throws when asked again in the next
      // frame. The exception comes out of the co_await, so the routine can catch it itself.
      co_await Until([asked = 0]() mutable { return ++asked > 1 ? throw std::runtime_error("gone") : false; });
    } catch (const std::runtime_error& error) {
      told.push_back(error.what());
    }
  }
};

TEST_F(RoutineTest, ConditionsMayThrowAndCallsCanBeDelayed) {
  auto& careful = Make("A").Add<Careful>();
  careful.Start(careful.Tries());
  World::Frame(0);
  EXPECT_EQ(Told(), Texts{"gone"});
  careful.After(0.04f, [] { told.push_back("later"); });
  // A delayed call has a handle like any routine, and stopping it in time cancels the call.
  careful.After(0.04f, [] { told.push_back("never"); }).Stop();
  World::Frame(0.02f);
  EXPECT_EQ(Told(), Texts{});
  World::Frame(0.02f);
  EXPECT_EQ(Told(), Texts{"later"});
}

}  // namespace
