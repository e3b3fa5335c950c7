// Mass, pushes, damping, limits, sleep; going away and coming back.
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

// Checks single bodies and small groups against results worked out by hand from mass, inertia and
// the step of 0.02 s. The tests place bodies with the helpers of Stage, push or change them, call
// Steps and compare. The first ones deal with forces, damping and mass, the next with fast and
// overlapping bodies, then come sleep and what must end it, and at last bodies that are switched
// off, copied or given nonsense. Where a test runs through a table of cases that could disturb
// each other, it resets the world for each.
class BodyTest : public Stage {};

TEST_F(BodyTest, PushesCountMassAndInertiaOrNot) {
  auto& ball = Floating(Ball({}));
  ball.SetMass(4);
  // A solid ball has 2/5 · m · r², here 0.4 × 4 × 0.5² = 0.4. A force of 10 over one step thus
  // gives a speed of 10 × 0.02 / 4 = 0.05 and a spin of 0.5, while the two kinds that ignore mass
  // give the same for both.
  const float inertia = 0.4f * 4 * 0.25f;
  EXPECT_NEAR(ball.Inertia().x, inertia, 1e-5f);
  struct {
    Push kind;
    float speed, spin;
  } cases[] = {
      {Push::Force, 10 * Step / 4, 10 * Step / inertia},
      {Push::Acceleration, 10 * Step, 10 * Step},
      {Push::Impulse, 10 / 4.0f, 10 / inertia},
      {Push::VelocityChange, 10, 10},
  };
  // The impulse gives a spin of 10 / 0.4 = 25, which the usual cap of 7 would cut.
  ball.SetMaxAngularSpeed(100);
  for (const auto& [kind, speed, spin] : cases) {
    ball.SetVelocity(Zero);
    ball.SetAngularVelocity(Zero);
    ball.AddForce({10, 0, 0}, kind);
    ball.AddTorque({0, 10, 0}, kind);
    if (kind == Push::Impulse || kind == Push::VelocityChange) {  // there to be read in the next line
      EXPECT_NEAR(ball.Velocity().x, speed, 1e-5f);
      EXPECT_NEAR(ball.AngularVelocity().y, spin, 1e-4f);
    }
    Steps(1);
    // For impulses and velocity changes this is the same value as before the step: the step must
    // not add them a second time.
    EXPECT_NEAR(ball.Velocity().x, speed, 1e-4f);
    EXPECT_NEAR(ball.AngularVelocity().y, spin, 1e-3f);
  }
}

TEST_F(BodyTest, PushAtAPointTurnsAndExplosionsFadeToTheirRadius) {
  auto& ball = Floating(Ball({}));
  ball.SetMass(2);
  ball.AddForceAt({0, 3, 0}, {0.5f, 0, 0}, Push::Impulse);
  ExpectNear(ball.Velocity(), {0, 1.5f, 0});
  // The lever of 0.5 makes a torque of 1.5 from the impulse of 3, and the inertia is 0.2, so the
  // spin is 7.5. A point 0.5 out then moves by 7.5 × 0.5 faster than the centre.
  ExpectNear(ball.AngularVelocity(), {0, 0, 1.5f / (0.4f * 2 * 0.25f)});
  ExpectNear(ball.VelocityAt({0.5f, 0, 0}), {0, 1.5f + 7.5f * 0.5f, 0});
  ball.SetVelocity(Zero);
  // A push right at the centre has no lever, and as a velocity change it ignores the mass of 2.
  ball.AddForceAt({0, 3, 0}, {0, 0, 0}, Push::VelocityChange);
  ExpectNear(ball.Velocity(), {0, 3, 0});

  ball.SetVelocity(Zero);
  // The strength fades in a straight line with the distance to the centre of the ball: 1 of 4 away
  // leaves 8 × 0.75 = 6, and the mass of 2 makes it 3. The second explosion is 5 away, beyond its
  // radius, and adds nothing.
  ball.AddExplosion(8, {-1, 0, 0}, 4, 0, Push::Impulse);
  ExpectNear(ball.Velocity(), {3, 0, 0});
  ball.AddExplosion(8, {-5, 0, 0}, 4, 0, Push::Impulse);
  ExpectNear(ball.Velocity(), {3, 0, 0});
}

TEST_F(BodyTest, DampingIsARateThatMayPassOne) {
  // The share that a step leaves is 1 − damping × 0.02, but not less than 0: at 60 it would be
  // −0.2, and the body would be thrown back instead of stopped.
  struct {
    float damping, share;
  } cases[] = {{0, 1}, {0.5f, 0.99f}, {3, 0.94f}, {20, 0.6f}, {60, 0}};
  for (const auto& [damping, share] : cases) {
    // The damping also spreads the balls along x, at least 1.5 apart, so that these balls of
    // radius 0.5 don't touch.
    auto& ball = Floating(Ball({damping * 3, 0, 0}));
    ball.SetDamping(damping);
    ball.SetAngularDamping(damping);
    ball.SetVelocity({0, 2, 0});
    ball.SetAngularVelocity({0, 2, 0});
    Steps(1);
    EXPECT_NEAR(ball.Velocity().y, 2 * share, 1e-5f);
    EXPECT_NEAR(ball.AngularVelocity().y, 2 * share, 1e-5f);
  }
  auto& falling = Ball({-5, 0, 0});
  falling.SetDamping(6);
  Steps(100);
  // The fall settles where damping eats what gravity adds, at g / 6. This exact value needs the
  // damping to come before gravity within a step; the other way round, it would be 0.88 of that.
  EXPECT_NEAR(falling.Velocity().y, -9.81f / 6, 1e-3f);
}

TEST_F(BodyTest, SpinIsCappedForEachBodyAndOtherwiseSteady) {
  auto& usual = Floating(Crate({}, {1, 0.2f, 0.5f}));
  auto& fast = Floating(Crate({5, 0, 0}));
  fast.SetMaxAngularSpeed(120);
  for (Rigidbody* body : {&usual, &fast}) body->SetAngularVelocity({0, 0, 100});
  Steps(1);
  EXPECT_NEAR(Length(usual.AngularVelocity()), 7, 1e-3f);
  EXPECT_NEAR(Length(fast.AngularVelocity()), 100, 1e-3f);
  ExpectTurn(fast.Rotation(), AngleAxis(2 * RadToDeg, Forward));  // 2 rad in one step
  // The crate has three different moments, so a free body would begin to tumble here. The spin is
  // expected to keep its axis instead. Its length of about 3.7 is below the cap of 7.
  usual.SetAngularVelocity({3, 2, 1});
  Steps(50);
  ExpectNear(usual.AngularVelocity(), {3, 2, 1});
}

TEST_F(BodyTest, MassIsMeasuredOnTheCollidersUnlessSetByHand) {
  auto& object = Thing({1, 2, 3});
  auto& body = object.Add<Rigidbody>();
  body.SetMass(12);
  auto& left = object.Add<BoxCollider>();
  left.SetSize({1, 2, 3});
  // A box has m / 12 times the sum of the squares of its two other sides. With a mass of 12 that
  // is just the sum: 4 + 9, 1 + 9 and 1 + 4.
  ExpectNear(body.Inertia(), {13, 10, 5});
  ExpectNear(body.WorldCenterOfMass(), {1, 2, 3});

  auto& child = Thing({2, 2, 3}, &object);
  child.Add<BoxCollider>().SetSize({1, 2, 3});  // together 2 × 2 × 3
  ExpectNear(body.CenterOfMass(), {0.5f, 0, 0});
  ExpectNear(body.Inertia(), {13, 13, 8});
  body.SetMass(24);
  ExpectNear(body.Inertia(), {26, 26, 16});

  // From here on the values are set by hand, and neither the new mass nor the new size of the
  // collider may touch them until the two resets below.
  body.SetInertia({5, 6, 7});
  body.SetCenterOfMass({0, -1, 0});
  body.SetMass(3);
  left.SetSize(One);
  ExpectNear(body.Inertia(), {5, 6, 7});
  ExpectNear(body.WorldCenterOfMass(), {1, 1, 3});
  ExpectNear(body.Position(), {1, 2, 3});  // the origin is the transform's
  left.SetSize({1, 2, 3});
  body.ResetInertia();
  body.ResetCenterOfMass();
  // Measured again with the mass of 3 that was set in between: 13 × 3 / 12 = 3.25 and 8 × 3 / 12 =
  // 2.
  ExpectNear(body.Inertia(), {3.25f, 3.25f, 2});
  ExpectNear(body.CenterOfMass(), {0.5f, 0, 0});
  left.SetEnabled(false);
  ExpectNear(body.CenterOfMass(), {1, 0, 0});
}

TEST_F(BodyTest, PrincipalAxesOfATurnedPart) {
  auto& object = Thing({});
  auto& body = Floating(object.Add<Rigidbody>());
  auto& child = Thing({}, &object);
  child.SetRotation(AngleAxis(30, Forward));
  child.Add<BoxCollider>().SetSize({4, 1, 1});
  const glm::mat3 axes(body.InertiaRotation());
  const Vec3 moments = body.Inertia();
  // The order of the principal axes isn't fixed, so the long axis of the box is found by its least
  // moment. Its sign isn't fixed either, hence the absolute value below.
  const int least = moments.x < moments.y ? (moments.x < moments.z ? 0 : 2) : (moments.y < moments.z ? 1 : 2);
  EXPECT_NEAR(moments[least], 2 / 12.0f, 1e-4f);
  EXPECT_NEAR(std::abs(Dot(axes[least], AngleAxis(30, Forward) * Right)), 1, 1e-4f);
  body.AddTorque(AngleAxis(30, Forward) * Right, Push::Impulse);  // about its long axis it turns easily
  // The moment about the long axis is (1 + 1) / 12 = 1/6 at a mass of 1, so an impulse of 1 gives
  // 6 rad/s. About another axis the box would turn far more slowly.
  ExpectNear(body.AngularVelocity(), AngleAxis(30, Forward) * Right * 6.0f, 1e-2f);
  const Quat before = body.Rotation();
  Steps(1);
  ExpectTurn(body.Rotation(), AngleAxis(6 * Step * RadToDeg, AngleAxis(30, Forward) * Right) * before);
}

TEST_F(BodyTest, LockedMotionAndRotationHold) {
  auto& body = Ball({});
  body.SetLockMotion(true);
  body.AddForceAt({5, 0, 0}, {0, 0.5f, 0}, Push::Impulse);
  Steps(10);
  ExpectNear(body.Position(), Zero);
  // The push goes along x above the centre, which turns the ball the negative way about z. Locked
  // motion must not swallow that spin.
  EXPECT_LT(body.AngularVelocity().z, -1);
  body.SetLockRotation(true);
  body.SetLockMotion(false);
  body.AddForceAt({5, 0, 0}, {0, 0.5f, 0}, Push::Impulse);
  Steps(10);
  // The ball was still spinning when the lock came, so the lock has to stop an old spin as well as
  // refuse a new one.
  ExpectNear(body.AngularVelocity(), Zero);
  EXPECT_GT(body.Position().x, 0.9f);
}

TEST_F(BodyTest, FastBodiesPassThroughNothing) {
  Box({0, 0, 10}, {10, 10, 0.02f});
  auto& panel = Floating(Crate({20, 0, 10}, {10, 10, 0.02f}));
  panel.SetMass(100);
  int stopped = 0;
  for (const CollisionDetection detection :
       {CollisionDetection::Continuous, CollisionDetection::ContinuousDynamic, CollisionDetection::Speculative})
    for (const float x : {0.0f, 20.0f}) {
      auto& ball = Floating(Ball({x, 0, 0}, 0.1f));
      ball.SetDetection(detection);
      // That is 3.6 units per step against walls of 0.02, so without a sweep along the way the
      // ball would be behind the wall without ever touching it.
      ball.SetVelocity({0, 0, 180});
      Steps(10);
      // The panel is a body and may be pushed along, so the ball is compared with where the panel
      // is now.
      stopped += ball.Position().z < (x == 0 ? 10 : panel.Position().z);
      // Out of the way of the next ball, which starts at the same place.
      ball.Owner().SetActive(false);
    }
  // Three kinds of detection, each against the fixed wall and the movable panel.
  EXPECT_EQ(stopped, 6);

  Floor();  // sliding along a floor it isn't held up
  auto& slider = Crate({0, 0.25f, 30}, Vec3(0.5f));
  slider.SetDetection(CollisionDetection::Continuous);
  slider.Owner().Get<Collider>()->SetMaterial([] {
    auto ice = std::make_shared<PhysicsMaterial>();
    ice->friction = ice->staticFriction = 0;
    // The minimum lets the 0 win over whatever friction the floor has. Otherwise the slider would
    // be braked and fall short of 30 for a reason that has nothing to do with its detection.
    ice->frictionCombine = Combine::Minimum;
    return ice;
  }());
  slider.SetVelocity({30, 0, 0});
  Steps(50);
  EXPECT_NEAR(slider.Position().x, 30, 0.1f);
}

TEST_F(BodyTest, WhatFliesSideBySideHoldsNobodyUp) {
  // The gap is 0.02, but each crate moves 0.6 per step. A sweep that looked at the rear crate's
  // own speed, and not at the speed between the two, would find a hit and hold it back.
  auto &first = Floating(Crate({0.52f, 0, 0}, Vec3(0.5f))), &second = Floating(Crate({0, 0, 0}, Vec3(0.5f)));
  for (Rigidbody* body : {&first, &second}) body->SetVelocity({30, 0, 0});
  Steps(50);
  EXPECT_NEAR(second.Position().x, 30, 0.1f);
  EXPECT_NEAR(first.Position().x, 30.52f, 0.1f);
}

TEST_F(BodyTest, OverlappingBodiesLeaveEachOtherNoFasterThanAllowed) {
  Floor();
  auto& slow = Crate({0, 0.2f, 0});
  slow.SetMaxPushOutSpeed(0.5f);
  auto& usual = Crate({5, 0.2f, 0});
  Steps(5);
  // The crate is sunk in by 0.3 and may leave at 0.5 per second, which is 0.05 in five steps. The
  // whole way takes it about 30 steps.
  EXPECT_LE(slow.Position().y, 0.2f + 5 * Step * 0.5f + 1e-3f);
  EXPECT_GT(usual.Position().y, slow.Position().y + 0.05f);
  for (int i = 0; i < 100; ++i) {
    Steps(1);
    ASSERT_LT(usual.Position().y, 0.52f);  // it gains no speed by that
  }
  EXPECT_NEAR(slow.Position().y, 0.5f, 0.01f);
}

TEST_F(BodyTest, SleepsWhenAllIsQuietAndWakesForWhatConcernsIt) {
  auto& floor = Floor();
  auto& lower = Crate({0, 0.5f, 0});
  auto& upper = Crate({0, 1.5f, 0});
  auto& hung = Floating(Ball({5, 3, 0}));
  auto& joint = hung.Owner().Add<FixedJoint>();
  auto& hook = Crate({5, 5, 0});
  hook.SetKinematic(true);
  joint.SetConnected(&hook);
  // A failed ASSERT in here leaves only the lambda, and the test goes on after it.
  const auto settle = [&] {
    Steps(60);
    for (const Rigidbody* body : {&lower, &upper, &hung}) ASSERT_FALSE(body->IsAwake());
  };
  settle();
  EXPECT_NEAR(upper.Position().y, 1.5f, 0.01f);

  upper.AddForce({0, 0.1f, 0});
  EXPECT_TRUE(upper.IsAwake());
  settle();
  // The velocity was zero already; being set is enough to wake the body.
  upper.SetVelocity(Zero);
  EXPECT_TRUE(upper.IsAwake());
  settle();
  auto& pusher = Crate({-1.2f, 0.5f, 0});
  pusher.SetKinematic(true);
  Steps(1);
  // The pusher's side is at −0.7 and the crate's at −0.5. A body that merely appears nearby wakes
  // nobody.
  EXPECT_FALSE(lower.IsAwake());
  pusher.MoveTo({-0.9f, 0.5f, 0});  // comes to touch it
  Steps(2);
  EXPECT_TRUE(lower.IsAwake());
  pusher.Owner().SetActive(false);
  settle();
  hook.MoveTo({5, 5.1f, 0});  // jointed to it
  Steps(1);
  EXPECT_TRUE(hung.IsAwake());
  settle();
  ExpectNear(hung.Position(), {5, 3.1f, 0}, 0.01f);
  hook.SetKinematic(false);  // would fall now
  EXPECT_TRUE(hung.IsAwake());
  hook.SetKinematic(true);
  settle();
  lower.Owner().Get<Collider>()->SetEnabled(false);  // what it lay on lost its collider
  EXPECT_TRUE(upper.IsAwake());
  // The lower body has no collider any more and would fall on and on, so it is taken out before
  // the long wait.
  lower.Owner().SetActive(false);
  Steps(150);
  EXPECT_NEAR(upper.Position().y, 0.5f, 0.01f);
  ASSERT_FALSE(upper.IsAwake());
  floor.Owner().SetPosition({0, -3, 0});  // scenery that moves away
  Steps(100);
  // The floor's top is half a unit above its origin, now at −2.5, and the crate's centre half a
  // unit above that.
  EXPECT_NEAR(upper.Position().y, -2, 0.01f);
  ASSERT_FALSE(upper.IsAwake());
  Destroy(&floor.Owner());
  Steps(10);
  EXPECT_LT(upper.Position().y, -2.05f);
}

// However something that no force moves gets into a sleeping crate, the crate leaves it.
TEST_F(BodyTest, SleepersMakeRoomForWhateverComesToThem) {
  // The sleeper at 0 reaches to 0.5 and a crate put here begins at 0.2, so they overlap by 0.3.
  // The sleeper has to get back to about −0.3 to be free; the check at the end allows 0.1 less.
  const Vec3 into{0.7f, 0.5f, 0};
  const struct {
    const char* how;
    std::function<void(Rigidbody& lift, SceneObject& rider, SceneObject& part)> comes;
  } cases[] = {
      {"its body is put there",
       [&](Rigidbody&, SceneObject& rider, SceneObject&) { rider.Get<Rigidbody>()->SetPosition(into); }},
      {"its object is put there", [&](Rigidbody&, SceneObject& rider, SceneObject&) { rider.SetPosition(into); }},
      {"it is carried there", [&](Rigidbody& lift, SceneObject& rider,
                                  SceneObject&) { lift.MoveTo(lift.Position() + into - rider.Position()); }},
      {"a part of it moves there", [&](Rigidbody&, SceneObject&, SceneObject& part) { part.SetPosition(into); }},
      {"it gains a part there",
       [&](Rigidbody& lift, SceneObject&, SceneObject&) { Thing(into, &lift.Owner()).Add<BoxCollider>(); }},
      {"it appears there", [&](Rigidbody&, SceneObject&, SceneObject&) { Crate(into).SetKinematic(true); }},
  };
  for (const auto& [how, comes] : cases) {
    World::Reset();
    Floor();
    auto& sleeper = Crate({0, 0.5f, 0});
    auto& lift = Crate({0, 5, 0});
    lift.SetKinematic(true);
    // Both hang below the lift, but the rider gets a kinematic body of its own, whereas the part
    // has only a collider and so belongs to the lift's body. They reach the physics in different
    // ways, which is why both are tried.
    auto &rider = Thing({0, 7, 0}, &lift.Owner()), &part = Thing({0, 9, 0}, &lift.Owner());
    rider.Add<Rigidbody>().SetKinematic(true);
    rider.Add<BoxCollider>();
    part.Add<BoxCollider>();
    Steps(60);
    ASSERT_FALSE(sleeper.IsAwake());
    comes(lift, rider, part);
    Steps(50);
    EXPECT_LT(sleeper.Position().x, into.x - 0.9f) << how;
  }
}

// Two sleeping crates, one on the other. What is done first changes nothing yet, what comes then lets the upper one
// fall.
TEST_F(BodyTest, SleepersFallWhenWhatHoldsThemHasChangedInTheirSleep) {
  using Change = std::function<void(Rigidbody & lower, Rigidbody & upper)>;
  // For cases with only one change, and for those in which the lower crate is taken away after the
  // first one.
  const Change nothing = [](Rigidbody&, Rigidbody&) {}, goes = [](Rigidbody&lower, Rigidbody&) {
    lower.Owner().SetPosition({9, 0.5f, 0});
  };
  const struct {
    const char* what;
    Change first, then;
  } cases[] = {
      {"turns kinematic", [](Rigidbody& lower, Rigidbody&) { lower.SetKinematic(true); }, goes},
      {"turns kinematic and dynamic",
       [](Rigidbody& lower, Rigidbody&) { lower.SetKinematic(true), lower.SetKinematic(false); }, goes},
      {"gains a collider",
       [](Rigidbody& lower, Rigidbody&) {
         // Far from the upper crate, so the body gets a new shape while what holds the other stays
         // as it was.
         Thing({3, 0.5f, 0}, &lower.Owner()).Add<BoxCollider>();
       },
       goes},
      {"the upper one gains a collider",
       [](Rigidbody&, Rigidbody& upper) {
         Thing({0, 3, 0}, &upper.Owner()).Add<BoxCollider>();
       },
       goes},
      {"shrinks", nothing, [](Rigidbody& lower, Rigidbody&) { lower.Owner().SetLocalScale(0.5f); }},
      {"excludes the other's layer", nothing,
       [](Rigidbody& lower, Rigidbody&) { lower.Owner().Get<Collider>()->SetExcludedLayers(1u << 7); }},
      {"excludes the floor's layer", nothing,
       [](Rigidbody& lower, Rigidbody&) { lower.Owner().Get<Collider>()->SetExcludedLayers(1u); }},
      {"is excluded by the other", nothing,
       [](Rigidbody&, Rigidbody& upper) { upper.Owner().Get<Collider>()->SetExcludedLayers(1u); }},
      {"the upper one changes its layer", nothing, [](Rigidbody&, Rigidbody& upper) { upper.Owner().SetLayer(6); }},
  };
  for (const auto& [what, first, then] : cases) {
    World::Reset();
    // Needed by the last case, where moving the upper crate to layer 6 makes it pass through the
    // lower one on layer 0. It is set after the reset in each round.
    Physics::SetLayersCollide(0, 6, false);
    Floor();
    auto &lower = Crate({0, 0.5f, 0}), &upper = Crate({0, 1.5f, 0});
    upper.Owner().SetLayer(7);
    auto& witness = upper.Owner().Add<Witness>();
    Steps(60);
    ASSERT_FALSE(upper.IsAwake());
    first(lower, upper);
    Steps(80);
    ASSERT_FALSE(upper.IsAwake()) << what;
    // A change in their sleep must not report that the crates have parted, as they still touch.
    EXPECT_TRUE(witness.ends.empty()) << what;
    const float height = upper.Position().y;
    then(lower, upper);
    Steps(15);
    // Free fall covers about 0.44 in 15 steps, so 0.1 tells a fall from mere settling.
    EXPECT_LT(upper.Position().y, height - 0.1f) << what;
  }
}

TEST_F(BodyTest, DeactivatedInMidAirItComesBackAsItWas) {
  auto& root = Thing({0, 10, 0});
  auto& upper = Thing({0, 10, 0}, &root);
  auto& lower = Thing({0, 9, 0}, &upper);
  for (SceneObject* object : {&upper, &lower})
    object->Add<SphereCollider>().SetRadius(0.2f), Floating(object->Add<Rigidbody>());
  auto& joint = lower.Add<HingeJoint>();
  joint.axis = Forward;
  joint.limited = true;
  joint.low = -20;
  joint.high = 45;
  joint.SetAnchor({0, 1, 0});
  joint.SetConnected(upper.Get<Rigidbody>());
  auto &a = *upper.Get<Rigidbody>(), &b = *lower.Get<Rigidbody>();
  for (Rigidbody* body : {&a, &b}) body->SetVelocity({3, 0, 0});
  // The hinge is 1 above the lower body's centre, where a spin of 2 takes 2 off its speed of 5.
  // That leaves the 3 of the upper body, so the joint has nothing to correct at the start.
  b.SetAngularVelocity({0, 0, 2});
  b.SetVelocity({5, 0, 0});
  Steps(10);
  const Vec3 velocity = b.Velocity(), at = b.Position();
  const Quat turn = b.Rotation();
  root.SetActive(false);
  Steps(20);
  EXPECT_FALSE(Physics::Ray(at + Vec3(0, 0, -5), Forward, 10));
  ExpectNear(b.Velocity(), velocity, 1e-5f);
  root.SetActive(true);
  ExpectNear(b.Position(), at, 1e-5f);
  ExpectTurn(b.Rotation(), turn);
  Steps(1);
  ExpectNear(b.Position(), at + velocity * Step, 5e-3f);
  Steps(200);
  EXPECT_NEAR(Distance(a.Position(), b.Position()), 1, 5e-3f);
  const Quat bend = Inverse(a.Rotation()) * b.Rotation();  // its limits count from the old pose still
  // This form gives the angle with its sign, and holds because the hinge lets the bodies turn only
  // about z. The limits are −20 and 45, with 2 degrees to spare.
  const float degrees = 2 * std::atan2(bend.z, bend.w) * RadToDeg;
  EXPECT_GT(degrees, -22);
  EXPECT_LT(degrees, 47);

  root.SetActive(false);  // moved meanwhile, it is where its objects are
  root.SetPosition({50, 0, 0});
  const Vec3 moved = lower.Position();
  root.SetActive(true);
  Steps(1);
  ExpectNear(b.Position(), moved, 0.2f);
}

TEST_F(BodyTest, CopiesOfJointedBodiesAreTiedToEachOther) {
  auto& original = Thing({0, 5, 0});
  auto &upper = Thing({0, 5, 0}, &original), &lower = Thing({0, 4, 0}, &upper);
  for (SceneObject* object : {&upper, &lower})
    object->Add<SphereCollider>().SetRadius(0.2f), object->Add<Rigidbody>().SetMass(3);
  upper.Get<Rigidbody>()->SetKinematic(true);
  // In the copy this has to point to the copy's own upper body. If it still pointed to the
  // original, the hung ball would be dragged away from x = 20.
  lower.Add<FixedJoint>().SetConnected(upper.Get<Rigidbody>());
  auto& copy = Instantiate(original);
  copy.SetPosition({20, 5, 0});  // until its first step it goes where it is put
  Steps(20);
  auto& hung = *copy.Child("Thing")->Child("Thing");
  EXPECT_EQ(hung.Get<Rigidbody>()->Mass(), 3);
  ExpectNear(hung.Position(), {20, 4, 0}, 0.01f);
  ExpectNear(lower.Position(), {0, 4, 0}, 0.01f);
  // The kinematic upper ball is lifted by 3, and the hung one has to follow to 1 below it.
  copy.Child("Thing")->SetPosition({20, 8, 0});
  Steps(50);
  ExpectNear(hung.Get<Rigidbody>()->Position(), {20, 7, 0}, 0.01f);
}

TEST_F(BodyTest, NonsenseInALevelsTextHarmsNobodyElse) {
  for (const char* nonsense :
       {R"("mass": -1)", R"("mass": "nan")", R"("damping": -1e30)", R"("angularDamping": "-inf")"}) {
    World::Reset();
    Floor();
    // At 0.9 from the odd ball, two balls of radius 0.5 overlap. They push each other from the
    // first step, so a bad mass or damping would spread to this one through the contact.
    auto& neighbour = Ball({0.9f, 0.6f, 0});
    const std::string text =
        fmt::format(R"({{ "position": [0, 0.6, 0], "Rigidbody": {{ {} }}, "SphereCollider": {{}} }})", nonsense);
    const auto& odd = *Instantiate(*Assets::TemplateFromText(text, "Odd")).Get<Rigidbody>();
    Steps(30);
    EXPECT_NEAR(neighbour.Position().y, 0.5f, 0.01f) << nonsense;
    EXPECT_NEAR(odd.Position().y, 0.5f, 0.2f) << nonsense;
  }
}

TEST_F(BodyTest, NonsenseInATransformHarmsNobodyElse) {
  const struct {
    const char* what;
    std::function<void(Rigidbody& odd, SceneObject& part, SceneObject& scenery)> nonsense;
  } cases[] = {
      {"position",
       [](Rigidbody& odd, SceneObject&, SceneObject&) {
         odd.Owner().SetPosition({NaN, 0, 0});
       }},
      {"rotation", [](Rigidbody& odd, SceneObject&, SceneObject&) { odd.Owner().SetRotation(Quat(NaN, 0, 0, 0)); }},
      {"turn", [](Rigidbody& odd, SceneObject&, SceneObject&) { odd.TurnTo(Quat(0, Infinity, 0, 0)); }},
      {"part",
       [](Rigidbody&, SceneObject& part, SceneObject&) {
         part.SetLocalPosition({0, Infinity, 0});
       }},
      {"new part",
       [](Rigidbody&, SceneObject& part, SceneObject&) {
         part.SetLocalPosition({0, NaN, 0});
         part.Add<BoxCollider>();
       }},
      {"scenery",
       [](Rigidbody&, SceneObject&, SceneObject& scenery) {
         scenery.SetPosition({0, NaN, 0});
       }},
      {"new scenery",
       [](Rigidbody&, SceneObject&, SceneObject&) {
         Box({0, NaN, 0}, One);
       }},
      {"size", [](Rigidbody& odd, SceneObject&, SceneObject&) { odd.Owner().SetLocalScale(NaN); }},
  };
  for (const auto& [what, nonsense] : cases)
    for (const bool kinematic : {false, true}) {
      World::Reset();
      Floor();
      auto& odd = Ball({3, 1, 0});
      odd.SetKinematic(kinematic);
      auto& part = Thing({3, 1, 0}, &odd.Owner());
      part.Add<SphereCollider>();
      auto& scenery = Box({5, 0, 0}, One).Owner();
      // The physics first takes everything in with good values, so the nonsense comes as a change
      // to what is already there.
      Steps(3);
      nonsense(odd, part, scenery);
      Steps(3);
      // Made only now, so it also shows that bodies can still be added after the nonsense. It has
      // to fall, land on the floor and be found by a ray.
      auto& neighbour = Ball({8, 1, 0});
      Steps(50);
      EXPECT_NEAR(neighbour.Position().y, 0.5f, 0.01f) << what;
      EXPECT_TRUE(IsFinite(odd.Position())) << what;
      EXPECT_TRUE(Physics::Ray({8, 5, 0}, {0, -1, 0}, 9)) << what;
    }
}

TEST_F(BodyTest, OperationsOnInactiveBodiesAreKept) {
  auto& object = Thing({0, 5, 0});
  object.SetActive(false);
  auto& body = object.Add<Rigidbody>();
  body.SetMass(3);
  body.SetVelocity({1, 0, 0});
  body.AddForce({1, 0, 0}, Push::VelocityChange);
  body.SetUseGravity(false);
  // Not even the push just given makes an inactive body count as awake.
  EXPECT_FALSE(body.IsAwake());
  body.SetPosition({0, 6, 0});
  object.SetActive(true);
  EXPECT_EQ(body.Mass(), 3);
  // The velocity of 1 that was set plus the change of 1, both given while inactive, and read
  // before any step.
  ExpectNear(body.Velocity(), {2, 0, 0});
}

}  // namespace
}  // namespace Engine
