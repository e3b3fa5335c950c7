/*
 * Puts colliders at known spots in a scene emptied for each test and checks rays, casts and
 * overlaps against distances worked out by hand. Scenes come from the helpers of Stage; most tests
 * query straight after building, and the two on fast bodies and on order first run frames through
 * Steps. Queries that can find many things write into the fixture's arrays, so what one returned
 * holds only until the next uses the same slots.
 */
#include "engine/picture/Mesh.h"
#include "tests/engine/physics/Stage.h"

namespace Engine {
namespace {

class QueryTest : public Stage {
 protected:
  std::array<Hit, 8> hits_;
  std::array<Collider*, 8> colliders_{};
};

TEST_F(QueryTest, RayHitsEveryShapeFromOutsideAlone) {
  auto& hull = Thing({15, 0, 0}).Add<MeshCollider>();
  hull.SetMesh(Mesh::Cube(), true);
  auto& mesh = Thing({20, 0, 0}).Add<MeshCollider>();
  mesh.SetMesh(Mesh::Cube(), false);
  Box({0, 0, 0}, One);
  Ball({5, 0, 0});
  Thing({10, 0, 0}).Add<CapsuleCollider>();
  for (const float x : {0.0f, 5.0f, 10.0f, 15.0f, 20.0f}) {
    // The face stands at z = -0.5, so from z = -3 it is 2.5 m away. Counted in lengths of the
    // direction it would be 1.25; distance and reach are in metres.
    const auto hit = Physics::Ray({x, 0, -3}, {0, 0, 2}, 5);  // a direction needn't be a unit vector
    ASSERT_TRUE(hit) << x;
    EXPECT_NEAR(hit->distance, 2.5f, 1e-4f);
    ExpectNear(hit->point, {x, 0, -0.5f});
    ExpectNear(hit->normal, {0, 0, -1});
    EXPECT_FALSE(Physics::Ray({x, 0, -3}, Forward, 2.4f)) << x;
    // Starts inside the shape, where neither the one ray nor RayAll may report the way out, not
    // even for the mesh that isn't convex.
    EXPECT_FALSE(Physics::Ray({x, 0.1f, 0.1f}, Forward, 5)) << x;
    EXPECT_TRUE(Physics::RayAll(hits_, {x, 0.1f, 0.1f}, Forward, 5).empty()) << x;
    EXPECT_FALSE(Physics::Ray({x, 0, -3}, {0, 0, -1}, 5)) << x;
  }
  const auto cap = Physics::Ray({10.25f, 5, 0}, {0, -1, 0}, 10);
  ASSERT_TRUE(cap);
  // The round end is centred at y = 0.5 with radius 0.5. A quarter off the axis it is sqrt(0.25 -
  // 0.0625) = 0.433 high, so the ray meets it at 0.933.
  EXPECT_NEAR(cap->point.y, 0.5f + std::sqrt(0.25f - 0.0625f), 1e-4f);
}

TEST_F(QueryTest, LayerTwoAndTriggersAreLeftOut) {
  Box({0, 0, 0}, One).Owner().SetLayer(Layers::IgnoreQueries);
  Box({0, 0, 2}, One).SetTrigger(true);
  auto& seen = Box({0, 0, 4}, One);
  seen.Owner().SetLayer(9);
  EXPECT_EQ(Physics::Ray({0, 0, -5}, Forward, 20)->collider, &seen);
  // The mask has one bit per layer: bit 8 alone leaves out the box on layer 9.
  EXPECT_FALSE(Physics::Ray({0, 0, -5}, Forward, 20, 1u << 8));
  EXPECT_NEAR(Physics::Ray({0, 0, -5}, Forward, 20, Layers::All)->distance, 4.5f, 1e-4f);
  EXPECT_EQ(Physics::OverlapBox(colliders_, {}, Vec3(10), {}).size(), 1u);
  // Layers::All brings back the box on the ignored layer but not the trigger, hence two of three.
  EXPECT_EQ(Physics::OverlapSphere(colliders_, {}, 10, Layers::All).size(), 2u);
}

TEST_F(QueryTest, CastsMeetShapesAtTheirSurface) {
  auto& box = Box({0, 0, 5}, {4, 4, 1});
  auto& slope = Thing({10, 0, 5}).Add<BoxCollider>();
  slope.Owner().SetRotation(AngleAxis(45, Up));
  slope.SetSize({4, 4, 1});
  const auto hit = Physics::SphereCast({0, 0, 0}, 0.5f, Forward, 10);
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->collider, &box);
  EXPECT_NEAR(hit->distance, 4, 1e-3f);
  ExpectNear(hit->point, {0, 0, 4.5f});
  ExpectNear(hit->normal, {0, 0, -1});
  // Turned by 45 degrees, the face is met once the ball's centre is 0.5 + 0.5 = 1 from the box's
  // middle plane, which is sqrt(2) earlier along z: 5 - 1.414 = 3.586.
  EXPECT_NEAR(Physics::SphereCast({10, 0, 0}, 0.5f, Forward, 10)->distance, 5 - std::sqrt(2.0f), 1e-3f);
  EXPECT_FALSE(Physics::SphereCast({0, 2.6f, 0}, 0.5f, Forward, 10));
  EXPECT_TRUE(Physics::SphereCast({0, 2.4f, 0}, 0.5f, Forward, 10));

  // The sizes are half sizes. Turned by 90 degrees the long one lies along z, so the front is 1 m
  // ahead and meets the face at 4.5 after 3.5.
  const auto boxes = Physics::BoxCastAll(hits_, {0, 0, 0}, {1, 0.1f, 0.1f}, AngleAxis(90, Up), Forward, 10);
  ASSERT_EQ(boxes.size(), 1u);
  EXPECT_NEAR(boxes[0].distance, 3.5f, 2e-3f);
  ExpectNear(boxes[0].normal, {0, 0, -1}, 1e-2f);
}

TEST_F(QueryTest, WhatACastStartsInCountsOnlyAmongAllHits) {
  auto& first = Box({0, 0, 0}, One);
  auto& second = Box({0, 0, 3}, One);
  EXPECT_EQ(Physics::SphereCast({0, 0, 0}, 0.2f, Forward, 10)->collider, &second);
  // Both results are alive at once in this list, so the second cast writes to the back half of the
  // array to leave the first one's hits alone.
  for (const auto& hits : {Physics::SphereCastAll(hits_, {0, 0, 0}, 0.2f, Forward, 10),
                           Physics::BoxCastAll(std::span(hits_).subspan(4), {0, 0, 0}, Vec3(0.2f), {}, Forward, 10)}) {
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].collider, &first);
    EXPECT_EQ(hits[0].distance, 0);
    EXPECT_EQ(hits[1].collider, &second);
    EXPECT_NEAR(hits[1].distance, 2.3f, 2e-3f);
  }
}

TEST_F(QueryTest, FindsFastBodiesWhereTheLastStepLeftThem) {
  auto& ball = Floating(Ball({}, 0.2f));
  ball.SetVelocity({100, 0, 0});
  // A step moves the ball 100 * 0.02 = 2 m, ten times its radius, so a ray aimed at its new place
  // misses a shape left at the old one.
  for (int i = 0; i < 5; ++i) {
    Steps(1);
    const auto hit = Physics::Ray(ball.Position() + Vec3(0, 5, 0), {0, -1, 0}, 10);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->body, &ball);
  }
  Steps(1);
  ball.Sleep();
  EXPECT_TRUE(Physics::Ray(ball.Position() + Vec3(0, 5, 0), {0, -1, 0}, 10));
}

TEST_F(QueryTest, OrderIsStableAndTheRestIsDropped) {
  std::vector<Collider*> all;
  // 5 and 12 share no divisor, so each place from 0 to 11 is taken once, but in the order 0, 5,
  // 10, 3 and so on, unlike the order of creation.
  for (int i = 0; i < 12; ++i) all.push_back(&Box({static_cast<float>((i * 5) % 12), 0, 0}, Vec3(0.5f)));
  Steps(3);
  // Moving the oldest box must not change its rank. It is 0.25 high to each side, so raised by 0.1
  // it is still on the ray's path.
  all[0]->Owner().SetPosition({0, 0.1f, 0});
  Steps(1);
  const auto near = Physics::OverlapSphere(colliders_, {5, 0, 0}, 20);
  ASSERT_EQ(near.size(), 8u);
  for (std::size_t i = 0; i < 8; ++i) EXPECT_EQ(near[i], all[i]);  // by age
  const auto hits = Physics::RayAll(hits_, {-5, 0, 0}, Right, 50);
  ASSERT_EQ(hits.size(), 8u);
  for (std::size_t i = 0; i < 8; ++i)
    EXPECT_NEAR(hits[i].distance, 4.75f + static_cast<float>(i), 1e-3f);  // by distance
}

TEST_F(QueryTest, OverlapsFollowTheTrueShapes) {
  auto& sphere = *Ball({}, 1).Owner().Get<Collider>();
  // The box's nearest corner is (0.8, 0.8), which is 1.13 from the centre of a ball of radius 1.
  EXPECT_TRUE(Physics::OverlapBox(colliders_, {1, 1, 0}, Vec3(0.2f), {}).empty());  // within its bounds, yet outside
  // The long side now points at the ball: 1.414 - 0.5 = 0.914, within the radius.
  EXPECT_EQ(Physics::OverlapBox(colliders_, {1, 1, 0}, Vec3(0.2f, 0.5f, 0.2f), AngleAxis(-45, Forward)).size(), 1u);
  EXPECT_EQ(Physics::OverlapSphere(colliders_, {1.4f, 0, 0}, 0.41f).front(), &sphere);
  EXPECT_TRUE(Physics::OverlapSphere(colliders_, {1.4f, 0, 0}, 0.39f).empty());
  auto& mesh = Thing({0, 0, 10}).Add<MeshCollider>();
  mesh.SetMesh(Mesh::Plane(), false);
  EXPECT_EQ(Physics::OverlapBox(colliders_, {0, 0.1f, 10}, Vec3(0.2f), {}).size(), 1u);
  EXPECT_TRUE(Physics::OverlapBox(colliders_, {0, 0.3f, 10}, Vec3(0.2f), {}).empty());
  EXPECT_EQ(Physics::OverlapSphere(colliders_, {0, 0.1f, 10}, 0.2f).size(), 1u);
}

}  // namespace
}  // namespace Engine
