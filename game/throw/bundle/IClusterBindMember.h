// A target that can be bound together with others: people, and some props. What only people can do does nothing
// unless they say otherwise.
#pragma once

#include <array>
#include <optional>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/rope/coil/ClusterHullBuilder.h"
#include "game/rope/coil/CylinderSurface.h"

namespace Engine {
class Rigidbody;
}

namespace Doduva::Bola {

class IClusterBindMember {
 public:
  struct BodyAxis {
    Vec3 axis{0, 1, 0};  // unit
    float length = 0;    // m
  };
  struct Legs {
    Rigidbody* left = nullptr;
    Rigidbody* right = nullptr;
  };
  using Circle = Sim::ClusterHullBuilder::Circle;

  virtual ~IClusterBindMember() = default;

  // ---- Where it is and how large
  virtual Rigidbody* ClusterAnchorBody() const = 0;  // stands for its place: the hips of a person; null: it can't join
  virtual float ClusterTotalMass() const = 0;        // kg, of all its bodies
  virtual Vec3 ClusterCenterOfMass() const = 0;
  virtual bool AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const = 0;  // may it be wound round that axis?
  virtual float ClusterBodyRadius() const = 0;
  virtual std::optional<BodyAxis> TryGetClusterBodyAxis() = 0;  // its long axis as it now lies
  virtual Sim::CylinderSurface ClusterBodySurface() = 0;        // an upright cylinder round all of it
  // Its cross-section in the plane through the point, across the axis; nothing when it doesn't reach there.
  virtual std::optional<Circle> TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) = 0;

  // ---- What moves it
  virtual void AddClusterAcceleration(Vec3 acceleration) = 0;  // m/s² on every dynamic body
  // Every body's velocity changes as if it were a piece of one rigid body: m/s, rad/s.
  virtual void ApplyClusterRigidField(Vec3 velocity, Vec3 angularVelocity, Vec3 center) = 0;
  virtual void ReleaseBindAndLaunch(Vec3 velocity) = 0;  // free again, and away; m/s

  // ---- What happens to it
  virtual void OnClusterCaptured() {}                          // a bundle is forming round it
  virtual void OnClusterRoll() {}                              // the bundle begins to move freely
  virtual void OnClusterExploded() {}                          // one of the bundle blew up
  virtual void SetPendingExplosionScream(bool /*pending*/) {}  // one of the bundle is going to
  virtual void SetClusterScreamOrder(float /*order01*/) {}     // its turn among the bundle's screams, 0..1

  // ---- People
  virtual float ClusterRollUpSpeedOverride() const { return 0; }  // m/s that the bundle hops at the bind; 0: as tuned
  // 0..1: how well it stands while it is pulled, and at least while the bundle rolls; negative or NaN: as it does.
  virtual void SetClusterPullBalance(float /*target*/, float /*gain*/) {}
  virtual void SetClusterRollBalanceFloor(float /*floor*/) {}
  virtual void RealignAnimToBody() {}
  virtual std::optional<Legs> TryGetClusterLegBodies() const { return std::nullopt; }
  virtual void AddClusterLegAcceleration(bool /*left*/, Vec3 /*acceleration*/) {}
  virtual float ClusterLegChainMass(bool /*left*/) const { return 0; }  // kg
  // Left and right; only when both legs reach the plane.
  virtual std::optional<std::array<Circle, 2>> TryGetClusterLegRowCircles(Vec3 /*rowPoint*/, Vec3 /*rowAxis*/,
                                                                          float /*shinRadius*/, float /*thighRadius*/) {
    return std::nullopt;
  }
};

}  // namespace Doduva::Bola
