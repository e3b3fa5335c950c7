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
inline bool SamePose(const Pose& a, const Pose& b) { return SamePlace(a.position, b.position) && SameTurn(a.rotation, b.rotation); }

struct Collider::Inside {
  explicit Inside(Collider& collider) : its(collider) {}
  ~Inside();

  Collider& its;
  int serial = 0;              // by first appearance: orders results and contacts
  bool enabled = false;
  bool solid = false;          // part of its body, or of the scenery
  Rigidbody::Inside* body = nullptr;  // of a solid one; null for scenery
  int touching = 0;            // contacts at present

  bool formChanged = true;
  Vec3 scale{1, 1, 1};         // for which the form was made
  Form form;
  Pose place;                  // of the form: in its body's space without scale, or in the world
  std::uint32_t seenVersion = 0;  // of its object's pose
  std::unique_ptr<btCollisionObject> scenery;  // in the world on its own

  std::vector<Inside*> ignored;  // pairs that never touch

  const Form& Ready();         // the form, made anew when size or scale changed
  Pose InWorld();              // where the form is, as the simulation sees it
  Pose LocalPlace() const;     // of the form in its object's space, with scale
  void Settle();               // puts it where its body and its switches want it
  void Leave();
  bool Follow();               // after its object moved; true when its place changed
  void WakeTouching();
  bool Ignores(const Inside& other) const;
  int Layer() const { return its.Owner().Layer(); }
};

struct Rigidbody::Inside {
  explicit Inside(Rigidbody& body);
  ~Inside();

  Rigidbody& its;
  int serial = 0;
  int depth = 0;               // of its object in the scene's tree
  bool enabled = false;        // in the world
  btRigidBody bullet;          // its frame is the centre of mass, turned to the principal axes
  std::unique_ptr<btCompoundShape> compound;  // when the shape isn't simply its one part
  std::vector<Collider::Inside*> parts;       // solid colliders, in the order of the compound's shapes
  std::vector<Joint::Inside*> joints;         // on it or connected to it
  bool partsChanged = true;    // shapes are to be put together again
  bool massChanged = true;     // and weighed

  // The simulation's pose of the transform's origin, now and one step earlier.
  Pose pose, before;
  bool unborn = true;          // has never been simulated
  bool fresh = true;           // not yet since it was activated: goes where its object is put
  Pose leftAt;                 // what its transform showed when it was deactivated
  bool left = false;

  // What the engine last found or wrote in the transform.
  struct {
    std::uint32_t version = 0;
    Pose world, local;
  } seen;
  Pose shown;                  // what was last drawn between steps
  bool displaced = false;      // something else stands in the transform

  std::optional<Vec3> moveTo;  // orders for the coming step
  std::optional<Quat> turnTo;
  Pose stepLocal;              // of a kinematic body's transform when the step began
  Pose goal;                   // where a kinematic body is sweeping
  bool sweeps = false;
  bool glides = false;         // its sweep is drawn between steps
  Pose glideFrom, glideTo;     // in its parent's space

  Vec3 spinPush{};             // rad/s² over the coming step
  Vec3 velocityBefore{};       // m/s, before the solver answered
  bool wasAwake = false;

  Vec3 scale{1, 1, 1};
  Vec3 centre{};               // of mass, in the transform's space without scale
  Vec3 moments{1, 1, 1};       // kg·m²
  Vec3 momentsPerKilo{1, 1, 1};
  Quat axes;                   // of the moments, in the transform's space
  bool ownCentre = false, ownInertia = false;  // set by hand

  bool IsKinematic() const { return its.settings_.kinematic; }
  Pose MassFrame() const { return {centre, axes}; }
  bool HasJointWith(const Inside& other) const;

  void Enter();                // into the world
  void Leave();
  void Refresh();              // shapes, mass and, while it is fresh, pose are right afterwards
  void Build();
  void Weigh();
  void ApplyMass();
  void Place(const Pose& pose);       // in the simulation alone
  void Teleport(const Pose& pose);    // and nothing is drawn in between
  Pose Simulated() const;
  Pose Standing() const;              // of the transform
  Pose Resting() const;               // where a fresh body is

  void TakeWritten();          // a pose that the game wrote into a dynamic body's transform
  void Overlook();             // what stands there now isn't the game's
  void StandTrue();            // before a step: the true pose goes into the transform
  void BeginStep(float seconds);
  void EndStep();
  void Show(float share);
  void Write(const Pose& world);
  void Note();
  void WakeAround();           // what touches it or is jointed to it
};

struct Joint::Inside {
  explicit Inside(Joint& joint) : its(joint) {}
  ~Inside();

  Joint& its;
  int serial = 0;
  bool enabled = false;
  Rigidbody::Inside* own = nullptr;    // both while it is tied
  Rigidbody::Inside* other = nullptr;  // null: the world
  bool changed = true;

  // The own body's pose in the other's space, or the world's, when the joint was made.
  Pose rest;
  Ref<Rigidbody> restOf;
  bool rested = false;

  std::unique_ptr<JointRows> rows;  // in the world while both bodies are

  void Tie();
  void Untie();
  void TakeRest();
  void Refresh();
  void Project();
  Vec3 ConnectedAnchor() const;  // in metres, in the other body's space
};

}  // namespace Engine
