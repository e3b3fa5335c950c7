// Something upright that a bola can wrap and bind: a barrel that sways, falls and then counts, or a pillar that stands
// firm, never counts, and to which one throw ties everybody who is near.
#pragma once

#include "engine/core/Component.h"
#include "engine/core/Tween.h"
#include "game/Names.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/targets/IBindable.h"

namespace Engine {
class CapsuleCollider;
}

namespace Doduva::Bola {

// It is as large as its object's upright capsule, or as a cylinder of 1 m across and 2 m high that its object scales.
class BindableCylinder : public Component, public IBindable, public IClearCountExempt, public IStaticBindAnchor {
 public:
  bool toppleOnBound = true;
  float toppleImpulse = 8;    // N·s
  float rigidbodyMass = 5;    // kg, once it topples
  bool staticPillar = false;  // must be upright
  FIELDS(toppleOnBound, toppleImpulse, rigidbodyMass, staticPillar)

  Sim::CylinderSurface GetHitSurface() override;
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery&) override { return GetHitSurface(); }
  Sim::CylinderSurface GetAnchorSurface() override { return GetHitSurface(); }
  bool IsStaticAnchor() const override { return staticPillar && IsActiveAndEnabled(); }
  bool IsClearCountExempt() const override { return staticPillar; }
  SceneObject* AttachRoot() override;
  bool IsBound() const override { return isBound_; }
  Event<IBindable&>& BoundEvent() override { return boundEvent_; }

  void OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) override;
  void OnBindProgress(float) override {}
  void OnBindReactionCue() override {}
  void OnBound(Vec3 hitPoint, Vec3 impactVelocity, Vec3 wrapSpinWorld) override;

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  void EndSway();
  void Topple(Vec3 direction);

  Ref<CapsuleCollider> capsule_;  // null unless it is upright
  Ref<SceneObject> attachRoot_;
  Event<IBindable&> boundEvent_;
  Tween sway_;
  Quat restRotation_;  // before it swayed
  bool isBound_ = false;
  bool isToppling_ = false;  // with the coming step, as soon as its body can move
  Vec3 topplePush_{}, topplePoint_{};
};

}  // namespace Doduva::Bola
