// A scene that is empty before and after each test, and components that tell what happens to them.
#pragma once

#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"

namespace Engine {

using Texts = std::vector<std::string>;
inline Texts told;
inline Texts Told() { return std::exchange(told, {}); }

// Tells of every call, and then does what a test has asked for.
template <int order>
class Teller : public Component {
 public:
  static constexpr int Order = order;
  std::map<std::string, std::function<void()>> then;

  void Tell(const std::string& what) {
    told.push_back(Owner().Name() + " " + what);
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
using Late = Teller<10>;

class SceneTest : public testing::Test {
 protected:
  void SetUp() override {
    World::Reset();
    Log::SetQuiet(true);
    Log::Listen([this](const Log::Line& line) { logged.push_back(line.text); });
    told.clear();
  }
  void TearDown() override {
    World::Reset();
    Log::SetQuiet(false);
  }
  Texts Logged() {  // since it was last asked
    World::Frame(0);
    return std::exchange(logged, {});
  }
  static SceneObject& Make(std::string name, SceneObject* parent = nullptr) {
    return *new SceneObject(std::move(name), parent);
  }
  static void Near(Vec3 expected, Vec3 actual, float tolerance = 1e-4f) {
    EXPECT_LT(Distance(expected, actual), tolerance) << ToText(actual) << " instead of " << ToText(expected);
  }
  Texts logged;
};

}  // namespace Engine
