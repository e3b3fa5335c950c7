/*
 * Checks which contacts components hear of, what they are told, and how layers, ignored pairs and
 * materials change the contact itself. Witness components collect begins, stays and ends while the
 * world steps, and the tests compare these lists with the speeds and places of the bodies. A
 * contact is told from the receiver's side: the normal points toward it, and the velocity is that
 * of the other relative to it. The later tests mostly leave Witness aside and judge by how far
 * things slide, bounce, sink or get pushed.
 */
#include "engine/picture/Mesh.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

class ContactTest : public Stage {};

TEST_F(ContactTest, BeginsStaysAndEndsWithTheSpeedOfTheApproach) {
  auto& floor = Floor();
  auto& ball = Ball({0, 1.5f, 0});
  auto& witness = ball.Owner().Add<Witness>();
  ball.SetVelocity({0, -4, 0});
  while (witness.begins.empty()) Steps(1);
  const Witness::Seen& begin = witness.begins[0];
  EXPECT_TRUE(begin.other == &floor);
  EXPECT_TRUE(begin.body == nullptr);
  EXPECT_GT(begin.velocity.y, 4);  // the floor comes nearer, as fast as before they met
  // From 1.5 the ball of radius 0.5 falls 1 m, so it arrives with the root of 4² + 2 * 9.81 * 1,
  // about 6.
  EXPECT_LT(begin.velocity.y, 7);
  EXPECT_GT(begin.impulse, 4);
  ASSERT_GT(begin.points, 0u);
  ExpectNear(begin.normal, Up);  // toward the receiver
  // By now the ball has been stopped, so the speed told above must have been taken before the
  // contact was solved.
  ExpectNear(ball.Velocity(), Zero, 0.3f);
  Steps(10);
  EXPECT_EQ(witness.begins.size(), 1u);
  // One stay for each step after the first; the step that begins a contact counts as no stay.
  EXPECT_EQ(witness.stays.size(), 10u);
  Steps(100);
  EXPECT_FALSE(ball.IsAwake());
  EXPECT_TRUE(witness.ends.empty());  // falling asleep ends none
  const std::size_t stays = witness.stays.size();
  ball.SetVelocity({0, 3, 0});
  Steps(10);
  EXPECT_EQ(witness.ends.size(), 1u);
  // The step in which it lifts off may still find them touching, hence the one more.
  EXPECT_LE(witness.stays.size(), stays + 1);
}

TEST_F(ContactTest, EachPairOfCollidersIsToldToEveryComponentOnTheBodysObject) {
  Floor();
  auto& wall = Box({3, 0, 0}, {1, 10, 10});
  auto& object = Thing({0, 1, 0});
  auto& body = object.Add<Rigidbody>();
  auto &first = object.Add<Witness>(), &second = object.Add<Witness>();
  second.SetEnabled(false);  // disabling doesn't stop contacts
  auto& child = Thing({0, 0.6f, 0}, &object);
  child.Add<BoxCollider>();
  // The only collider is on this child, yet its witness hears nothing: contacts go to the object
  // that holds the body.
  auto& mute = child.Add<Witness>();
  Steps(30);
  EXPECT_EQ(first.begins.size(), 1u);
  body.SetVelocity({6, 0, 0});
  Steps(40);
  // Still two after the slide, so moving along the floor begins nothing anew.
  ASSERT_EQ(first.begins.size(), 2u);  // lying on the floor it meets a wall
  EXPECT_TRUE(first.begins[1].other == &wall);
  ExpectNear(first.begins[1].normal, {-1, 0, 0});
  EXPECT_EQ(second.begins.size(), 2u);
  EXPECT_EQ(mute.begins.size(), 0u);
}

TEST_F(ContactTest, PartsOfABodyTouchSeparately) {
  auto& table = Thing({});  // two meshes on one kinematic body
  table.Add<Rigidbody>().SetKinematic(true);
  std::vector<Collider*> tops;
  for (const float x : {-1.0f, 1.0f}) {
    auto& top = Thing({x, 0, 0}, &table).Add<MeshCollider>();
    top.SetMesh(Mesh::Cube(), false);
    tops.push_back(&top);
  }
  auto& object = Thing({0, 1.2f, 0});  // two boxes on one dynamic body
  object.Add<Rigidbody>();
  std::vector<Collider*> feet;
  for (const float x : {-1.0f, 1.0f}) feet.push_back(&Thing({x, 1.2f, 0}, &object).Add<BoxCollider>());
  auto &above = object.Add<Witness>(), &below = table.Add<Witness>();
  Steps(60);
  // The table's tops are at 0.5 and the feet reach 0.5 below their centres, so the object comes to
  // rest at 1.
  EXPECT_NEAR(object.Position().y, 1, 0.01f);
  ASSERT_EQ(above.begins.size(), 2u);
  ASSERT_EQ(below.begins.size(), 2u);
  // Each foot meets only the top below it. The colliders are told apart although each side has a
  // single body, and the order is that in which they were made.
  for (std::size_t i = 0; i < 2; ++i) {
    EXPECT_TRUE(above.begins[i].other == tops[i]);
    EXPECT_TRUE(below.begins[i].other == feet[i]);
  }
  Physics::IgnorePair(*tops[1], *feet[1]);  // one foot finds no hold any more
  Steps(20);
  EXPECT_EQ(above.ends.size(), 1u);
  // With one foot still held the body tips, and the other sinks below the 1 it stood at.
  EXPECT_LT(feet[1]->WorldBounds().center.y, 0.9f);
}

TEST_F(ContactTest, KinematicAndDynamicBothHearOfEachOther) {
  auto& board = Crate({}, {4, 0.2f, 4});
  board.SetKinematic(true);
  auto& ball = Ball({0, 1, 0}, 0.3f);
  ball.SetVelocity({1, -2, 0});
  auto &boards = board.Owner().Add<Witness>(), &balls = ball.Owner().Add<Witness>();
  Steps(30);
  ASSERT_EQ(boards.begins.size(), 1u);
  ASSERT_EQ(balls.begins.size(), 1u);
  EXPECT_TRUE(boards.begins[0].body == &ball);
  EXPECT_LT(boards.begins[0].velocity.y, -2);
  // Both hear of the same meeting with velocity and normal reversed, so the board sees the ball
  // come down and the ball sees the board come up.
  ExpectNear(boards.begins[0].velocity, -balls.begins[0].velocity);
  ExpectNear(boards.begins[0].normal, {0, -1, 0});
  ExpectNear(balls.begins[0].normal, {0, 1, 0});
}

TEST_F(ContactTest, HandlersMayDoAnything) {
  Floor();
  std::vector<Rigidbody*> balls;
  auto& home = Thing({});
  // The balls are 1 wide and 0.9 apart, so neighbours overlap from the start and several contacts
  // are told in the same step.
  for (int i = 0; i < 6; ++i) balls.push_back(&Ball({static_cast<float>(i) * 0.9f, 0.6f, 0}));
  for (auto* ball : balls) ball->Owner().Add<Witness>();
  const auto on = [&](int i, std::function<void()> action) {
    balls[static_cast<std::size_t>(i)]->Owner().Get<Witness>()->onFirst = std::move(action);
  };
  // The witness destroys the object it belongs to while its own handler runs, so nothing of that
  // object may be touched after the call.
  on(0, [&] { DestroyNow(&balls[0]->Owner()); });
  on(1, [&] { DestroyNow(balls[2]); });  // a neighbour's body alone: its collider becomes scenery
  on(2, [&] { Ball({0, 8, 0}); });
  on(3, [&] { balls[3]->Owner().SetParent(&home); });
  on(4, [&] { balls[4]->Owner().SetActive(false); });
  // Changes the kind of the body and the number of its colliders while its contacts are being
  // told.
  on(5, [&] { balls[5]->SetKinematic(true), balls[5]->Owner().Add<BoxCollider>(); });
  // Fetched before the steps, because the handler of ball 1 destroys this body and balls[2] then
  // points to nothing.
  Collider* left = balls[2]->Owner().Get<Collider>();
  Steps(50);
  EXPECT_EQ(left->Body(), nullptr);
  // The ray ends at 5 - 4.2 = 0.8, well above the floor, so it can only hit the collider left
  // behind at its old height.
  EXPECT_TRUE(Physics::Ray({1.8f, 5, 0}, {0, -1, 0}, 4.2f));
  EXPECT_TRUE(balls[5]->IsKinematic());
}

TEST_F(ContactTest, WhoIsGoneReadsAsNull) {
  auto& board = Crate({}, {4, 0.2f, 4});
  board.SetKinematic(true);
  auto& witness = Ball({0, 0.5f, 0}, 0.3f).Owner().Add<Witness>();
  Steps(20);
  ASSERT_EQ(witness.begins.size(), 1u);
  Destroy(&board.Owner());
  Steps(2);
  ASSERT_EQ(witness.ends.size(), 1u);
  // The end is told even when the other side no longer exists, so a handler has to expect null for
  // both.
  EXPECT_TRUE(witness.ends[0].other == nullptr);
  EXPECT_TRUE(witness.ends[0].body == nullptr);
}

TEST_F(ContactTest, LayersAndPairsStopContactsAndLeaveQueriesAlone) {
  auto& floor = Floor();
  std::vector<Rigidbody*> balls;
  // Ball 0 is the one that stays on the floor. The others lose their contact by excluded layer,
  // layer pair, ignored pair while disabled, ignored pair while inactive, and detection turned
  // off.
  for (int i = 0; i < 6; ++i) balls.push_back(&Ball({static_cast<float>(i) * 3, 0.5f, 0}));
  const auto collider = [&](std::size_t i) -> Collider& { return *balls[i]->Owner().Get<Collider>(); };
  balls[1]->Owner().SetLayer(5);
  floor.SetExcludedLayers(1u << 5);
  balls[2]->Owner().SetLayer(6);
  Physics::SetLayersCollide(0, 6, false);
  collider(3).SetEnabled(false);
  Physics::IgnorePair(floor, collider(3));  // holds when it is enabled later
  collider(3).SetEnabled(true);
  balls[4]->Owner().SetActive(false);
  Physics::IgnorePair(collider(4), floor);
  balls[4]->Owner().SetActive(true);
  balls[5]->SetDetectCollisions(false);
  EXPECT_TRUE(Physics::IsPairIgnored(collider(4), floor));
  std::array<Hit, 4> hits;
  // Every ray finds the ball and the floor, so none of these settings hides anything from queries.
  for (std::size_t i = 0; i < 6; ++i)
    EXPECT_EQ(Physics::RayAll(hits, {static_cast<float>(i) * 3, 5, 0}, {0, -1, 0}, 20).size(), 2u) << i;
  Steps(20);
  // All start at 0.5, their resting height. Only ball 0 stays there; the others fall about 0.8 in
  // 20 steps.
  for (std::size_t i = 0; i < 6; ++i) EXPECT_EQ(balls[i]->Position().y<0.4f, i> 0) << i;

  Physics::IgnorePair(floor, collider(0));  // what lies there falls
  Steps(10);
  EXPECT_LT(balls[0]->Position().y, 0.4f);
  // The ball is already sunk in the floor when the pair counts again, and has to be lifted back to
  // 0.5.
  Physics::IgnorePair(floor, collider(0), false);
  Steps(100);
  EXPECT_NEAR(balls[0]->Position().y, 0.5f, 0.02f);
}

TEST_F(ContactTest, FrictionAndBounceCombineByPrecedence) {
  const auto material = [](float friction, float bounce, Combine rule) {
    auto made = std::make_shared<PhysicsMaterial>();
    made->friction = made->staticFriction = friction;
    made->bounce = bounce;
    made->frictionCombine = made->bounceCombine = rule;
    return made;
  };
  // The floor has friction 0.4 and bounce 0.8, the others 0.2 and 0.1. When the rules differ,
  // Minimum wins over Average, Multiply over Minimum and Maximum over Multiply: the third case
  // gives 0.4 * 0.2 = 0.08 and 0.8 * 0.1 = 0.08.
  struct {
    Combine floor, ball;
    float friction, bounce;
  } cases[] = {{Combine::Average, Combine::Average, 0.3f, 0.45f},
               {Combine::Minimum, Combine::Average, 0.2f, 0.1f},
               {Combine::Minimum, Combine::Multiply, 0.08f, 0.08f},
               {Combine::Maximum, Combine::Multiply, 0.4f, 0.8f}};
  auto& floor = Floor();
  float x = 0;
  for (const auto& [ofFloor, ofBall, friction, bounce] : cases) {
    floor.SetMaterial(material(0.4f, 0.8f, ofFloor));
    auto& crate = Crate({x, 0.5f, -20});
    crate.Owner().Get<Collider>()->SetMaterial(material(0.2f, 0.1f, ofBall));
    // The step in x serves the ball now and the crate of the next case, which slides 20 away on z
    // and doesn't meet it.
    auto& ball = Ball({x += 3, 0.6f, 0});
    ball.Owner().Get<Collider>()->SetMaterial(material(0.2f, 0.1f, ofBall));
    crate.SetVelocity({0, 0, 5});
    ball.SetVelocity({0, -5, 0});
    Steps(3);
    const float speed = crate.Velocity().z;
    float rebound = ball.Velocity().y;
    for (int i = 0; i < 10; ++i) {
      Steps(1);
      // Gravity takes speed off again at once, so the highest value is kept and not the last.
      rebound = std::max(rebound, ball.Velocity().y);
    }
    // Friction slows the crate by friction * g however heavy it is; for 0.3 that is 0.3 * 9.81 *
    // 0.2 s, about 0.59.
    EXPECT_NEAR(speed - crate.Velocity().z, friction * 9.81f * 10 * Step, 0.01f);
    EXPECT_NEAR(rebound, 5 * bounce, 0.3f);
    crate.Owner().SetActive(false);
    ball.Owner().SetActive(false);
  }
  floor.SetMaterial(nullptr);  // 0.6, no bounce: a slope of 29° holds, one of 33° doesn't
  // Friction holds up to the angle whose tangent is 0.6, about 31°, and the two slopes lie 2° on
  // either side.
  for (const float degrees : {29.0f, 33.0f}) {
    auto& slope = Box({0, 20, 0}, {10, 1, 4});
    slope.Owner().SetRotation(AngleAxis(degrees, Forward));
    auto& crate = Crate(Vec3(0, 20, 0) + AngleAxis(degrees, Forward) * Up);
    crate.SetRotation(AngleAxis(degrees, Forward));
    Steps(60);
    // True on both sides when the gentle slope holds, false on both when the crate slides off the
    // steep one.
    EXPECT_EQ(Distance(crate.Position(), Vec3(0, 20, 0) + AngleAxis(degrees, Forward) * Up) < 0.02f, degrees < 30);
    slope.Owner().SetActive(false);
    crate.Owner().SetActive(false);
  }
}

TEST_F(ContactTest, SharedMaterialChangesForAllAtOnce) {
  Floor();
  auto shared = std::make_shared<PhysicsMaterial>();
  shared->frictionCombine = Combine::Minimum;
  std::vector<Rigidbody*> crates;
  for (const float x : {0.0f, 3.0f}) {
    crates.push_back(&Crate({x, 0.5f, 0}));
    crates.back()->Owner().Get<Collider>()->SetMaterial(shared);
    crates.back()->SetVelocity({0, 0, 4});
  }
  Steps(5);
  // Changed in place, without SetMaterial and while both crates already lie on the floor, so
  // contacts that exist must take up the new values too.
  shared->friction = shared->staticFriction = 0;
  const float speed = crates[0]->Velocity().z;
  // They must have lost speed first, or the constant speed below would show nothing.
  EXPECT_LT(speed, 3.6f);
  Steps(10);
  for (const Rigidbody* crate : crates) EXPECT_NEAR(crate->Velocity().z, speed, 0.01f);
}

// Whoever walks on its animation, among others who do the same.
TEST_F(ContactTest, WalkersAreMetWhereverTheyHaveGone) {
  Floor();
  std::vector<Rigidbody*> walkers;
  for (int i = 0; i < 20; ++i) {
    walkers.push_back(&Crate({i, 0.5f, 0}, Vec3(0.5f, 1, 0.5f)));
    walkers.back()->SetKinematic(true);
  }
  auto& barrel = Crate({3, 0.5f, 9});
  // The barrel has to be asleep, since whether it wakes later tells who has touched it.
  Steps(100);
  ASSERT_FALSE(barrel.IsAwake());
  // They stroll off, everybody in another direction, then stand, then stroll on.
  const auto stroll = [&](int steps) {
    for (int step = 0; step < steps; ++step) {
      for (std::size_t i = 0; i < walkers.size(); ++i) {
        SceneObject& walker = walkers[i]->Owner();
        // Moves the transform, as an animation would, and not the body. Twenty walkers 18° apart
        // cover the full circle, each going 3 cm a step and so 3 m in a stroll.
        walker.SetPosition(walker.Position() + AngleAxis(static_cast<float>(i) * 18, Up) * Vec3(0, 0, 0.03f));
      }
      Steps(1);
    }
  };
  stroll(100);
  // The pause lets the walkers come to rest, so that the second stroll has to set them going
  // again.
  Steps(10);
  stroll(100);
  for (const Rigidbody* walker : walkers) {
    const Vec3 at = walker->Owner().Position();
    EXPECT_EQ(Physics::Ray(at + Up * 3.0f, -Up, 5)->body, walker);
    auto& ball = Ball(at + Up * 2.0f, 0.2f);
    Steps(30);
    // The walker's head is 0.5 above its centre, at 1, and the ball's radius is 0.2.
    EXPECT_NEAR(ball.Position().y, 1.2f, 0.05f) << "it lies on the walker's head";
    DestroyNow(&ball.Owner());
  }

  Rigidbody& pusher = *walkers[0];
  pusher.Owner().SetPosition({3, 0.5f, 7});  // there at once, and on from there
  Steps(30);
  // A jump is no sweep: the walker lands with its front at 7.25, the barrel begins at 8.5, and
  // nothing on the way is pushed.
  EXPECT_FALSE(barrel.IsAwake());
  for (int i = 0; i < 100; ++i) {
    pusher.Owner().SetPosition(pusher.Owner().Position() + Vec3(0, 0, 0.02f));
    Steps(1);
  }
  // After 2 m the walker stands at 9 with its front at 9.25. The barrel's half width of 0.5 puts
  // its centre near 9.75.
  EXPECT_GT(barrel.Position().z, 9.6f);
}

}  // namespace
}  // namespace Engine
