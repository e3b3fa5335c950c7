/*
 * Checks a lever that passes the hit of a bola on to a track device and shows the device's
 * direction with its arm and sign. Points plays the device: the lever calls its Toggle, and the
 * event this raises tells the lever which way to swing. The tests read the arm's lean after short
 * waits, in the middle of a swing as well as at rest.
 */
#include <gtest/gtest.h>

#include "game/gimmicks/vehicles/TrackLever.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct Points : Component, ILeverTarget {  // of a track
  int Direction() const override { return direction; }
  Event<int>& DirectionChanged() override { return changed; }
  void Toggle() override {
    // The new direction is stored before the listeners hear of it. When derailed, it neither turns
    // nor tells anyone.
    if (!derailed) changed(direction = -direction);
  }
  int direction = 1;
  bool derailed = false;
  Event<int> changed;
};

struct TrackLeverTest : testing::Test, NewWorld {
  TrackLeverTest() {
    lever.rail = &points;
    lever.arm = new SceneObject("Arm", &lever.Owner());
    lever.sign = new SceneObject("Sign", &lever.Owner());
    lever.SetEnabled(false);  // follows whom it finds when it is enabled
    lever.SetEnabled(true);
  }
  void Hit() { lever.OnBolaObstacleHit(Zero, Forward); }
  // The x of the turned up vector is the sine of the lean, positive towards +x.
  float Top() const { return (lever.arm->Rotation() * Up).x; }  // to which side it leans
  static constexpr float Leant = 0.6157f;                       // sine of 38 degrees

  Points& points = (new SceneObject("Points"))->Add<Points>();
  TrackLever& lever = (new SceneObject("Lever"))->Add<TrackLever>();
};

TEST_F(TrackLeverTest, PullsItsDeviceOverAndShowsWhereThatGoes) {
  Pass(0.1f);
  EXPECT_NEAR(Top(), Leant, 1e-3f) << "as the device stands at first";
  Hit();
  Pass(0.2f);
  EXPECT_LT(Top(), -Leant - 0.02f) << "past its end";
  // Taken as a new pull, this hit would send the device back to 1.
  Hit();  // bounced off it once more
  Pass(0.2f);
  EXPECT_EQ(points.direction, -1);
  EXPECT_NEAR(Top(), -Leant, 1e-3f);
  EXPECT_NEAR((lever.sign->Rotation() * Forward).x, 1, 1e-3f);

  points.Toggle();  // by itself
  Pass(0.1f);
  const float midway = Top();
  points.Toggle();
  World::Frame(0.001f);
  EXPECT_NEAR(Top(), midway, 0.05f) << "swings back from where it was";
  Pass(0.4f);
  EXPECT_NEAR(Top(), -Leant, 1e-3f);

  points.derailed = true;
  Hit();
  Pass(0.4f);
  EXPECT_NEAR(Top(), -Leant, 1e-3f);
  // The first hit and the one on the derailed device count, the bounce doesn't.
  EXPECT_EQ(lever.PullCount(), 2);
}

TEST_F(TrackLeverTest, FlipsWithoutADeviceAndLeansTheOtherWayWhenMirrored) {
  lever.sideForPlusDirection = -1;
  Pass(0.1f);
  EXPECT_NEAR(Top(), -Leant, 1e-3f);
  lever.rail = nullptr;
  // With no device to ask, the lever swings over by itself.
  Hit();
  Pass(0.4f);
  EXPECT_NEAR(Top(), Leant, 1e-3f);
  EXPECT_EQ(points.direction, 1);
}

}  // namespace
}  // namespace Doduva
