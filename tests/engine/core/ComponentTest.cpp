// When components are called: creation, enabling, phases, destruction.
#include "engine/core/Time.h"
#include "tests/engine/core/Telling.h"

using namespace Engine;

namespace {

class ComponentTest : public SceneTest {};

TEST_F(ComponentTest, LivesFromAddToDestroy) {
  auto& object = Make("A");
  auto& teller = object.Add<Plain>();
  EXPECT_EQ(Told(), (Texts{"A create", "A enable"}));
  World::Frame(0.02f);
  EXPECT_EQ(Told(), (Texts{"A start", "A step", "A frame", "A late"}));
  teller.SetEnabled(false);
  World::Frame(0.02f);
  EXPECT_EQ(Told(), (Texts{"A disable"}));
  teller.SetEnabled(true);
  // Too short for a step to fall due, and start is not repeated after enabling again, so only
  // frame and late remain.
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A enable", "A frame", "A late"}));
  Destroy(&object);
  EXPECT_EQ(Told(), Texts{});
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A frame", "A late", "A disable", "A destroy"}));
  EXPECT_TRUE(World::Roots().empty());
}

TEST_F(ComponentTest, EveryPhaseRunsByOrderThenByCreation) {
  auto &a = Make("A"), &b = Make("B", &a), &c = Make("C");
  a.SetActive(false);
  a.Add<Plain>();
  b.Add<Early>();
  c.Add<Plain>();
  Told();
  // Early goes before Plain, so B comes first although it is the child. C was created when it got
  // its component and A only now, so C goes before A below, although A was made first.
  a.SetActive(true);
  EXPECT_EQ(Told(), (Texts{"B create", "B enable", "A create", "A enable"}));
  World::Frame(0.02f);
  EXPECT_EQ(Told(), (Texts{"B start", "C start", "A start", "B step", "C step", "A step", "B frame", "C frame",
                           "A frame", "B late", "C late", "A late"}));
  c.Get<Plain>()->SetEnabled(false);
  c.Get<Plain>()->SetEnabled(true);  // keeps its place
  Told();
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"B frame", "C frame", "A frame", "B late", "C late", "A late"}));
}

TEST_F(ComponentTest, InactiveObjectsWaitWithEverything) {
  auto &hidden = Make("Hidden"), &object = Make("A", &hidden);
  hidden.SetActive(false);
  auto& disabled = object.Add<Plain>();
  disabled.SetEnabled(false);
  object.Add<Early>();
  World::Frame(0.02f);
  EXPECT_EQ(Told(), Texts{});
  // Waking the tree creates both components but enables only the Early one. The Plain one gets its
  // enable from its own SetEnabled(true) and its start in the frame after that.
  hidden.SetActive(true);
  EXPECT_EQ(Told(), (Texts{"A create", "A enable", "A create"}));  // the disabled one is created with the rest
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A start", "A frame", "A late"}));
  disabled.SetEnabled(true);
  EXPECT_EQ(Told(), Texts{"A enable"});
  hidden.SetActive(false);
  EXPECT_EQ(Told(), (Texts{"A disable", "A disable"}));
  hidden.SetActive(true);
  EXPECT_EQ(Told(), (Texts{"A enable", "A enable"}));
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A start", "A frame", "A frame", "A late", "A late"}));  // a start comes once
}

class SwitchesItselfOff : public Plain {
 public:
  void OnCreate() override {
    Plain::OnCreate();
    // Switched off this early, the component gets neither enable nor disable from Add. The one
    // enable in the test comes from the SetEnabled(true) behind it.
    SetEnabled(false);
  }
};

TEST_F(ComponentTest, MaySwitchItselfOffInAnyCallback) {
  auto& object = Make("A");
  object.Add<SwitchesItselfOff>().SetEnabled(true);
  EXPECT_EQ(Told(), (Texts{"A create", "A enable"}));
  auto& inStart = Make("B").Add<Plain>();
  inStart.then["start"] = [&] { inStart.SetEnabled(false); };
  auto& inFrame = Make("C").Add<Plain>();
  // C drops out within its frame call and misses only late. B, switched off in its start, gets
  // neither frame nor late.
  inFrame.then["frame"] = [&] { inFrame.Owner().SetActive(false); };
  Told();
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A start", "B start", "B disable", "C start", "A frame", "C frame", "C disable", "A late"}));
}

TEST_F(ComponentTest, WhatAppearsDuringAFrameIsCompleteInIt) {
  auto& maker = Make("A").Add<Plain>();
  maker.then["frame"] = [] { Make("B").Add<Plain>(); };
  // The Late component starts before the frame phase and gets both calls. B, made during that
  // phase, starts only after it, so it gets late but no frame.
  maker.then["start"] = [&] { maker.Owner().Add<Late>(); };
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A create", "A enable", "A start", "A create", "A enable", "A start", "A frame", "B create",
                           "B enable", "A frame", "B start", "A late", "B late", "A late"}));
}

TEST_F(ComponentTest, ReferencesEndFirstAndChildrenCanBeSaved) {
  auto &object = Make("A"), &child = Make("B", &object), &saved = Make("C", &object), &refuge = Make("D");
  auto& teller = object.Add<Plain>();
  child.Add<Plain>();
  saved.Add<Plain>();
  const Ref<SceneObject> toObject(&object), toSaved(&saved), toChild(&child);
  const Ref<Component> toTeller(&teller);
  int checked = 0;
  // Runs in disable and again in destroy: by then references to the object and its component read
  // null, while the children are still whole.
  const auto check = [&] {
    EXPECT_FALSE(toObject || toTeller);
    EXPECT_TRUE(toSaved && toChild);
    ++checked;
  };
  teller.then["disable"] = check;
  teller.then["destroy"] = [&] {
    check();
    EXPECT_EQ(teller.Owner().Children().size(), 2u);
    // The components of A end before its children do, so a child moved away here escapes: C gets
    // neither disable nor destroy.
    saved.SetParent(&refuge);
  };
  Told();
  Destroy(&object);
  EXPECT_TRUE(toObject);
  World::Frame(0);
  EXPECT_EQ(checked, 2);
  EXPECT_EQ(Told(), (Texts{"A start", "B start", "C start", "A frame", "B frame", "C frame", "A late", "B late",
                           "C late", "A disable", "A destroy", "B disable", "B destroy"}));
  EXPECT_TRUE(toSaved && saved.IsActiveInScene());
  EXPECT_FALSE(toChild);
}

TEST_F(ComponentTest, DestructionLeavesNothingBehind) {
  auto &level = Make("Level"), &person = Make("Person", &level), &flame = Make("Flame", &person);
  const Ref<SceneObject> toFlame(&flame);
  person.Add<Plain>().then["destroy"] = [&] {  // saves into what is being destroyed itself
    flame.SetParent(&level);
    Make("Ash", &level).Add<Plain>();
    // The delay does not keep the flame alive: Frame(0) lets no time pass, yet the flame ends
    // along with Level. So does Ash, which was made while the destruction was under way.
    Destroy(&flame, 1);
  };
  Destroy(&level);
  World::Frame(0);
  EXPECT_FALSE(toFlame);
  EXPECT_TRUE(World::Roots().empty());
  const Texts calls = Told();
  EXPECT_EQ(calls.back(), "Ash destroy");
}

TEST_F(ComponentTest, MayDestroyItselfAndGoOn) {
  auto& teller = Make("A").Add<Plain>();
  const Ref<Plain> reference(&teller);
  teller.then["frame"] = [&] {
    // The running lambda is stored in the teller, so the memory has to last until it returns. The
    // calls below must tell nothing and leave nothing that FindFirst could find.
    DestroyNow(&teller.Owner());
    EXPECT_FALSE(reference);
    EXPECT_EQ(teller.Owner().Name(), "A");  // the memory is still there
    teller.SetEnabled(false);
    teller.Owner().SetActive(true);
    teller.Owner().Add<Late>();
    Make("B", &teller.Owner()).Add<Plain>();
  };
  World::Frame(0);
  EXPECT_EQ(FindFirst<Component>(Search::IncludeInactive), nullptr);
  EXPECT_EQ(Told(), (Texts{"A create", "A enable", "A start", "A frame", "A disable", "A destroy"}));
}

struct Keeper : Component {
  SceneObject* kept = nullptr;
  // Starts a second destruction while that of the keeper itself is still under way.
  ~Keeper() override { DestroyNow(kept); }
};

TEST_F(ComponentTest, WhatADestructorDestroysIsCalledNoMore) {
  auto& keeper = Make("A").Add<Keeper>();
  keeper.kept = &Make("B");
  keeper.kept->Add<Plain>();
  Destroy(&keeper.Owner());
  World::Frame(0);
  Make("C").Add<Plain>();  // may take the same memory
  Told();
  World::Frame(0);
  EXPECT_EQ(Told(), (Texts{"C start", "C frame", "C late"}));
}

TEST_F(ComponentTest, SingleComponentsGoAlone) {
  auto& object = Make("A");
  auto& teller = object.Add<Plain>();
  object.Add<Late>();
  Told();
  Destroy(&teller);
  Destroy(&teller);
  EXPECT_EQ(object.Get<Plain>(), &teller);
  World::Frame(0);
  EXPECT_EQ(object.Get<Plain>(), nullptr);
  EXPECT_NE(object.Get<Late>(), nullptr);
  Destroy(nullptr);
  Destroy(&object, 0.05f);  // of game time
  Time::SetScale(0.5f);
  Told();
  // At scale 0.5 a frame of 0.02 counts as 0.01 of game time: four make 0.04, short of 0.05, and
  // six make 0.06. The fifth would land on the limit itself, where rounding decides, so nothing is
  // checked there.
  for (int i = 0; i < 4; ++i) World::Frame(0.02f);
  EXPECT_EQ(World::Roots().size(), 1u);
  World::Frame(0.02f);
  World::Frame(0.02f);
  EXPECT_TRUE(World::Roots().empty());
}

struct Foot : Component {};
struct Body : Component {
  static constexpr bool Single = true;
  bool wasCreated = false;
  void OnCreate() override { wasCreated = true; }
};
struct Walker : Component {
  using Companions = With<Body, Foot>;
  void OnCreate() override { EXPECT_TRUE(Owner().Get<Body>()->wasCreated); }
};

TEST_F(ComponentTest, CompanionsComeAlongAndSingleOnesStaySingle) {
  auto& object = Make("A");
  object.Add<Foot>();
  object.Add<Walker>();
  // Foot, Body and Walker: the Foot that was there already serves as the companion, though it is
  // not marked Single.
  EXPECT_EQ(object.Components().size(), 3u);
  EXPECT_EQ(&object.Add<Body>(), object.Get<Body>());
  EXPECT_EQ(object.Components().size(), 3u);
}

TEST_F(ComponentTest, AnExceptionEndsOnlyItsCall) {
  auto& object = Make("A");
  object.Add<Early>().then["frame"] = [] { throw std::runtime_error("no bone"); };
  object.Add<Plain>();
  World::Frame(0);
  EXPECT_EQ(Told().back(), "A late");
  const Texts lines = Logged();
  ASSERT_EQ(lines.size(), 1u);
  // The line holds the message, the object's name and the class. Only its beginning is compared.
  EXPECT_TRUE(lines[0].starts_with("no bone (A, Teller<-10")) << lines[0];
}

struct Watcher : Component {
  int changes = 0;
  void OnHierarchyChange() override { ++changes; }
};

TEST_F(ComponentTest, HearsOfChangesAboveIt) {
  auto &a = Make("A"), &b = Make("B"), &child = Make("C", &a);
  auto& watcher = child.Add<Watcher>();
  // Reads the count and sets it back to 0, so that each check below sees one change alone.
  const auto changes = [&] { return std::exchange(watcher.changes, 0); };
  changes();
  a.SetParent(&b);
  EXPECT_EQ(changes(), 1);
  auto& body = b.Add<Body>();
  EXPECT_EQ(changes(), 1);
  DestroyNow(&body);
  EXPECT_EQ(changes(), 1);
  child.SetLayer(3);
  EXPECT_EQ(changes(), 1);
}

}  // namespace
