// Whose pose is it?
#include "engine/core/Time.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

// Checks who decides where a body is: its transform, the simulation or a callback. A kinematic
// body takes its transform's pose, or the target of MoveTo, which also gives it a speed; a dynamic
// one keeps its own pose, and its transform shows it between two steps. Tests write poses from
// step, frame and late callbacks and compare the body with its owner. Steps runs whole steps of
// 0.02 s, while World::Frame often gets another length, so that time is left over and the drawn
// pose differs from the true one.
class PoseTest : public Stage {};

TEST_F(PoseTest, KinematicBodyIsWhereItsTransformIs) {
  auto& parent = Thing({});
  auto& object = Thing({1, 0, 0}, &parent);
  auto& body = object.Add<Rigidbody>();
  object.Add<BoxCollider>();
  body.SetKinematic(true);
  Steps(2);
  object.SetPosition({1, 2, 0});
  Steps(1);
  ExpectNear(body.Position(), {1, 2, 0});
  ExpectNear(body.Velocity(), Zero);

  // The object's local place is (1, 2, 0) by now. A quarter turn about Up takes x to −z, and with
  // the parent at z = 5 that gives (0, 2, 4).
  parent.SetPose({0, 0, 5}, AngleAxis(90, Up));  // carried along, and no step undoes it
  Steps(3);
  ExpectNear(object.Position(), {0, 2, 4});
  ExpectNear(body.Position(), {0, 2, 4});
  ExpectTurn(body.Rotation(), AngleAxis(90, Up));
  // The ray ends at y = 1, so it hits only if the collider came along to y = 2.
  EXPECT_TRUE(Physics::Ray({0, 5, 4}, {0, -1, 0}, 4));
}

TEST_F(PoseTest, KinematicRiderIsCarriedByWhatTheSimulationMoves) {
  auto& board = Floating(Crate({0, 0, 0}, {4, 0.2f, 1}));
  board.SetMass(10);
  auto& rider = Thing({1.5f, 1, 0}, &board.Owner());
  auto& body = rider.Add<Rigidbody>();
  rider.Add<SphereCollider>().SetRadius(0.3f);
  body.SetKinematic(true);
  board.SetVelocity({0, 1, 0});
  board.SetAngularVelocity({0, 0, 0.5f});
  // The 1.3 s hold 65 steps, which lift the board to y = 1.3. The rider has to fit the drawn board
  // in each frame, and its body the board's body at the end.
  for (int i = 0; i < 100; ++i) {
    World::Frame(0.013f);
    ExpectNear(rider.Position(), board.Owner().PointToWorld({1.5f, 1, 0}));
  }
  EXPECT_GT(board.Position().y, 1);
  ExpectNear(body.Position(), board.Position() + board.Rotation() * Vec3(1.5f, 1, 0), 2e-3f);
}

// A person's parts are posed anew in every frame, on a lift that is moved in every step.
TEST_F(PoseTest, KinematicRiderOnALiftIsPosedRelativeToIt) {
  auto& lift = Crate({0, 0, 0}, {4, 0.2f, 4});
  lift.SetKinematic(true);
  auto& rider = Thing({1, 1, 0}, &lift.Owner());
  rider.Add<Rigidbody>().SetKinematic(true);
  rider.Add<SphereCollider>();
  When(lift.Owner()).step = [&] { lift.MoveTo(lift.Position() + Vec3(0, 2 * Step, 0)); };
  When(rider).late = [&] { rider.SetLocalPosition({1, 1, std::sin(Time::Now())}); };
  for (int i = 0; i < 100; ++i) {
    World::Frame(0.013f);
    ExpectNear(rider.Position(), lift.Owner().Position() + Vec3(1, 1, std::sin(Time::Now())));
  }
  // The late callback writes after the steps, so the body may lag behind by a pose. The sine moves
  // at most 0.013 m in a frame, well within the tolerance.
  ExpectNear(rider.Get<Rigidbody>()->Position() - lift.Position(), {1, 1, std::sin(Time::Now())}, 0.03f);
}

TEST_F(PoseTest, MovingSweepsWithTheSpeedThatOthersFeel) {
  auto& pusher = Crate({-2, 0.5f, 0});
  pusher.SetKinematic(true);
  auto& ball = Floating(Ball({-0.8f, 0.5f, 0}));
  auto& script = When(pusher.Owner());
  script.step = [&] { pusher.MoveTo(pusher.Position() + Vec3(2 * Step, 0, 0)); };
  Steps(50);
  ExpectNear(pusher.Position(), {0, 0.5f, 0});
  ExpectNear(pusher.Velocity(), {2, 0, 0});
  EXPECT_NEAR(ball.Velocity().x, 2, 0.05f);

  // Speed comes from a move in that very step: without one the pusher stops instead of coasting
  // on.
  script.step = nullptr;
  Steps(1);
  ExpectNear(pusher.Position(), {0, 0.5f, 0});
  ExpectNear(pusher.Velocity(), Zero);
}

// Each step the belt is put back and moved home: it never leaves its place, yet it carries what lies on it.
TEST_F(PoseTest, BeltThatIsPutBackAndMovedHomeCarriesACrate) {
  const Vec3 home{0, -0.5f, 0};
  auto& belt = Crate(home, {20, 1, 2});
  belt.SetKinematic(true);
  auto& crate = Crate({-3, 0.5f, 0});
  // SetPosition only places the belt, and MoveTo then covers 1.5 · 0.02 = 0.03 m in the step,
  // which is the 1.5 m/s that the crate feels. In the other order the belt would not end at home.
  When(belt.Owner()).step = [&] {
    belt.SetPosition(home - Vec3(1.5f * Step, 0, 0));
    belt.MoveTo(home);
  };
  Steps(50);
  const float from = crate.Position().x;
  // 1.1 s are 55 steps of 0.03 m, so 1.65 m; the first 50 steps gave friction time to bring the
  // crate up to speed.
  for (int i = 0; i < 100; ++i) {
    World::Frame(0.011f);
    ExpectNear(belt.Owner().Position(), home);  // nothing is drawn between
  }
  EXPECT_NEAR(crate.Position().x - from, 1.5f * 1.1f, 0.05f);
  EXPECT_NEAR(crate.Velocity().x, 1.5f, 0.02f);
}

TEST_F(PoseTest, PoseWrittenBetweenStepsGoesInOnlyWithoutAMove) {
  auto& body = Crate({});
  body.SetKinematic(true);
  auto& script = When(body.Owner());
  script.step = [&] { body.MoveTo(body.Position() + Vec3(Step, 0, 0)); };
  script.late = [&] { body.Owner().SetPosition({0, 3, 0}); };  // for the picture
  Steps(50);
  ExpectNear(body.Position(), {1, 0, 0}, 2e-3f);
  ExpectNear(body.Velocity(), {1, 0, 0}, 2e-3f);
  // While each step had a move, the pose at y = 3 stayed out of the simulation. Without one, the
  // next step takes it from the transform.
  script.step = nullptr;
  Steps(2);
  ExpectNear(body.Position(), {0, 3, 0});
}

TEST_F(PoseTest, KinematicMoveIsDrawnBetweenSteps) {
  auto& body = Crate({});
  body.SetKinematic(true);
  When(body.Owner()).step = [&] {
    ExpectNear(body.Owner().Position(), body.Position(), 1e-4f);  // the true pose stands there in steps
    body.MoveTo(body.Position() + Vec3(1, 0, 0));
  };
  // One step runs and 0.01 s is left, so the picture is halfway between 0 and 1. The next 0.005 s
  // makes that 0.015 of 0.02, or 0.75. The last frame completes a second step and leaves 0.01
  // again: halfway between 1 and 2.
  World::Frame(0.03f);
  EXPECT_NEAR(body.Owner().Position().x, 0.5f, 1e-3f);
  World::Frame(0.005f);
  EXPECT_NEAR(body.Owner().Position().x, 0.75f, 1e-3f);
  World::Frame(0.015f);
  EXPECT_NEAR(body.Owner().Position().x, 1.5f, 1e-3f);
}

TEST_F(PoseTest, DynamicBodyKeepsItsOwnWhateverItsParentDoes) {
  auto& parent = Thing({0, 10, 0});
  auto& object = Thing({0, 10, 0}, &parent);
  auto& body = Floating(object.Add<Rigidbody>());
  object.Add<SphereCollider>();
  parent.SetPosition({5, 10, 0});  // until its first step it goes along
  ExpectNear(body.Position(), {5, 10, 0});
  Steps(1);
  ExpectNear(body.Position(), {5, 10, 0});
  body.SetVelocity({0, 0, 1});
  auto& script = When(parent);
  // Moves and turns the parent in every frame. The body ignores it and covers 50 · 0.02 = 1 m
  // along z, and its transform has to be set anew so that it does not swing along.
  script.frame = [&] {
    parent.SetPose(parent.Position() + Vec3(0.1f, 0, 0), AngleAxis(static_cast<float>(Time::Frame()) * 7, Up));
  };
  Steps(50);
  ExpectNear(body.Position(), {5, 10, 1}, 2e-3f);
  ExpectNear(object.Position(), body.Position(), 0.03f);
}

TEST_F(PoseTest, DynamicBodyIsDrawnBetweenStepsAndTrueInThem) {
  auto& body = Floating(Ball({}));
  Steps(1);
  body.SetVelocity({50, 0, 0});
  When(body.Owner()).step = [&] { ExpectNear(body.Owner().Position(), body.Position(), 1e-4f); };
  // At 50 m/s a step is 1 m: the body is at 1, and half a step of leftover time draws it at 0.5.
  World::Frame(0.03f);
  ExpectNear(body.Position(), {1, 0, 0});
  ExpectNear(body.Owner().Position(), {0.5f, 0, 0});
  // With the leftover that makes 0.04 s, so the body reaches 3 and nothing is left over: it is
  // drawn where the last step began, at 2.
  World::Frame(0.03f);  // two steps
  ExpectNear(body.Owner().Position(), {2, 0, 0});
  // The next frame is too short for a step, so x goes from 2 to 3 merely because the body's own
  // pose is shown.
  body.SetInterpolate(false);
  World::Frame(0.01f);
  ExpectNear(body.Owner().Position(), {3, 0, 0});
}

TEST_F(PoseTest, PoseWrittenByTheGameIsATeleport) {
  auto& body = Floating(Ball({}));
  Steps(1);
  body.SetVelocity({10, 0, 0});
  auto& script = When(body.Owner());
  bool done = false;
  script.frame = [&] {
    if (!done) body.Owner().SetPosition({0, 7, 0});
    done = true;
  };
  // The step of this frame comes before the callback, which overwrites its result. So just the
  // step of the next frame counts after the jump: 10 · 0.02 = 0.2 m.
  World::Frame(0.03f);
  ExpectNear(body.Owner().Position(), {0, 7, 0});  // nothing in between is drawn
  World::Frame(0.02f);
  ExpectNear(body.Position(), {0.2f, 7, 0});
  ExpectNear(body.Velocity(), {10, 0, 0});

  done = false;
  script.frame = nullptr;
  script.step = [&] {  // within a step as well, and its own turn stays as it is
    if (!done) body.Owner().SetPosition({0, 9, 0});
    done = true;
  };
  body.SetAngularVelocity({0, 3, 0});
  const Quat turn = body.Rotation();
  World::Frame(0.02f);
  ExpectNear(body.Position(), {0.2f, 9, 0});
  ExpectTurn(body.Rotation(), AngleAxis(3 * Step * RadToDeg, Up) * turn);

  body.Owner().SetActive(false);  // nor is anything drawn between where it went and where it comes back
  body.Owner().SetPosition({0, -20, 0});
  body.Owner().SetActive(true);
  // Short frames stop at several points within a step, where a blend between y = 9 and −20 would
  // show.
  for (int i = 0; i < 4; ++i) {
    World::Frame(0.007f);
    EXPECT_NEAR(body.Owner().Position().y, -20, 1e-3f);
  }
}

TEST_F(PoseTest, OnlyWhatCanBeSeenIsATeleport) {
  auto& body = Floating(Ball({}));
  Steps(1);
  // Brackets the smallest change that counts: between 0.4 and 0.6 mm, and between 0.008° and
  // 0.012°.
  const struct {
    float metres, degrees;
    bool counts;
  } cases[] = {{0.0004f, 0, false}, {0.0006f, 0, true}, {0, 0.008f, false}, {0, 0.012f, true}};
  for (const auto& [metres, degrees, counts] : cases) {
    // Puts the body back exactly, so no case builds on the one before. It floats at rest, so a
    // step changes nothing by itself and the comparison can be exact.
    body.SetPose(Zero, Quat());
    body.Owner().SetPose({metres, 0, 0}, AngleAxis(degrees, Up));
    Steps(1);
    EXPECT_EQ(body.Position() != Zero || body.Rotation() != Quat(), counts) << metres << " m, " << degrees << "°";
  }
}

TEST_F(PoseTest, WhatLateCallbacksWriteIsForThePictureAlone) {
  auto& body = Floating(Ball({}));
  Steps(1);
  body.SetVelocity({1, 0, 0});
  auto& script = When(body.Owner());
  // Adds to the pose that was drawn. If a write outlived its frame, y would climb by 0.5 each time
  // and reach 30 after 60 frames.
  script.late = [&] { body.Owner().SetPose(body.Owner().Position() + Vec3(0, 0.5f, 0), AngleAxis(40, Up)); };
  for (int i = 0; i < 60; ++i) World::Frame(0.017f);
  ExpectNear(body.Position(), {1.02f, 0, 0}, 0.03f);
  EXPECT_NEAR(body.Owner().Position().y, 0.5f, 1e-4f);
  ExpectTurn(body.Rotation(), Quat());
  ExpectNear(body.Velocity(), {1, 0, 0}, 1e-5f);
}

// Bones nested in bones, shaken in every picture and put back before the next step by whoever shook them.
TEST_F(PoseTest, ShakenBonesNeitherMoveNorWakeNorSlowTheirBodies) {
  SceneObject* parent = nullptr;
  std::vector<Rigidbody*> bodies;
  for (int i = 0; i < 4; ++i) {
    parent = &Thing({0, 0.5f + static_cast<float>(i), 0}, parent);
    parent->Add<SphereCollider>().SetRadius(0.3f);
    bodies.push_back(&Floating(parent->Add<Rigidbody>()));
  }
  Steps(1);
  for (Rigidbody* body : bodies) body->SetVelocity({1, 0, 0}), body->SetAngularVelocity({0, 1, 0});
  bodies[3]->Sleep();

  // The half turn in written is far from the pose of all four bones, so the first putBack finds
  // nothing of its own and leaves them alone.
  std::vector<Quat> before(4), written(4, Quat(0, 1, 0, 0));
  auto& script = When(Thing({}));
  const auto putBack = [&] {  // unless something else has moved them since
    for (std::size_t i = 0; i < 4; ++i)
      if (Angle(bodies[i]->Owner().Rotation(), written[i]) < 0.01f) bodies[i]->Owner().SetRotation(before[i]);
  };
  script.step = putBack;
  script.late = [&] {
    putBack();
    // All are read before one is turned, because turning a bone carries those nested in it, and
    // they would be saved with their parent's shake.
    for (std::size_t i = 0; i < 4; ++i) before[i] = bodies[i]->Owner().Rotation();
    for (std::size_t i = 0; i < 4; ++i)
      bodies[i]->Owner().SetRotation(written[i] = before[i] * AngleAxis(i % 2 ? 0.5f : -3, {1, 1, 0}));
  };
  // 1.3 s at 1 m/s and 1 rad/s: the three that are awake must get exactly as far as if nobody had
  // shaken them.
  for (int i = 0; i < 100; ++i) World::Frame(0.013f);
  for (std::size_t i = 0; i < 3; ++i) {
    ExpectNear(bodies[i]->Position(), {1.3f, 0.5f + static_cast<float>(i), 0}, 1e-3f);
    ExpectTurn(bodies[i]->Rotation(), AngleAxis(1.3f * RadToDeg, Up));
    ExpectNear(bodies[i]->Velocity(), {1, 0, 0}, 1e-5f);
  }
  EXPECT_FALSE(bodies[3]->IsAwake());
  ExpectNear(bodies[3]->Position(), {0, 3.5f, 0}, 1e-5f);
}

TEST_F(PoseTest, WritingBackWhatWasDrawnBrakesNothing) {
  auto& body = Floating(Ball({}));
  Steps(1);
  body.SetVelocity({3, 0, 0});
  body.SetAngularVelocity({0, 2, 0});
  Pose drawn;
  auto& script = When(body.Owner());
  script.frame = [&] { drawn = {body.Owner().Position(), body.Owner().Rotation()}; };
  // Writes a pose that lies behind the body's own by up to a step. Taken as a teleport it would
  // throw the body back each time, and it would fall short of 3 m and 2 rad after one second.
  script.step = [&] { body.Owner().SetPose(drawn.position, drawn.rotation); };
  for (int i = 0; i < 40; ++i) World::Frame(0.025f);
  ExpectNear(body.Position(), {3, 0, 0});
  ExpectTurn(body.Rotation(), AngleAxis(2 * RadToDeg, Up));
}

TEST_F(PoseTest, TurningDynamicDropsTheMoveAndStartsAtRest) {
  auto& body = Floating(Crate({}));
  body.SetKinematic(true);
  When(body.Owner()).step = [&] {
    if (body.IsKinematic()) body.MoveTo(body.Position() + Vec3(1, 0, 0));
  };
  Steps(3);
  // This move is still waiting when the body turns dynamic. It must neither be carried out nor
  // leave a speed behind, so the body stays at the 3 m of its three steps.
  body.MoveTo({9, 9, 9});
  body.SetKinematic(false);
  ExpectNear(body.Velocity(), Zero);
  Steps(1);
  ExpectNear(body.Position(), {3, 0, 0});
  body.SetKinematic(true);
  body.SetKinematic(false);
  body.SetVelocity({0, 1, 0});  // counts in the same call
  Steps(1);
  ExpectNear(body.Position(), {3, Step, 0});
}

TEST_F(PoseTest, DynamicLockedBodyTurnsToItsHeading) {
  Floor();
  auto& runner = Crate({0, 1, 0}, {0.4f, 2, 0.4f});
  // Shifts the centre of mass off the origin, so that turning about the wrong point would move the
  // runner sideways.
  runner.Owner().Get<BoxCollider>()->SetCenter({0, 0, 0.1f});
  runner.SetLockRotation(true);
  Steps(20);
  auto& script = When(runner.Owner());
  script.step = [&] {
    runner.SetVelocity({0, runner.Velocity().y, 2});
    // 4° in a step reach 90° after 23 of the 50 steps; for the rest the target is already met and
    // no spin may remain.
    runner.TurnTo(RotateTowards(runner.Rotation(), AngleAxis(90, Up), 4));
  };
  const Vec3 from = runner.Position();
  Steps(50);
  ExpectTurn(runner.Rotation(), AngleAxis(90, Up));
  ExpectNear(runner.AngularVelocity(), Zero);
  // Friction takes 0.6·9.81·0.02 = 0.118 m/s from the 2 m/s that each step sets anew, so one
  // second covers about 1.88 m.
  ExpectNear(runner.Position(), from + Vec3(0, 0, 2 - 0.6f * 9.81f * Step),
             0.02f);  // about its origin, not its centre of mass
}

TEST_F(PoseTest, TurningKeepsVelocityAndSpin) {
  auto& body = Floating(Ball({}));
  body.SetVelocity({1, 0, 0});
  body.SetAngularVelocity({0, 2, 0});
  body.TurnTo(AngleAxis(90, Forward));
  Steps(1);
  // The spin of 0.04 rad, about 2.3°, stands on the left because it turns about the world's Up,
  // after the quarter turn.
  ExpectTurn(body.Rotation(), AngleAxis(2 * Step * RadToDeg, Up) * AngleAxis(90, Forward));
  ExpectNear(body.Velocity(), {1, 0, 0});
  ExpectNear(body.AngularVelocity(), {0, 2, 0});
}

TEST_F(PoseTest, SynchronisingTakesInMovedTransformsAtOnce) {
  auto& scenery = Box({0, 0, 0}, One);
  auto& body = Crate({5, 0, 0});
  body.SetKinematic(true);
  Steps(1);
  scenery.Owner().SetPosition({0, 0, 20});
  body.Owner().SetPosition({5, 0, 20});
  // A written transform is not taken in by itself before the next step, so the bounds are still
  // the old ones.
  ExpectNear(scenery.WorldBounds().center, Zero);
  Physics::SyncTransforms();
  ExpectNear(scenery.WorldBounds().center, {0, 0, 20});
  ExpectNear(body.Position(), {5, 0, 20});
  for (const float x : {0.0f, 5.0f}) EXPECT_TRUE(Physics::Ray({x, 5, 20}, {0, -1, 0}, 10));
}

TEST_F(PoseTest, SynchronisingWithinAStepLeavesItsMovesAlone) {
  const Vec3 home{0, -0.5f, 0};
  auto& belt = Crate(home, {20, 1, 2});
  belt.SetKinematic(true);
  auto& crate = Crate({-3, 0.5f, 0});
  When(belt.Owner()).step = [&] {
    // Here the way back goes through the transform, and synchronising takes it in at once, so
    // MoveTo still has its 0.03 m to cover.
    belt.Owner().SetPosition(home - Vec3(1.5f * Step, 0, 0));
    Physics::SyncTransforms();
    belt.MoveTo(home);
  };
  Steps(50);
  for (int i = 0; i < 20; ++i) {
    World::Frame(0.011f);
    ExpectNear(belt.Owner().Position(), home);
  }
  EXPECT_NEAR(crate.Velocity().x, 1.5f, 0.02f);
  // Synchronises again within the step, from another object; the belt's speed has to outlast that.
  When(crate.Owner()).step = [&] {
    Physics::SyncTransforms();
    ExpectNear(belt.Velocity(), {1.5f, 0, 0});
  };
  Steps(2);
}

TEST_F(PoseTest, StepLengthMayChangeFromStepToStep) {
  auto& body = Ball({0, 0, 0});
  Steps(1);
  body.SetVelocity(Zero);
  const float from = body.Position().y;
  float fallen = 0, speed = 0;
  for (const float length : {0.001f, 0.05f, 0.004f, 0.02f, 0.03f}) {
    Time::SetStep(length);
    // Speed first, then the way at the new speed, as the simulation does it. The first two lengths
    // give 0.0098 and 0.5003 m/s, and 0.025 m fallen.
    speed += 9.81f * length;
    fallen += speed * length;
    // Time left over from another length may keep a frame from making a step, so frames run until
    // the ball has moved.
    const float now = body.Position().y;
    while (body.Position().y == now) World::Frame(length);
  }
  EXPECT_NEAR(from - body.Position().y, fallen, 1e-4f);
}

}  // namespace
}  // namespace Engine
