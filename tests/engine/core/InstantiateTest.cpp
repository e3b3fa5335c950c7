// Copies of scene trees.
#include "tests/engine/core/Gadget.h"

using namespace Engine;

namespace Engine {
// Checks that Instantiate copies a whole tree with the field values of its components, and when
// the copies get their callbacks. References to something inside the copied tree are turned to its
// counterpart in the copy, while those to the outside are kept. Create and enable come as soon as
// a copy is active in the scene, start comes in a frame, and a copy that is hidden or inactive
// stays silent.
COMPONENT(Gadget);
COMPONENT(Bulb);
COMPONENT(Plain);
COMPONENT(Early);
ASSET(Paint);
}  // namespace Engine

namespace {

class InstantiateTest : public SceneTest {};

TEST_F(InstantiateTest, ReferencesInsideTheCopyPointIntoTheCopy) {
  auto &outside = Make("Outside"), &lamp = Make("Lamp"), &arm = Make("Arm", &lamp);
  lamp.SetLayer(5);
  lamp.SetPose({1, 2, 3}, Euler(0, 90, 0));
  lamp.SetLocalScale(2);
  arm.SetActive(false);
  auto &bulb = arm.Add<Bulb>(), &other = outside.Add<Bulb>();
  bulb.watts = 60;
  bulb.SetEnabled(false);
  auto& gadget = lamp.Add<Gadget>();
  gadget.count = 9;
  gadget.text = "lamp";
  gadget.prices = {{"bolt", 2}, {"nut", 3}};
  gadget.springs = {{5.0f}};
  gadget.flags = {true, false};
  // The default is 5, so the copy has to take over the emptiness too.
  gadget.limit.reset();
  gadget.mood = Mood::Angry;
  gadget.curve = Curve::Linear(0, 0, 1, 4);
  gadget.turn = Euler(10, 20, 30);
  gadget.layers = {12};
  gadget.target = &lamp;
  gadget.lit = &bulb;
  // One target inside the copied tree, one empty, one outside: only the first is turned to the
  // copy's own bulb.
  gadget.bulbs = {&bulb, nullptr, &other};
  gadget.paint = std::make_shared<Paint>();

  auto& parent = Make("Parent");
  parent.SetPosition({0, 10, 0});
  auto& copy = Instantiate(lamp, &parent);
  EXPECT_EQ(copy.Name(), "Lamp(Clone)");
  EXPECT_EQ(copy.Layer(), 5);
  // The local position {1, 2, 3} is kept, and below a parent at height 10 that is {1, 12, 3} in
  // the world. The overload used further down takes a world pose instead.
  Near({1, 12, 3}, copy.Position());
  Near({2, 2, 2}, copy.LocalScale());
  ASSERT_EQ(copy.Children().size(), 1u);
  EXPECT_FALSE(copy.Child("Arm")->IsActive());
  auto& copiedBulb = *copy.InChildren<Bulb>(Search::IncludeInactive);
  EXPECT_FLOAT_EQ(copiedBulb.watts, 60);
  EXPECT_FALSE(copiedBulb.IsEnabled());

  auto& copied = *copy.Get<Gadget>();
  EXPECT_EQ(copied.count, 9);
  EXPECT_EQ(copied.text, "lamp");
  EXPECT_EQ(copied.prices, gadget.prices);
  ASSERT_EQ(copied.springs.size(), 1u);
  EXPECT_FLOAT_EQ(copied.springs[0].strength, 5);
  EXPECT_EQ(copied.flags, gadget.flags);
  EXPECT_FALSE(copied.limit);
  EXPECT_EQ(copied.mood, Mood::Angry);
  EXPECT_EQ(copied.curve, gadget.curve);
  EXPECT_EQ(copied.turn, gadget.turn);
  EXPECT_EQ(copied.layers.bits, 12u);
  EXPECT_TRUE(copied.target == &copy);
  EXPECT_TRUE(copied.lit == &copiedBulb);
  EXPECT_EQ(copied.bulbs, (std::vector<Ref<Bulb>>{&copiedBulb, nullptr, &other}));
  EXPECT_EQ(copied.paint, gadget.paint);  // assets are shared

  auto& placed = Instantiate(lamp, {5, 5, 5}, Euler(0, 45, 0), &parent);
  Near({5, 5, 5}, placed.Position());
  EXPECT_LT(Angle(placed.Rotation(), Euler(0, 45, 0)), 0.01f);
  DestroyNow(&lamp);
  EXPECT_FALSE(gadget.target);
  EXPECT_TRUE(copied.target);
}

struct Starter : Component {
  void OnStart() override { told.push_back(fmt::format("{} has {}", Owner().Name(), Owner().Get<Gadget>()->count)); }
};

TEST_F(InstantiateTest, FieldsMayStillChangeBetweenCreationAndStart) {
  auto& original = Make("Original");
  original.Add<Gadget>();
  original.Add<Starter>();
  // Keeps the original from starting and telling a line of its own.
  original.SetActive(false);
  for (const bool inFrame : {false, true}) {
    const auto make = [&] {
      auto& copy = Instantiate(original);
      copy.SetActive(true);
      copy.SetName("Copy");
      // SetActive has already created the copy, but its start waits for a frame, so Starter must
      // read this 12 and not the default 2.
      copy.Get<Gadget>()->count = 12;
    };
    if (inFrame)
      Make("Maker").Add<Early>().then["frame"] = make;  // starts before the frame is over
    else
      make();
    World::Frame(0.02f);
    const Texts calls = Told();
    EXPECT_EQ(std::count(calls.begin(), calls.end(), "Copy has 12"), 1);
  }
}

struct Seer : Component {  // sees a whole instance when it is created
  void OnCreate() override {
    told.push_back(Owner().Root().Name() + " sees " + std::to_string(Owner().Root().AllInChildren<Component>().size()));
  }
};

TEST_F(InstantiateTest, TheWholeTreeStandsBeforeTheFirstCallback) {
  auto &hidden = Make("Hidden"), &original = Make("A"), &child = Make("B", &original);
  hidden.SetActive(false);
  original.SetParent(&hidden);
  original.Add<Plain>();
  original.Add<Seer>();
  child.Add<Early>();
  auto& quiet = Instantiate(original, &hidden);  // under a hidden parent nothing runs
  EXPECT_EQ(Told(), Texts{});
  auto& copy = Instantiate(original);
  // Seer counts Plain, itself and the Early one on B. Early goes first even from a child, yet no
  // callback runs before all three are in place.
  EXPECT_EQ(Told(), (Texts{"B create", "B enable", "A(Clone) create", "A(Clone) enable", "A(Clone) sees 3"}));
  Instantiate(copy, &copy);  // a live one, even into itself
  // The outer one and the one in the nested copy: the tree is copied as it stood before the call,
  // or it would go on into itself.
  EXPECT_EQ(copy.AllInChildren<Plain>().size(), 2u);
  original.SetActive(false);
  Told();
  EXPECT_FALSE(Instantiate(original).IsActive());
  EXPECT_EQ(Told(), Texts{});
  quiet.SetParent(nullptr);
  EXPECT_EQ(Told().size(), 5u);
}

TEST_F(InstantiateTest, WhoeverMakesObjectsWithoutEndIsTold) {
  auto& crumb = Make("Crumb");
  for (const bool copies : {false, true}) {
    auto& maker = Make("Maker");
    // Only an exception out of Make or Instantiate can end this loop, and it is logged as a single
    // line. The crumbs hang below the maker, so destroying the maker takes them all along.
    maker.Add<Plain>().then["start"] = [&] {
      while (true) copies ? Instantiate(crumb, &maker) : Make("Crumb", &maker);
    };
    World::Frame(0.02f);
    const Texts lines = Logged();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NE(lines[0].find("no room for Crumb"), std::string::npos) << lines[0];
    DestroyNow(&maker);
    World::Frame(0.02f);  // and there is room again
  }
}

}  // namespace
