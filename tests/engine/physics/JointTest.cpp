/*
 * Checks that joints hold, limit, spring, break and follow as their settings say. Most tests hang
 * a weightless rod from a kinematic hook, change the joint's fields, call Apply to put them to
 * work and then push or step. The results are read from the joint's angles, the body's place, or
 * the distance between the two anchors. Bodies tied to the world, a chain of hinged planks and
 * joints that lose a partner cover what a single rod can't show.
 */
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

class JointTest : public Stage {
 protected:
  // Kinematic, so whatever hangs from it can't drag it away.
  static Rigidbody& Hook(Vec3 at) {
    auto& body = Crate(at, Vec3(0.2f));
    body.SetKinematic(true);
    return body;
  }
  // A rod that hangs from a hook, held at its upper end, free to turn unless told otherwise.
  static ConfigurableJoint& Hung(Rigidbody& hook, Vec3 length = {0, -1, 0}) {
    auto& rod = Floating(Crate(hook.Position() + length, Vec3(0.2f)));
    auto& joint = rod.Owner().Add<ConfigurableJoint>();
    joint.linearX = joint.linearY = joint.linearZ = JointMotion::Locked;
    // The anchor is given in the rod's own space, and minus length leads back to the hook's
    // centre. It is set before connecting, so the connected anchor comes out as Zero.
    joint.SetAnchor(-length);
    joint.SetConnected(&hook);
    return joint;
  }
};

// The own body's turn relative to the connected one counts, positive as AngleAxis has it.
TEST_F(JointTest, PrimaryLimitsAreThoseOfThePositiveTurnAboutTheAxis) {
  auto& hook = Hook({0, 5, 0});
  // The hook is turned and the rod isn't, so angles must count from how the two stood when they
  // were joined.
  hook.Owner().SetRotation(Euler(20, 30, 40));
  Steps(1);
  auto& joint = Hung(hook);
  joint.axis = Forward;
  joint.secondaryAxis = Right;
  joint.angularX = joint.angularY = joint.angularZ = JointMotion::Limited;
  joint.lowAngularX = -5;
  joint.highAngularX = 140;
  joint.angularYLimit = joint.angularZLimit = 10;
  // The rod now turns about its own centre, so the torque needn't swing it around the hook.
  joint.SetAnchor(Zero);
  joint.Apply();
  Rigidbody& body = *joint.Body();
  struct {
    // The last case goes back from -5 to 140, through the whole range and past 90°, where angles
    // are easily mixed up.
    float push, reaches;
  } cases[] = {{20, 140}, {-20, -5}, {20, 140}};
  for (const auto& [push, reaches] : cases) {
    for (int i = 0; i < 150; ++i) {
      body.AddTorque({0, 0, push}, Push::Acceleration);
      Steps(1);
      // Checked in every step, with 2° to spare, so that overshooting and coming back isn't
      // missed.
      EXPECT_LT(joint.Angles().x, 142);
      EXPECT_GT(joint.Angles().x, -7);
    }
    EXPECT_NEAR(joint.Angles().x, reaches, 1);
    ExpectTurn(body.Rotation(), AngleAxis(reaches, Forward), 1.5f);
  }
}

TEST_F(JointTest, OtherAxesAreLimitedEachWay) {
  auto& joint = Hung(Hook({0, 5, 0}));
  joint.angularX = JointMotion::Locked;
  joint.angularY = joint.angularZ = JointMotion::Limited;
  joint.angularYLimit = 20;
  joint.angularZLimit = 35;
  joint.SetAnchor(Zero);
  joint.Apply();
  for (const float side : {1.0f, -1.0f}) {
    // The number picks both the axis of the torque and the angle that is read. Nothing is reset in
    // between: each push starts from where the last one left the rod.
    for (const auto& [axis, limit] : {std::pair(1, 20.0f), std::pair(2, 35.0f)}) {
      Vec3 push{};
      push[axis] = 15 * side;
      for (int i = 0; i < 150; ++i) {
        joint.Body()->AddTorque(push, Push::Acceleration);
        Steps(1);
      }
      EXPECT_NEAR(joint.Angles()[axis], limit * side, 1);
      EXPECT_NEAR(joint.Angles().x, 0, 0.5f);
    }
  }
}

TEST_F(JointTest, AppliesNoForceInsideItsLimits) {
  auto& joint = Hung(Hook({0, 5, 0}));
  joint.linearX = joint.linearY = joint.linearZ = JointMotion::Limited;
  joint.linearLimit = 0.5f;
  joint.linearSpring = {800, 80};
  joint.angularX = joint.angularY = joint.angularZ = JointMotion::Limited;
  joint.lowAngularX = -90;
  joint.highAngularX = 90;
  joint.angularYLimit = joint.angularZLimit = 90;
  joint.SetAnchor(Zero);
  joint.Apply();
  Rigidbody& body = *joint.Body();
  body.SetVelocity({0.5f, 0, 0});
  body.SetAngularVelocity({0.3f, 0.3f, 0.3f});
  // In 0.9 s it moves 0.45 of the 0.5 allowed and turns about 15° of 90° on each axis, so it stays
  // inside every limit and its speed must not change at all.
  Steps(45);
  ExpectNear(body.Velocity(), {0.5f, 0, 0}, 1e-5f);
  ExpectNear(body.AngularVelocity(), Vec3(0.3f), 1e-5f);
}

TEST_F(JointTest, LimitSpringActsOnlyBeyondTheLimit) {
  auto& joint = Hung(Hook({0, 5, 0}));
  Rigidbody& body = *joint.Body();
  body.SetUseGravity(true);
  body.SetMass(4);
  joint.linearX = joint.linearY = joint.linearZ = JointMotion::Limited;
  joint.linearLimit = 0.1f;
  joint.linearSpring = {800, 80};
  joint.Apply();
  Steps(200);
  // The slack of 0.1 comes first, then the spring stretches by weight over stiffness: 4 * 9.81 /
  // 800 = 0.049, so the rod hangs at about 3.851.
  EXPECT_NEAR(body.Position().y, 4 - 0.1f - 4 * 9.81f / 800, 2e-3f);

  joint.linearSpring = {};  // a hard stop
  joint.Apply();
  Steps(200);
  EXPECT_NEAR(body.Position().y, 3.9f, 2e-3f);
}

TEST_F(JointTest, AnchorsMayBeMovedWhileItWorks) {
  auto& joint = Hung(Hook({0, 5, 0}));
  ExpectNear(joint.ConnectedAnchor(), Zero);
  for (int i = 1; i <= 50; ++i) {
    // In steps of 2 cm the point wanders to x = 1, and the rod's upper end has to follow it.
    joint.SetConnectedAnchor({static_cast<float>(i) * 0.02f, 0, 0});
    Steps(1);
  }
  Steps(50);
  ExpectNear(joint.Body()->Position() + joint.Body()->Rotation() * Up, {1, 5, 0}, 0.01f);
  joint.SetConnected(nullptr);  // to the world, where it is
  // Without a connected body the anchor is a point in the world.
  joint.SetConnectedAnchor({0, 8, 0});
  Steps(300);
  ExpectNear(joint.Body()->Position() + joint.Body()->Rotation() * Up, {0, 8, 0}, 0.01f);
}

TEST_F(JointTest, TiesToTheWorldWhereItsBodyStandsAtTheFirstStep) {
  auto& root = Thing({});
  auto& object = Thing({0, 1, 0}, &root);
  object.Add<FixedJoint>();  // brings its body along
  // Moved after the joint was added but before any step, so the rod is tied at 1 + 7 = 8 and not
  // at the 1 where it was made.
  root.SetPosition({0, 7, 3});
  Steps(50);
  ExpectNear(object.Get<Rigidbody>()->Position(), {0, 8, 3}, 1e-3f);
}

TEST_F(JointTest, KinematicAnchorDragsWhatIsJointedToIt) {
  auto& hook = Hook({0, 5, 0});
  auto& joint = Hung(hook);
  // MoveTo in each step gives the hook a speed of 3, and the rod must share that speed and not
  // just be put in place.
  When(hook.Owner()).step = [&] { hook.MoveTo(hook.Position() + Vec3(0, Step * 3, 0)); };
  Steps(50);
  ExpectNear(joint.Body()->Position(), {0, 7, 0}, 0.01f);
  ExpectNear(joint.Body()->Velocity(), {0, 3, 0}, 0.01f);
}

TEST_F(JointTest, ScaledBodiesAnchorInTheirOwnUnits) {
  auto& hook = Hook({0, 5, 0});
  hook.Owner().SetLocalScale(Vec3(2));
  auto& rod = Crate({0, 3, 0}, Vec3(0.1f));
  rod.Owner().SetLocalScale(Vec3(2));
  auto& joint = rod.Owner().Add<FixedJoint>();
  // In units of an object scaled by 2 this lies 2 above the rod's centre at 3, which is the hook's
  // centre at 5.
  joint.SetAnchor({0, 1, 0});
  joint.SetConnected(&hook);
  ExpectNear(joint.ConnectedAnchor(), Zero);
  Steps(50);
  ExpectNear(rod.Position(), {0, 3, 0}, 0.01f);
  ExpectTurn(rod.Rotation(), Quat(), 0.5f);
}

TEST_F(JointTest, JoinedBodiesCollideOnlyWhenAsked) {
  auto& floor = Hook({0, 0, 0});
  floor.Owner().Get<BoxCollider>()->SetSize({5, 1, 5});
  for (const bool collide : {false, true}) {
    auto& ball = Ball({0, 1.2f, 0});
    // Nothing is locked or limited, so all the joint can do here is keep the two from colliding.
    auto& joint = ball.Owner().Add<ConfigurableJoint>();  // all free
    joint.collide = collide;
    joint.SetConnected(&floor);
    Steps(50);
    EXPECT_EQ(ball.Position().y > 0.9f, collide);
    // Once the joint is gone the pair collides again, whatever it was told before.
    DestroyNow(&joint);
    ball.SetPosition({0, 1.2f, 0});
    ball.SetVelocity(Zero);
    Steps(50);
    EXPECT_GT(ball.Position().y, 0.9f);
    ball.Owner().SetActive(false);
  }
}

TEST_F(JointTest, BreaksUnderItsLoadAndGoesWithEitherBody) {
  auto& hook = Hook({0, 5, 0});
  auto& load = Crate({0, 4, 0}, Vec3(0.2f));
  load.SetMass(10);
  auto& joint = load.Owner().Add<FixedJoint>();
  // The load weighs 10 * 9.81 = 98, which holds; with the 80 added below it is 178, which doesn't.
  joint.breakForce = 150;
  joint.SetConnected(&hook);
  int broken = 0;
  joint.Broken.Add(&load, [&] { ++broken; });
  Steps(50);
  EXPECT_EQ(broken, 0);
  EXPECT_TRUE(load.HasJoint() && hook.HasJoint());
  load.AddForce({0, -80, 0});
  Steps(1);
  EXPECT_EQ(broken, 1);
  // A broken joint removes itself, and both bodies must forget it.
  EXPECT_EQ(load.Owner().Get<FixedJoint>(), nullptr);
  EXPECT_FALSE(load.HasJoint() || hook.HasJoint());
  Steps(20);
  EXPECT_LT(load.Position().y, 3.5f);

  auto& second = load.Owner().Add<FixedJoint>();
  second.SetConnected(&hook);
  // The joint belongs to the load and has no limit to break at, but it can't outlive the body at
  // its other end.
  Destroy(&hook.Owner());
  Steps(2);
  EXPECT_EQ(load.Owner().Get<FixedJoint>(), nullptr);
  EXPECT_FALSE(load.HasJoint());
}

// Hinged to each other and at both ends to the world, as a bridge is, with people of 60 kg on planks of 20.
TEST_F(JointTest, ChainOfPlanksCarriesHeavyLoads) {
  std::vector<Rigidbody*> planks;
  std::vector<HingeJoint*> hinges;
  // Neighbouring planks are 1 apart and half a unit is added on each side, so both anchors lie in
  // the middle between them. A null partner ties the plank to the world.
  const auto hinge = [&](std::size_t plank, float side, Rigidbody* to) {
    auto& joint = planks[plank]->Owner().Add<HingeJoint>();
    joint.axis = Forward;
    joint.SetAnchor({side, 0, 0});
    joint.SetConnected(to);
    hinges.push_back(&joint);
  };
  for (std::size_t i = 0; i < 8; ++i) {
    planks.push_back(&Crate({static_cast<float>(i), 5, 0}, {0.98f, 0.1f, 1}));
    planks.back()->SetMass(20);
    hinge(i, -0.5f, i > 0 ? planks[i - 1] : nullptr);
  }
  hinge(7, 0.5f, nullptr);
  // Draws the far end in by 1 cm a step, from 7.5 to about 7. That makes the span shorter than the
  // chain without tearing at the hinges.
  for (float x = 7.5f; x > 7; x -= 0.01f) {  // so that it can sag
    hinges.back()->SetConnectedAnchor({x, 5, 0});
    Steps(1);
  }
  std::vector<Rigidbody*> people;
  for (const float x : {2.0f, 3.2f, 5.0f}) people.push_back(&Crate({x, 5, 0}, Vec3(0.6f)));
  for (Rigidbody* person : people) person->SetMass(60);
  float lowest = 5;
  const auto gapOver = [&](int steps) {
    float gap = 0;
    for (int i = 0; i < steps; ++i) {
      Steps(1);
      lowest = std::min(lowest, planks[7]->Position().y);
      // Measures how far the two ends that share a hinge have come apart, and keeps the worst over
      // all steps.
      for (std::size_t j = 1; j < 8; ++j)
        gap = std::max(gap, Distance(planks[j - 1]->Owner().PointToWorld({0.5f, 0, 0}),
                                     planks[j]->Owner().PointToWorld({-0.5f, 0, 0})));
    }
    return gap;
  };
  // The drop may open the hinges by 5 cm; the settled load after it only by 2.
  EXPECT_LT(gapOver(50), 0.05f);  // they drop onto it
  EXPECT_LT(gapOver(250), 0.02f);
  EXPECT_NEAR(planks[0]->Owner().PointToWorld({-0.5f, 0, 0}).y, 5, 0.03f);
  for (const Rigidbody* person : people) EXPECT_GT(person->Position().y, 2);
  DestroyNow(hinges.back());  // it swings down from its other end
  EXPECT_LT(gapOver(150), 0.06f);
  // Plank 7 started at 5. It gets this low only if the chain really swings from the end that is
  // still tied.
  EXPECT_LT(lowest, -1);
}

TEST_F(JointTest, StretchedJointsArePutBack) {
  auto& joint = Hung(Hook({0, 5, 0}));
  joint.projectionDistance = 0.05f;
  joint.Apply();
  Steps(1);
  // Puts the rod's upper end 3 away from its anchor at once, and a single step has to bring it
  // back to within 0.05.
  joint.Body()->SetPosition({3, 4, 0});
  Steps(1);
  EXPECT_LE(Distance(joint.Body()->Position() + joint.Body()->Rotation() * Up, {0, 5, 0}), 0.051f);
  EXPECT_LT(Length(joint.Body()->Velocity()), 1);  // and gains no speed by that
}

}  // namespace
}  // namespace Engine
