// When components are called: creation, enabling, phases, destruction.
#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"

using namespace Engine;

namespace {

std::vector<std::string> told;
std::vector<std::string> Told() { return std::exchange(told, {}); }
using Texts = std::vector<std::string>;

// Tells of every call, and does on it what a test asks.
template <int order>
class Teller : public Component {
 public:
  static constexpr int Order = order;
  std::string name;
  std::map<std::string, std::function<void()>> then;
  FIELDS(name)

  void Tell(const std::string& what) {
    told.push_back((name.empty() ? Owner().Name() : name) + " " + what);
    if (const auto found = then.find(what); found != then.end()) found->second();
  }
  void OnCreate() override { Tell("create"); }
  void OnEnable() override { Tell("enable"); }
  void OnStart() override { Tell("start"); }
  void OnPhysicsStep() override { Tell("step"); }
  void OnFrame() override { Tell("frame"); }
  void OnLateFrame() override { Tell("late"); }
  void OnDisable() override { Tell("disable"); }
  void OnDestroy() override { Tell("destroy"); }
};
using Plain = Teller<0>;
using Early = Teller<-10>;
COMPONENT(Plain);
COMPONENT(Early);

class ComponentTest : public testing::Test {
 protected:
  void SetUp() override {
    World::Reset();
    told.clear();
  }
  void TearDown() override { World::Reset(); }
};

TEST_F(ComponentTest, LivesFromAddToDestroy) {
  auto& object = *new SceneObject("A");
  auto& teller = object.Add<Plain>();
  EXPECT_EQ(Told(), (Texts{"A create", "A enable"}));
  World::Frame(0.02f);
  EXPECT_EQ(Told(), (Texts{"A start", "A step", "A frame", "A late"}));
  teller.SetEnabled(false);
  World::Frame(0.02f);
  EXPECT_EQ(Told(), (Texts{"A disable"}));
  teller.SetEnabled(true);
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A enable", "A frame", "A late"}));
  Destroy(&object);
  EXPECT_EQ(Told(), Texts{});
  World::Frame(0.001f);
  EXPECT_EQ(Told(), (Texts{"A frame", "A late", "A disable", "A destroy"}));
  EXPECT_TRUE(World::Roots().empty());
}

}  // namespace
