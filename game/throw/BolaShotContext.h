// What the rope of one throw can't know of the level: who its targets are, whether it binds several of them as a
// bundle, and what they say to the rope's questions. Made for every throw; the launcher installs its answers into the
// rope.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/Object.h"
#include "game/Names.h"
#include "game/rope/coil/ClusterWrapFrame.h"
#include "game/rope/coil/CylinderSurface.h"
#include "game/rope/coil/WrapOverrides.h"
#include "game/rope/coil/WrapSurfaceQuery.h"
#include "game/throw/bundle/ClusterWishes.h"
#include "game/throw/bundle/IClusterBindMember.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/targets/IBindable.h"

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class BindCluster;
class BolaConfig;

class BolaShotContext {
 public:
  using Targets = std::vector<Ref<IBindable>>;  // a target's id is its place here, as in the rope

  BolaShotContext(std::shared_ptr<const BolaConfig> config, Targets targets, float cordLength, ClusterWishes wishes);
  BolaShotContext(const BolaShotContext&) = delete;
  BolaShotContext& operator=(const BolaShotContext&) = delete;

  // ---- What the rope asks ----------------------------------------------------------------------

  std::optional<Sim::CylinderSurface> TryProvideWrapSurface(int targetId, const Sim::WrapSurfaceQuery& query);
  std::optional<Sim::WrapOverrides> TryProvideWrapOverrides(int targetId) const;  // none for a single target
  bool TrySettleConverged(int targetId) const;

  // May it be wrapped although the stroke runs along it?
  bool IsClampWrapTarget(int targetId, Vec3 hitPoint, Vec3 axis) const;     // a standing person who'd be bound alone
  bool IsDownedWrapTarget(int targetId, Vec3 hitPoint, Vec3 axis) const;    // a lying one
  bool IsVerticalLoopTarget(int targetId, Vec3 hitPoint, Vec3 axis) const;  // a standing one
  bool IsTiltBlendCluster() const;  // a bundle without pillar, bound round the trunks

  // ---- What the bola's view asks and tells -------------------------------------------------------

  // Those bound by this throw; good until the next call.
  std::span<const Ref<IBindable>> ResolveMembers(int hitTargetId);
  SceneObject* ResolveAttachRoot(IBindable* hitTarget) const;  // the bound rope hangs below it; null: nowhere
  void NotifyProgress(float progress01);
  void NotifyBoundBeforeFanout(Vec3 flightVelocity, bool elementShot);

  bool IsCluster() const { return static_cast<bool>(cluster_); }
  BindCluster* PendingCluster() const { return cluster_.get(); }
  IStaticBindAnchor* ClusterPillar() const { return pillar_.get(); }  // also once a later throw ties them there anew
  bool AllowCoilFollow() const { return !cluster_; }  // only a single body carries the coil along its own bends

  // ---- Rules by themselves -----------------------------------------------------------------------

  static bool IsStandingForClampWrap(Vec3 bodyAxis, float toleranceDeg);
  static bool IsDownedForWrap(Vec3 bodyAxis, float toleranceDeg);

  struct ClusterKind {  // as the bundle itself has settled it
    bool hasPillar = false, usesBeam = false;
    ClusterWishes wishes;
  };
  static Sim::WrapOverrides BuildWrapOverrides(const BolaConfig& config, const ClusterKind& kind);

  // Adds rows at even distances of at most maxStep, so that they reach from lo to hi; the very same array when they do.
  static Sim::SharedRow ExtendZRows(Sim::SharedRow rows, float lo, float hi, float minZ, float maxZ, float maxStep);

  // ---- Bundles (BolaShotContextCluster.cpp) ------------------------------------------------------

  using Members = std::vector<IClusterBindMember*>;
  struct ClusterPlan {
    Members members;                      // in target order
    IStaticBindAnchor* pillar = nullptr;  // or beam; null: the members alone
    Vec3 axis{0, 1, 0};                   // the pillar's, or up
  };
  std::optional<ClusterPlan> PlanCluster(IBindable& hit, Vec3 hitPoint, Vec3 desiredAxis) const;  // changes nothing
  void FormCluster(IBindable& hit, const Sim::WrapSurfaceQuery& query, const ClusterPlan& plan);
  Sim::ClusterWrapFrame BuildWrapFrame(Vec3 physicsAxis, Vec3 desiredAxis, Vec3 hitPoint, Vec3 center,
                                       Vec3 convergeDirection, float minAxial, float maxAxial,
                                       const Members& members) const;

  bool AnchorAxisMatchesShot(Vec3 desiredAxis, Vec3 anchorAxis) const;
  IStaticBindAnchor* NearestStaticAnchor(IBindable& hit, Vec3 point, Vec3 desiredAxis) const;
  bool CanBeTiedTo(const Sim::CylinderSurface& anchor, const IClusterBindMember& member) const;
  float Reach() const;                         // m round where the rope hits
  float MemberAxisTolerance(Vec3 axis) const;  // degrees
  bool IsVerticalAxis(Vec3 axis) const;

  static Vec3 ResolveWrapAxis(Vec3 baseAxis, Vec3 desired, float maxTiltDeg);
  static std::optional<Vec3> TryGetAnchorPosition(const IClusterBindMember& member);
  static float PerpDistance(Vec3 a, Vec3 b, Vec3 axis);
  static Vec3 ClosestPointOnAxisSegment(Vec3 point, const Sim::CylinderSurface& surface);
  static void AccumulateAxialSpan(const Sim::CylinderSurface& surface, Vec3 origin, Vec3 axis, float& zMin,
                                  float& zMax);

 private:
  static constexpr float MinWrapSpan = 0.5f;        // m, of a bundle's wrap frame along its axis
  static constexpr float AlignedSpanMargin = 0.2f;  // m beyond a body that lies along a beam
  static constexpr float TiltBlendRowStep = 0.12f;  // m
  static constexpr float TiltBlendRowsFromFeetFrac =
      0.25f;  // share of the body's height at which slanted coils may begin

  IBindable* Target(int id) const;  // null when there is none any more
  struct Person {
    IBindable& target;
    Vec3 axis;  // from the feet to the head
  };
  std::optional<Person> AcceptingPerson(int id) const;
  bool IsStandingRagdoll(int id) const;
  void TryFormCluster(IBindable& hit, const Sim::WrapSurfaceQuery& query);
  float TopForRope(IClusterBindMember& member, Vec3 origin, Vec3 axis) const;  // m from there; infinite: no limit
  void KeepThoseAtOneHeight(Members& members, IClusterBindMember* hit) const;
  void ExtendClusterRowsForTiltBlend(IBindable& hit);
  void Capture(IClusterBindMember& member, IBindable& hit);
  static void OrderScreams(const Members& members, Vec3 from, Vec3 hitSide, Vec3 axis);

  std::shared_ptr<const BolaConfig> config_;  // may be null
  Targets targets_;
  float cordLength_;  // m
  ClusterWishes wishes_;

  Ref<BindCluster> cluster_;
  Ref<IStaticBindAnchor> pillar_;
  std::optional<Pose> bodyAtHit_;  // the hips of the only one
  bool clusterAttempted_ = false;  // a throw tries it once
  Targets memberBindables_;        // of the bundle
  Ref<IBindable> single_;          // or the only one
};

}  // namespace Doduva::Bola
