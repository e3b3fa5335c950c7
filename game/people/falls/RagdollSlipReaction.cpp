/*
 * Runs a slip as a state machine. Trip checks whether somebody can be tripped, Begin takes hold of
 * body and walker, and then the feet are kicked away. On each physics step Lie counts down the
 * time on the ground; with the fall guard it hands over to Fall, which waits for a landing and may
 * put him back on his foothold. BeginStandingUp lets go of the body but keeps the walker until
 * Restore. Whatever Begin holds or relaxes has to be given back by these two.
 */
#include "game/people/falls/RagdollSlipReaction.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/levels/clear/SlipFallGuardFeature.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"

namespace Doduva::Bola {

COMPONENT(RagdollSlipReaction);

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollPartId;
using ActiveRagdoll::RagdollWalker;

namespace {

void Shove(const RagdollPart& part, Vec3 velocity) {
  // Adds to the speed the part already has; kinematic parts are left out.
  if (part.body && !part.body->IsKinematic()) part.body->SetVelocity(part.body->Velocity() + velocity);
}

}  // namespace

bool RagdollSlipReaction::Trip(RagdollBindable* target, float downSeconds, float footKickSpeed, int eventId,
                               int slipPoseIndex, bool zapCollapseOptIn, bool relaxMuscles, Vec3 leanImpulse) {
  const auto* walker = target && target->IsActiveAndEnabled() ? target->Owner().Get<RagdollWalker>() : nullptr;
  if (!walker || target->IsBound() || !target->HasParts()) return false;
  if (RagdollZapCollapse::ResolvePreserve(walker->PreserveIdleMotion(), walker->AllowZapCollapse(), zapCollapseOptIn))
    return false;
  const auto* before = target->Owner().Get<RagdollSlipReaction>();
  // The reaction passes itself to May because its own hold says that he doesn't stand. A reaction
  // that is switched off refuses the trip.
  if (target->IsCaught() || !target->May(before).stands || (before && !before->IsActiveAndEnabled())) return false;
  auto& slip = target->Owner().GetOrAdd<RagdollSlipReaction>();
  const bool wasDown = slip.IsDown();
  if (!slip.Begin(downSeconds, eventId, relaxMuscles, slipPoseIndex)) return false;
  // Whoever was down already only gets a new time to lie, without another kick.
  if (wasDown) return true;
  slip.footKickSpeed_ = footKickSpeed;
  slip.KickFeet(footKickSpeed);
  slip.PushUpperBody(leanImpulse);
  return true;
}

void RagdollSlipReaction::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  walker_ = Owner().Get<RagdollWalker>();
  controller_ = bindable_ ? bindable_->controller : nullptr;
}

void RagdollSlipReaction::OnDisable() {
  // Otherwise the holds would outlast the component that made them.
  if (state_ != State::Up) Restore();
}

// ---- The fall ------------------------------------------------------------------------------------

bool RagdollSlipReaction::Begin(float downSeconds, int eventId, bool relaxMuscles, int slipPoseIndex) {
  // The same event can only lengthen the time: with 1.5 s left, a repeat of 1 s changes nothing. A
  // new event, or 0, sets it afresh, so 1.5 s left becomes 1 s.
  if (eventId != 0 && reacted_.Has(eventId)) {
    if (IsDown()) remaining_ = std::max(remaining_, downSeconds);
    return false;
  }
  if (eventId != 0) reacted_.Add(eventId);
  remaining_ = std::max(downSeconds, 0.1f);
  if (IsDown()) return true;

  state_ = State::Lying;
  // Set at the first fall only. Later events change remaining_, and that difference is what lets
  // TryToRise come into play.
  downSeconds_ = remaining_;
  sinceFall_ = 0;
  rising_ = false;
  fallGuard_ = SlipFallGuardFeature::IsActiveFor(this);
  const SceneObject* animated = controller_->TargetRoot();
  // Taken before the kick, so it is where he stood and not where he slides to.
  foothold_ = (animated ? *animated : Owner()).Position();
  HoldBody(false);
  if (relaxMuscles) {
    relaxed_ = true;
    controller_->Relax();
  }
  HoldWalker(slipPoseIndex);
  return true;
}

void RagdollSlipReaction::HoldBody(bool stands) {
  bindable_->Hold(*this, {.stands = stands, .struggles = true, .straightens = true});
}

void RagdollSlipReaction::HoldWalker(int slipPoseIndex) {
  // A negative index asks for no pose and is fine; one beyond the pool is reported, and he falls
  // without a pose.
  const bool hasPose = slipPoseIndex >= 0 && slipPoseIndex < walker_->PoseCount();
  walker_->Hold(*this, {.alert = hasPose, .pose = hasPose ? slipPoseIndex : -1});
  if (slipPoseIndex >= 0 && !hasPose)
    Log::Error(fmt::format("[RagdollSlipReaction] {}: slipPoseIndex={} が姿勢プール（{}件）に無い。棒立ちのまま転ぶ",
                           Owner().Name(), slipPoseIndex, walker_->PoseCount()),
               this);
}

// They shoot forward, so one falls on one's back. Without the shins they are too light for that: one only sits down.
void RagdollSlipReaction::KickFeet(float speed) const {
  const SceneObject* animated = controller_->TargetRoot();
  const Vec3 forward = Flat((animated ? *animated : Owner()).Forward());
  if (speed <= 0 || LengthSquared(forward) < 1e-4f) return;
  for (const RagdollPartId part :
       {RagdollPartId::LeftFoot, RagdollPartId::RightFoot, RagdollPartId::LeftLowerLeg, RagdollPartId::RightLowerLeg})
    Shove(*controller_->Part(part), Normalize(forward) * speed);
}

void RagdollSlipReaction::PushUpperBody(Vec3 velocity) const {
  for (const RagdollPartId part : {RagdollPartId::Head, RagdollPartId::Torso})
    Shove(*controller_->Part(part), Flat(velocity));
}

// ---- Down, and up again --------------------------------------------------------------------------

void RagdollSlipReaction::HoldDown() {
  if (!IsDown()) return;
  // Also brings somebody back from Falling, as only Lie heeds held_.
  state_ = State::Lying;
  held_ = true;
}

void RagdollSlipReaction::OnPhysicsStep() {
  if (state_ == State::Up) return;
  if (!bindable_ || !controller_ || !walker_) return Restore();
  switch (state_) {
    case State::Up:
      break;
    case State::Lying:
      return Lie(Time::Delta());
    case State::Falling:
      return Fall(Time::Delta());
    case State::StandingUp:
      return StandUp();
  }
}

// Whether somebody bound, or thrown meanwhile, can stand is up to others.
void RagdollSlipReaction::Lie(float dt) {
  // Comes before the check of held_, so that being bound or thrown ends even a fall that is held
  // down.
  if (bindable_->IsBound() || !bindable_->May(this).stands) return Restore();
  if (held_) return;
  remaining_ -= dt;
  if (remaining_ > 0) return TryToRise(dt);
  if (!fallGuard_) {
    if (!HasFallenOff() && !WasCarriedOff()) return BeginStandingUp();
    // Still dropping faster than 1 m/s, he stays in Lying and is looked at again on the next step.
    if (!IsFalling(Hips().Velocity().y)) StandUpThere();
    return;
  }
  state_ = State::Falling;
  fallHoldElapsed_ = settledElapsed_ = 0;
}

// Whoever lies longer than his fall asks for lies in what he has slipped on: up he gets, and away shoot his feet again.
void RagdollSlipReaction::TryToRise(float dt) {
  constexpr float riseSeconds = 0.7f;
  if (fallGuard_ || relaxed_ || footKickSpeed_ <= 0) return;
  sinceFall_ += dt;
  // With downSeconds_ at 1, he may stand from 1 s on, loses his feet again at 1.7 s, and the count
  // restarts.
  if (!rising_ && sinceFall_ >= downSeconds_) {
    rising_ = true;
    HoldBody(true);
  } else if (rising_ && sinceFall_ >= downSeconds_ + riseSeconds) {
    rising_ = false;
    sinceFall_ = 0;
    HoldBody(false);
    KickFeet(footKickSpeed_);
  }
}

RagdollSlipReaction::FallHoldStep RagdollSlipReaction::DecideFallHold(bool fallen, bool falling, float settledSeconds,
                                                                      float holdSeconds) {
  constexpr float longest = 3, settled = 0.4f;  // s
  // Once fallen off, he goes back after 0.4 s of rest, or after 3 s even if he still moves. If he
  // hasn't fallen off, he is held only while he drops, for 3 s at most.
  if (fallen)
    return settledSeconds >= settled || holdSeconds >= longest ? FallHoldStep::ReturnToFoothold : FallHoldStep::Hold;
  return falling && holdSeconds < longest ? FallHoldStep::Hold : FallHoldStep::StandUp;
}

const Rigidbody& RagdollSlipReaction::Hips() const { return *controller_->Part(RagdollPartId::Hips)->body; }

bool RagdollSlipReaction::HasFallenOff() const { return HasFallen(Hips().Position().y, foothold_.y); }

bool RagdollSlipReaction::WasCarriedOff() const {
  constexpr float slide = 1;  // m that one may slide by oneself
  return FlatDistance(Hips().Position(), foothold_) > slide;
}

// Whoever has come down from somewhere, or was dragged away, goes on from there.
void RagdollSlipReaction::StandUpThere() {
  SceneObject& animated = *controller_->TargetRoot();
  // The realignment comes first, since the floor then corrects only the height. If no floor is
  // measured, the realigned height stays.
  walker_->RealignAnimToBody();
  if (const auto floor = FloorProbe::TryMeasureFloorY(Hips().Position(), 1))
    animated.SetPosition(Flat(animated.Position()) + Up * *floor);
  foothold_ = animated.Position();
  BeginStandingUp();
}

void RagdollSlipReaction::Fall(float dt) {
  constexpr float settleSpeed = 0.4f;  // m/s
  // BeginStandingUp goes straight on to Restore for somebody bound.
  if (bindable_->IsBound()) return BeginStandingUp();
  const Vec3 velocity = Hips().Velocity();
  // Zero marks the first step of this hold, so each hold is counted once.
  if (fallHoldElapsed_ == 0) ++fallHoldCount_;
  fallHoldElapsed_ += dt;
  // Rest has to be unbroken: one step at 0.4 m/s or more starts it over.
  settledElapsed_ = Length(velocity) < settleSpeed ? settledElapsed_ + dt : 0;
  switch (DecideFallHold(HasFallenOff(), IsFalling(velocity.y), settledElapsed_, fallHoldElapsed_)) {
    case FallHoldStep::Hold:
      break;
    case FallHoldStep::StandUp:
      return BeginStandingUp();
    case FallHoldStep::ReturnToFoothold:
      // While he is caught the state stays Falling, and this is asked again on each step.
      if (!bindable_->IsCaught()) ReturnToFoothold();
  }
}

void RagdollSlipReaction::ReturnToFoothold() {
  // The animation has to be back on the foothold before the body is to follow it again.
  controller_->TargetRoot()->SetPosition(foothold_);
  controller_->TryEnterAnimDrivenMode();
  Restore();
  ++footholdReturnCount_;
}

void RagdollSlipReaction::BeginStandingUp() {
  if (bindable_->IsBound()) return Restore();
  state_ = State::StandingUp;
  remaining_ = 0;
  // Replaces the hold with the pose by a plain one, which lasts until Restore.
  walker_->Hold(*this);
  if (std::exchange(relaxed_, false)) controller_->Recover();
  bindable_->LetGo(*this);
}

// Their feet stay where they are until they stand.
void RagdollSlipReaction::StandUp() {
  // May needs no exception here, because BeginStandingUp has let go of the body.
  if (bindable_->IsBound() || !bindable_->May().stands || controller_->IsAnimDrivenPreBind()) return Restore();
  if (!fallGuard_ || !HasFallenOff()) return;
  // Slipped off the guarded footing while getting up, he waits for a landing once more. His
  // muscles were recovered before and aren't relaxed again.
  state_ = State::Falling;
  fallHoldElapsed_ = settledElapsed_ = 0;
  HoldBody(false);
}

// At once.
void RagdollSlipReaction::Restore() {
  state_ = State::Up;
  held_ = false;
  remaining_ = 0;
  if (walker_) walker_->LetGo(*this);
  if (!controller_ || !bindable_) return;
  // Asked before letting go. Somebody thrown has to stay limp, so his muscles aren't recovered;
  // somebody bound gets them back.
  const bool isThrown = !bindable_->IsBound() && !bindable_->May(this).stands;  // and limp for good
  if (std::exchange(relaxed_, false) && !isThrown) controller_->Recover();
  bindable_->LetGo(*this);
}

}  // namespace Doduva::Bola
