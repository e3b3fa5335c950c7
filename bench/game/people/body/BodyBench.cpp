// A physics step of thirty dynamic people, muscles and animation included, beside what bare Bullet needs for the same
// bodies in the same places. The game may take 1.5 times as long.
#include <chrono>
#include <memory>
#include <vector>

#include <benchmark/benchmark.h>
#include <btBulletDynamicsCommon.h>

#include "engine/core/World.h"
#include "engine/physics/Inside.h"
#include "tests/game/people/body/Stage.h"

namespace Doduva::ActiveRagdoll {
namespace {

using Clock = std::chrono::steady_clock;
double Since(Clock::time_point start) {
  return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

// From the first turn of a step to its last one.
struct StepTimer {
  // The extreme orders, -100000 here and 100000 for Last, put the other systems of a step between
  // the two. Both hold a reference to the timer, so it must stay where it was made.
  struct First final : System {
    StepTimer& timer;
    explicit First(StepTimer& timer) : System(-100000), timer(timer) {}
    void OnBeforeStep() override { timer.start = Clock::now(); }
  } first{*this};
  struct Last final : System {
    StepTimer& timer;
    explicit Last(StepTimer& timer) : System(100000), timer(timer) {}
    // Adds up over the steps until somebody sets milliseconds back to 0.
    void OnSimulate(float) override { timer.milliseconds += Since(timer.start); }
  } last{*this};
  Clock::time_point start;
  double milliseconds = 0;
};

// A second Bullet world with a twin for each of the game's bodies. It borrows their shapes and
// keeps pointers to them, so it must be destroyed before the people are.
class BareBullet {
 public:
  explicit BareBullet(const std::vector<ActiveRagdollController*>& people) {
    world_.setGravity({0, -9.81f, 0});
    // Mass 0 makes the floor static, and its top lies at y = 0. It comes first, which is why twins
    // are found at i + 1.
    Add(floor_, 0, {0, 0, 0}).setWorldTransform(btTransform(btQuaternion::getIdentity(), {0, -0.5f, 0}));
    for (const auto* person : people) {
      const std::size_t first = bodies_.size();
      for (const RagdollPart& part : person->Parts()) {
        btRigidBody& original = part.body->Internals().bullet;
        // The shape is shared with the original, while mass and inertia are copied once and don't
        // follow later changes.
        Add(*original.getCollisionShape(), part.body->Mass(), ToBullet(part.body->Inertia()));
        originals_.push_back(&original);
      }
      // The new bodies still stand at the origin; Join reads their transforms, so they have to be
      // moved to their originals first.
      Follow();
      // Finds bodies by part id, which works as long as Parts() lists the parts in the order of
      // their ids.
      for (const RagdollPart& part : person->Parts())
        if (part.parent)
          Join(*bodies_[first + static_cast<std::size_t>(part.id)],
               *bodies_[first + static_cast<std::size_t>(part.parent->id)], part);
      // Lets the upper arms overlap body 1 of the same person without contacts.
      for (const auto arm : {RagdollPartId::LeftUpperArm, RagdollPartId::RightUpperArm})
        bodies_[first + 1]->setIgnoreCollisionCheck(bodies_[first + static_cast<std::size_t>(arm)].get(), true);
    }
  }
  ~BareBullet() {
    // Joints leave the world before the bodies they link, and both before their unique_ptrs free
    // them.
    for (const auto& joint : joints_) world_.removeConstraint(joint.get());
    for (const auto& body : bodies_) world_.removeRigidBody(body.get());
  }

  // Gives each twin the pose and velocities of its original, so that Bullet solves the game's
  // present situation in each step instead of drifting into one of its own.
  void Follow() {
    for (std::size_t i = 0; i < originals_.size(); ++i) {
      bodies_[i + 1]->setCenterOfMassTransform(originals_[i]->getWorldTransform());
      bodies_[i + 1]->setLinearVelocity(originals_[i]->getLinearVelocity());
      bodies_[i + 1]->setAngularVelocity(originals_[i]->getAngularVelocity());
    }
  }
  void Step() { world_.stepSimulation(Stage::Step, 0); }

 private:
  btRigidBody& Add(btCollisionShape& shape, float mass, const btVector3& inertia) {
    bodies_.push_back(std::make_unique<btRigidBody>(mass, nullptr, &shape, inertia));
    bodies_.back()->setActivationState(DISABLE_DEACTIVATION);
    world_.addRigidBody(bodies_.back().get());
    return *bodies_.back();
  }
  // own is the child's body and other its parent's. The constraint takes the parent first, so the
  // limits are measured as the child's turn against it.
  void Join(btRigidBody& own, btRigidBody& other, const RagdollPart& part) {
    const btTransform turn(btMatrix3x3(0, 1, 0, 0, 0, 1, 1, 0, 0));  // x along the bone's z, y along its x
    // The anchor and the bone's rotation in the world, as they are at this moment.
    const btTransform frame =
        ToBullet(Pose{part.physBone->PointToWorld(part.joint->Anchor()), part.physBone->Rotation()}) * turn;
    // Both sides get the same world frame, so the pose at the time of building is the joint's
    // zero.
    auto joint = std::make_unique<btGeneric6DofSpring2Constraint>(
        other, own, other.getWorldTransform().inverse() * frame, own.getWorldTransform().inverse() * frame);
    const ConfigurableJoint& limits = *part.joint;
    // Only x has separate low and high limits; y and z are the same both ways.
    joint->setAngularLowerLimit(
        ToBullet(Vec3(limits.lowAngularX, -limits.angularYLimit, -limits.angularZLimit) * DegToRad));
    joint->setAngularUpperLimit(
        ToBullet(Vec3(limits.highAngularX, limits.angularYLimit, limits.angularZLimit) * DegToRad));
    world_.addConstraint(joint.get(), true);
    joints_.push_back(std::move(joint));
  }

  // Declared before bodies_, so it outlives the body that points to it.
  btBoxShape floor_{{30, 0.5f, 30}};
  btDefaultCollisionConfiguration configuration_;
  btCollisionDispatcher dispatcher_{&configuration_};
  btDbvtBroadphase broadphase_;
  btSequentialImpulseConstraintSolver solver_;
  // Declared before the bodies and joints, so it still exists when those are freed.
  btDiscreteDynamicsWorld world_{&dispatcher_, &broadphase_, &solver_, &configuration_};
  std::vector<std::unique_ptr<btRigidBody>> bodies_;  // the floor first
  std::vector<std::unique_ptr<btTypedConstraint>> joints_;
  std::vector<btRigidBody*> originals_;
};

void ThirtyDynamicPeople(benchmark::State& state) {
  StepTimer timer;
  Stage stage;
  std::vector<ActiveRagdollController*> people;
  // Rows of six, 1.2 apart: i = 8 stands at x 2.4, z 1.2.
  for (int i = 0; i < 30; ++i)
    people.push_back(&stage.AddPerson({static_cast<float>(i % 6) * 1.2f, 0, static_cast<float>(i / 6) * 1.2f}));
  stage.Pass(0.5f);
  // Built before the people turn dynamic, so the joints take the pose they hold now as their zero
  // and not one already bent by physics.
  BareBullet bullet(people);
  for (auto* person : people) person->EnsureDynamicMode();
  stage.Pass(1);

  // Drops what the timer gathered in the 1.5 s of warming up.
  timer.milliseconds = 0;
  double bare = 0;
  for (auto _ : state) {
    World::Frame(Stage::Step);
    // Copying the state over isn't timed; the bare figure holds the step alone. It runs after the
    // game's frame, so Bullet starts from where that frame ended.
    bullet.Follow();
    const auto start = Clock::now();
    bullet.Step();
    bare += Since(start);
  }
  state.counters["game_ms"] = timer.milliseconds / static_cast<double>(state.iterations());
  state.counters["bullet_ms"] = bare / static_cast<double>(state.iterations());
  // Both are sums over the same iterations, so the number of them cancels out.
  state.counters["ratio"] = timer.milliseconds / bare;
}
BENCHMARK(ThirtyDynamicPeople)->Iterations(2000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Doduva::ActiveRagdoll
