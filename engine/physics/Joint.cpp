/*
 * Keeps the simulation's list of enabled joints, ties each joint to its bodies, and builds its
 * Bullet constraint only when it is refreshed. Setters store values and then either raise the
 * changed flags or untie and tie again. Tie has to come before Refresh, because it sets own and
 * other and takes the rest pose from which angles and the automatic anchor are measured. Refresh
 * turns settings and rest pose into frames and limits for the rows. IsBroken and Project work from
 * those rows and do nothing while there are none.
 */
#include "engine/physics/Joint.h"

#include <algorithm>

#include "engine/physics/Simulation.h"

namespace Engine {

COMPONENT(FixedJoint);
COMPONENT(HingeJoint);
COMPONENT(ConfigurableJoint);

Joint::Joint() : inside_(std::make_unique<Inside>(*this)) {}
Joint::~Joint() = default;

Rigidbody* Joint::Body() const { return Owner().Get<Rigidbody>(); }

void Joint::OnEnable() {
  inside_->enabled = true;
  Simulation& simulation = *(inside_->home = &Simulation::Its());
  // A serial is given at the first enabling and kept, so a joint that is switched off and on again
  // returns to its old place in the list. Zero means none was given yet.
  if (inside_->serial == 0) inside_->serial = ++simulation.serials;
  auto& joints = simulation.joints;
  const auto later = [](const Inside* a, const Inside* b) { return a->serial < b->serial; };
  joints.insert(std::upper_bound(joints.begin(), joints.end(), &*inside_, later), &*inside_);
  inside_->Tie();
}

void Joint::OnDisable() {
  inside_->Untie();
  inside_->enabled = false;
  std::erase(inside_->Home().joints, &*inside_);
  // Cleared last, after Untie and the erasure have gone through Home().
  inside_->home = nullptr;
}

void Joint::Changed() {
  // A disabled joint is only untied; its new settings are picked up by the Tie in OnEnable.
  inside_->Untie();
  if (inside_->enabled) inside_->Tie();
}

void Joint::SetConnected(Rigidbody* body) {
  connected = body;
  Changed();
}
void Joint::SetAnchor(Vec3 local) {
  anchor = local;
  // The constraint stays in place, with the impulses it carries over; the joint's own flag makes
  // the next Refresh compute the frames again.
  inside_->changed = inside_->Home().changed = true;
}
void Joint::SetConnectedAnchor(Vec3 local) {
  // Without this OtherAnchor would go on deriving the point from the rest pose and ignore the
  // given one.
  autoConnectedAnchor = false;
  connectedAnchor = local;
  inside_->changed = inside_->Home().changed = true;
}
Vec3 Joint::ConnectedAnchor() const {
  if (!autoConnectedAnchor) return connectedAnchor;
  Vec3 local = inside_->OtherAnchor();
  if (!connected) return local;
  const Vec3 scale = connected->Owner().Scale();
  // OtherAnchor has the other body's scale in it, the field has not. At scale 2 a point 3 m out is
  // returned as 1.5; an axis of scale 0 is left undivided.
  for (int axis = 0; axis < 3; ++axis)
    if (scale[axis] != 0) local[axis] /= scale[axis];
  return local;
}

void ConfigurableJoint::Slacken(float distance, float degrees, LimitSpring spring) {
  linearX = linearY = linearZ = angularX = angularY = angularZ = JointMotion::Limited;
  linearLimit = distance;
  lowAngularX = -degrees;
  highAngularX = angularYLimit = angularZLimit = degrees;
  linearSpring = angularXSpring = angularYZSpring = spring;
  Changed();
}

void ConfigurableJoint::SetLinearSpring(LimitSpring spring) {
  linearSpring = spring;
  // No retying: SetLimits writes the new spring into the existing rows at the next Refresh.
  Internals().changed = Internals().Home().changed = true;
}

Vec3 ConfigurableJoint::Angles() const {
  Simulation::Its().Refresh();
  const auto& rows = Internals().rows;
  return rows ? FromBullet(rows->Measure().angles) * RadToDeg : Zero;
}

// ---- The simulation's side ---------------------------------------------------------------------

Joint::Inside::~Inside() {
  // The world and the bodies hold plain pointers to the rows and to this object, so they must let
  // go before the memory does.
  Untie();
  std::erase(Home().joints, this);
}

void Joint::Inside::Tie() {
  Rigidbody* body = its.Body();
  // The joint then stays untied with own null, which makes Refresh return at once.
  if (!body || its.connected == body) return;
  // Falling through would leave other null and so pin the body to the world.
  if (its.connected.Id() != 0 && !its.connected) return Destroy(&its);  // it was destroyed
  own = &body->Internals();
  other = its.connected ? &its.connected->Internals() : nullptr;
  own->joints.push_back(this);
  if (other) other->joints.push_back(this);
  // The rest pose is taken for the first tie or a new partner; tying again to the same one keeps
  // the zero of the angles.
  if (!rested || !(restOf == its.connected)) TakeRest();
  changed = Home().changed = Home().ungrouped = true;
  own->Wake();
  if (other) other->Wake();
}

void Joint::Inside::Untie() {
  Loosen();
  // Either may be null, for a joint to the world or one that was not tied, so untying twice does
  // no harm.
  for (Rigidbody::Inside* body : {own, other}) {
    if (!body) continue;
    std::erase(body->joints, this);
    body->Wake();
  }
  own = other = nullptr;
  Home().ungrouped = true;
}

void Joint::Inside::Loosen() {
  if (rows) Home().world->removeConstraint(rows.get());
  rows.reset();
  changed = true;
}

void Joint::Inside::TakeRest() {
  const Pose present = own->Present();
  // The own pose seen from the other body, or from the world without one. With the other at x = 2
  // and the own at x = 5, both unturned, rest lies at x = 3.
  rest = other ? Joined(Inverse(other->Present()), present) : present;
  restOf = its.connected;
  rested = true;
}

Vec3 Joint::Inside::OwnAnchor() const { return its.anchor * its.Owner().Scale(); }

Vec3 Joint::Inside::OtherAnchor() const {
  // Here ToWorld leads from the own body's space into the other's, as rest is relative to it. With
  // rest at x = 3 and an own anchor at x = 1 the result is x = 4.
  if (its.autoConnectedAnchor) return rest.ToWorld(OwnAnchor());
  return its.connected ? its.connectedAnchor * its.connected->Owner().Scale() : its.connectedAnchor;
}

namespace {
// x along the primary axis, y as near to the secondary one as can be.
Quat FrameOf(Vec3 axis, Vec3 secondary) {
  const Vec3 x = DirectionOr(axis, Right);
  Vec3 y = ProjectOnPlane(secondary, x);
  // The secondary axis is zero, as for a hinge, or parallel to x. Up serves instead unless x is
  // itself nearly vertical, where its projection would vanish too.
  if (LengthSquared(y) < 1e-6f) y = ProjectOnPlane(std::abs(x.y) < 0.9f ? Up : Right, x);
  y = glm::normalize(y);
  return glm::normalize(glm::quat_cast(glm::mat3(x, y, Cross(x, y))));
}

using Axis = JointRows::Axis;
Axis Bounded(JointMotion motion, float low, float high, LimitSpring spring = {}) { return {motion, low, high, spring}; }

Quat SetLimits(const Joint& joint, JointRows& rows) {
  // Locked is the starting point: a fixed joint leaves it so, and a hinge replaces only the turn
  // about x.
  rows.linear.fill({JointMotion::Locked});
  rows.angular.fill({JointMotion::Locked});
  if (const auto* hinge = dynamic_cast<const HingeJoint*>(&joint)) {
    rows.angular[0] = Bounded(hinge->limited ? JointMotion::Limited : JointMotion::Free, hinge->low * DegToRad,
                              hinge->high * DegToRad);
    return FrameOf(hinge->axis, Zero);
  }
  const auto* free = dynamic_cast<const ConfigurableJoint*>(&joint);
  if (!free) return Quat();
  const JointMotion motions[] = {free->linearX, free->linearY, free->linearZ};
  for (std::size_t i = 0; i < 3; ++i)
    rows.linear[i] = Bounded(motions[i], -free->linearLimit, free->linearLimit, free->linearSpring);
  rows.angular[0] =
      Bounded(free->angularX, free->lowAngularX * DegToRad, free->highAngularX * DegToRad, free->angularXSpring);
  const float y = free->angularYLimit * DegToRad, z = free->angularZLimit * DegToRad;
  rows.angular[1] = Bounded(free->angularY, -y, y, free->angularYZSpring);
  rows.angular[2] = Bounded(free->angularZ, -z, z, free->angularYZSpring);
  return FrameOf(free->axis, free->secondaryAxis);
}
}  // namespace

void Joint::Inside::Refresh() {
  // The flag stays raised while a body is missing or disabled, so a later call still does the
  // work.
  if (!changed || !own || !own->enabled || (other && !other->enabled)) return;
  changed = false;
  if (own->unborn && !other) TakeRest();  // its object may have been put in place since
  // The bodies come first, as their bullet objects and mass frames are read below.
  own->Refresh();
  if (other) other->Refresh();
  if (!rows) {
    rows = std::make_unique<JointRows>(own->bullet, other ? other->bullet : btTypedConstraint::getFixedBody());
    Home().world->addConstraint(rows.get());
  }
  const Quat frame = SetLimits(its, *rows);
  rows->frame = ToBullet(Joined(Inverse(own->MassFrame()), Pose{OwnAnchor(), frame}));
  // With the rest rotation included both frames coincide in the rest pose, so all angles start
  // from zero there.
  const Pose otherFrame{OtherAnchor(), rest.rotation * frame};
  rows->otherFrame = ToBullet(other ? Joined(Inverse(other->MassFrame()), otherFrame) : otherFrame);
  if (const auto* joint = dynamic_cast<const ConfigurableJoint*>(&its)) {
    constexpr float Unseen = 0.025f;  // m: those that may be put back don't wait until it shows
    projectionDistance = std::min(joint->projectionDistance, Unseen);
    projectionAngle = joint->projectionAngle * DegToRad;
  }
  rows->setOverrideNumSolverIterations(
      std::max({own->its.Current().solverIterations, other ? other->its.Current().solverIterations : 0, -1}));
}

bool Joint::Inside::IsBroken() const { return rows && rows->Force() > its.breakForce; }

// What the solver could not hold is moved back to as far as it may be stretched.
void Joint::Inside::Project() const {
  if (!rows || projectionDistance <= 0) return;
  // The own body is moved, or the other if the own one is kinematic.
  Rigidbody::Inside* moved = own->IsKinematic() ? other : own;
  if (!moved || moved->IsKinematic() || !moved->bullet.isActive()) return;
  const JointRows::State state = rows->Measure();
  btVector3 stretch(0, 0, 0), twist(0, 0, 0);
  for (int i = 0; i < 3; ++i) {
    // Linear limits are left out, but angles count beyond their limits too: 40 degrees against a
    // high of 30 add 10.
    if (rows->linear[i].motion == JointMotion::Locked) stretch += state.linearAxes[i] * state.offset[i];
    if (projectionAngle > 0)
      twist += state.angularAxes[i] *
               rows->angular[i].Beyond(i == 0 ? rows->angular[0].Nearest(state.angles[0]) : state.angles[i]);
  }
  // The errors are those of the own body relative to the other, so the own one moves against them
  // and the other along.
  const float length = stretch.length(), angle = twist.length(), back = moved == own ? -1 : 1;
  const bool turns = projectionAngle > 0 && angle > projectionAngle;
  if (length <= projectionDistance && !turns) return;

  btTransform place = moved->bullet.getWorldTransform();
  if (turns) {
    const btVector3& anchor = moved == own ? state.anchor : state.otherAnchor;
    // Only the excess is turned back: 8 degrees with 3 allowed make a turn of 5. It goes about the
    // anchor, so that the turn itself does not stretch the joint.
    const btQuaternion turn(twist / angle, back * (angle - projectionAngle));
    place.setRotation((turn * place.getRotation()).normalized());
    place.setOrigin(anchor + quatRotate(turn, place.getOrigin() - anchor));
  }
  // With 0.1 m of stretch and 0.025 m allowed the factor is 0.75, which leaves just 0.025 m.
  if (length > projectionDistance) place.getOrigin() += stretch * (back * (1 - projectionDistance / length));
  moved->bullet.setCenterOfMassTransform(place);
}

}  // namespace Engine
