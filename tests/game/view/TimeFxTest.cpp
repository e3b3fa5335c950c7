/*
 * Tries the slow motion that several wishes share. Wishes go to one controller, which blends them
 * in real time and sets both the time scale and the physics step. The tests watch these two
 * values, count physics steps, and at last let bodies rest and fall at the slowest scale. Scale
 * and step are global, so the order of the calls within a test matters.
 */
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/view/aiming/TimeFxController.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

class StepCounter : public Component {
 public:
  int steps = 0;
  void OnPhysicsStep() override { ++steps; }
};

struct TimeFxTest : testing::Test, NewWorld {
  static void Pass(float seconds) { NewWorld::Pass(seconds, 0.01f); }
};

TEST_F(TimeFxTest, TheSlowestWishCounts) {
  auto& counter = (new SceneObject("Counter"))->Add<StepCounter>();
  auto& time = TimeFxController::Instance();
  // Counts the physics steps in so many real seconds.
  const auto Steps = [&](float seconds) {
    counter.steps = 0;
    Pass(seconds);
    return counter.steps;
  };
  EXPECT_NEAR(Steps(1), 50, 1);
  time.SetDrawSlow(true, 0.3f, 0.1f);
  time.TriggerTimedSlow(0.1f, 1, 0.05f, 0.2f);
  Pass(0.2f);
  EXPECT_FLOAT_EQ(Time::Scale(), 0.1f);
  // Still 50 steps in a real second, for the step shrinks with the scale: at 0.1 it is 0.002 s and
  // not 0.02 s.
  EXPECT_NEAR(Steps(0.5f), 25, 1);
  // 1.2 s after it began the timed wish is over, and the drawing's 0.3 remains.
  Pass(0.5f);
  EXPECT_FLOAT_EQ(Time::Scale(), 0.3f);
  EXPECT_NEAR(Steps(1), 50, 1);
  time.TriggerTimedSlow(0.2f, 0.2f, 0, 0);
  // The two merge into the slower scale and the longer time: after 0.3 s the first would be over
  // by itself, yet its 0.2 still holds.
  time.TriggerTimedSlow(0.5f, 0.4f, 0, 0);  // lasts longer, and no less slow
  Pass(0.3f);
  EXPECT_FLOAT_EQ(Time::Scale(), 0.2f);

  TimeFxController::SafeClearDrawSlow();
  Pass(0.5f);
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_FLOAT_EQ(Time::Step(), 0.02f);
  // With no wish left, the controller has to keep its hands off the scale.
  Time::SetScale(0.7f);  // nobody's business here any more
  Pass(0.2f);
  EXPECT_EQ(Time::Scale(), 0.7f);
  TimeFxController::ResetToNormal();
  EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(TimeFxTest, KnowsTheFullStepWhateverTheScaleIs) {
  // The full step is the step divided by the scale, 0.01 / 0.5. At scale 0 nothing can be divided,
  // and the step is taken as it is.
  EXPECT_FLOAT_EQ(TimeFxController::BaseFixedDeltaFrom(0.01f, 0.5f), 0.02f);
  EXPECT_FLOAT_EQ(TimeFxController::BaseFixedDeltaFrom(0.02f, 0), 0.02f);
  TimeFxController::SafeClearUiSlow();
  // Clearing must not create a controller just to tell it that there is nothing to do.
  EXPECT_FALSE(FindFirst<TimeFxController>());
  // The controller comes into a world that is already slow, and has to work out the full step of
  // 0.02 s from that.
  Time::SetScale(0.5f);
  Time::SetStep(0.01f);
  TimeFxController::Instance();
  Pass(1);
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_FLOAT_EQ(Time::Step(), 0.02f);
}

// Neither a pile of boxes nor people tremble, and a ball falls as far as at full speed.
TEST_F(TimeFxTest, BodiesStayCalmInTheSlowestMotion) {
  const auto Add = [](Vec3 position, Vec3 size) -> SceneObject& {
    auto& box = *new SceneObject("Box");
    box.SetPosition(position);
    box.Add<BoxCollider>().SetSize(size);
    return box;
  };
  Add({0, -0.5f, 0}, {20, 1, 20});
  std::vector<Rigidbody*> bodies;
  for (int i = 0; i < 4; ++i)
    bodies.push_back(&Add({0.02f * static_cast<float>(i % 2), 0.25f + 0.5f * static_cast<float>(i), 0}, Vec3(0.5f))
                          .Add<Rigidbody>());
  for (const float x : {-3.0f, 3.0f}) {
    auto& person = *Instantiate(*Assets::Template("People/Mannequin"), {x, 0, 0}, Quat())
                        .Get<ActiveRagdoll::ActiveRagdollController>();
    person.EnsureDynamicMode();
    if (x > 0) person.Relax();  // falls down; the other one stands
    for (Rigidbody* part : person.Owner().AllInChildren<Rigidbody>()) bodies.push_back(part);
  }
  // Everything gets time to settle at full speed, so that what moves afterwards is trembling.
  Pass(6);
  TimeFxController::Instance().SetDrawSlow(true, 0, 0);
  Pass(0.1f);
  // A wish for 0 ends at the slowest scale, so time never stands still.
  ASSERT_FLOAT_EQ(Time::Scale(), TimeFxController::SlowestScale);

  // Kept out of the list of bodies, since it is meant to be fast.
  auto& ball = Add({6, 4, 4}, Vec3(0.2f));
  ball.Add<Rigidbody>();
  float fastest = 0;
  // 10 real seconds, of which half a second passes in the game.
  for (int i = 0; i < 1000; ++i) {
    World::Frame(0.01f);
    for (const Rigidbody* body : bodies) fastest = std::max(fastest, Length(body->Velocity()));
  }
  EXPECT_LT(fastest, 0.1f);                                         // m/s
  EXPECT_NEAR(ball.Position().y, 4 - 0.5f * 9.81f * 0.25f, 0.03f);  // half a second of game time
}

}  // namespace
}  // namespace Doduva
