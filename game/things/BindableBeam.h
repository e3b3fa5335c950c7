// A beam of any direction that a bola can wrap. Nothing about it moves. One throw may tie people to it, when the stroke
// is drawn across the beam; or it counts itself, once it is bound.
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/targets/IBindable.h"

namespace Engine {
class BoxCollider;
class CapsuleCollider;
}  // namespace Engine

namespace Doduva::Bola {

enum class BeamWrapAxis : int { AutoFromCollider = 0, LocalX = 1, LocalY = 2, LocalZ = 3, CustomLocal = 4 };
enum class BeamSizeSource : int { Auto = 0, Box = 1, Capsule = 2, Explicit = 3 };

class BindableBeam : public Component, public IBindable, public IClearCountExempt, public IStaticBindAnchor {
 public:
  // ---- What the rope lies on
  BeamWrapAxis wrapAxis = BeamWrapAxis::AutoFromCollider;  // the box's longest side, or the capsule's
  Vec3 customLocalWrapAxis{0, 0, 1};                       // an oblique one makes the beam round
  BeamSizeSource sizeSource = BeamSizeSource::Auto;        // the box, else the capsule, else the explicit sizes
  bool useBoxCrossSection = true;                          // coils lie flat on the faces of a box; false: round it
  int thetaBins = 48;         // of the section's outline, 16..64; multiples of 8 hit the corners of a square one
  float hitRadiusBias01 = 0;  // where bolas meet a section: 0 at its mean radius, 1 at its corners
  Vec3 localCenter{};         // ---- explicit sizes, m in the world whatever the scale
  float explicitRadius = 0.5f;
  float explicitHeight = 10;   // along the axis
  Vec2 explicitHalfExtents{};  // of a rectangular section; 0: round

  // ---- What for
  bool countTowardClear = false;  // bound once, and needed to clear the level
  bool staticBindAnchor = false;  // people can be tied to it, unless it counts
  FIELDS(wrapAxis, customLocalWrapAxis, sizeSource, useBoxCrossSection, thetaBins, hitRadiusBias01, localCenter,
         explicitRadius, explicitHeight, explicitHalfExtents, countTowardClear, staticBindAnchor)

  Event<IBindable&> HitEvent, WrapReactionEvent, WrapCompletedEvent;  // with every throw that wraps it

  Sim::CylinderSurface GetHitSurface() override;
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery&) override { return GetHitSurface(); }
  Sim::CylinderSurface GetAnchorSurface() override { return GetHitSurface(); }
  bool IsStaticAnchor() const override { return staticBindAnchor && !countTowardClear && IsActiveAndEnabled(); }
  bool IsClearCountExempt() const override { return !countTowardClear; }
  SceneObject* AttachRoot() override;
  bool IsBound() const override { return isBound_; }
  Event<IBindable&>& BoundEvent() override { return boundEvent_; }

  void OnBindStarted(Vec3, Vec3) override { HitEvent(*this); }
  void OnBindProgress(float) override {}
  void OnBindReactionCue() override { WrapReactionEvent(*this); }
  void OnBound(Vec3 hitPoint, Vec3 impactVelocity, Vec3 wrapSpinWorld) override;

  Vec3 LocalAxis() const;  // unit
  BeamSizeSource ResolvedSizeSource() const;
  Vec2 HalfSection() const { return outlinedHalfSection_; }  // m, of the last rectangular surface

  void OnCreate() override;

 private:
  static constexpr float LeastLength = 1e-4f;  // m

  Vec3 BoxSize() const;  // m in the world
  Sim::CylinderSurface BoxSurface(Vec3 axis);
  Sim::CylinderSurface CapsuleSurface(Vec3 axis) const;
  Sim::CylinderSurface ExplicitSurface(Vec3 axis);
  Sim::CylinderSurface RectangularSurface(Vec3 center, Vec3 axis, float height, Vec2 halfSection, Vec3 refU);
  float SectionRadius(Vec2 halfSection) const;
  void UpdateOutline(Vec2 halfSection);

  Ref<BoxCollider> box_;
  Ref<CapsuleCollider> capsule_;
  Ref<SceneObject> attachRoot_;
  Event<IBindable&> boundEvent_;
  bool isBound_ = false;

  // The outline of the section, shared with the surfaces that were given out.
  std::shared_ptr<std::vector<float>> outline_;     // a radius for each bin
  std::shared_ptr<std::vector<float>> meanRadius_;  // one
  Vec2 outlinedHalfSection_{};
  bool hasComplained_ = false;
};

}  // namespace Doduva::Bola
