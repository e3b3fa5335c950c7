// Ties between bodies, or between a body and the world. A joint lives on one body's object and goes with either.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {

class Joint : public Component {
 public:
  using Companions = With<Rigidbody>;
  Joint();
  ~Joint() override;
  Rigidbody* Body() const;                                  // the one beside it
  Rigidbody* Connected() const { return connected.get(); }  // null: the world
  void SetConnected(Rigidbody* body);
  void SetAnchor(Vec3 local);           // in its own body's space, with scale
  void SetConnectedAnchor(Vec3 local);  // in the other body's space, or the world's; by hand from then on
  Vec3 Anchor() const { return anchor; }
  Vec3 ConnectedAnchor() const;
  void Apply() { Changed(); }  // after settings were written by code

  Event<Joint&> Broken;  // raised before it goes

  void OnEnable() override;
  void OnDisable() override;

  Ref<Rigidbody> connected;
  Vec3 anchor{};
  Vec3 connectedAnchor{};
  bool autoConnectedAnchor = true;  // taken from the pose at creation
  bool collide = false;             // joined bodies touch each other
  float breakForce = Infinity;      // N
  FIELDS(connected, anchor, connectedAnchor, autoConnectedAnchor, collide, breakForce)

  struct Inside;
  Inside& Internals() const { return *inside_; }

 protected:
  void Changed();  // settings are taken over before the next step

 private:
  std::unique_ptr<Inside> inside_;
};

class FixedJoint final : public Joint {};

class HingeJoint final : public Joint {
 public:
  Vec3 axis{1, 0, 0};
  bool limited = false;
  float low = 0, high = 0;  // degrees, from the pose at creation
  FIELDS_AFTER(Joint, axis, limited, low, high)
};

enum class JointMotion : int { Locked, Limited, Free };

struct LimitSpring {
  float spring = 0;  // N/m, or N·m/rad; 0 is a hard stop
  float damper = 0;  // N·s/m, or N·m·s/rad
  FIELDS(spring, damper)
};

// Three linear and three angular axes. Angles are measured from the pose at creation, in the frame of axis,
// secondaryAxis and their cross product. Inside its limits it applies no force; a spring acts only beyond
// them, in place of the hard stop.
class ConfigurableJoint final : public Joint {
 public:
  Vec3 axis{1, 0, 0};           // angular x turns about it
  Vec3 secondaryAxis{0, 1, 0};  // angular y turns about it
  JointMotion linearX = JointMotion::Free, linearY = JointMotion::Free, linearZ = JointMotion::Free;
  JointMotion angularX = JointMotion::Free, angularY = JointMotion::Free, angularZ = JointMotion::Free;
  float linearLimit = 0;                       // m, each way
  float lowAngularX = 0, highAngularX = 0;     // degrees
  float angularYLimit = 0, angularZLimit = 0;  // degrees, each way
  LimitSpring linearSpring, angularXSpring, angularYZSpring;
  float projectionDistance = 0;  // m: a joint that is stretched further is put back; 0: never
  float projectionAngle = 0;     // degrees
  FIELDS_AFTER(Joint, axis, secondaryAxis, linearX, linearY, linearZ, angularX, angularY, angularZ, linearLimit,
               lowAngularX, highAngularX, angularYLimit, angularZLimit, linearSpring, angularXSpring, angularYZSpring,
               projectionDistance, projectionAngle)
  Vec3 Angles() const;                       // degrees now, about the three axes
  void SetLinearSpring(LimitSpring spring);  // also while it holds: unlike Apply() it keeps the pose at creation
  // Gives way a little about every axis, springily beyond that: m and degrees each way.
  void Slacken(float distance, float degrees, LimitSpring spring);
};

}  // namespace Engine
