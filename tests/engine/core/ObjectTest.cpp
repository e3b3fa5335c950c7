// References, ids and events.
#include <set>
#include <unordered_set>

#include "engine/core/PerRun.h"
#include "tests/engine/core/Telling.h"

using namespace Engine;

namespace {

// Covers what lets objects be referred to without owning them. A Ref reads null once its target is
// gone but keeps the id, which is what it is compared and looked up by. Events drop the handlers
// of an owner that is destroyed, and they bear being changed while they are raised. World::Reset
// begins a new run, in which ids repeat and PerRun values are back at their first state.
class ObjectTest : public SceneTest {};

struct IBell {
  virtual ~IBell() = default;
  virtual int Ring() = 0;
};
struct Padding {
  virtual ~Padding() = default;
  int padding[3] = {};
};
// Padding stands between the other two bases, so the IBell part lies well away from the start of
// the object and a Ref<IBell> cannot simply reuse the address of the Bell.
struct Bell : Component, Padding, IBell {
  int rung = 0;
  int Ring() override { return ++rung; }
};

TEST_F(ObjectTest, ReferencesOfEveryKindReadNullOnceTheTargetIsGone) {
  auto& bell = Make("A").Add<Bell>();
  const int id = bell.Id();
  const Ref<Bell> own(&bell);
  const Ref<IBell> contract(&bell);
  const Ref<Component> base = own;
  std::vector<Ref<IBell>> list{&bell, nullptr};
  std::map<Ref<Bell>, int> map{{&bell, 7}};
  std::unordered_set<Ref<IBell>> set{&bell};
  EXPECT_EQ(contract->Ring(), 1);
  EXPECT_TRUE(own == &bell && base.get() == &bell);
  Destroy(&bell.Owner());
  World::Frame(0);
  Make("B").Add<Bell>();  // may take the same memory
  EXPECT_FALSE(own || contract || base || list[0]);
  EXPECT_TRUE(own == nullptr && contract == nullptr);
  EXPECT_EQ(map.at(own), 7);  // still a key of its own
  EXPECT_TRUE(set.contains(contract));
  EXPECT_EQ(own.Id(), id);
  EXPECT_EQ(Ref<Component>(own).Id(), id);
  // Both read null, but the one that once had a target still differs from the one that never had
  // any.
  EXPECT_FALSE(own == Ref<Bell>());
}

TEST_F(ObjectTest, IdsAreScatteredAndNeverUsedAgain) {
  std::set<int> ids, lowHalves;
  for (int i = 0; i < 2000; ++i) {
    auto& object = Make("A");
    ids.insert(object.Id());
    lowHalves.insert(object.Id() & 0xffff);
    DestroyNow(&object);
    if (i % 100 == 0) World::Frame(0);
  }
  EXPECT_EQ(ids.size(), 2000u);
  EXPECT_FALSE(ids.contains(0));
  // Even 2000 random picks out of 65536 low halves would repeat about 30 times, so the limit
  // leaves room for that.
  EXPECT_GT(lowHalves.size(), 1900u);
  World::Reset();
  EXPECT_TRUE(ids.contains(Make("A").Id()));  // a new run repeats the last one
}

struct Listener : Component {
  int heard = 0;
  void Hear(int value) { heard += value; }
  void HearNothing() { heard += 100; }
};

TEST_F(ObjectTest, EventsCallInOrderAndEndWithTheirOwners) {
  Event<int> event;
  auto& listener = Make("A").Add<Listener>();
  std::string calls;
  event.Add(&listener, &Listener::Hear);
  // A handler may leave out the event's value: Hear adds 5 and HearNothing 100, which makes 105.
  event.Add(&listener, &Listener::HearNothing);
  event.Add([&](int) { calls += 'a'; });
  event.Add(&listener, [&] { calls += 'b'; });
  event(5);
  EXPECT_EQ(listener.heard, 105);
  EXPECT_EQ(calls, "ab");
  // Takes off all three handlers of this owner, the lambda included. The one without an owner
  // stays.
  event.Remove(&listener);
  event.Add(&listener, &Listener::Hear);
  event(5);
  EXPECT_EQ(listener.heard, 110);
  EXPECT_EQ(calls, "aba");
  DestroyNow(&listener);
  event(5);
  EXPECT_EQ(listener.heard, 110);
}

TEST_F(ObjectTest, HandlersMayDoAnythingToTheirEvent) {
  auto event = std::make_unique<Event<>>();
  auto &a = Make("A").Add<Listener>(), &b = Make("B").Add<Listener>();
  std::string calls;
  event->Add(&a, [&] {
    calls += 'a';
    event->Remove(&a);
    event->Remove(&b);
    event->Add([&] { calls += 'd'; });
    // Raised within the first call, after "a": the inner raise calls c and d. Back in the outer
    // one, b is gone and d came too late for it, so only c follows.
    if (calls.size() == 1) (*event)();
  });
  event->Add(&b, [&] { calls += 'b'; });
  event->Add([&] { calls += 'c'; });
  (*event)();
  EXPECT_EQ(calls, "acdc");  // raised again inside the first handler, where the added one already counts
  event->Clear();
  // The event dies within its own raise, and the handler behind this one is still called.
  event->Add([&] { event.reset(); });
  event->Add([&] { calls += 'e'; });
  (*event)();
  EXPECT_EQ(calls, "acdce");
}

PerRun<std::vector<Ref<Component>>> all;
PerRun<int> count(3);
int installed = 0;
const AfterFirstScene install([] { ++installed; });

TEST_F(ObjectTest, StaticsOfARunStartAfresh) {
  all->push_back(nullptr);
  *count = 5;
  installed = 0;
  World::Frame(0);
  EXPECT_EQ(installed, 0);
  // A frame in an empty world did not run the installer. With an object there, it has run before
  // the first start.
  Make("A").Add<Plain>().then["start"] = [] { EXPECT_EQ(installed, 1); };
  World::Frame(0);
  World::Frame(0);
  EXPECT_EQ(installed, 1);
  World::Reset();
  EXPECT_TRUE(all->empty());
  EXPECT_EQ(*count, 3);
}

}  // namespace
