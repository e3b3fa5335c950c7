// Set-up, and the bind from the hit to the bound person.
#include "game/people/bound/RagdollBindable.h"

#include "engine/core/Time.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/Level.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/IFallReaction.h"
#include "game/people/bound/LevelBindPopBoost.h"
#include "game/people/bound/RagdollBindReaction.h"
#include "game/people/bound/RagdollBindableInside.h"
#include "game/people/bound/RollsOver.h"
#include "game/people/bound/TipsOver.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/people/shape/BodyProfileFit.h"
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

// shape is initialised from inside_, so inside_ has to be declared before it: members are built in
// the order of their declaration, whatever this list says.
RagdollBindable::RagdollBindable() : inside_(std::make_unique<Inside>(*this)), shape(inside_->shape) {}
RagdollBindable::~RagdollBindable() = default;

void RagdollBindable::OnCreate() {
  // One that was assigned beforehand stays. There may be none at all, hence the checks for it
  // further down.
  if (!controller) controller = Owner().Get<Controller>();
}

void RagdollBindable::OnStart() {
  BodyProfileFit::Apply(*this);  // it wears everything by now
  inside_->TakeLevelFixes();
  // After the body's own fit, since it compares its values with what stands by then.
  inside_->TakeLevelPopBoost();
  (*Started)(*this);  // last: what gimmicks set holds
}

void RagdollBindable::Inside::TakeLevelFixes() {
  const Level* level = its.Owner().InParents<Level>(Search::IncludeInactive);
  if (!level) return;
  // These replace what the person had, unlike the boost below, which mostly raises.
  its.headBindSphereFix = level->headBindFallFix;
  its.headBindReleaseFix = level->headBindReleaseFix;
}

// It never weakens anybody.
void RagdollBindable::Inside::TakeLevelPopBoost() {
  const auto* boost = its.Owner().InParents<LevelBindPopBoost>(Search::IncludeInactive);
  if (!boost) return;
  // A person with 7 m/s keeps it against a boost of 5.5; one with 4 gets 5.5.
  its.bindPopUpSpeed = std::max(its.bindPopUpSpeed, boost->bindPopUpSpeed);
  its.bindPopSupportHoldSeconds = std::max(its.bindPopSupportHoldSeconds, boost->bindPopSupportHoldSeconds);
  its.bindPopTumbleDeg = std::max(its.bindPopTumbleDeg, boost->bindPopTumbleDeg);
  its.clusterRollUpSpeedOverride = std::max(its.clusterRollUpSpeedOverride, boost->clusterRollUpSpeed);
  // The lean is not compared but replaced whole, target included.
  its.OverrideBindPopLean(boost->leanTarget.get(), boost->leanSpeed, boost->leanSpinDeg);
}

// ---- How it is ---------------------------------------------------------------------------------

Event<IBindable&>& RagdollBindable::BoundEvent() { return inside_->boundEvent; }
bool RagdollBindable::IsBound() const { return inside_->isBound; }
bool RagdollBindable::IsCaught() const { return inside_->isCaught; }
bool RagdollBindable::IsBeingWound() const {
  // Somebody already bound can be claimed by a bundle and is then wound once more, so being bound
  // alone doesn't end it.
  return IsCaught() && (!IsBound() || BindClusterRegistry::IsClaimed(this));
}
bool RagdollBindable::BindReleased() const { return inside_->bindReleased; }
bool RagdollBindable::ZapConvulsionActive() const { return inside_->motion.ConvulsionActive(); }
bool RagdollBindable::IsWrapHidden() const { return May().hidden; }
bool RagdollBindable::AcceptsWrap() const { return !inside_->wrapExcluded && !IsWrapHidden(); }
bool RagdollBindable::HasParts() const { return shape.HasParts(); }
float RagdollBindable::BindScale() const { return shape.BindScale(); }
// The height of a hop grows with the square of its speed, so the root makes heights follow the
// scale: at scale 4 the speed doubles and the hop is four times as high.
float RagdollBindable::BindSpeedScale() const { return std::sqrt(BindScale()); }
IFallReaction* RagdollBindable::FallReaction() const { return inside_->fallReaction.get(); }

// ---- What features and gimmicks change ---------------------------------------------------------

void RagdollBindable::OverrideBindPop(float upSpeed, float horizSpeed, float tumbleDeg, float supportHoldSeconds) {
  bindPopUpSpeed = upSpeed;
  bindPopHorizSpeed = horizSpeed;
  bindPopTumbleDeg = tumbleDeg;
  bindPopSupportHoldSeconds = supportHoldSeconds;
  enableBindPop = true;
  // Must go off, because ResolveBindCompletionAction prefers blowing away to the hop.
  // OverrideBlowAway needs no such line for the same reason.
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
  // Arms keep their proportion to the legs, so this has to come before the old leg amplitude is
  // overwritten. With arms 20 and legs 10, new legs of 15 give arms of 30; legs that were at 0
  // give arms of 0.
  struggleArmAmplitudeDeg *= struggleLegAmplitudeDeg > 0 ? legAmplitudeDeg / struggleLegAmplitudeDeg : 0;
  struggleHeadAmplitudeDeg = headAmplitudeDeg;
  struggleLegAmplitudeDeg = legAmplitudeDeg;
  struggleFrequencyHz = frequencyHz;
  enableStruggle = true;
}

// Whom a rope has hit counts by his bind.
void RagdollBindable::ExcludeFromWrapTargeting() {
  // The exchange reports the forfeit once, however often this is called.
  if (!std::exchange(inside_->wrapExcluded, true) && !inside_->isCaught)
    GimmickVehicleKit::NotifyForfeitIn(this, this, ForfeitReasons::Other);
}

void RagdollBindable::SuppressBindPopOnce() { inside_->suppressBindPopOnce = true; }

void RagdollBindable::TriggerZapConvulsion(float duration, float frequencyHz, float torque) {
  inside_->motion.StartConvulsion(duration, frequencyHz, torque);
}

void RagdollBindable::SetFallReaction(IFallReaction* reaction) {
  inside_->fallReaction = reaction;
  // Kept beside the interface because only a component can tell whether it is enabled.
  // OnPhysicsStep uses it without a check, so whatever is passed here must also be a Component;
  // null clears both.
  inside_->fallReactionComponent = dynamic_cast<Component*>(reaction);
}

// ---- The bind ----------------------------------------------------------------------------------

void RagdollBindable::OnBindStarted(Vec3 hitPoint, Vec3 impactVelocity) {
  // Set before the events, so that listeners already find IsCaught() true.
  inside_->isCaught = true;
  if (controller) controller->EnsureDynamicMode();
  // A new bind may bring the body to attention again.
  inside_->attentionTriggered = false;
  if (!partialBind) TellWalker<&RagdollWalker::Stop>(Owner());  // else it runs on while the rope winds
  BindStartedEvent();
  BindStartedDetailEvent(hitPoint, impactVelocity);
}

// A tower of people claims its own before any rope has hit them.
void RagdollBindable::OnBindProgress(float wrapProgress01) {
  // A partial bind is left out, as there the limbs are held one by one as the rope covers them.
  // The flag keeps later progress from starting the pose again.
  if (!partialBind && !inside_->attentionTriggered && wrapProgress01 >= attentionTiming) TriggerAttention();
  BindProgressEvent(wrapProgress01);
}

void RagdollBindable::TriggerAttention() {
  // Set even without a body, so that progress doesn't try again at every step.
  inside_->attentionTriggered = true;
  if (!controller || controller->Parts().empty()) return;
  controller->Recover();
  controller->AttentionPose(attentionWeight);
}

void RagdollBindable::OnWrapCoverage(const Sim::WrapCoverage& coverage) {
  if (!partialBind || inside_->isBound || !HasParts()) return;
  // KeepPose and StartBoundBody go by this: a partial bind that never got any coverage is treated
  // like a full one.
  inside_->coverageReceived = true;
  inside_->UpdateBindTargets(coverage);
}

void RagdollBindable::OnBindReactionCue() {
  // Listeners scream and blush on this event, so a repeated cue must not reach them.
  if (inside_->bindReactionCued) return;
  inside_->bindReactionCued = true;
  BindReactionEvent(*this);
}

void RagdollBindable::OnBound(Vec3 /*hitPoint*/, Vec3 impactVelocity, Vec3 wrapSpinWorld) {
  // A further hit on somebody bound changes no state; at most it makes him hop again, and not in a
  // bundle, which moves as one.
  if (inside_->isBound) {
    if (enableFinisherPop && HasParts() && !inside_->inCluster) inside_->hop.Again();
    return;
  }
  // Set first: from here on a second call takes the branch above, and listeners find IsBound()
  // true.
  inside_->isBound = shape.isTied = true;
  Owner().GetOrAdd<TipsOver>();
  inside_->Obey();
  inside_->KeepPose();
  inside_->EndWalk();
  // Needs staysCurledUp, which KeepPose has just settled.
  inside_->StartBoundBody();
  // Comes before the action is chosen, so a listener can still change the launch of this very
  // bind, through OverrideBindPop or SuppressBindPopOnce.
  inside_->boundEvent(*this);

  inside_->hop.ropeSpin = wrapSpinWorld;
  const BindCompletionAction action =
      ResolveBindCompletionAction(inside_->suppressBindPopOnce, enableBlowAway, enableBindPop);
  // Used up by this bind, even if no launch was enabled that it could have stopped.
  inside_->suppressBindPopOnce = false;
  if (action == BindCompletionAction::BindPop) inside_->BindPop(impactVelocity);
  if (action == BindCompletionAction::BlowAway) inside_->BlowAway(impactVelocity);
}

// Before the walker leaves it. Whoever cowers is too scared to stretch out, wherever the rope holds it.
void RagdollBindable::Inside::KeepPose() {
  staysCurledUp = shape.IsCurledUp();
  if (staysCurledUp)
    for (int i = 0; i < PartCount; ++i) controller->SetPartAnimFreeze(static_cast<PartId>(i), true);
  else if (its.partialBind && coverageReceived)
    FreezeHeldParts();
}

void RagdollBindable::Inside::EndWalk() {
  TellWalker<&RagdollWalker::StopAdvancing>(its.Owner());
  TellWalker<&RagdollWalker::MarkBound>(its.Owner());
}

void RagdollBindable::Inside::StartBoundBody() {
  // The first case that fits wins. The first three mark attention as done, since standing to
  // attention would undo the held limbs, the curl or the flailing. In the last case the pose is
  // made up for if the rope's progress never reached attentionTiming.
  if (its.partialBind && coverageReceived) {
    partialBindActive = true;
    attentionTriggered = true;
    motion.StartStruggle();
    if (controller) controller->Recover();
  } else if (staysCurledUp) {
    attentionTriggered = true;
    motion.StartStruggle();
    controller->Recover();
    DropSupport();
  } else if (verticalLoopRagdollPending) {
    attentionTriggered = true;
    StartVerticalLoopFlail();
  } else if (!attentionTriggered) {
    its.TriggerAttention();
  }
  // Cleared even when a case above it went first, so that it can't linger.
  verticalLoopRagdollPending = false;
}

BindCompletionAction RagdollBindable::ResolveBindCompletionAction(bool suppressOnce, bool blowAwayEnabled,
                                                                  bool bindPopEnabled) {
  // Suppression beats both launches: with blowing away and hop both enabled the result is
  // BlowAway, and with suppression None.
  if (suppressOnce) return BindCompletionAction::None;
  if (blowAwayEnabled) return BindCompletionAction::BlowAway;
  return bindPopEnabled ? BindCompletionAction::BindPop : BindCompletionAction::None;
}

// Binds somebody without a rope: the same flags and events as a real bind, but no hop, no launch,
// no pose and no struggling.
void RagdollBindable::MarkBoundExternally() {
  if (inside_->isBound) return;
  if (controller) controller->EnsureDynamicMode();
  inside_->isCaught = inside_->isBound = shape.isTied = true;
  Owner().GetOrAdd<TipsOver>();
  // Its present hold is changed and put back, so that whatever else it restricts stays.
  BodyHold own = inside_->holds.Of(*this);
  own.struggles = false;
  Hold(*this, own);
  inside_->EndWalk();
  // RagdollBindColor ignores this progress, as IsBound() already holds; its full blush comes with
  // the cue that follows.
  BindProgressEvent(1);
  OnBindReactionCue();
  inside_->boundEvent(*this);
}

void RagdollBindable::SuppressStartScream() {
  if (auto* reaction = Owner().Get<RagdollBindReaction>()) reaction->SuppressStartScream();
}

// ---- Hop and launch ----------------------------------------------------------------------------

// Support that came back in the air would pull the body down again.
void RagdollBindable::Inside::BindPop(Vec3 impactVelocity) {
  if (!its.HasParts() || inCluster) return;
  const float hold = hop.Start(impactVelocity);
  // Without a hold time the support stays as it is.
  if (hold <= 0) return;
  bindPopSupportHoldTimer = hold;
  bindPopSupportHeld = true;
  DropSupport();
}

void RagdollBindable::Inside::BlowAway(Vec3 impactVelocity) {
  if (!controller || (its.blowAwaySpeed <= 0 && its.blowAwayUpSpeed <= 0)) return;
  // Worked out now, so that a delayed launch still flies the way the hit pointed.
  const Vec3 velocity = hop.FlightVelocity(impactVelocity);
  if (its.blowAwayDelay > 0)
    its.Start(LaunchAfter(its.blowAwayDelay, velocity));
  else
    DoLaunch(velocity);
}

Routine RagdollBindable::Inside::LaunchAfter(float delay, Vec3 velocity) {
  co_await Seconds(delay);
  // The controller may have gone during the wait.
  if (controller) DoLaunch(velocity);
}

void RagdollBindable::Inside::DoLaunch(Vec3 velocity) {
  // Support goes first, or it would work against the launch. The tumble is added last, to a body
  // already in flight.
  its.SuppressStandingSupport();
  controller->LaunchBody(velocity);
  controller->SetGroupWeight(RagdollGroup::Hips, 0);
  hop.Tumble(velocity);
}

void RagdollBindable::ReleaseBindAndLaunch(Vec3 velocity) {
  if (inside_->bindReleased) return;
  inside_->partialBindActive = false;
  // Stops StepBoundMotion for good, so no struggle moves the freed body, and makes a second
  // release do nothing.
  inside_->bindReleased = true;
  SuppressStandingSupport();
  if (!HasParts()) return;
  inside_->bindLevels.fill(0);
  // Targets are cleared along with the levels, so that nothing is left for the levels to climb
  // back to.
  inside_->bindTargetLevels.fill(0);
  for (int i = 0; i < Inside::PartCount; ++i) controller->SetPartWeight(static_cast<PartId>(i), 0);
  inside_->DoLaunch(velocity);
  Owner().GetOrAdd<RollsOver>();
}

// ---- In a bundle -------------------------------------------------------------------------------

void RagdollBindable::OnClusterCaptured() {
  inside_->isCaught = inside_->inCluster = true;
  // Who already lies bound on the ground goes on rolling in the new bundle.
  const bool keepsRolling = inside_->isBound && BolaLauncher::WrapFx().active && inside_->IsLyingForClusterRecapture();
  if (!keepsRolling) {
    // Anybody else starts the new bundle standing, with −1 for no floor of its own.
    inside_->clusterRollBalanceFloorOverride = -1;
    inside_->clusterRolling = false;
  }
  if (controller) controller->EnsureDynamicMode();
  TellWalker<&RagdollWalker::StopAdvancing>(Owner());
}

bool RagdollBindable::Inside::IsLyingForClusterRecapture() {
  const auto body = its.TryGetClusterBodyAxis();
  return ResolveLyingForRecapture(body.has_value(), body ? Angle(body->axis, Up) : 0, isBound,
                                  BolaLauncher::WrapFx().wrapFxLyingMemberAxisDeg);
}

bool RagdollBindable::ResolveLyingForRecapture(bool bodyAxisResolved, float bodyAxisAngleFromUpDeg, bool isBound,
                                               float lyingThresholdDeg) {
  // With a threshold of 60, a body tilted 75 degrees from upright lies and one at 40 stands. If no
  // axis can be found, whoever is bound counts as lying.
  return bodyAxisResolved ? bodyAxisAngleFromUpDeg > lyingThresholdDeg : isBound;
}

void RagdollBindable::SetClusterRollBalanceFloor(float floor) {
  // Zero is a real floor, and only negative values take the override away: 1.4 becomes 1, and −0.2
  // becomes −1.
  inside_->clusterRollBalanceFloorOverride = floor >= 0 ? std::min(floor, 1.0f) : -1;
}

float RagdollBindable::ResolveClusterBalanceFloor(bool rolling, float boundFloor, float rollFloor,
                                                  float rollFloorOverride) {
  // The override counts only while rolling; a standing bundle keeps its bound floor whatever was
  // set.
  if (!rolling) return boundFloor;
  return rollFloorOverride >= 0 ? rollFloorOverride : rollFloor;
}

// At once: a single step of standing firm would cost it the turn that the bundle has just got.
void RagdollBindable::OnClusterRoll() {
  inside_->clusterRolling = true;
  if (controller) inside_->DropSupport();
}

void RagdollBindable::HoldSupportForClusterLaunch(float seconds) {
  if (seconds <= 0 || !controller) return;
  inside_->bindPopSupportHeld = true;
  // The longer hold wins: with 0.8 s left a call for 0.5 changes nothing, with 0.2 left it extends
  // to 0.5.
  inside_->bindPopSupportHoldTimer = std::max(inside_->bindPopSupportHoldTimer, seconds);
  inside_->DropSupport();
}

void RagdollBindable::Inside::DropSupport() {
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
  // When the owner of a hold has gone, what the body obeys is worked out anew before this step's
  // motion reads it.
  if (inside_->holds.ForgetTheGone()) inside_->Obey();
  if (inside_->standsUp) inside_->StandUp(dt);
  inside_->StepBoundMotion(dt);
  if (inside_->fallReaction && inside_->fallReactionComponent->IsActiveAndEnabled()) inside_->fallReaction->Step(dt);
}

void RagdollBindable::Inside::StepBoundMotion(float dt) {
  if (bindReleased || !its.HasParts()) return;
  if (obeyed.struggles) {
    if (staysCurledUp)
      motion.Shiver(dt);
    else if (its.enableBindHeadVibration && isBound)
      motion.Tremble(dt);
    // Convulsing and flailing come on top of the shiver or tremble above, not instead of it.
    if (motion.IsConvulsing()) motion.Convulse(dt);
    if (motion.IsFlailing()) motion.Flail(dt);
  }
  if (!partialBindActive) return;
  // Runs even for somebody who may not struggle: the rope goes on tightening, only his own
  // movements stop.
  StepBindLevels(dt);
  if (!obeyed.struggles || staysCurledUp) return;
  const BoundMotion::Shares free = FreeShares();
  const std::optional<PersonShape::AxisLine> body = shape.TryEstimateBodyAxis();
  motion.Struggle(dt, free);
  // Sits up fully while the body axis is nearly level, up to |y| = 0.2, half at 0.4 and not at all
  // from 0.6, so somebody upright doesn't. Without an axis it stays 0.
  motion.SitUp(dt, body ? Clamp01(1.5f - 2.5f * std::abs(body->axis.y)) : 0);
  if (its.enableGlareHeadAim) motion.Glare(free);
}

BoundMotion::Shares RagdollBindable::Inside::FreeShares() const {
  BoundMotion::Shares free;
  // What the rope leaves free: with a threshold of 0.5, a level of 0.25 leaves half, and 0.5 or
  // more leaves nothing. The lower limit of 0.01 keeps a threshold of 0 from dividing by zero.
  for (std::size_t i = 0; i < free.size(); ++i)
    free[i] = 1 - Clamp01(bindLevels[i] / std::max(its.poseFreezeThreshold, 0.01f));
  return free;
}

}  // namespace Doduva::Bola
