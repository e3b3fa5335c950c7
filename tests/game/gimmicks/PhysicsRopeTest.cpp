/*
 * Hangs a rope between two objects and checks how it sags, pulls, is laid again and falls. Hang
 * places both ends and has the rope laid; tests then alter its ends or switches, let time pass and
 * read the points from State(), whose cur and prev hold them now and one step before.
 */
#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "game/gimmicks/PhysicsRope.h"
#include "tests/engine/core/NewWorld.h"

namespace Doduva {
namespace {

struct PhysicsRopeTest : testing::Test, NewWorld {
  SceneObject &left = *new SceneObject("Left"), &right = *new SceneObject("Right");
  PhysicsRope* rope = nullptr;

  // A restLength of 0 lets the rope choose its own: over a span of 2 it takes 2.16. The anchors
  // and the length are set before Rebuild, which lays the rope from them.
  PhysicsRope& Hang(Vec3 to, float restLength = 0) {
    left.SetPosition({0, 2, 0});
    right.SetPosition(to);
    rope = &(new SceneObject("Rope"))->Add<PhysicsRope>();
    rope->endA.anchor = &left;
    rope->endB.anchor = &right;
    rope->restLength = restLength;
    rope->Rebuild();
    return *rope;
  }
  float Lowest() const {
    return std::min_element(rope->State()->cur.begin(), rope->State()->cur.end(),
                            [](Vec3 a, Vec3 b) { return a.y < b.y; })
        ->y;
  }
};

TEST_F(PhysicsRopeTest, SagsBetweenItsEndsAndStaysSo) {
  Hang({2, 2, 0});
  EXPECT_NEAR(rope->RestLength(), 2.16f, 1e-4f);
  EXPECT_NEAR(Lowest(), 2 - 0.344f, 0.01f);
  Pass(3);
  EXPECT_NEAR(Lowest(), 2 - 0.344f, 0.05f);
  EXPECT_FALSE(rope->IsTaut());
  EXPECT_EQ(rope->TensionAccel(), 0);
}

TEST_F(PhysicsRopeTest, PullsTheBodyThatLeavesAndNotTheOneThatFeelsNothing) {
  auto &held = left.Add<Rigidbody>(), &free = right.Add<Rigidbody>();
  for (Rigidbody* body : {&held, &free}) body->SetUseGravity(false);
  // The ends are 1.5 apart on a rope of 1, so it pulls from the start.
  Hang({1.5f, 2, 0}, 1);
  rope->endA.body = &held;
  rope->endB.body = &free;
  // With no acceleration allowed at this end the held body stays still, and the free one has to do
  // all the approaching.
  rope->endA.maxTensionAccel = 0;
  Pass(0.1f);
  EXPECT_EQ(held.Velocity(), Zero);
  EXPECT_LT(free.Velocity().x, -0.01f);
  Pass(2);
  EXPECT_LT(Distance(left.Position(), right.Position()), 1.1f);
}

TEST_F(PhysicsRopeTest, IsLaidAnewWhenAnEndWasPutElsewhere) {
  struct {
    float jump;
    bool anew;
  } cases[] = {{0.4f, false}, {0.6f, true}};
  for (const auto& [jump, anew] : cases) {
    // A length of 3 leaves slack even at a span of 2.6, so the outcome depends on the jump and not
    // on a stretched rope.
    Hang({2, 2, 0}, 3);
    Pass(0.5f);
    rope->enableTension = false;
    right.SetPosition({2 + jump, 2, 0});
    // A single step: a rope just laid has equal cur and prev, while one that was simulated on
    // differs. More steps would set the new one moving, too.
    Pass(0.02f);
    const auto& state = *rope->State();
    EXPECT_EQ(state.cur == state.prev, anew) << jump;  // at rest as it was laid
  }
}

TEST_F(PhysicsRopeTest, AnEndLetGoFallsToTheFloor) {
  Hang({2, 2, 0});
  rope->DetachEnd(RopeEndId::B);
  Pass(3);
  EXPECT_NEAR(rope->State()->cur.back().y, 0.02f, 0.05f);
  EXPECT_NEAR(rope->State()->cur.front().y, 2, 1e-4f);
}

}  // namespace
}  // namespace Doduva
