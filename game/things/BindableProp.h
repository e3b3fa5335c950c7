// Anything loose that a bola can wrap and bind: a crate, a bin, a barrel. It can be bound together with people. What
// such a thing does then stands in components of its own, which listen to the events here.
#pragma once

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/throw/bundle/IClusterBindMember.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/IWrapTargetGate.h"

namespace Engine {
class CapsuleCollider;
class Rigidbody;
}  // namespace Engine

namespace Doduva::Bola {

class BindableProp : public Component,
                     public IBindable,
                     public IClusterBindMember,
                     public IWrapTargetGate,
                     public IClearCountExempt {
 public:
  static constexpr bool Single = true;

  bool autoSizeFromCapsule = true;  // off, or without a capsule: as large as the next four say
  Vec3 localWrapAxis{0, 1, 0};
  float radius = 0.3f, height = 1;  // m, whatever its scale
  Vec3 localCenter{};
  float tiltAcrossViewDeg = 0;   // 0..45, that the rope sees it leaning away from the viewer, who looks down on it
  float hitNudgeImpulse = 2;     // N·s when the rope hits; 0: none
  float boundToppleImpulse = 0;  // N·s high up when it is bound; 0: none
  bool countTowardClear = false;
  bool clusterEligible = true;        // can be bound together with others
  Ref<SceneObject> coilAnchorParent;  // the part that rope and weights follow; the thing itself unless set
  FIELDS(autoSizeFromCapsule, localWrapAxis, radius, height, localCenter, tiltAcrossViewDeg, hitNudgeImpulse,
         boundToppleImpulse, countTowardClear, clusterEligible, coilAnchorParent)

  Event<> BindStartedEvent;                                         // every time that a rope hits it
  Event<float> BindProgressEvent;                                   // every physics step of the wrap, 0..1
  Event<IBindable&> BindReactionEvent;                              // once: wrapped up
  Event<IBindable&>& BoundEvent() override { return boundEvent_; }  // once

  Rigidbody* Body() const;     // null when it has none
  Vec3 LocalAxis() const;      // unit
  Vec3 WorldWrapAxis() const;  // as it really stands, however it is looked at
  SceneObject* AttachRoot() override;
  bool IsBound() const override { return isBound_; }
  void ExcludeFromWrapTargeting();  // for good; the level no longer waits for it
  bool AcceptsWrap() const override { return !wrapExcluded_ && IsActiveAndEnabled(); }
  bool IsClearCountExempt() const override { return !countTowardClear; }

  Sim::CylinderSurface GetHitSurface() override { return Surface(); }
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery&) override { return Surface(); }
  void OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) override;
  void OnBindProgress(float wrapProgress01) override { BindProgressEvent(wrapProgress01); }
  void OnBindReactionCue() override;
  void OnBound(Vec3 hitPoint, Vec3 impactVelocity, Vec3 wrapSpinWorld) override;

  // ---- In a bundle (BindablePropMember.cpp)
  Rigidbody* ClusterAnchorBody() const override { return clusterEligible ? Body() : nullptr; }
  float ClusterTotalMass() const override;
  Vec3 ClusterCenterOfMass() const override;
  bool AcceptsClusterAxis(Vec3 axis, float toleranceDeg) const override;
  float ClusterBodyRadius() const override { return UprightSurface().radius; }
  std::optional<BodyAxis> TryGetClusterBodyAxis() override;
  Sim::CylinderSurface ClusterBodySurface() override { return UprightSurface(); }
  std::optional<Circle> TryGetClusterRowCircle(Vec3 rowPoint, Vec3 rowAxis) override;
  void AddClusterAcceleration(Vec3 acceleration) override;
  void ApplyClusterRigidField(Vec3 velocity, Vec3 angularVelocity, Vec3 center) override;
  void ReleaseBindAndLaunch(Vec3 velocity) override;
  void OnClusterCaptured() override;

  void OnCreate() override;

 private:
  Sim::CylinderSurface Surface() const;
  Sim::CylinderSurface UprightSurface() const;  // round all of it
  Vec3 TiltAcrossView(Vec3 axis, Vec3 center) const;
  Rigidbody* LooseBody() const;  // null while nothing can push it
  void SetLoose();

  Event<IBindable&> boundEvent_;
  mutable Ref<Rigidbody> body_;
  Ref<CapsuleCollider> capsule_;
  Ref<SceneObject> attachRoot_;
  bool isBound_ = false, reactionCued_ = false, wrapExcluded_ = false;
  bool inCluster_ = false;  // the bundle moves it
};

}  // namespace Doduva::Bola
