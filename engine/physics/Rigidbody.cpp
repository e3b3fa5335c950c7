/*
 * Carries out what the game asks of a body. Settings go into settings_, the numeric ones mostly
 * held to a lower bound, while inside_ keeps the Bullet body with its pose, velocity and mass.
 * Velocities and most pushes go straight to the Bullet body and wake it; the goals of MoveTo and
 * TurnTo and turning accelerations are left in inside_ for the simulation to pick up. What reads
 * the centre of mass or the inertia calls Ready first, and what changes them ends in ApplyMass or
 * Reweigh.
 */
#include "engine/physics/Rigidbody.h"

#include "engine/physics/Simulation.h"

namespace Engine {

COMPONENT(Rigidbody);

namespace {
// The torque of a push at the end of an arm from the centre of mass: an arm of (1, 0, 0) and a
// push of (0, 1, 0) give (0, 0, 1).
btVector3 Cross(const btVector3& arm, Vec3 push) { return arm.cross(ToBullet(push)); }
// Every comparison with NaN is false, so NaN comes out as the least value. Written the other way
// round, as value < least ? least : value, it would let NaN through.
float AtLeast(float least, float value) { return value > least ? value : least; }  // also for what is no number
}  // namespace

Rigidbody::Rigidbody() : inside_(std::make_unique<Inside>(*this)) {}
// Stands here because unique_ptr needs the whole of Inside to delete it, and the header only
// declares it.
Rigidbody::~Rigidbody() = default;

// VisitFields writes into settings_ past the setters, so the values with a lower bound are sent
// through them here, before Enter. A damping of -3 becomes 0.
void Rigidbody::OnEnable() {
  // A text may have set anything; one body of nonsense would drag all that it touches along.
  SetMass(settings_.mass);
  SetDamping(settings_.damping);
  SetAngularDamping(settings_.angularDamping);
  SetMaxAngularSpeed(settings_.maxAngularSpeed);
  SetMaxPushOutSpeed(settings_.maxPushOutSpeed);
  inside_->Enter();
}
void Rigidbody::OnDisable() { inside_->Leave(); }
void Rigidbody::OnHierarchyChange() { inside_->HierarchyChanged(); }

void Rigidbody::OnDestroy() {
  // The joints on this body go with it. The loop relies on Destroy leaving the list as it is while
  // it runs.
  for (Joint::Inside* joint : inside_->joints) Destroy(&joint->its);
}

// ---- Settings ----------------------------------------------------------------------------------

void Rigidbody::SetMass(float mass) {
  // Never zero, which Bullet takes for a body that nothing can move.
  settings_.mass = AtLeast(1e-6f, mass);
  inside_->ApplyMass();
}
void Rigidbody::SetDamping(float perSecond) { settings_.damping = AtLeast(0, perSecond); }
void Rigidbody::SetAngularDamping(float perSecond) { settings_.angularDamping = AtLeast(0, perSecond); }
void Rigidbody::SetUseGravity(bool use) {
  // A sleeping body isn't moved by Bullet and would go on hanging in the air. Turning gravity off
  // needs no waking, for what rests stays at rest.
  if (use && !settings_.useGravity) inside_->Wake();
  settings_.useGravity = use;
}
void Rigidbody::SetKinematic(bool kinematic) { inside_->SetKinematic(kinematic); }
void Rigidbody::SetInterpolate(bool interpolate) { settings_.interpolate = interpolate; }
void Rigidbody::SetDetectCollisions(bool detect) {
  if (detect == settings_.detectCollisions) return;
  settings_.detectCollisions = detect;
  // This body and its neighbours may be resting on contacts that now come or go, and asleep they
  // wouldn't notice.
  inside_->Wake();
  inside_->WakeAround();
}
void Rigidbody::SetDetection(CollisionDetection detection) { settings_.detection = detection; }
void Rigidbody::SetMaxAngularSpeed(float radiansPerSecond) { settings_.maxAngularSpeed = AtLeast(0, radiansPerSecond); }
void Rigidbody::SetMaxPushOutSpeed(float speed) { settings_.maxPushOutSpeed = AtLeast(0, speed); }
void Rigidbody::SetSolverIterations(int iterations) {
  settings_.solverIterations = iterations;
  // Both marks are needed: Simulation::Refresh returns at once unless its own changed is set, and
  // then each joint looks to itself.
  for (Joint::Inside* joint : inside_->joints) joint->changed = true;
  inside_->Home().changed = true;
}
void Rigidbody::SetLockRotation(bool lock) {
  if (lock == settings_.lockRotation) return;
  settings_.lockRotation = lock;
  // Takes out the spin it still has; while the lock holds, AddTorque returns early and
  // SetAngularVelocity puts in zero.
  if (lock) inside_->bullet.setAngularVelocity({0, 0, 0});
  inside_->ApplyMass();
  inside_->Wake();
}
void Rigidbody::SetLockMotion(bool lock) {
  if (lock == settings_.lockMotion) return;
  settings_.lockMotion = lock;
  if (lock) inside_->bullet.setLinearVelocity({0, 0, 0});
  inside_->ApplyMass();
  inside_->Wake();
}

// ---- Pose --------------------------------------------------------------------------------------

Vec3 Rigidbody::Position() const { return inside_->Present().position; }
Quat Rigidbody::Rotation() const { return inside_->Present().rotation; }
void Rigidbody::SetPosition(Vec3 position) { SetPose(position, Rotation()); }
void Rigidbody::SetRotation(Quat rotation) { SetPose(Position(), rotation); }
void Rigidbody::SetPose(Vec3 position, Quat rotation) { inside_->Put({position, rotation}); }

void Rigidbody::MoveTo(Vec3 position) {
  // Only notes the goal, so the last call before the step wins. A goal that isn't finite is
  // dropped and an earlier one stays. Place and turn are kept apart, so one can be refused and the
  // other taken.
  if (IsFinite(position)) inside_->moveTo = position;
}
void Rigidbody::TurnTo(Quat rotation) {
  // IsFinite is asked about a whole pose here; Zero fills the place and can't fail.
  if (IsFinite(Pose{Zero, rotation})) inside_->turnTo = rotation;
}
void Rigidbody::MoveTo(Vec3 position, Quat rotation) {
  MoveTo(position);
  TurnTo(rotation);
}

// ---- Velocity and pushes -----------------------------------------------------------------------

Vec3 Rigidbody::Velocity() const { return FromBullet(inside_->bullet.getLinearVelocity()); }
Vec3 Rigidbody::AngularVelocity() const { return FromBullet(inside_->bullet.getAngularVelocity()); }

void Rigidbody::SetVelocity(Vec3 velocity) {
  if (IsKinematic() || !IsFinite(velocity)) return;
  inside_->bullet.setLinearVelocity(ToBullet(settings_.lockMotion ? Zero : velocity));
  inside_->Wake();
}

void Rigidbody::SetAngularVelocity(Vec3 velocity) {
  if (IsKinematic() || !IsFinite(velocity)) return;
  inside_->bullet.setAngularVelocity(ToBullet(settings_.lockRotation ? Zero : velocity));
  inside_->Wake();
}

// Velocity is that of the centre of mass, so the arm starts there. At rest but spinning at (0, 2,
// 0), a point 3 m along x from the centre moves at (0, 0, -6).
Vec3 Rigidbody::VelocityAt(Vec3 worldPoint) const {
  return Velocity() + Engine::Cross(AngularVelocity(), worldPoint - WorldCenterOfMass());
}

void Rigidbody::AddForce(Vec3 push, Push kind) {
  // A push of zero returns before Wake, so calling this each step with nothing to add lets the
  // body sleep.
  if (IsKinematic() || push == Zero || !IsFinite(push)) return;
  btRigidBody& bullet = inside_->bullet;
  switch (kind) {
    case Push::Force:
      bullet.applyCentralForce(ToBullet(push));
      break;
    case Push::Acceleration:
      // Bullet divides by the mass again, so it is multiplied in first: 10 m/s² on 80 kg is a
      // force of 800 N.
      bullet.applyCentralForce(ToBullet(push * settings_.mass));
      break;
    case Push::Impulse:
      bullet.applyCentralImpulse(ToBullet(push));
      break;
    case Push::VelocityChange:
      // Goes through SetVelocity so that a motion lock holds here too.
      SetVelocity(Velocity() + push);
      break;
  }
  inside_->Wake();
}

void Rigidbody::AddForceAt(Vec3 push, Vec3 worldPoint, Push kind) {
  if (IsKinematic() || push == Zero || !IsFinite(push) || !IsFinite(worldPoint)) return;
  inside_->Ready();
  AddForce(push, kind);
  // AddForce sees to the mass itself, but the torque below needs a true force or impulse. A
  // velocity change of (0, 1, 0) on 2 kg, 0.5 m along x from the centre, gives 1 m/s and a turning
  // impulse of (0, 0, 1).
  const bool byMass = kind == Push::Acceleration || kind == Push::VelocityChange;
  const btVector3 turn =
      Cross(ToBullet(worldPoint) - inside_->bullet.getCenterOfMassPosition(), byMass ? push * settings_.mass : push);
  if (kind == Push::Force || kind == Push::Acceleration)
    inside_->bullet.applyTorque(turn);
  else
    inside_->bullet.applyTorqueImpulse(turn);
}

void Rigidbody::AddTorque(Vec3 push, Push kind) {
  if (IsKinematic() || push == Zero || !IsFinite(push) || settings_.lockRotation) return;
  btRigidBody& bullet = inside_->bullet;
  switch (kind) {
    case Push::Force:
      bullet.applyTorque(ToBullet(push));
      break;
    case Push::Acceleration:
      // Bullet takes torques, not turning accelerations, so these are summed apart from its own
      // total.
      inside_->spinPush += push;
      break;
    case Push::Impulse:
      // An impulse is multiplied by the inverse inertia at once, so that must be up to date; a
      // torque is only added to a sum until the step.
      inside_->Ready();
      bullet.applyTorqueImpulse(ToBullet(push));
      break;
    case Push::VelocityChange:
      bullet.setAngularVelocity(bullet.getAngularVelocity() + ToBullet(push));
      break;
  }
  inside_->Wake();
}

// Strength falls evenly to nothing at the radius: 100 with a radius of 4 m pushes with 75 at 1 m.
// A radius of zero or less means full strength at any distance. Distance is taken to the centre of
// mass.
void Rigidbody::AddExplosion(float strength, Vec3 centre, float radius, float upward, Push kind) {
  const Vec3 at = WorldCenterOfMass();
  const float distance = Distance(at, centre);
  if (radius > 0 && distance >= radius) return;
  // Upward lowers the point that the push comes from, which tilts the direction; the distance
  // above still counts from the real centre.
  const Vec3 direction = DirectionOr(at - (centre - Up * upward), Up);
  AddForce(direction * (radius > 0 ? strength * (1 - distance / radius) : strength), kind);
}

// ---- Mass --------------------------------------------------------------------------------------

Vec3 Rigidbody::CenterOfMass() const {
  inside_->Ready();
  Vec3 local = inside_->centre;
  // The centre is kept with the scale multiplied in, so it is divided out again. An axis with
  // scale 0 is left alone, as it can't be divided.
  for (int axis = 0; axis < 3; ++axis)
    if (inside_->scale[axis] != 0) local[axis] /= inside_->scale[axis];
  return local;
}
Vec3 Rigidbody::WorldCenterOfMass() const {
  inside_->Ready();
  // The scale is already in the centre, so position and rotation are all that is left to apply.
  return inside_->Present().ToWorld(inside_->centre);
}
void Rigidbody::SetCenterOfMass(Vec3 local) {
  inside_->Ready();
  inside_->ownCentre = true;
  inside_->centre = local * inside_->scale;
  inside_->Reweigh();
}
void Rigidbody::ResetCenterOfMass() {
  inside_->ownCentre = false;
  inside_->Reweigh();
}
Vec3 Rigidbody::Inertia() const {
  inside_->Ready();
  return inside_->Moments();
}
Quat Rigidbody::InertiaRotation() const {
  inside_->Ready();
  return inside_->axes;
}
void Rigidbody::SetInertia(Vec3 moments, Quat rotation) {
  inside_->Ready();
  inside_->ownInertia = true;
  // Keeps each moment above zero, so that its inverse stays finite.
  inside_->moments = glm::max(moments, Vec3(1e-7f));
  // Bullet keeps inertia as three moments along the body's own axes. With the same axes new
  // numbers will do; with others the body has to be weighed anew.
  if (SameTurn(rotation, inside_->axes)) return inside_->ApplyMass();
  inside_->axes = rotation;
  inside_->Reweigh();
}
void Rigidbody::ResetInertia() {
  inside_->ownInertia = false;
  inside_->moments = One;
  inside_->Reweigh();
}

// ---- Sleep -------------------------------------------------------------------------------------

bool Rigidbody::IsAwake() const { return inside_->enabled && inside_->bullet.isActive(); }
void Rigidbody::Wake() { inside_->Wake(); }
void Rigidbody::Sleep() {
  if (IsKinematic()) return;
  inside_->bullet.setLinearVelocity({0, 0, 0});
  inside_->bullet.setAngularVelocity({0, 0, 0});
  // Forced, because setActivationState leaves a body alone whose deactivation is disabled. The
  // velocities are cleared before, or it would move on with them when woken.
  inside_->bullet.forceActivationState(ISLAND_SLEEPING);
  if (inside_->enabled) inside_->Home().world->updateSingleAabb(&inside_->bullet);  // nobody does it for sleepers
}
bool Rigidbody::HasJoint() const { return !inside_->joints.empty(); }

}  // namespace Engine
