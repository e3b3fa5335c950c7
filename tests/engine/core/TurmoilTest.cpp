// Callbacks that do anything to the scene while it runs.
#include "engine/base/Random.h"
#include "tests/engine/core/Telling.h"

using namespace Engine;

namespace {

// A fixed seed gives the same rolls in every run, so that a failure can be met again.
RandomStream dice(7);

// Does something random to the scene in nearly every callback. The flags record which callbacks
// have come, and each callback checks them against the order it may rely on.
struct Unruly : Component {
  bool created = false, enabled = false, started = false, destroyed = false;
  std::uint32_t number = 12345;  // gone with the memory

  void Act() {
    ASSERT_EQ(number, 12345u);
    std::vector<Unruly*> all;
    FindAll(all, Search::IncludeInactive);
    SceneObject* any =
        all.empty() ? nullptr : &all[static_cast<std::size_t>(dice.Below(static_cast<int>(all.size())))]->Owner();
    SceneObject* other =
        all.empty() ? nullptr : &all[static_cast<std::size_t>(dice.Below(static_cast<int>(all.size())))]->Owner();
    // Fifteen of the forty rolls do something. Above 150 components the roll is always 20, which
    // removes a whole tree, so the scene can't grow without bound.
    switch (all.size() > 150 ? 20 : dice.Below(40)) {
      case 0:
        (new SceneObject("New", any))->Add<Unruly>();
        break;
      case 1:
        if (any) any->Add<Unruly>();
        break;
      case 2:
        // Moving an object under one of its own descendants would close a circle.
        if (any && !any->IsBelow(*other)) other->SetParent(any, dice.Below(2) ? Keep::WorldPose : Keep::LocalPose);
        break;
      case 3:
        if (any) any->SetParent(nullptr);
        break;
      case 4:
        if (any) any->SetActive(!any->IsActive());
        break;
      case 5:
        SetEnabled(!IsEnabled());
        break;
      case 6:
        Destroy(any);
        break;
      case 7:
        DestroyNow(any);
        break;
      case 8:
        DestroyNow(this);
        break;
      case 9:
        Destroy(any, 0.1f);
        break;
      case 10:
        if (any) Instantiate(*any, other);
        break;
      case 11:
        if (Owner().IsActiveInScene()) Start(Wander());
        break;
      case 12:
        StopAll();
        break;
      case 13:
        // It leaves whichever callback is running. An exception that got as far as the test body
        // would fail the test.
        throw std::runtime_error("unruly");
      case 20:
        if (any) DestroyNow(&any->Root());
        break;
      default:
        break;
    }
  }
  Routine Wander() {
    Act();
    co_await NextFrame();
    Act();
    if (dice.Below(2)) co_await Wander();
    Act();
  }

  // Here as in the other callbacks the checks come before Act, since Act may destroy this very
  // component. The exchange sets the flag and returns its old value, so a second call is noticed.
  void OnCreate() override {
    EXPECT_FALSE(std::exchange(created, true));
    Act();
  }
  void OnEnable() override {
    EXPECT_TRUE(created && !std::exchange(enabled, true));
    Act();
  }
  void OnStart() override {
    EXPECT_TRUE(enabled && !std::exchange(started, true));
    Act();
  }
  void OnPhysicsStep() override {
    EXPECT_TRUE(enabled && started);
    Act();
  }
  void OnFrame() override {
    EXPECT_TRUE(enabled && started);
    Act();
  }
  void OnLateFrame() override {
    EXPECT_TRUE(enabled && started);
    Act();
  }
  void OnHierarchyChange() override { EXPECT_TRUE(created && !destroyed); }
  void OnDisable() override {
    EXPECT_TRUE(std::exchange(enabled, false));
    Act();
  }
  // Destroying comes once, and after OnDisable if the component was enabled.
  void OnDestroy() override {
    EXPECT_TRUE(created && !enabled && !std::exchange(destroyed, true));
    Act();
  }
};

class TurmoilTest : public SceneTest {};

TEST_F(TurmoilTest, KeepsEveryPromise) {
  for (int frame = 0; frame < 300; ++frame) {
    std::vector<Unruly*> all;
    FindAll(all, Search::IncludeInactive);
    for (std::size_t i = all.size(); i < 40; ++i) Make("Fresh").Add<Unruly>();
    // Act finds objects only through their Unruly components, so trees without one would be left
    // to pile up.
    for (SceneObject* root : World::Roots())
      if (!root->InChildren<Unruly>(Search::IncludeInactive)) Destroy(root);
    World::Frame(0.02f);
    // Walks down from a root and hands on whether everything above is active, which must agree
    // with what each object says of itself.
    const auto check = [](const SceneObject& object, bool active, const auto& next) -> void {
      EXPECT_EQ(object.IsActiveInScene(), active && object.IsActive());
      for (const auto* unruly : object.GetAll<Unruly>()) EXPECT_EQ(unruly->enabled, unruly->IsActiveAndEnabled());
      for (const SceneObject* child : object.Children()) {
        EXPECT_EQ(child->Parent(), &object);
        next(*child, object.IsActiveInScene(), next);
      }
    };
    for (const SceneObject* root : World::Roots()) check(*root, true, check);
    // The first broken frame tells enough; later ones would mostly repeat it.
    if (HasFailure()) break;
  }
}

}  // namespace
