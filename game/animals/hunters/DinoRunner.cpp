/*
 * Moves a dinosaur through phases: each physics step adds to the phase timer, then the current
 * phase steers or brakes the body. A meal leads from circling to the approach, to eating and back
 * to circling, while a roar ends in Done. A bound region or ice drops the prey, raises the
 * incapacitated event once and leads to phases from which it never circles again. Frozen outranks
 * the rest: neither physics steps nor later bindings have an effect in it.
 */
#include "game/animals/hunters/DinoRunner.h"

#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva {

COMPONENT(DinoRunner);

using Bola::BindableCurveRegion;

void DinoRunner::OnCreate() {
  motion_.Take(Owner().Get<Rigidbody>());
  animator_ = Owner().InChildren<Animator>(Search::IncludeInactive);
  // Gathered once, inactive ones included, so a region switched on later is heard too.
  for (auto* region : Owner().AllInChildren<BindableCurveRegion>(Search::IncludeInactive))
    regions_.emplace_back(region);
}

void DinoRunner::OnEnable() {
  for (const auto& region : regions_)
    if (region) region->RegionBoundEvent.Add(this, &DinoRunner::HandleRegionBound);
}

void DinoRunner::OnDisable() {
  for (const auto& region : regions_)
    if (region) region->RegionBoundEvent.Remove(this);
}

void DinoRunner::OnStart() { Set(IsRunningParam, true); }

void DinoRunner::Set(const char* parameter, bool value) const {
  if (animator_) animator_->SetBool(parameter, value);
}

void DinoRunner::Enter(DinoPhase phase) {
  // The timer restarts with the phase, so every duration counts from the phase's own beginning.
  phase_ = phase;
  phaseTimer_ = 0;
}

float DinoRunner::AngularSpeedRad() const {
  // Speed over radius: 2.2 m/s on a radius of 4 m gives 0.55 rad/s. The floor of 0.1 m prevents a
  // division by zero.
  return phase_ == DinoPhase::Circling ? motion_.Speed() / std::max(circleRadius, 0.1f) : 0;
}

void DinoRunner::OnPhysicsStep() {
  if (IsFrozen()) return;
  phaseTimer_ += Time::Step();
  switch (phase_) {
    case DinoPhase::Circling:
      return motion_.RunRound(runSpeed, runSpeed, acceleration);
    case DinoPhase::ApproachEat:
      return Approach();
    case DinoPhase::Eating:
      return Eat();
    case DinoPhase::Victory:
      motion_.Brake(hardStopDecel);
      if (phaseTimer_ < roarSeconds) return;
      Set(IsRoaringParam, false);
      // Done brakes with this value, so it must be set before the phase changes.
      currentDecel_ = hardStopDecel;
      return Enter(DinoPhase::Done);
    case DinoPhase::LegsFall:
      motion_.Brake(fallDecel);
      motion_.Fall(phaseTimer_);
      if (phaseTimer_ >= legsFallShowSeconds) Enter(DinoPhase::Done);
      return;
    // HardStopStruggle and Done end up here. The struggle goes on in Done, since its flag stays
    // set; the time limit changes only the phase.
    default:
      motion_.Brake(currentDecel_);
      if (struggling_) motion_.Struggle();
      if (phase_ == DinoPhase::HardStopStruggle && phaseTimer_ >= struggleShowSeconds) Enter(DinoPhase::Done);
  }
}

// ---- Meals -----------------------------------------------------------------------------------------------

bool DinoRunner::ShouldBeginEating(float horizontalDistance, float standDistance, float elapsed, float timeoutSeconds) {
  // With the defaults it eats at 1.6 m, or from 3 m away once 2.5 s have passed.
  return horizontalDistance <= standDistance || (timeoutSeconds > 0 && elapsed >= timeoutSeconds);
}

bool DinoRunner::RequestEat(BoundEnemyDevour* target, SceneObject* preyAnchorBone) {
  if (incapacitated_ || phase_ != DinoPhase::Circling || !target || !preyAnchorBone) return false;
  prey_ = target;
  preyAnchor_ = preyAnchorBone;
  // Let go only now, not at the end of a meal, so the former prey follows the jaw until the next
  // request.
  mouthful_ = nullptr;
  Enter(DinoPhase::ApproachEat);
  return true;
}

void DinoRunner::AbandonPrey() {
  // Whoever is already in its mouth stays there. If this happens during a meal, the meal runs its
  // full time and EatFinished gets null.
  prey_ = nullptr;
  preyAnchor_ = nullptr;
}

void DinoRunner::Approach() {
  if (!prey_ || !preyAnchor_) {
    AbandonPrey();
    // Back to the circle without EatFinished. The running flag was never cleared on the way, so it
    // needs no reset.
    return Enter(DinoPhase::Circling);
  }
  const Vec3 prey = preyAnchor_->Position();
  // Level distance only: a bone high above the ground must not keep it from arriving.
  const float distance = Length(Flat(prey - Owner().Position()));
  if (ShouldBeginEating(distance, eatStandDistance, phaseTimer_, approachTimeoutSeconds)) return BeginEating();
  motion_.RunTo(prey, approachSpeed, acceleration);
}

void DinoRunner::BeginEating() {
  Set(IsRunningParam, false);
  Set(IsEatingParam, true);
  Enter(DinoPhase::Eating);
  EatStarted(prey_.get());
}

void DinoRunner::Eat() {
  motion_.Brake(eatDecel);
  if (preyAnchor_ && !mouthful_) motion_.TurnTo(preyAnchor_->Position() - Owner().Position());
  // The empty mouth makes this happen once per meal. With the defaults it bites at 0.9 s and
  // stands until 2.2 s.
  if (prey_ && !mouthful_ && phaseTimer_ >= devourDelaySeconds) {
    mouthful_ = prey_;
    prey_->BeginDevour(JawPoint(), devourShrinkSeconds);
  }
  if (phaseTimer_ >= eatSeconds) FinishEating();
}

void DinoRunner::FinishEating() {
  // Kept before the prey is cleared, for the event. That is raised last, so a listener finds it
  // circling and may ask for the next meal at once.
  const Ref<BoundEnemyDevour> eaten = prey_;
  AbandonPrey();
  Set(IsEatingParam, false);
  Set(IsRunningParam, true);
  Enter(DinoPhase::Circling);
  EatFinished(eaten.get());
}

bool DinoRunner::ForceFinishEat() {
  // On the approach too this raises EatFinished, though EatStarted never came.
  if (phase_ != DinoPhase::ApproachEat && phase_ != DinoPhase::Eating) return false;
  FinishEating();
  return true;
}

bool DinoRunner::CelebrateVictory() {
  if (incapacitated_ || phase_ != DinoPhase::Circling) return false;
  Set(IsRunningParam, false);
  Set(IsRoaringParam, true);
  Enter(DinoPhase::Victory);
  return true;
}

Vec3 DinoRunner::JawPoint() const {
  constexpr float reach = 0.8f, height = 1.2f;  // share of the distance at which it stands; m
  if (jawBone) return jawBone->Position();
  // With the default stand distance, 1.28 m ahead and 1.2 m up.
  return Owner().Position() + Owner().Forward() * (eatStandDistance * reach) + Up * height;
}

void DinoRunner::OnFrame() {
  if (mouthful_) mouthful_->UpdateDevourPoint(JawPoint());
}

// ---- Bound and frozen ------------------------------------------------------------------------------------

void DinoRunner::HandleRegionBound(BindableCurveRegion& region) {
  if (IsFrozen()) return;
  AbandonPrey();
  // Legs also fell it out of a struggle, which then ends. Once it has fallen, later regions change
  // nothing here. Another region during the struggle is passed over, so the timer isn't restarted.
  if (!hasFallen_ && region.Kind() == Bola::BindRegionKind::Legs) {
    hasFallen_ = true;
    struggling_ = false;
    for (const char* parameter : {IsRunningParam, IsEatingParam, IsRoaringParam, IsAttackingParam})
      Set(parameter, false);
    Set(IsDeadParam, true);
    currentDecel_ = fallDecel;
    motion_.BeginFall(region);
    Enter(DinoPhase::LegsFall);
  } else if (!hasFallen_ && phase_ != DinoPhase::HardStopStruggle) {
    struggling_ = true;
    for (const char* parameter : {IsRunningParam, IsEatingParam, IsRoaringParam}) Set(parameter, false);
    Set(IsAttackingParam, true);
    currentDecel_ = hardStopDecel;
    Enter(DinoPhase::HardStopStruggle);
  }
  Incapacitate();
}

void DinoRunner::OnPropFrozen(const std::shared_ptr<Bola::BolaElementDefinition>&) {
  if (IsFrozen()) return;
  Enter(DinoPhase::Frozen);
  AbandonPrey();
  Incapacitate();
}

void DinoRunner::Incapacitate() {
  // The flag is set before the event is raised, so a listener that reads it, or causes a second
  // call, finds it true.
  if (!std::exchange(incapacitated_, true)) IncapacitatedEvent();
}

}  // namespace Doduva
