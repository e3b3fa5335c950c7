// A patch of grass that a low throw gathers into a sheaf, with whoever stands in it. Each throw is a round; afterwards
// the patch is as large as the grass that is left, until it is bare. Who moves the blades listens to the events here.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/things/grass/GrassGatherMath.h"
#include "game/throw/bundle/IBundleSource.h"
#include "game/throw/bundle/IClusterBindMember.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/IWrapCoverageReceiver.h"

namespace Doduva::Bola {

class GrassBundleRegion : public Component,
                          public IBindable,
                          public IClearCountExempt,
                          public IWrapCoverageReceiver,
                          public IBundleSource {
 public:
  static constexpr bool Single = true;

  float patchRadius = 2.2f;                           // m
  float wrapHeight = 1.3f;                            // m that the coil may use
  float hitHeight = 0.55f;                            // m; throws at a person's chest pass over it
  float bundleRadius = 0.21f;                         // m, unless something widens the sheaf
  float gatherRadiusFactor = 1;                       // of half the cord's length
  float minGatherRadius = 0.8f, maxGatherRadius = 4;  // m
  float gatherCenterInsetFactor = 0.5f;               // share of the gather radius from the hit into the patch
  bool sweepBindables = true;                         // people and things in it are bound along
  float grassEffectiveMass = 6;                       // kg
  float coreMassRatio = 1.5f;                         // a core weighs at least so many times the grass,
  float coreDominanceRatio = 2;                       // and so many times the next one
  float coreSnap01 = 1;                               // 0..1: how far the sheaf moves onto its core
  float coilStandoff = 0.06f;                         // m between coil and contents
  float maxBundleRadius = 1.2f;                       // m
  float sweepAxisToleranceDeg = 50;                   // who leans more stays
  float remainingAimMargin = 0.35f;                   // m round the blades that are left
  bool countTowardClear = false;
  Ref<SceneObject> sheafRoot;  // the rope hangs below it; the patch itself unless set
  FIELDS(patchRadius, wrapHeight, hitHeight, bundleRadius, gatherRadiusFactor, minGatherRadius, maxGatherRadius,
         gatherCenterInsetFactor, sweepBindables, grassEffectiveMass, coreMassRatio, coreDominanceRatio, coreSnap01,
         coilStandoff, maxBundleRadius, sweepAxisToleranceDeg, remainingAimMargin, countTowardClear, sheafRoot)

  Event<Vec3, float> GatherLatchedEvent;  // once a round: where the sheaf will stand, how far grass is taken
  Event<Vec3> GatherStartedEvent;         // every hit
  Event<float> GatherProgressEvent;       // every physics step of the wrap, 0..1
  Event<> GatherReactionEvent;            // once a round: wrapped up
  Event<> GatherBoundEvent;               // once a round
  Event<IBindable&>& BoundEvent() override { return boundEvent_; }  // right after the first of these

  bool IsRoundActive() const { return roundActive_; }
  Vec3 ArmedCenterWorld() const { return armedCenter_; }
  float ArmedRadiusMeters() const { return armedRadius_; }
  Vec3 GatherCenterWorld() const { return gatherCenter_; }  // where the sheaf stands
  float GatherRadiusMeters() const { return gatherRadius_; }
  Vec3 AimCenterWorld() const { return aimCenter_; }  // round which grass is taken
  const std::vector<Ref<IClusterBindMember>>& SweptMembers() const { return sweptMembers_; }
  IClusterBindMember* CoreMember() const { return coreMember_.get(); }  // null: only grass, or several alike
  bool IsBundled() const { return isBundled_; }  // those in it are bound as a bundle, with the grass round them
  float CoreBodyRadius() const { return coreBodyRadius_; }
  float LatchedBundleRadius() const { return latchedBundleRadius_; }
  float WrapSurfaceBaseY() const { return gatherCenter_.y; }
  std::optional<GrassGatherMath::Band> TryGetCoverageBand() const { return coverage_; }  // that the coils cover

  void SetRoundSheaf(SceneObject* sheaf);  // ignores null
  void SetRoundPackRadius(float radius) { roundPackRadius_ = std::max(0.0f, radius); }
  void ClearRound(std::span<const Vec3> remainingRoots);  // bare without any
  void RetireExternally();                                // for good: it burns

  Sim::CylinderSurface GetHitSurface() override;
  Sim::CylinderSurface GetWrapSurface(const Sim::WrapSurfaceQuery& query) override;
  std::vector<IClusterBindMember*> HandOver(const Sim::WrapSurfaceQuery& query) override;
  SceneObject* AttachRoot() override;
  bool IsBound() const override { return exhausted_; }
  void OnBindStarted(Vec3 hitPoint, Vec3 /*impactVelocity*/) override { GatherStartedEvent(hitPoint); }
  void OnBindProgress(float wrapProgress01) override { GatherProgressEvent(wrapProgress01); }
  void OnBindReactionCue() override;
  void OnBound(Vec3 hitPoint, Vec3 impactVelocity, Vec3 wrapSpinWorld) override;
  bool IsClearCountExempt() const override { return !countTowardClear; }
  void OnWrapCoverage(const Sim::WrapCoverage& coverage) override;

  void OnCreate() override;
  void OnStart() override;

 private:
  bool Latch(const Sim::WrapSurfaceQuery& query);  // false: not for this rope
  void Gather(Vec3 hitPoint, float cordLength);
  void DropOut();
  void SweepMembers();
  bool IsSwept(IClusterBindMember& member) const;
  void ForgetRound();

  Event<IBindable&> boundEvent_;
  std::vector<Ref<IClusterBindMember>> candidates_;  // of the level, from its start on
  bool exhausted_ = false;
  bool wasBound_ = false;  // in some round
  Vec3 armedCenter_{};
  float armedRadius_ = 0;

  // The round
  bool latched_ = false, roundActive_ = false, roundBound_ = false, reactionCued_ = false;
  bool isBundled_ = false;
  Vec3 hitPoint_{};  // tells its rope from others
  std::optional<GrassGatherMath::Band> coverage_;
  Vec3 aimCenter_{}, gatherCenter_{};
  float gatherRadius_ = 0, roundPackRadius_ = 0, latchedBundleRadius_ = 0, latchedWrapHeight_ = 0;
  std::vector<Ref<IClusterBindMember>> sweptMembers_;
  Ref<IClusterBindMember> coreMember_;
  float coreBodyRadius_ = 0;
  Ref<SceneObject> attachRoot_;
};

}  // namespace Doduva::Bola
