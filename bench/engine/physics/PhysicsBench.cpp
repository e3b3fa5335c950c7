// A step of 30 people of thirteen bodies, through the engine and in bare Bullet: the engine may take 1.3 times as long.
#include <chrono>
#include <cstdio>
#include <memory>
#include <vector>

#include <benchmark/benchmark.h>
#include <btBulletDynamicsCommon.h>

#include "engine/core/World.h"
#include "tests/engine/physics/Person.h"

namespace Engine {
namespace {

constexpr int People = 30;
constexpr float Step = 0.02f;

// Rows of six, 1.5 apart: person 7 stands at x 1.5, z 1.5.
Vec3 PlaceOf(int person) { return {static_cast<float>(person % 6) * 1.5f, 0, static_cast<float>(person / 6) * 1.5f}; }

// Keeps its own copy of the Person and pulls it before each physics step, as InBareBullet::Advance
// does by hand for its people.
struct Muscles final : Component {
  Person person;
  void OnPhysicsStep() override { person.Pull(); }
};

// Half of them stand, the others lie in heaps where they fell.
class ThroughTheEngine {
 public:
  // The engine's world is global, so this starts by emptying it; two of these can't live side by
  // side. The floor's top lies at y = 0, half its height above its centre.
  ThroughTheEngine() {
    World::Reset();
    auto& floor = *new SceneObject("Floor");
    floor.SetPosition({0, -0.5f, 0});
    floor.Add<BoxCollider>().SetSize({100, 1, 100});
    for (int i = 0; i < People; ++i) {
      const Person person = Person::Build(PlaceOf(i));
      auto& muscles = person.root->Add<Muscles>();
      muscles.person = person;
      // The component holds a copy, so the weakening has to go there and not to the local person.
      // Odd people get a tenth of the strength and aren't held, which InBareBullet::Pull repeats
      // with its factor 0.1 and its early return.
      if (i % 2 == 1) muscles.person.strength = 0.1f, muscles.person.held = 0;
    }
  }
  void Advance() { World::Frame(Step); }
};

// The same scene written straight against Bullet. Sizes, masses, limits and muscles come from the
// same PersonParts, so a change to how the engine's people are built or pulled has to be repeated
// here, or the ratio compares different work.
class InBareBullet {
 public:
  InBareBullet() {
    world_.getSolverInfo().m_numIterations = 10;
    world_.setGravity({0, -9.81f, 0});
    // Bullet takes half extents, so this is the engine's floor of 100 by 1 by 100. Mass 0 makes it
    // static. It must be added first: Pull counts on the floor being body 0.
    Add(new btBoxShape({50, 0.5f, 50}), 0, {0, 0, 0}, btTransform(btQuaternion::getIdentity(), {0, -0.5f, 0}));
    for (int i = 0; i < People; ++i) Build(i);
  }
  ~InBareBullet() {
    // Joints point to the bodies they link, so they go first. Bodies leave the world before they
    // are deleted, while the shapes are freed later by shapes_.
    while (world_.getNumConstraints() > 0) {
      btTypedConstraint* joint = world_.getConstraint(0);
      world_.removeConstraint(joint);
      delete joint;
    }
    for (btRigidBody* body : bodies_) {
      world_.removeRigidBody(body);
      delete body;
    }
  }
  void Advance() {
    for (int i = 0; i < People; ++i) Pull(i);
    // With 0 substeps Bullet advances by exactly Step in one go, instead of splitting or saving up
    // time.
    world_.stepSimulation(Step, 0);
  }

 private:
  static btVector3 V(Vec3 v) { return {v.x, v.y, v.z}; }
  static Vec3 V(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
  static btQuaternion Q(Quat q) { return {q.x, q.y, q.z, q.w}; }
  // Quat is built with w first, while Bullet puts it last.
  static Quat Q(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

  // Takes ownership of the shape through shapes_; the body is deleted in the destructor.
  btRigidBody* Add(btCollisionShape* shape, float mass, btVector3 inertia, const btTransform& at) {
    shapes_.emplace_back(shape);
    auto* body = new btRigidBody(mass, nullptr, shape, inertia);
    body->setWorldTransform(at);
    body->setInterpolationWorldTransform(at);
    // The inertia in world axes depends on the rotation, which was set only after the constructor
    // had run.
    body->updateInertiaTensor();
    // Bullet reads damping as the share lost in a second: 0.63 leaves 0.37 of the spin after 1 s,
    // or about 0.98 after a step of 0.02 s.
    body->setDamping(0, 0.63f);
    // Keeps bodies at rest from falling asleep, which would make the heaps cheaper the longer they
    // lie.
    body->setActivationState(DISABLE_DEACTIVATION);
    world_.addRigidBody(body);
    bodies_.push_back(body);
    return body;
  }

  void Build(int person) {
    // The index of this person's part 0, which the joints below need to find their bodies.
    const std::size_t first = bodies_.size();
    std::array<btTransform, 13> bones;
    for (std::size_t i = 0; i < 13; ++i) {
      const PersonPart& part = PersonParts[i];
      // The part's size tells its shape. With a z it is a box; with only a y it is a capsule along
      // x, where y is the radius and x the whole length; otherwise a ball of radius x. Bullet
      // wants a capsule's length without its caps: 0.4 long with radius 0.05 gives 0.3.
      btCollisionShape* shape;
      if (part.size.z > 0)
        shape = new btBoxShape(V(part.size * 0.5f));
      else if (part.size.y > 0)
        shape = new btCapsuleShapeX(part.size.y, part.size.x - part.size.y * 2);
      else
        shape = new btSphereShape(part.size.x);
      btVector3 inertia;
      shape->calculateLocalInertia(part.mass, inertia);
      // Raises each axis to at least leastInertia and leaves larger values alone.
      inertia.setMax(btVector3(part.leastInertia, part.leastInertia, part.leastInertia));
      // The bone's own frame is kept for the joints, while the body sits at the part's centre,
      // which is offset from it.
      bones[i] = btTransform(Q(BoneRotation(part)), V(PlaceOf(person) + part.origin));
      Add(shape, part.mass, inertia, bones[i] * btTransform(btQuaternion::getIdentity(), V(part.centre)));
    }
    // Starts at 1 because part 0 has no parent. All thirteen bodies exist by now, so parents can
    // be looked up in any order.
    for (std::size_t i = 1; i < 13; ++i) {
      const PersonPart& part = PersonParts[i];
      btRigidBody &own = *bodies_[first + i], &other = *bodies_[first + static_cast<std::size_t>(part.parent)];
      const btTransform frame =
          bones[i] * btTransform(btMatrix3x3(0, 1, 0, 0, 0, 1, 1, 0, 0));  // x along the bone's z, y along its x
      // One world frame is expressed relative to both bodies, so the joint's angles are zero in
      // the pose the person is built in. The linear limits stay at Bullet's default of zero, which
      // locks the two together at that point.
      auto* joint = new btGeneric6DofSpring2Constraint(other, own, other.getWorldTransform().inverse() * frame,
                                                       own.getWorldTransform().inverse() * frame);
      // The order follows the turned frame: x bends about the bone's z, y twists about its x, z
      // swings about its y.
      joint->setAngularLowerLimit(V(Vec3(part.low, -part.twist, -part.side) * DegToRad));
      joint->setAngularUpperLimit(V(Vec3(part.high, part.twist, part.side) * DegToRad));
      // True switches off contacts between the two linked bodies.
      world_.addConstraint(joint, true);
    }
    for (const std::size_t arm : {3u, 5u}) {
      bodies_[first + arm]->setIgnoreCollisionCheck(bodies_[first + 1], true);
      bodies_[first + 1]->setIgnoreCollisionCheck(bodies_[first + arm], true);
    }
  }

  // Works out muscles from orientations and velocities before the step: each part is turned
  // towards its rest pose relative to its parent, and a standing person's hips are drawn back to
  // their place.
  void Pull(int person) {
    // Skips the floor and the people before: person 2 begins at body 27.
    const auto* bodies = &bodies_[1 + static_cast<std::size_t>(person) * 13];
    const bool stands = person % 2 == 0;
    std::array<Quat, 13> turns;
    for (std::size_t i = 0; i < 13; ++i) turns[i] = Q(bodies[i]->getOrientation());
    for (std::size_t i = 0; i < 13; ++i) {
      const PersonPart& part = PersonParts[i];
      const Quat rest = BoneRotation(part);
      // Part 0 has a parent below zero; this keeps the index valid, and the next line doesn't use
      // it in that case.
      const auto parent = static_cast<std::size_t>(std::max(part.parent, 0));
      // A child aims at its rest pose as seen from where its parent is now, so a parent tilted by
      // 30 degrees takes its children's targets along. Part 0 aims at its rest rotation in the
      // world.
      const Quat target = part.parent < 0 ? rest : turns[parent] * (Inverse(BoneRotation(PersonParts[parent])) * rest);
      Quat turn = target * Inverse(turns[i]);
      // A quaternion and its negative are the same rotation; w of at least 0 picks the shorter
      // way, so 350 degrees become 10 the other way.
      if (turn.w < 0) turn = -turn;
      // Twice the vector part is nearly the angle in radians for small turns: 20 degrees give
      // 0.347 instead of 0.349. The damping works against the present spin.
      const Vec3 push =
          Vec3(turn.x, turn.y, turn.z) * 2.0f * part.stiffness - V(bodies[i]->getAngularVelocity()) * part.damping;
      const btVector3 spin = V(ClampLength(push, part.strongest) * (stands ? 1.0f : 0.1f));
      // The push counts as an angular acceleration and goes straight into the velocity, so a
      // part's inertia has no say in it.
      bodies[i]->setAngularVelocity(bodies[i]->getAngularVelocity() + spin * Step);
    }
    if (!stands) return;
    // The body's position is its centre of mass; taking off the turned offset gives the bone's
    // origin, which is what PlaceOf and origin describe.
    const Vec3 hips = V(bodies[0]->getCenterOfMassPosition()) - turns[0] * PersonParts[0].centre;
    // A spring of 100 with a damping of 20, twice the root of 100, comes back without swinging
    // over. At rest and 0.1 away it gives 10, so a force of 600; the clamp sets in from 0.5 away.
    const Vec3 push =
        (PlaceOf(person) + PersonParts[0].origin - hips) * 100.0f - V(bodies[0]->getLinearVelocity()) * 20.0f;
    bodies[0]->applyCentralForce(V(ClampLength(push, 50) * 60.0f));
  }

  btDefaultCollisionConfiguration configuration_;
  btCollisionDispatcher dispatcher_{&configuration_};
  btDbvtBroadphase broadphase_;
  btSequentialImpulseConstraintSolver solver_;
  // Built from pointers to the four members above, so it has to be declared after them, which also
  // makes it go before them.
  btDiscreteDynamicsWorld world_{&dispatcher_, &broadphase_, &solver_, &configuration_};
  std::vector<std::unique_ptr<btCollisionShape>> shapes_;
  std::vector<btRigidBody*> bodies_;
};

// World here is the template's parameter and hides Engine::World; all it needs is Advance. The
// result is the mean for one step.
template <class World>
double Milliseconds(World& world, int steps) {
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < steps; ++i) world.Advance();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / steps;
}

// Taken in turns, so that whatever else the machine does falls on both.
void AgainstBareBullet(benchmark::State& state) {
  double engine = 0, bare = 0;
  for (auto _ : state) {
    // Both scenes are built afresh in each iteration. The benchmark's own time includes that, but
    // the counters don't.
    ThroughTheEngine mine;
    InBareBullet theirs;
    for (int round = 0; round < 20; ++round) {
      // Twenty turns of 20 steps are 400 steps for each side, 8 s of simulated time.
      engine += Milliseconds(mine, 20);
      bare += Milliseconds(theirs, 20);
    }
  }
  // Milliseconds has already divided by the steps, so the sums are divided by the number of turns:
  // 3 iterations make 60.
  const double rounds = static_cast<double>(state.iterations()) * 20;
  state.counters["engine_ms"] = engine / rounds;
  state.counters["bullet_ms"] = bare / rounds;
  state.counters["ratio"] = engine / bare;
  World::Reset();
}
BENCHMARK(AgainstBareBullet)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
