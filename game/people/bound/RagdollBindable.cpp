// Set-up, and the bind from the hit to the bound person.
#include "game/people/bound/RagdollBindable.h"

#include "engine/core/Time.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/Level.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/IFallReaction.h"
#include "game/people/bound/LevelBindPopBoost.h"
#include "game/people/bound/RagdollBindReaction.h"
#include "game/people/bound/RollsOver.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/people/shape/BodyProfileFit.h"
#include "game/people/shape/SeenBody.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollEffectorId;
using ActiveRagdoll::RagdollGroup;
using ActiveRagdoll::RagdollWalker;

COMPONENT(RagdollBindable);

namespace {
// Nothing for somebody who stands without one.
template <auto Operation>
void TellWalker(const SceneObject& person) {
  if (auto* walker = person.Get<RagdollWalker>()) (walker->*Operation)();
}
}  // namespace

PerRun<Event<RagdollBindable&>> RagdollBindable::Started;

RagdollBindable::RagdollBindable() = default;
RagdollBindable::~RagdollBindable() = default;

void RagdollBindable::OnCreate() {
  if (!controller) controller = Owner().Get<Controller>();
}

void RagdollBindable::OnStart() {
  BodyProfileFit::Apply(*this);  // it wears everything by now
  TakeLevelFixes();
  TakeLevelPopBoost();
  (*Started)(*this);  // last: what gimmicks set holds
}

void RagdollBindable::TakeLevelFixes() {
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  if (!level) return;
  headBindSphereFix = level->headBindFallFix;
  headBindReleaseFix = level->headBindReleaseFix;
}

// It never weakens anybody.
void RagdollBindable::TakeLevelPopBoost() {
  const auto* boost = Owner().InParents<LevelBindPopBoost>(Search::IncludeInactive);
  if (!boost) return;
  bindPopUpSpeed = std::max(bindPopUpSpeed, boost->bindPopUpSpeed);
  bindPopSupportHoldSeconds = std::max(bindPopSupportHoldSeconds, boost->bindPopSupportHoldSeconds);
  bindPopTumbleDeg = std::max(bindPopTumbleDeg, boost->bindPopTumbleDeg);
  clusterRollUpSpeedOverride = std::max(clusterRollUpSpeedOverride, boost->clusterRollUpSpeed);
  OverrideBindPopLean(boost->leanTarget.get(), boost->leanSpeed, boost->leanSpinDeg);
}

float RagdollBindable::BindSpeedScale() const { return std::sqrt(BindScale()); }

// ---- What features and gimmicks change ---------------------------------------------------------

void RagdollBindable::OverrideBindPop(float upSpeed, float horizSpeed, float tumbleDeg, float supportHoldSeconds) {
  bindPopUpSpeed = upSpeed;
  bindPopHorizSpeed = horizSpeed;
  bindPopTumbleDeg = tumbleDeg;
  bindPopSupportHoldSeconds = supportHoldSeconds;
  enableBindPop = true;
  enableBlowAway = false;
}

void RagdollBindable::OverrideBindPopLean(SceneObject* target, float speed, float spinDeg) {
  bindPopLeanTarget = target;
  bindPopLeanSpeed = speed;
  bindPopLeanSpinDeg = spinDeg;
}

void RagdollBindable::OverrideBlowAway(float speed, float upSpeed, float tumbleSpeed, float tumbleRandomDeg,
                                       float dirRandomDeg) {
  blowAwaySpeed = speed;
  blowAwayUpSpeed = upSpeed;
  blowAwayTumbleSpeed = tumbleSpeed;
  blowAwayTumbleRandomDeg = tumbleRandomDeg;
  blowAwayDirRandomDeg = dirRandomDeg;
  enableBlowAway = true;
}

void RagdollBindable::OverrideStruggle(float headAmplitudeDeg, float legAmplitudeDeg, float frequencyHz) {
  struggleArmAmplitudeDeg *= struggleLegAmplitudeDeg > 0 ? legAmplitudeDeg / struggleLegAmplitudeDeg : 0;
  struggleHeadAmplitudeDeg = headAmplitudeDeg;
  struggleLegAmplitudeDeg = legAmplitudeDeg;
  struggleFrequencyHz = frequencyHz;
  enableStruggle = true;
}

// Whom a rope has hit counts by his bind.
void RagdollBindable::ExcludeFromWrapTargeting() {
  if (!std::exchange(wrapExcluded_, true) && !isCaught_)
    GimmickVehicleKit::NotifyForfeitIn(this, this, ForfeitReasons::Other);
}

void RagdollBindable::SetFallReaction(IFallReaction* reaction) {
  fallReaction_ = reaction;
  fallReactionComponent_ = dynamic_cast<Component*>(reaction);
}

// ---- The bind ----------------------------------------------------------------------------------

void RagdollBindable::OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) {
  isCaught_ = true;
  if (controller) controller->EnsureDynamicMode();
  attentionTriggered_ = false;
  if (!partialBind) TellWalker<&RagdollWalker::Stop>(Owner());  // else it runs on while the rope winds
  BindStartedEvent();
  BindStartedDetailEvent(hitPoint, impactVelocity);
}

// A tower of people claims its own before any rope has hit them.
bool RagdollBindable::IsBeingWound() const { return isCaught_ && (!isBound_ || BindClusterRegistry::IsClaimed(this)); }

void RagdollBindable::OnBindProgress(float wrapProgress01) {
  if (!partialBind && !attentionTriggered_ && wrapProgress01 >= attentionTiming) TriggerAttention();
  BindProgressEvent(wrapProgress01);
}

void RagdollBindable::TriggerAttention() {
  attentionTriggered_ = true;
  if (!controller || controller->Parts().empty()) return;
  controller->Recover();
  controller->AttentionPose(attentionWeight);
}

void RagdollBindable::OnWrapCoverage(const Sim::WrapCoverage& coverage) {
  if (!partialBind || isBound_ || !HasParts()) return;
  coverageReceived_ = true;
  UpdateBindTargets(coverage);
}

void RagdollBindable::OnBindReactionCue() {
  if (bindReactionCued_) return;
  bindReactionCued_ = true;
  BindReactionEvent(*this);
}

void RagdollBindable::OnBound(Vec3 /*hitPoint*/, Vec3 impactVelocity, Vec3 wrapSpinWorld) {
  if (isBound_) {
    if (enableFinisherPop && HasParts() && !inCluster_) hop.Again();
    return;
  }
  isBound_ = shape.isTied = true;
  Obey();
  KeepPose();
  EndWalk();
  StartBoundBody();
  boundEvent_(*this);

  hop.ropeSpin = wrapSpinWorld;
  const BindCompletionAction action = ResolveBindCompletionAction(suppressBindPopOnce_, enableBlowAway, enableBindPop);
  suppressBindPopOnce_ = false;
  if (action == BindCompletionAction::BindPop) BindPop(impactVelocity);
  if (action == BindCompletionAction::BlowAway) BlowAway(impactVelocity);
}

// Before the walker leaves it. Whoever cowers is too scared to stretch out, wherever the rope holds it.
void RagdollBindable::KeepPose() {
  staysCurledUp_ = shape.IsCurledUp();
  if (staysCurledUp_)
    for (int i = 0; i < PartCount; ++i) controller->SetPartAnimFreeze(static_cast<PartId>(i), true);
  else if (partialBind && coverageReceived_)
    FreezeHeldParts();
}

void RagdollBindable::EndWalk() {
  TellWalker<&RagdollWalker::StopAdvancing>(Owner());
  TellWalker<&RagdollWalker::MarkBound>(Owner());
}

void RagdollBindable::StartBoundBody() {
  if (partialBind && coverageReceived_) {
    partialBindActive_ = true;
    attentionTriggered_ = true;
    motion.StartStruggle();
    if (controller) controller->Recover();
  } else if (staysCurledUp_) {
    attentionTriggered_ = true;
    motion.StartStruggle();
    controller->Recover();
    DropSupport();
  } else if (verticalLoopRagdollPending_) {
    attentionTriggered_ = true;
    StartVerticalLoopFlail();
  } else if (!attentionTriggered_) {
    TriggerAttention();
  }
  verticalLoopRagdollPending_ = false;
}

BindCompletionAction RagdollBindable::ResolveBindCompletionAction(bool suppressOnce, bool blowAwayEnabled,
                                                                  bool bindPopEnabled) {
  if (suppressOnce) return BindCompletionAction::None;
  if (blowAwayEnabled) return BindCompletionAction::BlowAway;
  return bindPopEnabled ? BindCompletionAction::BindPop : BindCompletionAction::None;
}

void RagdollBindable::MarkBoundExternally() {
  if (isBound_) return;
  if (controller) controller->EnsureDynamicMode();
  isCaught_ = isBound_ = shape.isTied = true;
  BodyHold own = holds_.Of(*this);
  own.struggles = false;
  Hold(*this, own);
  EndWalk();
  BindProgressEvent(1);
  OnBindReactionCue();
  boundEvent_(*this);
}

void RagdollBindable::SuppressStartScream() {
  if (auto* reaction = Owner().Get<RagdollBindReaction>()) reaction->SuppressStartScream();
}

// ---- Hop and launch ----------------------------------------------------------------------------

// Support that came back in the air would pull the body down again.
void RagdollBindable::BindPop(Vec3 impactVelocity) {
  if (!HasParts() || inCluster_) return;
  const float hold = hop.Start(impactVelocity);
  if (hold <= 0) return;
  bindPopSupportHoldTimer_ = hold;
  bindPopSupportHeld_ = true;
  DropSupport();
}

void RagdollBindable::BlowAway(Vec3 impactVelocity) {
  if (!controller || (blowAwaySpeed <= 0 && blowAwayUpSpeed <= 0)) return;
  const Vec3 velocity = hop.FlightVelocity(impactVelocity);
  if (blowAwayDelay > 0)
    Start(LaunchAfter(blowAwayDelay, velocity));
  else
    DoLaunch(velocity);
}

Routine RagdollBindable::LaunchAfter(float delay, Vec3 velocity) {
  co_await Seconds(delay);
  if (controller) DoLaunch(velocity);
}

void RagdollBindable::DoLaunch(Vec3 velocity) {
  SuppressStandingSupport();
  controller->LaunchBody(velocity);
  controller->SetGroupWeight(RagdollGroup::Hips, 0);
  hop.Tumble(velocity);
}

void RagdollBindable::ReleaseBindAndLaunch(Vec3 velocity) {
  if (bindReleased_) return;
  partialBindActive_ = false;
  bindReleased_ = true;
  SuppressStandingSupport();
  if (!HasParts()) return;
  bindLevels_.fill(0);
  bindTargetLevels_.fill(0);
  for (int i = 0; i < PartCount; ++i) controller->SetPartWeight(static_cast<PartId>(i), 0);
  DoLaunch(velocity);
  Owner().GetOrAdd<RollsOver>();
}

// ---- In a bundle -------------------------------------------------------------------------------

void RagdollBindable::OnClusterCaptured() {
  isCaught_ = inCluster_ = true;
  // Who already lies bound on the ground goes on rolling in the new bundle.
  const bool keepsRolling = isBound_ && BolaLauncher::WrapFx().active && IsLyingForClusterRecapture();
  if (!keepsRolling) {
    clusterRollBalanceFloorOverride_ = -1;
    clusterRolling_ = false;
  }
  if (controller) controller->EnsureDynamicMode();
  TellWalker<&RagdollWalker::StopAdvancing>(Owner());
}

bool RagdollBindable::IsLyingForClusterRecapture() {
  const auto body = TryGetClusterBodyAxis();
  return ResolveLyingForRecapture(body.has_value(), body ? Angle(body->axis, Up) : 0, isBound_,
                                  BolaLauncher::WrapFx().wrapFxLyingMemberAxisDeg);
}

bool RagdollBindable::ResolveLyingForRecapture(bool bodyAxisResolved, float bodyAxisAngleFromUpDeg, bool isBound,
                                               float lyingThresholdDeg) {
  return bodyAxisResolved ? bodyAxisAngleFromUpDeg > lyingThresholdDeg : isBound;
}

void RagdollBindable::SetClusterRollBalanceFloor(float floor) {
  clusterRollBalanceFloorOverride_ = floor >= 0 ? std::min(floor, 1.0f) : -1;
}

float RagdollBindable::ResolveClusterBalanceFloor(bool rolling, float boundFloor, float rollFloor,
                                                  float rollFloorOverride) {
  if (!rolling) return boundFloor;
  return rollFloorOverride >= 0 ? rollFloorOverride : rollFloor;
}

// At once: a single step of standing firm would cost it the turn that the bundle has just got.
void RagdollBindable::OnClusterRoll() {
  clusterRolling_ = true;
  if (controller) DropSupport();
}

void RagdollBindable::HoldSupportForClusterLaunch(float seconds) {
  if (seconds <= 0 || !controller) return;
  bindPopSupportHeld_ = true;
  bindPopSupportHoldTimer_ = std::max(bindPopSupportHoldTimer_, seconds);
  DropSupport();
}

void RagdollBindable::DropSupport() {
  controller->SetBalanceAssist(0);
  controller->SetGroupWeight(RagdollGroup::Hips, 0);
  // Lying, it would draw its feet in below the hips without end, and push itself along the floor.
  controller->ClearEffector(RagdollEffectorId::LeftFoot);
  controller->ClearEffector(RagdollEffectorId::RightFoot);
}

void RagdollBindable::RealignAnimToBody() { TellWalker<&RagdollWalker::RealignAnimToBody>(Owner()); }

// ---- Every physics step ------------------------------------------------------------------------

void RagdollBindable::OnPhysicsStep() {
  const float dt = Time::Delta();
  if (holds_.ForgetTheGone()) Obey();
  if (standsUp_) StandUp(dt);
  StepBoundMotion(dt);
  if (fallReaction_ && fallReactionComponent_->IsActiveAndEnabled()) fallReaction_->Step(dt);
}

void RagdollBindable::StepBoundMotion(float dt) {
  if (bindReleased_ || !HasParts()) return;
  if (obeyed_.struggles) {
    if (staysCurledUp_)
      motion.Shiver(dt);
    else if (enableBindHeadVibration && isBound_)
      motion.Tremble(dt);
    if (motion.IsConvulsing()) motion.Convulse(dt);
    if (motion.IsFlailing()) motion.Flail(dt);
  }
  if (!partialBindActive_) return;
  StepBindLevels(dt);
  if (!obeyed_.struggles || staysCurledUp_) return;
  const BoundMotion::Shares free = FreeShares();
  const std::optional<PersonShape::AxisLine> body = shape.TryEstimateBodyAxis();
  motion.Struggle(dt, free);
  motion.SitUp(dt, body ? Clamp01(1.5f - 2.5f * std::abs(body->axis.y)) : 0);
  if (enableGlareHeadAim) motion.Glare(free);
}

BoundMotion::Shares RagdollBindable::FreeShares() const {
  BoundMotion::Shares free;
  for (std::size_t i = 0; i < free.size(); ++i)
    free[i] = 1 - Clamp01(bindLevels_[i] / std::max(poseFreezeThreshold, 0.01f));
  return free;
}

}  // namespace Doduva::Bola
