// Bullet's world, with the engine's own rules for damping, speed limits, materials, pairs and fast bodies.
#pragma once

#include "engine/physics/Inside.h"

namespace Engine {

class Dynamics final : public btDiscreteDynamicsWorld {
 public:
  static std::unique_ptr<Dynamics> Make();
  ~Dynamics() override;

  void Advance(float seconds);
  void updateAabbs() override;  // of what the simulation has moved

  void Put(Rigidbody::Inside& body);  // anew when it is there already
  void Remove(Rigidbody::Inside& body);
  void Put(Collider::Inside& scenery);
  void Remove(Collider::Inside& scenery);
  void ForgetContacts(btCollisionObject& object);  // after its shape changed

  static bool MayTouch(const Collider::Inside& a, const Collider::Inside& b);
  struct Pair {
    Collider::Inside *a, *b;
  };
  static Pair CollidersOf(const btPersistentManifold& manifold);

  // Calls back for every collider whose rough bounds are near a box, or near one that moves.
  template <class Action>
  void Near(const Bounds& box, const Action& action) const;
  template <class Action>
  void Along(const Bounds& box, Vec3 way, const Action& action) const;

 protected:
  void predictUnconstraintMotion(btScalar seconds) override;
  void createPredictiveContacts(btScalar seconds) override;
  void solveConstraints(btContactSolverInfo& info) override;
  void integrateTransforms(btScalar seconds) override;
  void updateActivationState(btScalar seconds) override;

 private:
  struct Parts;
  explicit Dynamics(std::unique_ptr<Parts> parts);
  struct Obstacle;
  template <class Action>
  void AheadOf(const Rigidbody::Inside& body, float seconds, Action&& action);
  static void ForColliders(const btBroadphaseProxy& proxy, void (*call)(const void*, Collider::Inside&),
                           const void* action);

  std::unique_ptr<Parts> parts_;

  // Of the part that AheadOf looks at; kept for their room.
  struct Fast {
    Vec3 from{};  // the middle of a sphere inside it
    float radius = 0;
    Vec3 way{};  // over the step
  };
  struct Standing {
    Collider::Inside* collider = nullptr;
    Pose place;
  };
  std::vector<Fast> fast_;
  std::vector<Standing> near_;
};

template <class Action>
void Dynamics::Near(const Bounds& box, const Action& action) const {
  struct Caller final : btBroadphaseAabbCallback {
    const Action& action;
    explicit Caller(const Action& action) : action(action) {}
    bool process(const btBroadphaseProxy* proxy) override {
      ForColliders(
          *proxy,
          [](const void* action, Collider::Inside& collider) { (*static_cast<const Action*>(action))(collider); },
          &action);
      return true;
    }
  } caller(action);
  const_cast<btBroadphaseInterface*>(getBroadphase())->aabbTest(ToBullet(box.Min()), ToBullet(box.Max()), caller);
}

template <class Action>
void Dynamics::Along(const Bounds& box, Vec3 way, const Action& action) const {
  struct Caller final : btBroadphaseRayCallback {
    const Action& action;
    Caller(const Action& action, Vec3 way) : action(action) {
      const Vec3 direction = glm::normalize(way);
      for (int axis = 0; axis < 3; ++axis) {
        m_rayDirectionInverse[axis] = direction[axis] == 0 ? btScalar(BT_LARGE_FLOAT) : 1 / direction[axis];
        m_signs[axis] = m_rayDirectionInverse[axis] < 0;
      }
      m_lambda_max = Length(way);
    }
    bool process(const btBroadphaseProxy* proxy) override {
      ForColliders(
          *proxy,
          [](const void* action, Collider::Inside& collider) { (*static_cast<const Action*>(action))(collider); },
          &action);
      return true;
    }
  } caller(action, way);
  const_cast<btBroadphaseInterface*>(getBroadphase())
      ->rayTest(ToBullet(box.center), ToBullet(box.center + way), caller, ToBullet(-box.extents),
                ToBullet(box.extents));
}

}  // namespace Engine
