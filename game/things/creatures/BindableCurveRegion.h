// A part of an animal that a bola can wrap: its neck, its trunk, its legs. An animal carries several.
//
// The region only tells what has happened to it; what the animal does then stands in components of its own, which
// listen to the events here. It lies between two bones and may be bent along with a chain of them.
#pragma once

#include "engine/base/Curve.h"
#include "engine/core/Component.h"
#include "engine/physics/Rigidbody.h"
#include "game/Names.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/ICoilFollowSource.h"
#include "game/throw/targets/IWrapTargetGate.h"

namespace Doduva::Bola {

enum class BindRegionKind : int { Generic = 0, Neck = 1, Torso = 2, Legs = 3, Tail = 4 };

class BindableCurveRegion : public Component,
                            public IBindable,
                            public ICoilFollowSource,
                            public IWrapTargetGate,
                            public IClearCountExempt {
 public:
  using Companions = With<Rigidbody>;
  enum class AxisMode : int { WorldUp = 0, TwoBones = 1, BoneLocalDirection = 2 };
  enum class HeightMode : int { Explicit = 0, FromAxisBones = 1 };

  BindRegionKind regionKind = BindRegionKind::Generic;
  Ref<SceneObject> anchorBone;  // carries the rope; directions and offsets are in its space. The animal unless set

  // ---- Its axis
  AxisMode axisMode = AxisMode::TwoBones;
  Ref<SceneObject> axisBoneA, axisBoneB;  // from its beginning to its end
  Vec3 localAxisDir{0, 1, 0};             // of BoneLocalDirection
  float axisTiltDeg = 0;                  // turns it about the body's right

  // ---- Its size. Metres; all of them grow with overallScale.
  Vec3 basePointLocalOffset{};
  float baseShiftAlongAxis = 0;
  Curve sideRadiusCurve = Curve::Linear(0, 0.25f, 1, 0.25f);  // half its width, from its beginning to its end
  Curve frontRadiusCurve;                                     // the same from back to front; round unless set
  int profileSamples = 16;                                    // 4..32, of the curves
  HeightMode heightMode = HeightMode::FromAxisBones;
  float explicitHeight = 1;
  float bottomMargin = 0.1f, topMargin = 0.1f;  // beyond the two bones
  float wrapRadius = 0.3f;  // by which a flying rope meets it and plans its coils; what they lie on are the curves
  float overallScale = 1;
  Vec3 localRight{1, 0, 0};  // the body's; must not lie along the axis

  // ---- Its rope bends along with it
  bool enableCoilFollow = false;                  // off where somebody else moves these bones after the frame
  std::vector<Ref<SceneObject>> coilFollowBones;  // 3 to 8, from its beginning to its end
  int coilRollAnchorIndex = 0;                    // the one with which the coils turn about the axis
  float coilRecenterWeight = 0;  // 0..1 of the way from the axis onto the bones; 0 where these lie along the back
  float coilRecenterBlendTime = 0.25f;  // s that this takes
  bool countTowardClear = false;
  FIELDS(regionKind, anchorBone, axisMode, axisBoneA, axisBoneB, localAxisDir, axisTiltDeg, basePointLocalOffset,
         baseShiftAlongAxis, sideRadiusCurve, frontRadiusCurve, profileSamples, heightMode, explicitHeight,
         bottomMargin, topMargin, wrapRadius, overallScale, localRight, enableCoilFollow, coilFollowBones,
         coilRollAnchorIndex, coilRecenterWeight, coilRecenterBlendTime, countTowardClear)

  Event<BindableCurveRegion&> RegionHitEvent;                       // every time that a rope hits it
  Event<BindableCurveRegion&, float> RegionProgressEvent;           // every physics step of the wrap, 0..1
  Event<BindableCurveRegion&> RegionReactionEvent;                  // once: wrapped up
  Event<IBindable&>& BoundEvent() override { return boundEvent_; }  // once, and after it
  Event<BindableCurveRegion&> RegionBoundEvent;

  struct Blow {
    Vec3 point{}, velocity{};  // m/s
  };
  BindRegionKind Kind() const { return regionKind; }
  const std::optional<Blow>& LastHit() const { return lastHit_; }
  Vec3 BoundSpinWorld() const { return boundSpinWorld_; }  // the axis about which the weights wound
  Vec3 BoundImpactVelocity() const { return boundImpactVelocity_; }

  Sim::CylinderSurface GetHitSurface() override;
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery&) override { return GetHitSurface(); }
  SceneObject* AttachRoot() override;
  bool IsBound() const override { return isBound_; }
  void OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) override;
  void OnBindProgress(float wrapProgress01) override { RegionProgressEvent(*this, wrapProgress01); }
  void OnBindReactionCue() override;
  void OnBound(Vec3 hitPoint, Vec3 impactVelocity, Vec3 wrapSpinWorld) override;

  bool IsClearCountExempt() const override { return !countTowardClear; }
  void ExcludeFromWrap();  // for good; the level no longer waits for it
  bool AcceptsWrap() const override { return !wrapExcluded_; }

  bool CoilFollowEnabled() const override;
  BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) override;
  Quat CoilRollReference() const override;
  float CoilRecenterWeight() const override { return coilRecenterWeight; }
  float CoilRecenterBlendTime() const override { return coilRecenterBlendTime; }

 private:
  struct Axis {
    Vec3 direction{}, right{};  // unit
  };
  struct Place {
    Vec3 base{};
    float height = 0;
  };
  SceneObject& Anchor() const { return anchorBone ? *anchorBone : Owner(); }
  bool LiesBetweenBones() const { return axisMode == AxisMode::TwoBones && axisBoneA && axisBoneB; }
  float Size() const { return std::max(overallScale, 0.001f); }
  Vec3 RawAxis() const;
  Axis ResolveAxis() const;
  Place ResolveBasePoint(Vec3 axis) const;
  void WarnOnceIfFlat(const Axis& axis);
  Sim::SharedRow Sample(const Curve& curve, int count) const;
  int RollIndex() const;

  Event<IBindable&> boundEvent_;
  std::optional<Blow> lastHit_;
  Vec3 boundSpinWorld_{}, boundImpactVelocity_{};
  Ref<SceneObject> attachRoot_;
  bool isBound_ = false, reactionCued_ = false, wrapExcluded_ = false, flatWarned_ = false;
};

}  // namespace Doduva::Bola
