/*
 * Checks what colliders report and how bodies move on them: world bounds, closest points, the
 * owning body, and contact with meshes, hulls and triggers. Shape and Block build small meshes by
 * hand, so the expected numbers follow from their corners. Objects are made through Stage's
 * helpers, and each test then either reads the collider at once or runs some steps and looks where
 * things have gone. Where a transform is changed and read without a step between,
 * Physics::SyncTransforms comes first.
 */
#include "engine/picture/Renderer.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

std::shared_ptr<Mesh> Shape(std::vector<Vec3> positions, std::vector<std::uint32_t> triangles) {
  auto mesh = std::make_shared<Mesh>();
  mesh->positions = std::move(positions);
  mesh->triangles = std::move(triangles);
  mesh->RecomputeBounds();
  return mesh;
}

// The bits of i choose the side on x, y and z, so corner 5 is right, low and far. In each triangle
// (b - a) x (c - a) points outward: for 0, 2, 1 it points along -z, out of the face they lie on.
std::shared_ptr<Mesh> Block(Vec3 centre, Vec3 half) {  // showing its outside
  std::vector<Vec3> corners;
  for (int i = 0; i < 8; ++i) corners.push_back(centre + half * Vec3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1));
  std::vector<std::uint32_t> triangles{0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                                       2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
  return Shape(corners, triangles);
}

class ColliderTest : public Stage {
 protected:
  static void ExpectBounds(const Collider& collider, Vec3 centre, Vec3 size, float tolerance = 1e-3f) {
    ExpectNear(collider.WorldBounds().center, centre, tolerance);
    ExpectNear(collider.WorldBounds().Size(), size, tolerance);
  }
  template <class T>
  static T& Scaled(Vec3 scale) {
    // Every scaled collider sits at 1, 2, 3, from which the expected centres are counted.
    auto& object = Thing({1, 2, 3});
    object.SetLocalScale(scale);
    return object.Add<T>();
  }
};

TEST_F(ColliderTest, SizesScaleWithTheObject) {
  auto& box = Scaled<BoxCollider>({2, -1, 3});
  box.SetCenter({1, 1, 0});
  box.SetSize({1, 2, 1});
  // The centre is scaled with its sign and the size without: x is 1 + 2 * 1 = 3 and y is 2 - 1 * 1
  // = 1, while the height is |-1| * 2 = 2.
  ExpectBounds(box, {3, 1, 3}, {2, 2, 3});

  auto& sphere = Scaled<SphereCollider>({1, 3, -2});
  sphere.SetRadius(0.5f);
  // A sphere can't be stretched, so the largest scale regardless of sign counts: 3 * 0.5 = 1.5.
  EXPECT_FLOAT_EQ(sphere.WorldRadius(), 1.5f);
  ExpectBounds(sphere, {1, 2, 3}, {3, 3, 3});

  auto& capsule = Scaled<CapsuleCollider>({2, 1, 3});
  capsule.SetAxis(0);
  capsule.SetRadius(0.1f);
  capsule.SetHeight(1);
  // The radius takes the larger scale across the axis, 3 * 0.1, and the height takes the scale
  // along it, 2 * 1.
  EXPECT_FLOAT_EQ(capsule.WorldRadius(), 0.3f);
  EXPECT_FLOAT_EQ(capsule.WorldHeight(), 2);
  // A quarter turn about y swings the capsule from x to z, so the length of 2 moves to the last
  // component.
  capsule.Owner().SetRotation(AngleAxis(90, Up));
  Physics::SyncTransforms();
  ExpectBounds(capsule, {1, 2, 3}, {0.6f, 0.6f, 2});
  capsule.SetHeight(0.1f);  // never under two radii
  ExpectBounds(capsule, {1, 2, 3}, {0.6f, 0.6f, 0.6f});
  capsule.Owner().SetLocalScale(Vec3(2));
  Physics::SyncTransforms();
  // Scaled by 2 the radius is 0.2 and the height 0.2, which is raised to two radii, 0.4, and
  // leaves a ball.
  ExpectBounds(capsule, {1, 2, 3}, {0.4f, 0.4f, 0.4f});
}

TEST_F(ColliderTest, WithoutASizeItFitsItsObjectsMesh) {
  auto& object = Thing({0, 1, 0});
  object.Add<MeshRenderer>().mesh = Block({0, 0.5f, 0}, {0.2f, 1, 0.3f});
  ExpectBounds(object.Add<BoxCollider>(), {0, 1.5f, 0}, {0.4f, 2, 0.6f});
  // The sphere takes the largest half extent, 1, as its radius and so reaches beyond the mesh on x
  // and z. The capsule takes its radius from the wider side across, 0.3, and its height from y.
  ExpectBounds(object.Add<SphereCollider>(), {0, 1.5f, 0}, {2, 2, 2});
  ExpectBounds(object.Add<CapsuleCollider>(), {0, 1.5f, 0}, {0.6f, 2, 0.6f});
  ExpectBounds(object.Add<MeshCollider>(), {0, 1.5f, 0}, {0.4f, 2, 0.6f});
  // With no mesh to fit there are fixed sizes: a unit box, a sphere of radius 0.5 and a capsule 2
  // high with the same radius.
  ExpectBounds(Thing({}).Add<BoxCollider>(), Zero, One);
  ExpectBounds(Thing({}).Add<SphereCollider>(), Zero, One);
  ExpectBounds(Thing({}).Add<CapsuleCollider>(), Zero, {1, 2, 1});
}

TEST_F(ColliderTest, ClosestPointsAreThoseOfTheTrueShape) {
  auto& box = Box({}, {2, 2, 2});
  auto& sphere = *Ball({0, 0, 10}, 1).Owner().Get<SphereCollider>();
  auto& capsule = Thing({0, 0, 20}).Add<CapsuleCollider>();
  // The height includes both round ends, so the top is at 2 and not at 3, as the case from 0, 9,
  // 20 shows.
  capsule.SetHeight(4);
  capsule.SetRadius(1);
  auto& hull = Thing({0, 0, 30}).Add<MeshCollider>();
  hull.SetMesh(Block({}, One), true);
  struct {
    const Collider& collider;
    Vec3 from, to;
  } cases[] = {
      {box, {3, 3, 0}, {1, 1, 0}},      {box, {0.9f, 0, 0}, {0.9f, 0, 0}},  // the point itself when it lies inside
      {sphere, {3, 0, 10}, {1, 0, 10}}, {capsule, {0, 9, 20}, {0, 2, 20}},      {capsule, {5, 0.5f, 20}, {1, 0.5f, 20}},
      {hull, {5, 5, 35}, {1, 1, 31}},   {hull, {0.5f, -4, 30}, {0.5f, -1, 30}}, {hull, {0.99f, 0, 30}, {0.99f, 0, 30}},
  };
  for (const auto& [collider, from, to] : cases) ExpectNear(collider.ClosestPoint(from), to, 1e-4f);
  ExpectBounds(hull, {0, 0, 30}, {2, 2, 2}, 1e-4f);
  EXPECT_FALSE(box.Overlaps(sphere));
  // The box reaches to z = 1 and the ball has radius 1, so they meet at a distance of 2. The two
  // positions lie a centimetre on either side of that.
  sphere.Owner().SetPosition({0, 0, 1.99f});
  Physics::SyncTransforms();
  EXPECT_TRUE(box.Overlaps(sphere));
  sphere.Owner().SetPosition({0, 0, 2.01f});
  Physics::SyncTransforms();
  EXPECT_FALSE(box.Overlaps(sphere));
}

TEST_F(ColliderTest, BelongsToTheNearestBodyAtOrAbove) {
  auto& root = Thing({});
  auto& middle = Thing({}, &root);
  auto& leaf = Thing({}, &middle);
  auto& collider = leaf.Add<BoxCollider>();
  EXPECT_EQ(collider.Body(), nullptr);
  auto& upper = root.Add<Rigidbody>();
  EXPECT_EQ(collider.Body(), &upper);
  auto& own = leaf.Add<Rigidbody>();
  EXPECT_EQ(collider.Body(), &own);
  // Removing the nearer body hands the collider back to the one above; the collider itself stays.
  DestroyNow(&own);
  EXPECT_EQ(collider.Body(), &upper);
  leaf.SetParent(nullptr);
  EXPECT_EQ(collider.Body(), nullptr);
  Steps(10);
  ExpectNear(collider.WorldBounds().center, Zero);  // scenery doesn't fall
  leaf.SetParent(&middle);
  Steps(10);
  EXPECT_LT(collider.WorldBounds().center.y, -0.1f);
  const auto hit = Physics::Ray({0, 5, 0}, {0, -1, 0}, 10);
  ASSERT_TRUE(hit);
  // The hit names the body that carries the collider, though that body sits on another object.
  EXPECT_EQ(hit->body, &upper);
}

TEST_F(ColliderTest, PartsOfAKinematicBodyFollowTheirTransforms) {
  auto& root = Thing({});
  root.Add<Rigidbody>().SetKinematic(true);
  auto &left = Thing({-2, 0, 0}, &root), &right = Thing({2, 0, 0}, &root);
  left.Add<BoxCollider>();
  right.Add<BoxCollider>();
  auto& ball = Ball({2, 5.3f, 0}, 0.3f);
  Steps(1);
  // Only the child's transform moves and the body's own stays, so the collider's place within the
  // body has to be brought up to date.
  right.SetLocalPosition({2, 4, 0});
  Steps(50);
  // The box's top is at 4 + 0.5 and the ball's radius is 0.3, hence 4.8; with the box back at 0 it
  // is 0.8.
  EXPECT_NEAR(ball.Position().y, 4.8f, 0.02f);
  right.SetLocalPosition({2, 0, 0});
  Steps(100);
  EXPECT_NEAR(ball.Position().y, 0.8f, 0.02f);
}

TEST_F(ColliderTest, MeshesCarryAndHullsRestWithoutAGap) {
  auto& ground = Thing({}).Add<MeshCollider>();
  ground.SetMesh(Shape({{-10, 0, -10}, {-10, 0, 10}, {10, 0, 10}, {10, 0, -10}}, {0, 1, 2, 0, 2, 3}), false);
  auto& floor = Floor();
  floor.Owner().SetPosition({40, -0.5f, 0});
  // The first round takes place on the mesh around x = 0, the second on the box floor around x =
  // 40, and both must give the same heights.
  for (const float x : {0.0f, 40.0f}) {
    auto& object = Thing({x, 1, 0});
    object.Add<MeshCollider>().SetMesh(Block({}, {0.5f, 0.25f, 0.5f}), true);
    auto& body = object.Add<Rigidbody>();
    auto& ball = Ball({x + 3, 1, 0}, 0.25f);
    auto& crate = Crate({x + 6, 1, 0}, {1, 0.5f, 1});
    Steps(120);
    for (const Rigidbody* one : {&body, &ball, &crate}) {
      // Hull, ball and crate are each 0.5 high, so every centre rests at 0.25. A collision margin
      // left showing as a gap would exceed the 6 mm allowed.
      EXPECT_NEAR(one->Position().y, 0.25f, 0.006f);
      EXPECT_FALSE(one->IsAwake());
    }
    ExpectTurn(body.Rotation(), Quat(), 1);
  }
}

TEST_F(ColliderTest, HullsOfNowhereHarmNobody) {
  // The hulls are impossible or very far off, and their bodies hang in the ball's column. Nothing
  // is asked of them, only that the ball's position stays finite.
  for (const Vec3 far : {Vec3(NaN), Vec3(Infinity, 0, 0), Vec3(1e7f), Vec3(9e4f, 0, 0)}) {
    auto& object = Thing({0, 5, 0});
    object.Add<MeshCollider>().SetMesh(Block(far, Vec3(0.5f)), true);
    object.Add<Rigidbody>();
  }
  const auto& ball = Ball({0, 9, 0}, 0.25f);
  Steps(5);
  EXPECT_TRUE(IsFinite(ball.Position()));
}

TEST_F(ColliderTest, NothingCatchesOnTheInnerEdgesOfAMesh) {
  std::vector<Vec3> corners;
  std::vector<std::uint32_t> triangles;
  for (std::uint32_t i = 0; i < 21 * 21; ++i)
    corners.push_back({static_cast<float>(i % 21) - 10, 0, static_cast<float>(i / 21) - 10});
  for (std::uint32_t z = 0; z < 20; ++z)
    for (std::uint32_t x = 0, a = z * 21; x < 20; ++x, ++a)
      triangles.insert(triangles.end(), {a, a + 21, a + 1, a + 1, a + 21, a + 22});
  // The grid has 21 corners a side, 1 apart, with a + 21 the next one along z. Each square is cut
  // along the diagonal from a + 1 to a + 21, which gives inner edges in three directions.
  auto& ground = Thing({}).Add<MeshCollider>();
  ground.SetMesh(Shape(corners, triangles), false);
  auto ice = std::make_shared<PhysicsMaterial>();
  ice->friction = ice->staticFriction = 0;
  // Minimum lets the ice's zero win over the other side's friction, so any loss of speed must come
  // from an edge.
  ice->frictionCombine = Combine::Minimum;
  ground.SetMaterial(ice);
  for (Rigidbody* body : {&Ball({-8, 0.25f, 0.1f}, 0.25f), &Crate({-8, 0.25f, 3.1f}, Vec3(0.5f))}) {
    body->SetVelocity({4, 0, 0.3f});
    // At 0.02 s a step this is 3 s, in which both travel 12 m, from -8 to 4, across many edges.
    Steps(150);
    ExpectNear(body->Velocity(), {4, 0, 0.3f}, 0.05f);
  }
}

TEST_F(ColliderTest, ABodyMayDoWithoutForAWhileInTheMidstOfOthers) {
  Box({}, {8, 0.2f, 8}).Owner().SetRotation(AngleAxis(45, Right));
  std::vector<Rigidbody*> balls;
  for (int i = 0; i < 20; ++i) balls.push_back(&Floating(Ball({static_cast<float>(i) * 0.3f - 3, 1.5f, 0}, 0.1f)));
  Steps(2);
  // The bodies stay in the world without a shape for two steps, then must be found again by the
  // slab.
  for (const Rigidbody* ball : balls) ball->Owner().Get<Collider>()->SetEnabled(false);
  Steps(2);
  for (Rigidbody* ball : balls) {
    ball->Owner().Get<Collider>()->SetEnabled(true);
    ball->SetVelocity({0, -1, 0});
  }
  Steps(60);
  // The slab is tilted 45° about x, so y + z is zero along its middle plane and positive above it.
  for (const Rigidbody* ball : balls) EXPECT_GT(ball->Position().y + ball->Position().z, 0) << "on its side";
}

TEST_F(ColliderTest, TriggersTouchNothing) {
  auto& zone = Box({}, {10, 10, 10});
  zone.SetTrigger(true);
  auto& ball = Ball({0, 2, 0});
  Steps(20);
  // Free fall for 0.4 s takes about 0.8 off the 2 it started from, so the zone didn't slow it.
  EXPECT_LT(ball.Position().y, 1.3f);
  EXPECT_TRUE(Physics::Ray({0, 20, 0}, {0, -1, 0}, 20));  // the ball
  EXPECT_FALSE(Physics::Ray({3, 20, 0}, {0, -1, 0}, 20));
  // Rays pass through a trigger, but asking it directly for overlap or bounds still works.
  EXPECT_TRUE(zone.Overlaps(*ball.Owner().Get<Collider>()));
  ExpectBounds(zone, Zero, Vec3(10));
  zone.SetTrigger(false);
  EXPECT_TRUE(Physics::Ray({3, 20, 0}, {0, -1, 0}, 20));
}

}  // namespace
}  // namespace Engine
