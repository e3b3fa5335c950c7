// Bullet's world, with the engine's own rules for damping, speed limits, materials, pairs and fast bodies.
#pragma once

#include <BulletCollision/CollisionDispatch/btDefaultCollisionConfiguration.h>

#include "engine/physics/Inside.h"

namespace Engine {

class Dynamics final : public btDiscreteDynamicsWorld {
 public:
  struct Parts;
  static std::unique_ptr<Dynamics> Make();
  ~Dynamics() override;

  void Advance(float seconds);

  // What an object of the world belongs to; one of both is null.
  static Rigidbody::Inside* BodyOf(const btCollisionObject& object);
  static Collider::Inside* SceneryOf(const btCollisionObject& object);
  static Collider::Inside* ColliderOf(const btCollisionObject& object, int index);
  struct Pair { Collider::Inside *a, *b; };
  static Pair CollidersOf(const btPersistentManifold& manifold);
  static bool MayTouch(const Collider::Inside& a, const Collider::Inside& b);

  void Put(btRigidBody& body, bool kinematic);
  void PutScenery(btCollisionObject& object);
  void ForgetContacts(btCollisionObject& object);  // after its shape changed

 protected:
  void predictUnconstraintMotion(btScalar seconds) override;
  void createPredictiveContacts(btScalar) override {}
  void solveConstraints(btContactSolverInfo& info) override;
  void integrateTransforms(btScalar seconds) override;

 private:
  explicit Dynamics(std::unique_ptr<Parts> parts);
  float FreeWay(const Rigidbody::Inside& body, Vec3 way) const;
  std::unique_ptr<Parts> parts_;
};

}  // namespace Engine
