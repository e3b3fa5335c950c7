// The simulation's side of a body: whose pose is it, what is it made of, what does it weigh.
#include <algorithm>

#include "engine/core/Log.h"
#include "engine/physics/Simulation.h"

namespace Engine {

namespace {
// Stands in for a body without colliders, and its address tells that state apart in Strip. It is
// never deleted, so a body that dies late at exit still finds it.
btCompoundShape& NoShape() {
  static btCompoundShape& none = *new btCompoundShape(false);
  return none;
}

Pose LocalPoseOf(const SceneObject& object) { return {object.LocalPosition(), object.LocalRotation()}; }

// Exact on purpose: it tells whether a transform still holds the very value that was noted, where
// a tolerance would miss a small move.
bool IsSame(const Pose& a, const Pose& b) {
  return a.position == b.position && a.rotation == b.rotation;
}  // to the bit

Pose Between(const Pose& a, const Pose& b, float share) {
  return {LerpUnclamped(a.position, b.position, share), Slerp(a.rotation, b.rotation, share)};
}

// rad/s that turn one rotation into the other within so many seconds
Vec3 SpinBetween(Quat from, Quat to, float seconds) {
  Quat turn = to * Inverse(from);
  // A quaternion and its negative are the same rotation; this one takes the shorter way round.
  if (turn.w < 0) turn = -turn;
  const Vec3 axis{turn.x, turn.y, turn.z};
  const float sine = Length(axis);
  // The axis is as long as the sine of half the angle. For 90 degrees the arc tangent gives a
  // quarter of pi, doubled 1.571 rad, which over 0.02 s makes 78.5 rad/s. Near zero the angle is
  // about twice the sine, which avoids 0/0.
  return axis * ((sine > 1e-6f ? 2 * std::atan2(sine, turn.w) / sine : 2) / seconds);
}
}  // namespace

Rigidbody::Inside::Inside(Rigidbody& body) : its(body), bullet(1, nullptr, &NoShape(), btVector3(1, 1, 1)) {
  // BeginStep applies gravity itself, since each body can switch it off; Bullet's own would come
  // on top.
  bullet.setFlags(BT_DISABLE_WORLD_GRAVITY);
}

// Untie has to take the joint out of the list, or the loop wouldn't end.
Rigidbody::Inside::~Inside() {
  while (!joints.empty()) joints.back()->Untie();
  Simulation::Forget(*this);
}

// Counts only joints that switch off collision between their two bodies. This body can be either
// end of a joint, so both are compared.
bool Rigidbody::Inside::HasJointWith(const Inside& otherBody) const {
  return std::any_of(joints.begin(), joints.end(), [&](const Joint::Inside* joint) {
    return !joint->its.collide && (joint->own == &otherBody || joint->other == &otherBody);
  });
}

// ---- In and out of the world -------------------------------------------------------------------

void Rigidbody::Inside::Enter() {
  Simulation& simulation = *(home = &Simulation::Its());
  // Given once and kept through leaving and coming back.
  if (serial == 0) serial = ++simulation.serials;
  enabled = true;
  // Until its first step a fresh body takes its pose from the transform, so the game can still
  // place it freely.
  fresh = true;
  glides = sweeps = false;
  scale = its.Owner().Scale();
  simulation.bodies.push_back(this);
  simulation.unsorted = simulation.changed = true;
  ApplyMass();
  Place(Resting());
  // Mass, flags and pose are set by now, so the world doesn't take the body in at an outdated
  // place.
  simulation.world->Put(*this);
  for (Joint::Inside* joint : joints) joint->changed = true;
  Wake();
}

void Rigidbody::Inside::Leave() {
  Simulation& simulation = Home();
  // While gliding, the transform shows a pose between two steps. It gets the end of the glide,
  // unless the game has moved it since.
  if (glides && IsSame(LocalPoseOf(its.Owner()), seenLocal))
    its.Owner().SetLocalPose(glideTo.position, glideTo.rotation);
  // Together with leftAt this lets Resting take up the old pose if the transform hasn't moved in
  // the meantime. A fresh body has no simulated pose worth keeping.
  left = !fresh;
  leftAt = Stands();
  // Neighbours are found through contacts and joints, so they are woken before the body is
  // removed.
  WakeAround();
  for (Joint::Inside* joint : joints) joint->Loosen();
  simulation.world->Remove(*this);
  std::erase(simulation.bodies, this);
  simulation.ungrouped = true;
  moveTo.reset();
  turnTo.reset();
  enabled = false;
  home = nullptr;
}

// The glide is kept in the old parent's space and means nothing under another one, so it ends at
// the true pose.
void Rigidbody::Inside::HierarchyChanged() {
  Home().unsorted = true;
  if (!glides || its.Owner().Parent() == glidesIn) return;
  glides = false;
  Write(pose);
}

void Rigidbody::Inside::SetKinematic(bool kinematic) {
  if (kinematic == IsKinematic()) return;
  // Outside the world only the setting and the speeds change; Enter applies the mass and flags
  // later.
  if (!enabled) {
    its.settings_.kinematic = kinematic;
    bullet.setLinearVelocity({0, 0, 0});
    bullet.setAngularVelocity({0, 0, 0});
    return;
  }
  if (kinematic && !fresh) {  // from now on its true pose is its transform's
    TakeWritten();
    Write(pose);
  }
  // Has to run before the setting changes, because StandTrue chooses its way by whether the body
  // is simulated.
  if (!kinematic) StandTrue();
  its.settings_.kinematic = kinematic;
  Home().ungrouped = true;
  moveTo.reset();
  turnTo.reset();
  glides = sweeps = displaced = false;
  bullet.setLinearVelocity({0, 0, 0});
  bullet.setAngularVelocity({0, 0, 0});
  bullet.clearForces();
  spinPush = {};
  ApplyMass();
  WakeAround();
  Home().world->Put(*this);
  if (kinematic) {
    // Makes FollowTransform compare the poses at the next step instead of trusting the version.
    seenVersion = 0;
    return;
  }
  if (!fresh) {
    // The simulation takes over where the transform stands, and Note keeps that from being read as
    // a move by the game.
    Teleport(Stands());
    Note();
  }
  Wake();
}

void Rigidbody::Inside::Wake() {
  if (!IsKinematic()) bullet.activate(true);
}

// A joint may have no second body, hence the check of the partner.
void Rigidbody::Inside::WakeAround() {
  for (const Collider::Inside* part : parts) Home().contacts.WakeAround(*part);
  for (Joint::Inside* joint : joints)
    if (Inside* partner = joint->own == this ? joint->other : joint->own) partner->Wake();
}

// ---- Shapes and mass ---------------------------------------------------------------------------

void Rigidbody::Inside::Strip() {
  // Takes the shape away before the parts change theirs, so that Bullet and its contacts don't
  // hold on to one that is going. The marks make the next Refresh build a new one.
  partsChanged = true;
  Home().changed = true;
  if (bullet.getCollisionShape() == &NoShape()) return;
  bullet.setCollisionShape(&NoShape());
  if (!enabled) return;
  Wake();  // among sleepers alone the contacts would not be found again
  WakeAround();
  Home().world->ForgetContacts(bullet);
}

void Rigidbody::Inside::Refresh() {
  if (!partsChanged) return;
  partsChanged = false;
  Strip();
  // Strip has just set the mark again; left standing, it would cause a rebuild at each Refresh.
  partsChanged = false;
  stirred = true;
  for (Collider::Inside* part : parts) part->Refresh();
  // A fixed order makes the compound and the weight sums independent of the order in which the
  // colliders were added.
  std::sort(parts.begin(), parts.end(), [](const auto* a, const auto* b) { return a->serial < b->serial; });
  const Pose present = pose;
  if (massChanged) Weigh();

  const bool triangles =
      std::any_of(parts.begin(), parts.end(), [](const auto* part) { return !part->form.IsConvex(); });
  // Bullet's contact callback is asked for only where a part isn't convex.
  constexpr int Callback = btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
  bullet.setCollisionFlags((bullet.getCollisionFlags() & ~Callback) | (triangles ? Callback : 0));

  const Pose toMass = Inverse(MassFrame());
  // A lone part that sits exactly in the mass frame needs no compound around it. Otherwise parts
  // are placed relative to the mass frame, where Bullet has its origin: with the centre at (0, 1,
  // 0), a part at (0, 3, 0) becomes a child at (0, 2, 0).
  if (parts.size() == 1 && IsSame(parts[0]->place, MassFrame())) {
    compound.reset();
    bullet.setCollisionShape(&parts[0]->form.Solid());
  } else if (!parts.empty()) {
    compound = std::make_unique<btCompoundShape>(true, static_cast<int>(parts.size()));
    for (const Collider::Inside* part : parts)
      compound->addChildShape(ToBullet(Joined(toMass, part->place)), &part->form.Solid());
    bullet.setCollisionShape(compound.get());
  }
  // Weigh may have moved the mass frame, so Bullet's transform is worked out anew while the body
  // itself stays where it is.
  Place(present);
}

// Moving a part about doesn't shift the body's weight.
void Rigidbody::Inside::PartMoved(const Collider::Inside& part) {
  stirred = true;
  // Without a compound there is no child to move, so the next Refresh does the work.
  if (partsChanged || !compound) {
    partsChanged = Home().changed = true;
    return;
  }
  // Relies on the children having the same order as parts, as Refresh has built them.
  const auto index = std::find(parts.begin(), parts.end(), &part) - parts.begin();
  compound->updateChildTransform(static_cast<int>(index), ToBullet(Joined(Inverse(MassFrame()), part.place)));
  if (enabled) Home().world->updateSingleAabb(&bullet);
}

// Call before reading the pose or shape: it does the rebuild that was put off and lets a fresh
// body catch up with its transform.
void Rigidbody::Inside::Ready() {
  Refresh();
  if (enabled && fresh && !SamePose(pose, Resting())) Place(Resting());
}

// Only sets marks, so several changes before the next Refresh cost one weighing.
void Rigidbody::Inside::Reweigh() { massChanged = partsChanged = Home().changed = true; }

void Rigidbody::Inside::Weigh() {
  massChanged = false;
  const Vec3 newScale = its.Owner().Scale();
  // A centre set by hand grows with the object: 0.5 at scale 1 becomes 1 at scale 2. From a scale
  // of 0 there is no ratio, so that axis stays as it is.
  if (ownCentre && newScale != scale)
    for (int axis = 0; axis < 3; ++axis)
      if (scale[axis] != 0) centre[axis] *= newScale[axis] / scale[axis];
  scale = newScale;

  Form::Weight whole;
  std::vector<Form::Weight> weights;
  for (const Collider::Inside* part : parts) {
    // Weights are summed by volume, as if all parts had the same density.
    Form::Weight weight = part->form.WeightOf();
    const glm::mat3 turn(part->place.rotation);
    weight.centre = part->place.ToWorld(weight.centre);
    weight.inertia = turn * weight.inertia * glm::transpose(turn);
    whole.volume += weight.volume;
    whole.centre += weight.centre * weight.volume;
    weights.push_back(weight);
  }
  if (whole.volume > 0) {  // without colliders it keeps what it had
    // A lone part's centre is taken untouched. Multiplied and divided by the volume it could
    // differ in the last bit, and the exact test in Refresh would then fail.
    whole.centre = parts.size() == 1 ? weights[0].centre : whole.centre / whole.volume;
    for (const Form::Weight& weight : weights) {
      const Vec3 arm = weight.centre - whole.centre;
      // The parallel axis theorem moves each part's inertia to the common centre: an arm of (2, 0,
      // 0) and a volume of 1 add 4 about y and z and nothing about x.
      whole.inertia += weight.inertia + (glm::mat3(Dot(arm, arm)) - glm::outerProduct(arm, arm)) * weight.volume;
    }
    // From here on it is per unit of mass.
    whole.inertia /= whole.volume;
    if (!ownCentre) centre = whole.centre;
    if (!ownInertia) {
      const glm::mat3& i = whole.inertia;
      btMatrix3x3 tensor(i[0][0], i[1][0], i[2][0], i[0][1], i[1][1], i[2][1], i[0][2], i[1][2], i[2][2]),
          turn = btMatrix3x3::getIdentity();
      const float aside = std::abs(i[1][0]) + std::abs(i[2][0]) + std::abs(i[2][1]);
      // A tensor that is diagonal but for rounding keeps its axes unturned, so the mass frame
      // isn't rotated without need.
      if (aside > 1e-5f * (i[0][0] + i[1][1] + i[2][2])) tensor.diagonalize(turn, 1e-6f, 20);
      btQuaternion rotation;
      turn.getRotation(rotation);
      axes = FromBullet(rotation);
      // The floor keeps a flat or tiny body from having a moment of 0, which can't be inverted.
      moments = glm::max(Vec3(tensor[0][0], tensor[1][1], tensor[2][2]), Vec3(1e-7f));
    }
  }
  ApplyMass();
  for (Joint::Inside* joint : joints) joint->changed = true;
}

void Rigidbody::Inside::ApplyMass() {
  const Settings& settings = its.settings_;
  bullet.setMassProps(settings.kinematic ? 0 : settings.mass,
                      settings.kinematic ? btVector3(0, 0, 0) : ToBullet(Moments()));
  constexpr int Moved = btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT;
  // Comes after setMassProps, which marks a body of mass 0 as static; a kinematic one must carry
  // only its own flag.
  bullet.setCollisionFlags((bullet.getCollisionFlags() & ~Moved) |
                           (settings.kinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0));
  // setMassProps has written the inverse inertia, so the lock has to follow it and precede
  // updateInertiaTensor, which carries it into world space.
  if (settings.lockRotation) bullet.setInvInertiaDiagLocal({0, 0, 0});
  bullet.setLinearFactor(settings.lockMotion ? btVector3(0, 0, 0) : btVector3(1, 1, 1));
  bullet.updateInertiaTensor();
}

// ---- Poses -------------------------------------------------------------------------------------

Pose Rigidbody::Inside::Stands() const {
  // A transform that isn't finite is ignored in favour of the last pose.
  const Pose stands{its.Owner().Position(), its.Owner().Rotation()};
  return IsFinite(stands) ? stands : pose;
}

// The transform may have shown an interpolated pose when the body left. If it hasn't moved since,
// the exact simulated pose is resumed.
Pose Rigidbody::Inside::Resting() const {
  const Pose stands = Stands();
  return left && SamePose(stands, leftAt) ? pose : stands;
}

// Bullet's transform is that of the mass frame, so the frame is taken off again; the reverse of
// Place.
Pose Rigidbody::Inside::Simulated() const {
  return Joined(FromBullet(bullet.getWorldTransform()), Inverse(MassFrame()));
}

// Moves the simulated body alone: it wakes nothing and leaves the object's transform as it is.
void Rigidbody::Inside::Place(const Pose& to) {
  pose = to;
  bullet.setCenterOfMassTransform(ToBullet(Joined(to, MassFrame())));
  if (bullet.getBroadphaseHandle()) Home().world->updateSingleAabb(&bullet);
}

void Rigidbody::Inside::Teleport(const Pose& to) {
  // Wakes those who touched it at the old place, which may have rested on it.
  WakeAround();
  Place(to);
  // Without this the next frames would draw it gliding across the jump.
  before = shown = to;
  put = true;
  Wake();
}

void Rigidbody::Inside::Put(const Pose& to) {
  if (!IsFinite(to)) return;
  if (enabled) Teleport(to);
  Write(to);
}

Pose Rigidbody::Inside::Present() const { return !enabled ? Stands() : fresh ? Resting() : pose; }

void Rigidbody::Inside::Note() {
  const SceneObject& owner = its.Owner();
  seen = Stands();
  seenLocal = LocalPoseOf(owner);
  seenVersion = owner.PoseVersion();
}

void Rigidbody::Inside::Write(const Pose& world) {
  its.Owner().SetPose(world.position, world.rotation);
  Note();
  // Passing through the parent can round the value. Keeping the intended one lets later
  // comparisons with pose match, so the transform isn't written again each frame.
  seen = world;
  displaced = false;
}

// Whoever moves a parent drags this transform along, which means nothing. Its own place or turn, written anew,
// means a teleport, unless it is what stood there or was drawn last.
void Rigidbody::Inside::TakeWritten() {
  const SceneObject& owner = its.Owner();
  // An unchanged version means that nobody wrote the transform, which spares the comparisons.
  if (!IsSimulated() || fresh || owner.PoseVersion() == seenVersion) return;
  const Pose stands = Stands(), local = LocalPoseOf(owner);
  // A moving parent changes the world pose but not the local one, so only local changes count as
  // written by the game.
  bool moved = local.position != seenLocal.position, turned = local.rotation != seenLocal.rotation;
  for (const Pose& known : {seen, pose, shown}) {
    moved = moved && !SamePlace(stands.position, known.position);
    turned = turned && !SameTurn(stands.rotation, known.rotation);
  }
  Note();
  // Has the transform rewritten later, even if no teleport follows.
  displaced = true;
  // Place and turn are judged apart: if the game writes only a position, the simulated rotation
  // stays.
  if (moved || turned) Teleport({moved ? stands.position : pose.position, turned ? stands.rotation : pose.rotation});
}

// Accepts a change of the transform without a teleport and marks it to be overwritten.
void Rigidbody::Inside::Overlook() {
  if (!IsSimulated() || fresh || its.Owner().PoseVersion() == seenVersion) return;
  Note();
  displaced = true;
}

// Puts the last drawn pose back after something has shifted the transform.
void Rigidbody::Inside::Redress() {
  if (!IsSimulated() || fresh || (!displaced && its.Owner().PoseVersion() == seenVersion)) return;
  Write(shown);
}

void Rigidbody::Inside::StandTrue() {
  SceneObject& owner = its.Owner();
  if (IsSimulated()) {
    if (!fresh && (displaced || owner.PoseVersion() != seenVersion || !IsSame(seen, pose))) Write(pose);
    return;
  }
  if (glides && IsSame(LocalPoseOf(owner), seenLocal)) owner.SetLocalPose(glideTo.position, glideTo.rotation);
  glides = false;
  // BeginSweep compares with this to see whether the game has moved the body since.
  stepLocal = LocalPoseOf(owner);
}

void Rigidbody::Inside::Show(float share) {
  SceneObject& owner = its.Owner();
  if (IsSimulated()) {
    if (fresh) return;
    // With share 0.25 a body is drawn a quarter of the way from its previous pose to its present
    // one, so it trails the simulation by up to one step.
    const Pose now = its.settings_.interpolate && !IsSame(before, pose) ? Between(before, pose, share) : pose;
    if (displaced || owner.PoseVersion() != seenVersion || !IsSame(seen, now)) Write(now);
    shown = now;
    return;
  }
  if (!glides) return;
  glides = IsSame(LocalPoseOf(owner), seenLocal);  // or the game has put it somewhere else
  if (!glides) return;
  // Glides in the parent's space, so the body keeps moving along with its parent between steps.
  const Pose now = Between(glideFrom, glideTo, share);
  owner.SetLocalPose(now.position, now.rotation);
  // Read back from the transform, as the next exact comparison is with what it really holds.
  seenLocal = LocalPoseOf(owner);
  shown = Stands();
}

// ---- A step ------------------------------------------------------------------------------------

void Rigidbody::Inside::BeginStep(float seconds) {
  if (IsKinematic()) {
    if (moveTo || turnTo)
      BeginSweep(seconds);
    else
      BeginRest();
    return;
  }
  // Before the move requests, so that those start from the place where the game has put the body.
  if (fresh) Teleport(Resting());
  fresh = unborn = left = false;
  // Noted before a requested move, so that the move is interpolated; Teleport overwrites it to
  // prevent just that.
  before = pose;
  if (moveTo || turnTo) {
    const Pose to{moveTo.value_or(pose.position), turnTo.value_or(pose.rotation)};
    moveTo.reset();
    turnTo.reset();
    if (!SamePose(to, pose)) {
      Place(to);
      Wake();
    }
  }
  put = false;
  // EndStep needs this to read the pose once more from a body that falls asleep during the step.
  wasAwake = bullet.isActive();
  if (wasAwake && its.settings_.useGravity) bullet.applyCentralForce(ToBullet(Home().gravity * its.settings_.mass));
}

void Rigidbody::Inside::FollowTransform() {
  if (glides && IsSame(LocalPoseOf(its.Owner()), seenLocal)) return;  // only drawn there
  const std::uint32_t version = its.Owner().PoseVersion();
  // Remembers the new version in any case, so one change is looked at once.
  if (std::exchange(seenVersion, version) == version) return;
  if (const Pose stands = Stands(); !SamePose(stands, pose)) Teleport(stands);
}

// A kinematic body that follows its transform has no speed.
void Rigidbody::Inside::BeginRest() {
  FollowTransform();
  fresh = unborn = left = false;
  bullet.setLinearVelocity({0, 0, 0});
  bullet.setAngularVelocity({0, 0, 0});
  velocityBefore = {};
  Stir(std::exchange(put, false));
}

// What a kinematic body comes to touch is found, and woken, at the start of the next step.
void Rigidbody::Inside::Stir(bool moves) {
  // Stays active for one step after the last movement, so that contacts which have just changed
  // are still noticed.
  bullet.forceActivationState(moves || stirred ? ACTIVE_TAG : ISLAND_SLEEPING);
  stirred = moves;
}

void Rigidbody::Inside::BeginSweep(float seconds) {
  const SceneObject& owner = its.Owner();
  const Pose stands = Stands();
  // A transform that the game has written since the last step is where the sweep starts. Poses
  // that this code has put there itself don't count.
  if (fresh)
    Place(stands);
  else if (!IsSame(LocalPoseOf(owner), stepLocal) && !SamePose(stands, pose) && !SamePose(stands, shown))
    Teleport(stands);
  fresh = unborn = left = false;
  // The half that wasn't asked for stays as it is.
  goal = {moveTo.value_or(pose.position), turnTo.value_or(pose.rotation)};
  moveTo.reset();
  turnTo.reset();
  // Bullet's speed is that of the centre of mass, which a turn about the origin moves as well. A
  // shift of 0.1 m in 0.02 s gives 5 m/s, which touched bodies feel.
  const Vec3 velocity = (goal.ToWorld(centre) - pose.ToWorld(centre)) / seconds;
  const Vec3 spin = SpinBetween(pose.rotation, goal.rotation, seconds);
  bullet.setLinearVelocity(ToBullet(velocity));
  bullet.setAngularVelocity(ToBullet(spin));
  velocityBefore = velocity;
  const bool moves = velocity != Zero || spin != Zero;
  if (moves) WakeAround();
  Stir(moves || put);
  sweeps = true;

  const SceneObject* parent = owner.Parent();
  glidesIn = parent;
  glideFrom = parent ? Pose{parent->PointToLocal(pose.position), Inverse(parent->Rotation()) * pose.rotation} : pose;
}

void Rigidbody::Inside::EndStep() {
  SceneObject& owner = its.Owner();
  if (IsKinematic()) {
    if (!sweeps) {  // something may have carried it
      // A moving parent, for one, may have changed the transform during the step.
      if (owner.PoseVersion() != seenVersion) {
        seenVersion = owner.PoseVersion();
        if (const Pose stands = Stands(); !SamePose(stands, pose)) {
          WakeAround();
          Place(stands);
          stirred = true;
        }
      }
      return;
    }
    sweeps = false;
    // Lands on the goal exactly, so rounding in the speeds can't add up over many steps.
    Place(goal);
    Write(goal);
    // Write has just noted the goal in the parent's space.
    glideTo = seenLocal;
    // After a teleport in this step there is no glide, which would draw the jump.
    glides = its.settings_.interpolate && !put;
    put = false;
    return;
  }
  // A body that slept all through the step has kept its pose.
  if (wasAwake || bullet.isActive()) {
    const Pose now = Simulated();
    if (IsFinite(now)) {
      pose = now;
    } else {
      // Reported once for each body, though it is set back to its pose before the step each time
      // this happens.
      if (!std::exchange(lost, true)) Log::Error("the simulation lost this body; it is back at rest", &its);
      bullet.setLinearVelocity({0, 0, 0});
      bullet.setAngularVelocity({0, 0, 0});
      Place(before);
    }
  }
  // Writes only on a difference, so a resting body's transform doesn't count as changed at each
  // step.
  if (displaced || owner.PoseVersion() != seenVersion || !IsSame(seen, pose)) Write(pose);
}

}  // namespace Engine
