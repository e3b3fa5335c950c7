#include "engine/physics/Dynamics.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

#include "engine/physics/BroadPhase.h"
#include "engine/physics/CapsuleBox.h"
#include "engine/physics/Simulation.h"
#include "engine/physics/Solver.h"

namespace Engine {

namespace {

// What Bullet's objects carry as their user index.
enum Kind : int { BodyKind = 1, SceneryKind = 2 };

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
  // Without colliders it has an empty shape for now, and what Bullet works out for that wouldn't fit the next one.
  if ((bodyA && bodyA->parts.empty()) || (bodyB && bodyB->parts.empty())) return false;
  if (bodyA && bodyB && bodyA->HasJointWith(*bodyB)) return false;
  const auto *onlyA = OnlyCollider(a), *onlyB = OnlyCollider(b);
  return !onlyA || !onlyB || Dynamics::MayTouch(*onlyA, *onlyB);
}

btVector3 SpinOf(const btCollisionObject& object) {
  const auto* body = btRigidBody::upcast(&object);
  return body ? body->getAngularVelocity() : btVector3(0, 0, 0);
}

// Contact points last until a deeper one is found near them. What slides or rolls leaves them behind: they would push
// it on, and hide that new ones are needed.
void ForgetPassedPoints(btCollisionAlgorithm& algorithm, const btCollisionObject& a, const btCollisionObject& b,
                        float seconds) {
  constexpr float Most = 0.01f;  // rad
  btManifoldArray manifolds;
  algorithm.getAllContactManifolds(manifolds);
  const btVector3 turn = (SpinOf(a) - SpinOf(b)) * seconds;
  for (int i = 0; i < manifolds.size(); ++i) {
    const bool swapped = manifolds[i]->getBody0() != &a;
    manifolds[i]->refreshContactPoints((swapped ? b : a).getWorldTransform(), (swapped ? a : b).getWorldTransform());
    for (int j = manifolds[i]->getNumContacts() - 1; j >= 0; --j) {
      btManifoldPoint& point = manifolds[i]->getContactPoint(j);
      btScalar& turned = point.m_contactMotion1;  // since it was found; Bullet leaves the field to us
      turned += turn.cross(point.m_normalWorldOnB).length();
      if (turned > Most) manifolds[i]->removeContactPoint(j);
    }
  }
}

// Free to roll and to lie in heaps, unlike the parts of a person.
bool IsLoose(const btCollisionObject& object) {
  const auto* body = BodyOf(object);
  return body && !body->IsKinematic() && body->joints.empty();
}

void Meet(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  const auto& a = *static_cast<btCollisionObject*>(pair.m_pProxy0->m_clientObject);
  const auto& b = *static_cast<btCollisionObject*>(pair.m_pProxy1->m_clientObject);
  if (!a.isActive() && !b.isActive()) return;
  if (BroadPhase::Overlap(pair) && MayMeet(a, b)) {
    // One point is found at a time, which is enough for people; what is loose shall lie on several from the first.
    const auto isBox = [](const btCollisionObject& object) {
      return object.getCollisionShape()->getShapeType() == BOX_SHAPE_PROXYTYPE;
    };
    const bool loose = (IsLoose(a) || IsLoose(b)) && !(isBox(a) && isBox(b));
    static_cast<btDefaultCollisionConfiguration*>(dispatcher.getCollisionConfiguration())
        ->setConvexConvexMultipointIterations(loose ? 4 : 0, 4);
    if (loose && pair.m_algorithm) ForgetPassedPoints(*pair.m_algorithm, a, b, info.m_timeStep);
    return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
  }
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

}  // namespace

struct Dynamics::Parts {
  class Configuration final : public btDefaultCollisionConfiguration {
   public:
    btCollisionAlgorithmCreateFunc* getCollisionAlgorithmCreateFunc(int a, int b) override {
      const bool isCapsuleAndBox = (a == CAPSULE_SHAPE_PROXYTYPE && b == BOX_SHAPE_PROXYTYPE) ||
                                   (a == BOX_SHAPE_PROXYTYPE && b == CAPSULE_SHAPE_PROXYTYPE);
      return isCapsuleAndBox ? &capsuleBoxes_ : btDefaultCollisionConfiguration::getCollisionAlgorithmCreateFunc(a, b);
    }

   private:
    CapsuleBox::Maker capsuleBoxes_{static_cast<btConvexConvexAlgorithm::CreateFunc&>(*m_convexConvexCreateFunc)};
  };
  Configuration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  BroadPhase broadphase;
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
  info.m_erp2 = 0.3f;                            // share of an overlap that one step makes good
  info.m_leastSquaresResidualThreshold = 1e-6f;  // (1 mm/s)²
  info.m_minimumSolverBatchSize = 1;             // each group of bodies is solved for as long as it needs itself
  info.m_linearSlop = 0.001f;                    // resting bodies overlap so far that their contacts last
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
  parts_->NumberedAsStill(still, [&] {
    using enum BroadPhase::Group;
    addRigidBody(&body.bullet, still ? Still : Dynamic, still ? Dynamic : Still | Dynamic);
  });
}

void Dynamics::Remove(Rigidbody::Inside& body) { removeRigidBody(&body.bullet); }

void Dynamics::Put(Collider::Inside& scenery) {
  scenery.scenery->setUserIndex(SceneryKind);
  scenery.scenery->setUserPointer(&scenery);
  parts_->NumberedAsStill(true,
                          [&] { addCollisionObject(scenery.scenery.get(), BroadPhase::Still, BroadPhase::Dynamic); });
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

// ---- Fast bodies -------------------------------------------------------------------------------

struct Dynamics::Obstacle {
  Collider::Inside* collider = nullptr;
  Vec3 from{};  // the middle of a sphere inside the body, at present
  float radius = 0;
  Vec3 way{};       // of the sphere over the step, as seen from the obstacle
  float share = 1;  // of the way until they meet
  Vec3 normal{};    // toward the sphere
};

// Calls back for what spheres inside a fast body, a little smaller than itself, will meet within the step. The world is
// searched once for all spheres of a part.
template <class Action>
void Dynamics::AheadOf(const Rigidbody::Inside& body, float seconds, Action&& action) {
  if (!body.its.Current().detectCollisions) return;
  const Pose at = body.Simulated();
  for (std::size_t index = 0; index < body.parts.size(); ++index) {
    const Collider::Inside& part = *body.parts[index];
    if (part.form.Cores().empty()) continue;
    const float least = part.form.Cores()[0].radius * 0.5f;  // m; what goes no further can't pass through anything
    const Pose place = Joined(at, part.place);
    fast_.clear();
    Vec3 low(Infinity), high(-Infinity);
    for (const Form::Core& core : part.form.Cores()) {
      const Vec3 from = place.ToWorld(core.centre), way = VelocityAt(body.bullet, ToBullet(from)) * seconds;
      if (LengthSquared(way) < least * least) continue;
      fast_.push_back({from, core.radius, way});
      low = glm::min(low, glm::min(from, from + way) - core.radius);
      high = glm::max(high, glm::max(from, from + way) + core.radius);
    }
    if (fast_.empty()) continue;

    near_.clear();
    Near(Bounds::FromMinMax(low, high), [&](Collider::Inside& other) {
      if (other.body != &body && MayTouch(part, other) &&
          (!other.body || (!body.HasJointWith(*other.body) && other.body->its.Current().detectCollisions)))
        near_.push_back({&other, other.body ? Joined(other.body->Simulated(), other.place) : other.place});
    });
    if (near_.empty()) continue;
    for (const Fast& sphere : fast_) {
      Obstacle first;
      for (const Standing& other : near_) {
        const auto* otherBody = other.collider->body;
        const Vec3 seen =
            otherBody ? sphere.way - VelocityAt(otherBody->bullet, ToBullet(sphere.from)) * seconds : sphere.way;
        const float length = Length(seen);
        if (length < least) continue;
        const auto met = other.collider->form.SphereCast(other.place.ToLocal(sphere.from), sphere.radius * 0.9f,
                                                         Inverse(other.place.rotation) * (seen / length), length);
        if (!met || met->distance >= length * first.share) continue;
        const Vec3 normal = other.place.rotation * met->normal;
        if (Dot(seen, normal) > -least) continue;  // it slides along
        first = {other.collider, sphere.from, sphere.radius, seen, met->distance / length, normal};
      }
      if (first.collider) action(static_cast<int>(index), first);
    }
  }
}

// Parts of people are held by the solver before they meet what they would pass through, so that their joints slow the
// rest of the body, too.
void Dynamics::createPredictiveContacts(btScalar seconds) {
  releasePredictiveContacts();
  for (const Rigidbody::Inside* one : Simulation::Its().Dynamic()) {
    const Rigidbody::Inside& body = *one;
    const btRigidBody& bullet = body.bullet;
    if (!bullet.isActive() || body.joints.empty()) continue;
    AheadOf(body, seconds, [&](int part, const Obstacle& obstacle) {
      const auto* otherBody = obstacle.collider->body;
      const btCollisionObject* other = otherBody ? &otherBody->bullet : obstacle.collider->scenery.get();
      const float gap = -Dot(obstacle.way, obstacle.normal) * obstacle.share;
      const btVector3 own = ToBullet(obstacle.from - obstacle.normal * obstacle.radius),
                      there = ToBullet(obstacle.from - obstacle.normal * (obstacle.radius + gap));
      btManifoldPoint point(bullet.getWorldTransform().invXform(own), other->getWorldTransform().invXform(there),
                            ToBullet(obstacle.normal), gap);
      point.m_positionWorldOnA = own;
      point.m_positionWorldOnB = there;
      point.m_index0 = part;
      if (otherBody)
        point.m_index1 = static_cast<int>(
            std::find(otherBody->parts.begin(), otherBody->parts.end(), obstacle.collider) - otherBody->parts.begin());
      btPersistentManifold* manifold = getDispatcher()->getNewManifold(&bullet, other);
      manifold->addManifoldPoint(point, true);
      m_predictiveManifolds.push_back(manifold);
    });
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

// All else is brought up to date where it is put.
void Dynamics::updateAabbs() {
  for (Rigidbody::Inside* body : Simulation::Its().Dynamic())
    if (body->bullet.isActive()) updateSingleAabb(&body->bullet);
}

void Dynamics::predictUnconstraintMotion(btScalar seconds) {
  for (Rigidbody::Inside* one : Simulation::Its().Dynamic()) {
    Rigidbody::Inside& body = *one;
    btRigidBody& bullet = body.bullet;
    if (bullet.isActive()) {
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

// Loose things stop at an obstacle, and the next step finds them touching, at the speed at which they met.
void Dynamics::integrateTransforms(btScalar seconds) {
  const auto& bodies = Simulation::Its().Dynamic();
  for (Rigidbody::Inside* body : bodies) {
    body->freeShare = 1;
    if (!IsLoose(body->bullet) || !body->bullet.isActive() ||
        body->its.Current().detection == CollisionDetection::Discrete)
      continue;
    AheadOf(*body, seconds, [&](int, const Obstacle& met) { body->freeShare = std::min(body->freeShare, met.share); });
  }

  for (Rigidbody::Inside* one : bodies) {
    const Rigidbody::Inside& body = *one;
    btRigidBody& bullet = one->bullet;
    if (!bullet.isActive()) continue;
    const Vec3 way = FromBullet(bullet.getLinearVelocity()) * (seconds * body.freeShare);
    const Vec3 spin = AtMost(FromBullet(bullet.getAngularVelocity()), body.its.Current().maxAngularSpeed);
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

// Who hardly moves is at rest, and so is who trembles in one place.
void Dynamics::updateActivationState(btScalar seconds) {
  constexpr float Slow = 0.08f;                  // m/s, of the body and of the mass that turns round its centre
  constexpr float Away = 0.02f, Turned = 0.05f;  // m, rad
  const auto angle = [](Quat a, Quat b) {
    const Quat turn = Inverse(a) * b;
    return 2 * Length(Vec3(turn.x, turn.y, turn.z));
  };
  for (Rigidbody::Inside* one : Simulation::Its().Dynamic()) {
    Rigidbody::Inside& body = *one;
    btRigidBody& bullet = body.bullet;
    if (bullet.getActivationState() == ISLAND_SLEEPING) {
      bullet.setLinearVelocity({0, 0, 0});
      bullet.setAngularVelocity({0, 0, 0});
      continue;
    }
    const Pose now = body.Simulated(), &before = body.before;
    const bool stays =
        Distance(now.position, body.restsAt.position) < Away && angle(now.rotation, body.restsAt.rotation) < Turned;
    if (!stays) body.restsAt = now;
    const Vec3 moments = body.Moments();
    const float arm = std::sqrt(std::max({moments.x, moments.y, moments.z}) / body.its.Mass());
    const bool slow = Distance(now.position, before.position) < Slow * seconds &&
                      angle(now.rotation, before.rotation) * arm < Slow * seconds;
    bullet.setDeactivationTime(stays || slow ? bullet.getDeactivationTime() + seconds : 0);
    bullet.setActivationState(bullet.getDeactivationTime() > gDeactivationTime ? WANTS_DEACTIVATION : ACTIVE_TAG);
  }
}

}  // namespace Engine
