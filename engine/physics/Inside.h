// The simulation's side of bodies, colliders and joints.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/Bullet.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Form.h"
#include "engine/physics/Joint.h"
#include "engine/physics/JointRows.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {

// Poses closer than 0.5 mm and 0.01° are the same.
inline bool SamePlace(Vec3 a, Vec3 b) { return LengthSquared(a - b) <= 2.5e-7f; }
inline bool SameTurn(Quat a, Quat b) {
  const Quat turn = Inverse(a) * b;
  return turn.x * turn.x + turn.y * turn.y + turn.z * turn.z <= 7.6e-9f;
}
inline bool SamePose(const Pose& a, const Pose& b) {
  return SamePlace(a.position, b.position) && SameTurn(a.rotation, b.rotation);
}

// A single place that is no number would upset the whole world.
inline bool IsFinite(const Pose& pose) {
  const Quat& turn = pose.rotation;
  return IsFinite(pose.position) && std::isfinite(turn.w + turn.x + turn.y + turn.z);
}

class Simulation;

// What is told to a part of a tree that is set aside concerns the world that it stands in, not the one in play.
struct Resident {
  Simulation* home = nullptr;  // while it is in one
  Simulation& Home() const;    // or the one in play
};

struct Collider::Inside : Resident {
  explicit Inside(Collider& collider) : its(collider) {}
  ~Inside();

  Collider& its;
  int serial = 0;  // by first appearance: orders results and contacts
  bool enabled = false;
  bool solid = false;                 // part of its body or of the scenery
  Rigidbody::Inside* body = nullptr;  // of a solid one; null for scenery
  int touching = 0;                   // contacts at present

  Form form;
  Vec3 scale{1, 1, 1};  // for which the form was made
  bool formChanged = true;
  Pose place;                     // of the form: in its body's space without scale, or in the world
  std::uint32_t seenVersion = 0;  // of its object's pose
  int seenLayer = 0;
  std::unique_ptr<btCollisionObject> scenery;  // in the world on its own
  std::vector<Inside*> ignored;                // pairs that never touch

  Rigidbody* Nearest() const;  // whose it is
  void Settle();               // puts it where its body and its switches want it
  void Refresh();              // the form is right afterwards
  void Follow();               // takes in where its object is now
  void WakeTouching() const;   // its own body too
  Pose Present() const;        // of the form in the world, as the simulation sees it
  bool Ignores(const Inside& other) const;
  int Layer() const { return its.Owner().Layer(); }

 private:
  void Join();
  void Part();
  void PutScenery();
  void WakeInside() const;  // whom scenery has come upon
  Pose Stands() const;      // of the form, by its object's transform
};

struct Rigidbody::Inside : Resident {
  explicit Inside(Rigidbody& body);
  ~Inside();

  Rigidbody& its;
  int serial = 0;
  int depth = 0;                              // of its object in the scene's tree
  bool enabled = false;                       // in the world
  btRigidBody bullet;                         // its frame is the centre of mass, turned to the principal axes
  std::unique_ptr<btCompoundShape> compound;  // unless the shape is simply its one part
  std::vector<Collider::Inside*> parts;       // solid colliders, in the order of the compound's shapes
  std::vector<Joint::Inside*> joints;         // on it or connected to it
  bool partsChanged = true;                   // to be put together again
  bool massChanged = true;                    // to be weighed again

  // Of the transform's origin, in the simulation, now and one step earlier.
  Pose pose, before;
  bool unborn = true;  // has never been simulated
  bool fresh = true;   // nor since it was activated: it goes where its object is put
  bool left = false;   // was deactivated
  Pose leftAt;         // what its transform showed then

  // What the engine last wrote or found in the transform.
  std::uint32_t seenVersion = 0;
  Pose seen, seenLocal;
  Pose shown;              // last drawn between steps
  bool displaced = false;  // something else stands in the transform

  // Orders for the coming step, and how a kinematic body carries them out.
  std::optional<Vec3> moveTo;
  std::optional<Quat> turnTo;
  Pose stepLocal;  // its transform when the step began
  Pose goal;
  bool sweeps = false;
  bool put = false;         // teleported since the last step
  bool stirred = false;     // it or a part of it has moved or changed since the last step began
  bool glides = false;      // the sweep is drawn between steps
  Pose glideFrom, glideTo;  // in its parent's space
  const SceneObject* glidesIn = nullptr;

  Vec3 spinPush{};        // rad/s² over the coming step
  Vec3 velocityBefore{};  // m/s, before the solver answered
  float freeShare = 1;    // of its way over the step, until it meets something
  bool wasAwake = false;
  Pose restsAt;       // near which it has stayed
  bool lost = false;  // has been told of

  Vec3 scale{1, 1, 1};
  Vec3 centre{};                               // of mass, in the transform's space without scale
  Quat axes;                                   // of the moments, in the transform's space
  Vec3 moments{1, 1, 1};                       // kg·m²; for 1 kg unless set by hand
  bool ownCentre = false, ownInertia = false;  // set by hand

  bool IsKinematic() const { return its.settings_.kinematic; }
  bool IsSimulated() const { return enabled && !IsKinematic(); }
  bool HasJointWith(const Inside& other) const;
  Pose MassFrame() const { return {centre, axes}; }
  Vec3 Moments() const { return ownInertia ? moments : moments * its.settings_.mass; }

  void Enter();  // into the world
  void Leave();
  void Strip();    // its shapes are about to change
  void Refresh();  // shapes and mass are right afterwards
  void PartMoved(const Collider::Inside& part);
  void Ready();  // and a fresh one stands where its object is
  void Reweigh();
  void ApplyMass();
  void SetKinematic(bool kinematic);
  void HierarchyChanged();
  void Place(const Pose& pose);     // in the simulation
  void Teleport(const Pose& pose);  // and nothing is drawn in between
  void Put(const Pose& pose);       // and the transform too
  Pose Present() const;             // where it is by what went in last
  Pose Simulated() const;
  Pose Stands() const;   // by its object's transform
  Pose Resting() const;  // of a fresh body

  void TakeWritten();  // a pose that the game wrote into a dynamic body's transform
  void Overlook();     // what stands there is for the picture alone
  void StandTrue();    // before a step
  void BeginStep(float seconds);
  void EndStep();
  void Show(float share);  // between steps
  void Redress();          // after animators moved the bones above it
  void FollowTransform();  // of a kinematic body: takes in where it was put
  void Wake();
  void WakeAround();  // what touches it or is jointed to it

 private:
  void Weigh();
  void BeginRest();
  void BeginSweep(float seconds);
  void Stir(bool moves);
  void Write(const Pose& world);
  void Note();
};

struct Joint::Inside : Resident {
  explicit Inside(Joint& joint) : its(joint) {}
  ~Inside();

  Joint& its;
  int serial = 0;
  bool enabled = false;
  bool changed = true;
  Rigidbody::Inside* own = nullptr;    // both while it is tied
  Rigidbody::Inside* other = nullptr;  // null: the world
  std::unique_ptr<JointRows> rows;     // in the world while both bodies are

  // The own body's pose in the other's space, or in the world, when the joint was made.
  Pose rest;
  Ref<Rigidbody> restOf;
  bool rested = false;
  float projectionDistance = 0, projectionAngle = 0;  // m, rad

  void Tie();
  void Untie();
  void Loosen();  // takes it out of the world
  void TakeRest();
  void Refresh();
  void Project() const;  // puts back what was stretched too far
  bool IsBroken() const;
  Vec3 OwnAnchor() const;  // m, in the bodies' spaces without scale
  Vec3 OtherAnchor() const;
};

}  // namespace Engine
