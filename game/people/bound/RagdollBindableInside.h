// What only a person's own sources touch: what they keep, and the steps that they share.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "game/people/bound/BoundHop.h"
#include "game/people/bound/BoundMotion.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/LoopedBody.h"
#include "game/people/shape/PersonShape.h"
#include "game/people/shape/SeenBody.h"

namespace Doduva::Bola {

struct RagdollBindable::Inside {
  explicit Inside(RagdollBindable& person) : its(person) {}

  static constexpr int PartCount = ActiveRagdoll::RagdollPartCount;
  using PartLevels = std::array<float, PartCount>;
  static constexpr std::size_t Index(PartId part) { return static_cast<std::size_t>(part); }
  const ActiveRagdoll::RagdollPart& PartOf(PartId part) const { return shape.PartOf(part); }  // HasParts()
  Vec3 PartPosition(PartId part) const { return shape.PartPosition(part); }

  RagdollBindable& its;
  const Ref<Controller>& controller = its.controller;
  PersonShape shape{its, controller, its};
  BoundMotion motion{its, controller, its};
  BoundHop hop{its, controller, its};
  LoopedBody looped{its, controller, its, shape};

  // ---- The bind (RagdollBindable.cpp)
  void TakeLevelFixes();
  void TakeLevelPopBoost();
  void KeepPose();
  void EndWalk();
  void StartBoundBody();
  bool IsLyingForClusterRecapture();
  void DropSupport();  // nothing holds the hips up at present

  Event<IBindable&> boundEvent;
  bool isCaught = false;          // a rope has hit it, or it is in a bundle; never ends
  bool isBound = false;           // nor does this
  bool bindReactionCued = false;  // nor this
  bool attentionTriggered = false;
  bool coverageReceived = false;  // the coils told what they cover
  bool partialBindActive = false;
  bool staysCurledUp = false;  // as the rope caught it: neither struggles nor stretches out
  bool suppressBindPopOnce = false;
  bool bindReleased = false;
  bool bindPopSupportHeld = false;    // can't stand for now,
  float bindPopSupportHoldTimer = 0;  // s
  bool wrapExcluded = false;

  // ---- Hop and launch (RagdollBindable.cpp)
  void BindPop(Vec3 impactVelocity);
  void BlowAway(Vec3 impactVelocity);
  Routine LaunchAfter(float delay, Vec3 velocity);
  void DoLaunch(Vec3 velocity);

  // ---- Every physics step (RagdollBindable.cpp)
  void StepBoundMotion(float dt);
  BoundMotion::Shares FreeShares() const;  // 0..1 that each part can still struggle

  Ref<IFallReaction> fallReaction;
  Ref<Component> fallReactionComponent;

  // ---- Who holds its body (RagdollBindableHolds.cpp)
  void Obey();
  void StandUp(float dt);
  bool IsWhereItStands() const;

  BodyHolds holds;  // itself among them: what is so for good
  BodyHold obeyed = BodyHold::Free();
  bool standsUp = false;     // on its way back to its animation
  float standUpElapsed = 0;  // s

  // ---- What the coils hold (RagdollBindableLevels.cpp)
  void UpdateBindTargets(const Sim::WrapCoverage& coverage);
  std::optional<Vec3> TryGetDistalPoint(PartId part) const;  // the far end of a limb; none of head and feet
  Vec3 HandPoint(ActiveRagdoll::RagdollEffectorId hand, PartId fallback) const;
  struct HeadSphere {
    float axialRadius = 0, centerOffset = 0;
  };
  std::optional<HeadSphere> ResolveHeadFixSphere() const;
  void ApplySphereHeadBindTarget(const Sim::WrapCoverage& coverage, float bandLo, float bandHi);
  void StepBindLevels(float dt);
  bool HasFallenOver() const;
  bool HasFallenDeep() const;
  void FreezeHeldParts();
  float HandAtBody(ActiveRagdoll::RagdollEffectorId hand, PartId arm, float side) const;
  void ApplyBindLevels();
  float LimbAttention(std::initializer_list<PartId> parts) const;

  // How firmly each part is held, 0..1
  PartLevels bindTargetLevels{};                  // by the coils as they lie,
  PartLevels bindLevels{};                        // and so far
  float leftHandAtBody = 1, rightHandAtBody = 1;  // 0..1: were at its sides at the bind
  PartLevels bandPartLo{}, bandPartHi{};          // where each part lies along the coils' axis

  // ---- What a bound rope hangs on (RagdollBindableCoil.cpp)
  std::shared_ptr<ICoilFollowSource> CostumeCurveSource();

  Ref<SceneObject> attachRoot;
  std::unique_ptr<SeenBody> seen;  // from its first rope on

  // ---- In a bundle (RagdollBindableMember.cpp)
  template <class Each>
  void EachLegBody(bool left, Each&& each) const;

  bool inCluster = false, clusterRolling = false;
  float clusterRollBalanceFloorOverride = -1;  // negative: none
  float clusterScreamOrder01 = 0;
  bool explosionScreamPending = false;
  float clusterTotalMassCache = -1;  // kg; negative: not yet weighed

  // ---- Ropes over head and legs (RagdollBindableLoop.cpp)
  void StartVerticalLoopFlail();

  bool verticalLoopRagdollPending = false;  // the coming bind starts the flail,
  bool verticalLoopTangledPending = false;  // with arms that wave freely
  std::shared_ptr<const Sim::IVerticalLoopBoneSource> loopBones;
};

}  // namespace Doduva::Bola
