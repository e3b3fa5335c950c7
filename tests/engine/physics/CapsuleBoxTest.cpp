/*
 * Compares the quick capsule and box algorithm with Bullet's general convex one over 2000 random
 * poses. In each round both get the same two wrapped objects, and Table runs either algorithm once
 * and reduces its manifold to one contact. The general answer decides whether the pair is near
 * enough to count and how strictly the quick one is judged: distance first, then normal and height
 * of the surface.
 */
#include "engine/physics/CapsuleBox.h"

#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "engine/physics/Bullet.h"

namespace Engine {
namespace {

struct Table {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btCollisionAlgorithmConstructionInfo info{&dispatcher, 0};
  // Without a manifold handed in, Bullet's convex algorithm gets its own from the dispatcher, so
  // no contact is carried from one run to the next.
  Table() { info.m_manifold = nullptr; }

  // The contact that an algorithm finds between two objects, with the distance Infinity when they are apart.
  btManifoldPoint Meet(btCollisionAlgorithm* algorithm, const btCollisionObjectWrapper& a,
                       const btCollisionObjectWrapper& b) {
    btManifoldResult result(&a, &b);
    algorithm->processCollision(&a, &b, {}, &result);
    btManifoldArray found;
    algorithm->getAllContactManifolds(found);
    btManifoldPoint point;
    // Bullet leaves the distance of a new point unset. Infinity makes a pair without contacts fail
    // the nearness test below, or the comparison if only the quick way missed it.
    point.m_distance1 = Infinity;
    if (found[0]->getNumContacts() > 0) point = found[0]->getContactPoint(0);
    // The algorithm was built in memory from the dispatcher, so its destructor is called by hand
    // before that memory goes back.
    algorithm->~btCollisionAlgorithm();
    dispatcher.freeCollisionAlgorithm(algorithm);
    return point;
  }
};

// Limbs that lie on trunks, stand on their edges and corners and are deep inside them.
TEST(CapsuleBoxTest, FindsWhatTheGeneralWayFinds) {
  Table table;
  CapsuleBox::Maker quick(static_cast<btConvexConvexAlgorithm::CreateFunc&>(
      *table.configuration.getCollisionAlgorithmCreateFunc(CONVEX_HULL_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE)));
  btBoxShape box({0.15f, 0.3f, 0.1f});
  btCapsuleShapeX capsule(0.05f, 0.3f);
  btCollisionObject trunk, limb;
  trunk.setCollisionShape(&box);
  limb.setCollisionShape(&capsule);
  Random::Seed(1);
  int touching = 0, deep = 0;
  for (int i = 0; i < 2000; ++i) {
    const auto anywhere = [](float reach) {
      return ToBullet(
          Pose{Random::InUnitSphere() * reach, AngleAxis(Random::Range(0.0f, 360.0f), Random::OnUnitSphere())});
    };
    trunk.setWorldTransform(anywhere(5));
    // The limb is placed relative to the trunk, at most 0.5 from its centre, so that many rounds
    // touch.
    limb.setWorldTransform(trunk.getWorldTransform() * anywhere(0.5f));
    const btCollisionObjectWrapper one(nullptr, &box, &trunk, trunk.getWorldTransform(), -1, -1),
        other(nullptr, &capsule, &limb, limb.getWorldTransform(), -1, -1);
    // The order alternates because the normal and the point on B depend on who comes second.
    const auto &a = i % 2 ? one : other, &b = i % 2 ? other : one;
    const btManifoldPoint expected = table.Meet(quick.general.CreateCollisionAlgorithm(table.info, &a, &b), a, b),
                          found = table.Meet(quick.CreateCollisionAlgorithm(table.info, &a, &b), a, b);
    if (expected.getDistance() > 0.015f) continue;  // hardly near
    ASSERT_NEAR(found.getDistance(), expected.getDistance(), 1e-3f) << i;
    ++touching;
    deep += expected.getDistance() < -0.06f;
    // The capsule's radius is 0.05, so at a depth of 0.04 its core line is still 0.01 outside the
    // box and has one nearest way out. Past 0.05 the core is inside, and equal depths may come
    // with different normals.
    if (expected.getDistance() < -0.04f) continue;  // there may be several ways out
    ASSERT_LT((found.m_normalWorldOnB - expected.m_normalWorldOnB).length(), 0.05f) << i;
    // Along the surface, a limb that lies flat touches anywhere.
    ASSERT_NEAR((found.m_positionWorldOnB - expected.m_positionWorldOnB).dot(found.m_normalWorldOnB), 0, 2e-3f) << i;
  }
  EXPECT_GT(touching, 200);
  EXPECT_GT(deep, 20);
}

}  // namespace
}  // namespace Engine
