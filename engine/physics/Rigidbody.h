// A body that the simulation moves, or that moves others.
//
// Whose pose is it? A kinematic body's is its transform's: writing that is a teleport, MoveTo sweeps
// there over the coming step with the velocity that contacts and joints feel. A dynamic body's pose is
// its own; what the game writes into its transform goes in before the next simulation.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

namespace Engine {

enum class Push : int { Force, Acceleration, Impulse, VelocityChange };  // mass counts in Force and Impulse alone
// All but the first pass through nothing, and what hangs on joints never does.
enum class CollisionDetection : int { Discrete, Continuous, ContinuousDynamic, Speculative };

class Rigidbody final : public Component {
 public:
  static constexpr bool Single = true;
  static constexpr int Order = -10000;  // stands before anything that uses it
  Rigidbody();
  ~Rigidbody() override;

  // Settings, to be changed at any time through the functions below.
  struct Settings {
    float mass = 1;                // kg
    float damping = 0;             // 1/s, may pass 1
    float angularDamping = 0.05f;  // 1/s
    bool useGravity = true;
    bool kinematic = false;
    bool interpolate = true;  // drawn between steps
    bool detectCollisions = true;
    CollisionDetection detection = CollisionDetection::Continuous;
    float maxAngularSpeed = 7;   // rad/s
    float maxPushOutSpeed = 10;  // m/s, of overlapping bodies
    int solverIterations = 0;    // 0: the world's
    bool lockRotation = false, lockMotion = false;

    FIELDS(mass, damping, angularDamping, useGravity, kinematic, interpolate, detectCollisions, detection,
           maxAngularSpeed, maxPushOutSpeed, solverIterations, lockRotation, lockMotion)
  };
  const Settings& Current() const { return settings_; }
  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    settings_.VisitFields(visitor);
  }

  float Mass() const { return settings_.mass; }
  void SetMass(float mass);
  float Damping() const { return settings_.damping; }
  void SetDamping(float perSecond);
  float AngularDamping() const { return settings_.angularDamping; }
  void SetAngularDamping(float perSecond);
  void SetUseGravity(bool use);
  bool IsKinematic() const { return settings_.kinematic; }
  void SetKinematic(bool kinematic);  // turning dynamic it starts at rest until a velocity is set on it
  void SetInterpolate(bool interpolate);
  void SetDetectCollisions(bool detect);
  void SetDetection(CollisionDetection detection);
  float MaxAngularSpeed() const { return settings_.maxAngularSpeed; }
  void SetMaxAngularSpeed(float radiansPerSecond);
  float MaxPushOutSpeed() const { return settings_.maxPushOutSpeed; }
  void SetMaxPushOutSpeed(float speed);
  void SetSolverIterations(int iterations);
  bool IsRotationLocked() const { return settings_.lockRotation; }
  void SetLockRotation(bool lock);
  void SetLockMotion(bool lock);

  // The pose in the simulation, of the transform's origin; the transform may show one between steps.
  Vec3 Position() const;
  Quat Rotation() const;
  void SetPosition(Vec3 position);  // teleports body and transform
  void SetRotation(Quat rotation);
  void SetPose(Vec3 position, Quat rotation);
  // Over the coming step. A kinematic body sweeps there; a dynamic one is turned about its transform's
  // origin, also when its rotation is locked, and keeps velocity and spin.
  void MoveTo(Vec3 position);
  void TurnTo(Quat rotation);
  void MoveTo(Vec3 position, Quat rotation);

  Vec3 Velocity() const;  // m/s, of the centre of mass
  void SetVelocity(Vec3 velocity);
  Vec3 AngularVelocity() const;  // rad/s
  void SetAngularVelocity(Vec3 velocity);
  Vec3 VelocityAt(Vec3 worldPoint) const;

  void AddForce(Vec3 push, Push kind = Push::Force);
  void AddForceAt(Vec3 push, Vec3 worldPoint, Push kind = Push::Force);
  void AddTorque(Vec3 push, Push kind = Push::Force);  // acceleration and velocity change in rad/s² and rad/s
  void AddExplosion(float strength, Vec3 centre, float radius, float upward = 0, Push kind = Push::Force);

  Vec3 CenterOfMass() const;  // in the transform's space
  Vec3 WorldCenterOfMass() const;
  void SetCenterOfMass(Vec3 local);
  void ResetCenterOfMass();
  Vec3 Inertia() const;          // principal moments, kg·m²
  Quat InertiaRotation() const;  // of their axes, in the transform's space
  void SetInertia(Vec3 moments, Quat rotation = Quat());
  void ResetInertia();

  bool IsAwake() const;
  void Wake();
  void Sleep();
  bool HasJoint() const;

  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;
  void OnHierarchyChange() override;

  struct Inside;  // the simulation's side
  Inside& Internals() const { return *inside_; }

 private:
  Settings settings_;
  std::unique_ptr<Inside> inside_;
};

}  // namespace Engine
