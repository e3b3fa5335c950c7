#include "engine/physics/Dynamics.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include "engine/physics/Simulation.h"

namespace Engine {

namespace {

// What Bullet's objects carry as their user index.
enum Kind : int { BodyKind = 1, SceneryKind = 2 };
// Groups of the broad phase: what isn't dynamic touches only what is.
enum Group : int { Moving = 1, Still = 2 };

Rigidbody::Inside* BodyOf(const btCollisionObject& object) {
  return object.getUserIndex() == BodyKind ? static_cast<Rigidbody::Inside*>(object.getUserPointer()) : nullptr;
}

// The only collider of an object, or null when it has several.
Collider::Inside* OnlyCollider(const btCollisionObject& object) {
  const auto* body = BodyOf(object);
  if (!body) return static_cast<Collider::Inside*>(object.getUserPointer());
  return body->parts.size() == 1 ? body->parts[0] : nullptr;
}

Collider::Inside* ColliderOf(const btCollisionObject& object, int index) {
  if (auto* only = OnlyCollider(object)) return only;
  const auto& parts = BodyOf(object)->parts;
  return index >= 0 && index < static_cast<int>(parts.size()) ? parts[static_cast<std::size_t>(index)] : nullptr;
}

bool MayMeet(const btCollisionObject& a, const btCollisionObject& b) {
  const auto *bodyA = BodyOf(a), *bodyB = BodyOf(b);
  if ((bodyA && !bodyA->its.Current().detectCollisions) || (bodyB && !bodyB->its.Current().detectCollisions))
    return false;
  if (bodyA && bodyB && bodyA->HasJointWith(*bodyB)) return false;
  const auto *onlyA = OnlyCollider(a), *onlyB = OnlyCollider(b);
  return !onlyA || !onlyB || Dynamics::MayTouch(*onlyA, *onlyB);
}

void Meet(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  const auto& a = *static_cast<btCollisionObject*>(pair.m_pProxy0->m_clientObject);
  const auto& b = *static_cast<btCollisionObject*>(pair.m_pProxy1->m_clientObject);
  if (!a.isActive() && !b.isActive()) return;
  if (MayMeet(a, b)) return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
  if (!pair.m_algorithm) return;
  pair.m_algorithm->~btCollisionAlgorithm();
  dispatcher.freeCollisionAlgorithm(pair.m_algorithm);
  pair.m_algorithm = nullptr;
}

bool ShapesMayTouch(const btCollisionShape* a, const btCollisionShape* b) {
  const auto *colliderA = static_cast<Collider::Inside*>(a->getUserPointer()),
             *colliderB = static_cast<Collider::Inside*>(b->getUserPointer());
  return !colliderA || !colliderB || Dynamics::MayTouch(*colliderA, *colliderB);
}

// A contact with a triangle, which always comes second: it shall not push along the mesh's inner edges, and it
// names the triangle where others name the compound's part.
bool MeetTriangle(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                  const btCollisionObjectWrapper* b, int part, int triangle) {
  btAdjustInternalEdgeContacts(point, b, a, part, triangle);
  const auto name = [](const btCollisionObjectWrapper* at, int& index) {
    const auto* body = BodyOf(*at->getCollisionObject());
    if (!body || body->parts.size() < 2) return;
    while (at && !at->getCollisionShape()->getUserPointer()) at = at->m_parent;
    if (!at) return;
    const auto found = std::find(body->parts.begin(), body->parts.end(), at->getCollisionShape()->getUserPointer());
    index = static_cast<int>(found - body->parts.begin());
  };
  name(a, point.m_index0);
  name(b, point.m_index1);
  return true;
}

const PhysicsMaterial& MaterialOf(const Collider::Inside& collider) {
  static const PhysicsMaterial usual;
  return collider.its.material ? *collider.its.material : usual;
}

float Combined(float a, float b, Combine ruleA, Combine ruleB) {
  switch (std::max(ruleA, ruleB)) {
    case Combine::Average:
      return (a + b) * 0.5f;
    case Combine::Minimum:
      return std::min(a, b);
    case Combine::Multiply:
      return a * b;
    case Combine::Maximum:
      return std::max(a, b);
  }
  return a;
}

Vec3 VelocityAt(const btCollisionObject& object, const btVector3& point) {
  const auto* body = btRigidBody::upcast(&object);
  return body ? FromBullet(body->getVelocityInLocalPoint(point - body->getCenterOfMassPosition())) : Zero;
}

void SetMaterials(btPersistentManifold& manifold, const PhysicsMaterial& a, const PhysicsMaterial& b) {
  constexpr float Slides = 0.05f;  // m/s
  float friction = Combined(a.friction, b.friction, a.frictionCombine, b.frictionCombine);
  const float atRest = Combined(a.staticFriction, b.staticFriction, a.frictionCombine, b.frictionCombine);
  if (friction != atRest) {
    const btManifoldPoint& point = manifold.getContactPoint(0);
    const Vec3 slip = VelocityAt(*manifold.getBody0(), point.getPositionWorldOnA()) -
                      VelocityAt(*manifold.getBody1(), point.getPositionWorldOnB());
    if (Length(ProjectOnPlane(slip, FromBullet(point.m_normalWorldOnB))) < Slides) friction = atRest;
  }
  const float bounce = Combined(a.bounce, b.bounce, a.bounceCombine, b.bounceCombine);
  for (int i = 0; i < manifold.getNumContacts(); ++i) {
    manifold.getContactPoint(i).m_combinedFriction = friction;
    manifold.getContactPoint(i).m_combinedRestitution = bounce;
  }
}

Vec3 AtMost(Vec3 v, float length) { return LengthSquared(v) > length * length ? v * (length / Length(v)) : v; }

class Solver final : public btSequentialImpulseConstraintSolver {
  using Base = btSequentialImpulseConstraintSolver;

  template <class Action>
  void ForJoints(Action&& action) {
    auto& rows = m_tmpSolverNonContactConstraintPool;
    for (int i = 0; i < rows.size();) {
      auto& joint = *static_cast<JointRows*>(static_cast<btTypedConstraint*>(rows[i].m_originalContactPoint));
      action(joint, rows[i]);
      i += joint.RowCount();
    }
  }

  void convertJoints(btTypedConstraint** constraints, int count, const btContactSolverInfo& info) override {
    Base::convertJoints(constraints, count, info);
    ForJoints([this](JointRows& joint, btSolverConstraint& first) {
      joint.Start(&first, m_tmpSolverBodyPool[first.m_solverBodyIdA], m_tmpSolverBodyPool[first.m_solverBodyIdB]);
    });
  }

  void convertContacts(btPersistentManifold** manifolds, int count, const btContactSolverInfo& info) override {
    Base::convertContacts(manifolds, count, info);
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
      btSolverConstraint& contact = m_tmpSolverContactConstraintPool[i];
      StartFriction(contact, info);
      if (contact.m_rhsPenetration <= 0) continue;
      const float most = std::min(PushOutSpeed(contact.m_solverBodyIdA), PushOutSpeed(contact.m_solverBodyIdB));
      contact.m_rhsPenetration = std::min(contact.m_rhsPenetration, most * contact.m_jacDiagABInv);
    }
  }
  float PushOutSpeed(int solverBody) const {
    const btRigidBody* body = m_tmpSolverBodyPool[solverBody].m_originalBody;
    return body && !body->isKinematicObject()
               ? static_cast<Rigidbody::Inside*>(body->getUserPointer())->its.MaxPushOutSpeed()
               : Infinity;
  }

  // Each contact has two rows of friction, at right angles. They go on from what held in the step before, or whoever
  // leans against the ground would creep.
  void StartFriction(const btSolverConstraint& contact, const btContactSolverInfo& info) {
    const auto& point = *static_cast<const btManifoldPoint*>(contact.m_originalContactPoint);
    btSolverConstraint* rows = &m_tmpSolverContactFrictionConstraintPool[contact.m_frictionIndex];
    Push(rows[0], point.m_appliedImpulseLateral1 * info.m_warmstartingFactor);
    Push(rows[1], point.m_appliedImpulseLateral2 * info.m_warmstartingFactor);
    for (btSolverConstraint* row : {rows, rows + 1}) {
      row->m_lowerLimit = -BT_LARGE_FLOAT;
      row->m_upperLimit = BT_LARGE_FLOAT;
    }
  }
  void Push(btSolverConstraint& row, btScalar impulse) {
    btSolverBody &a = m_tmpSolverBodyPool[row.m_solverBodyIdA], &b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
    a.internalApplyImpulse(row.m_contactNormal1 * a.internalGetInvMass(), row.m_angularComponentA, impulse);
    b.internalApplyImpulse(row.m_contactNormal2 * b.internalGetInvMass(), row.m_angularComponentB, impulse);
    row.m_appliedImpulse += impulse;
  }

  // Friction holds equally well in all directions.
  void LimitFriction(btSolverConstraint* rows) {
    const btScalar most = rows[0].m_friction * m_tmpSolverContactConstraintPool[rows[0].m_frictionIndex].m_appliedImpulse;
    const btScalar squared = rows[0].m_appliedImpulse * rows[0].m_appliedImpulse + rows[1].m_appliedImpulse * rows[1].m_appliedImpulse;
    if (squared <= most * most) return;
    const btScalar back = most / btSqrt(squared) - 1;
    for (btSolverConstraint* row : {rows, rows + 1}) Push(*row, row->m_appliedImpulse * back);
  }

  // What is solved last holds best: friction, then contacts, then joints.
  btScalar solveSingleIteration(int iteration, btCollisionObject**, int, btPersistentManifold**, int,
                                btTypedConstraint**, int, const btContactSolverInfo& info, btIDebugDraw*) override {
    const auto solve = [this](btSingleConstraintRowSolver solver, const btSolverConstraint& row) {
      solver(m_tmpSolverBodyPool[row.m_solverBodyIdA], m_tmpSolverBodyPool[row.m_solverBodyIdB], row);
    };
    if (iteration < info.m_numIterations) {
      for (int i = 0; i < m_tmpSolverContactFrictionConstraintPool.size(); i += 2) {
        btSolverConstraint* rows = &m_tmpSolverContactFrictionConstraintPool[i];
        solve(m_resolveSingleConstraintRowGeneric, rows[0]);
        solve(m_resolveSingleConstraintRowGeneric, rows[1]);
        LimitFriction(rows);
      }
      for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i)
        solve(m_resolveSingleConstraintRowLowerLimit, m_tmpSolverContactConstraintPool[i]);
    }
    for (int i = 0; i < m_tmpSolverNonContactConstraintPool.size(); ++i) {
      const btSolverConstraint& row = m_tmpSolverNonContactConstraintPool[i];
      if (iteration < row.m_overrideNumSolverIterations) solve(m_resolveSingleConstraintRowGeneric, row);
    }
    return 1;
  }

  // Bodies are moved out of each other and back to their joints in one go, so that neither undoes the other.
  void solveGroupCacheFriendlySplitImpulseIterations(btCollisionObject**, int, btPersistentManifold**, int,
                                                     btTypedConstraint**, int, const btContactSolverInfo& info,
                                                     btIDebugDraw*) override {
    for (int iteration = 0; iteration < info.m_numIterations; ++iteration)
      for (btConstraintArray* rows : {&m_tmpSolverContactConstraintPool, &m_tmpSolverNonContactConstraintPool})
        for (int i = 0; i < rows->size(); ++i) {
          btSolverConstraint& row = (*rows)[i];
          if (row.m_rhsPenetration != 0)
            resolveSplitPenetrationSIMD(m_tmpSolverBodyPool[row.m_solverBodyIdA],
                                        m_tmpSolverBodyPool[row.m_solverBodyIdB], row);
        }
  }

  // Being pushed up out of an overlap costs a body speed. Otherwise people who lie on their own arm, which gives way
  // under them, would be lifted again and again and never stop rocking.
  void PayForHeight(btSolverBody& body) {
    const btScalar lifted = -body.m_externalForceImpulse.dot(body.m_pushVelocity);  // J/kg, like the energy
    if (lifted <= 0) return;
    const btRigidBody& whole = *body.m_originalBody;
    const btVector3 velocity = body.m_linearVelocity + body.m_deltaLinearVelocity + body.m_externalForceImpulse,
                    spin = body.m_angularVelocity + body.m_deltaAngularVelocity + body.m_externalTorqueImpulse,
                    ownSpin = spin * whole.getWorldTransform().getBasis();
    const btScalar turning = (ownSpin * ownSpin).dot(whole.getLocalInertia()) * whole.getInvMass(),
                   energy = (velocity.length2() + turning) / 2;
    const btScalar lost = energy > lifted ? 1 - btSqrt(1 - lifted / energy) : 1;
    body.m_deltaLinearVelocity -= velocity * lost;
    body.m_deltaAngularVelocity -= spin * lost;
  }

  btScalar solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                         const btContactSolverInfo& info) override {
    ForJoints([](JointRows& joint, btSolverConstraint& first) { joint.Finish(&first); });
    pushed_.assign(static_cast<std::size_t>(m_tmpSolverBodyPool.size()), false);
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
      const btSolverConstraint& contact = m_tmpSolverContactConstraintPool[i];
      const int a = contact.m_solverBodyIdA, b = contact.m_solverBodyIdB;
      const auto moves = [this](int body) { return !m_tmpSolverBodyPool[body].internalGetInvMass().isZero(); };
      if (contact.m_appliedPushImpulse <= 0 || !moves(a) || !moves(b)) continue;
      pushed_[static_cast<std::size_t>(a)] = pushed_[static_cast<std::size_t>(b)] = true;
    }
    for (int i = 0; i < m_tmpSolverBodyPool.size(); ++i) {
      btSolverBody& body = m_tmpSolverBodyPool[i];
      if (!body.m_originalBody) continue;
      if (pushed_[static_cast<std::size_t>(i)]) PayForHeight(body);
      constexpr btScalar Still = 0.02f;  // m/s; what is pushed faster isn't at rest, though it has no speed
      if (body.m_pushVelocity.length2() > Still * Still) body.m_originalBody->setDeactivationTime(0);
    }
    return Base::solveGroupCacheFriendlyFinish(bodies, count, info);
  }

  std::vector<bool> pushed_;  // by solver body: out of an overlap with another that moves
};

}  // namespace

struct Dynamics::Parts {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  Solver solver;

  // Contact points are known again by where they lie on the object of the lower number. That must be what
  // slides, not what it slides on, so all that isn't dynamic counts in a range of its own.
  int stillNumbers = 1 << 30;
  template <class Action>
  void NumberedAsStill(bool still, Action&& add) {
    if (still) std::swap(broadphase.m_gid, stillNumbers);
    add();
    if (still) std::swap(broadphase.m_gid, stillNumbers);
  }
};

Dynamics::Dynamics(std::unique_ptr<Parts> parts)
    : btDiscreteDynamicsWorld(&parts->dispatcher, &parts->broadphase, &parts->solver, &parts->configuration),
      parts_(std::move(parts)) {
  parts_->dispatcher.setNearCallback(Meet);
  setForceUpdateAllAabbs(false);
  m_dispatchInfo.m_useContinuous = false;  // fast bodies are looked after in integrateTransforms
  btContactSolverInfo& info = getSolverInfo();
  info.m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS | SOLVER_DISABLE_VELOCITY_DEPENDENT_FRICTION_DIRECTION;
  info.m_splitImpulsePenetrationThreshold = BT_LARGE_FLOAT;  // pushing bodies apart gives them no speed
  info.m_splitImpulseTurnErp = 1;
  info.m_erp2 = 0.1f;           // share of an overlap that one step makes good
  info.m_linearSlop = 0.001f;  // resting bodies overlap so far that their contacts last
}

Dynamics::~Dynamics() = default;

std::unique_ptr<Dynamics> Dynamics::Make() {
  gCompoundChildShapePairCallback = ShapesMayTouch;
  gCompoundCompoundChildShapePairCallback = ShapesMayTouch;
  gContactAddedCallback = MeetTriangle;
  gDeactivationTime = 0.5f;  // s of stillness before sleep
  return std::unique_ptr<Dynamics>(new Dynamics(std::make_unique<Parts>()));
}

void Dynamics::Put(Rigidbody::Inside& body) {
  if (body.bullet.getBroadphaseHandle()) removeRigidBody(&body.bullet);
  body.bullet.setUserIndex(BodyKind);
  body.bullet.setUserPointer(&body);
  const bool still = body.IsKinematic();
  parts_->NumberedAsStill(still,
                          [&] { addRigidBody(&body.bullet, still ? Still : Moving, still ? Moving : Still | Moving); });
}

void Dynamics::Remove(Rigidbody::Inside& body) { removeRigidBody(&body.bullet); }

void Dynamics::Put(Collider::Inside& scenery) {
  scenery.scenery->setUserIndex(SceneryKind);
  scenery.scenery->setUserPointer(&scenery);
  parts_->NumberedAsStill(true, [&] { addCollisionObject(scenery.scenery.get(), Still, Moving); });
}

void Dynamics::Remove(Collider::Inside& scenery) { removeCollisionObject(scenery.scenery.get()); }

void Dynamics::ForgetContacts(btCollisionObject& object) {
  getPairCache()->cleanProxyFromPairs(object.getBroadphaseHandle(), getDispatcher());
}

bool Dynamics::MayTouch(const Collider::Inside& a, const Collider::Inside& b) {
  const int layerA = a.Layer(), layerB = b.Layer();
  if (a.its.excludedLayers >> layerB & 1u || b.its.excludedLayers >> layerA & 1u) return false;
  return Simulation::Its().LayersCollide(layerA, layerB) && !a.Ignores(b);
}

Dynamics::Pair Dynamics::CollidersOf(const btPersistentManifold& manifold) {
  const btManifoldPoint& point = manifold.getContactPoint(0);
  return {ColliderOf(*manifold.getBody0(), point.m_index0), ColliderOf(*manifold.getBody1(), point.m_index1)};
}

void Dynamics::ForColliders(const btBroadphaseProxy& proxy, void (*call)(const void*, Collider::Inside&),
                            const void* action) {
  const auto& object = *static_cast<btCollisionObject*>(proxy.m_clientObject);
  if (const auto* body = BodyOf(object)) {
    for (Collider::Inside* part : body->parts) call(action, *part);
  } else {
    call(action, *static_cast<Collider::Inside*>(object.getUserPointer()));
  }
}

// ---- One step ----------------------------------------------------------------------------------

void Dynamics::Advance(float seconds) {
  // The same forces give smaller impulses in a shorter step.
  btContactSolverInfo& info = getSolverInfo();
  info.m_warmstartingFactor = info.m_articulatedWarmstartingFactor = JointRows::carried = seconds / JointRows::seconds;
  JointRows::seconds = seconds;
  internalSingleStepSimulation(seconds);
  clearForces();
}

void Dynamics::predictUnconstraintMotion(btScalar seconds) {
  for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
    btRigidBody& bullet = *m_nonStaticRigidBodies[i];
    auto& body = *static_cast<Rigidbody::Inside*>(bullet.getUserPointer());
    if (bullet.isActive() && !bullet.isKinematicObject()) {
      const Rigidbody::Settings& settings = body.its.Current();
      const Vec3 spin =
          FromBullet(bullet.getAngularVelocity()) * std::max(0.0f, 1 - settings.angularDamping * seconds) +
          body.spinPush * seconds;
      bullet.setLinearVelocity(bullet.getLinearVelocity() * std::max(0.0f, 1 - settings.damping * seconds));
      bullet.setAngularVelocity(ToBullet(AtMost(spin, settings.maxAngularSpeed)));
      body.spinPush = {};
    }
    body.velocityBefore = FromBullet(bullet.getLinearVelocity());
  }
}

void Dynamics::solveConstraints(btContactSolverInfo& info) {
  btDispatcher& dispatcher = *getDispatcher();
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    if (manifold.getNumContacts() == 0 || (!manifold.getBody0()->isActive() && !manifold.getBody1()->isActive()))
      continue;
    const Pair pair = CollidersOf(manifold);
    if (!pair.a || !pair.b || !MayTouch(*pair.a, *pair.b))
      manifold.clearManifold();
    else
      SetMaterials(manifold, MaterialOf(*pair.a), MaterialOf(*pair.b));
  }
  btDiscreteDynamicsWorld::solveConstraints(info);
}

void Dynamics::integrateTransforms(btScalar seconds) {
  for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
    btRigidBody& bullet = *m_nonStaticRigidBodies[i];
    if (bullet.isKinematicObject() || !bullet.isActive()) continue;
    const auto& body = *static_cast<Rigidbody::Inside*>(bullet.getUserPointer());
    const Rigidbody::Settings& settings = body.its.Current();

    Vec3 way = FromBullet(bullet.getLinearVelocity()) * seconds;
    if (settings.detection != CollisionDetection::Discrete) way *= FreeShare(body, way);
    const Vec3 spin = AtMost(FromBullet(bullet.getAngularVelocity()), settings.maxAngularSpeed);
    bullet.setAngularVelocity(ToBullet(spin));

    btTransform next = bullet.getWorldTransform();
    next.getOrigin() += ToBullet(way);
    const float speed = Length(spin);
    if (speed * seconds > 1e-7f) {
      const Vec3 axis = spin * (std::sin(speed * seconds * 0.5f) / speed);
      const btQuaternion turn(axis.x, axis.y, axis.z, std::cos(speed * seconds * 0.5f));
      next.setRotation((turn * next.getRotation()).normalized());
    }
    bullet.proceedToTransform(next);
  }
}

// How much of its way a body can go until something inside it, a little smaller than itself, meets an obstacle.
// The next step finds them touching, at the speed at which they met.
float Dynamics::FreeShare(const Rigidbody::Inside& body, Vec3 way) const {
  const float length = Length(way);
  float share = 1;
  for (const Collider::Inside* part : body.parts) {
    const Form::Core core = part->form.CoreOf();
    const float radius = core.radius * 0.95f;
    if (length < radius * 0.5f || radius <= 0 || !body.its.Current().detectCollisions) continue;
    const Vec3 from = Joined(body.Simulated(), part->place).ToWorld(core.centre), direction = way / length;
    Along({from, Vec3(radius)}, way, [&](Collider::Inside& other) {
      if (other.body == &body || !MayTouch(*part, other) ||
          (other.body && (body.HasJointWith(*other.body) || !other.body->its.Current().detectCollisions)))
        return;
      const Pose at = other.body ? Joined(other.body->Simulated(), other.place) : other.place;
      const auto met = other.form.SphereCast(at.ToLocal(from), radius, Inverse(at.rotation) * direction, length);
      if (met) share = std::min(share, met->distance / length);
    });
  }
  return share;
}

}  // namespace Engine
