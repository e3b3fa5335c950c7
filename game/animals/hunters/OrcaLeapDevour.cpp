/*
 * Queues prey as it is bound and lets the whale leap through it, one at a time. Bind events lead
 * to OnPreyBound, which holds, floats or hops the prey and puts it in the queue with a ready time.
 * Without patrol, OnFrame takes the next one, and BeginLeap plans an arc that StepLeap follows by
 * game time, splashing, grabbing and ending on the way. In patrol, StepPatrol decides when to leap
 * and uses the same leap methods. The level gate stays shut while prey is queued, approached or
 * being fetched.
 */
#include "game/animals/hunters/OrcaLeapDevour.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/gimmicks/water/RagdollSurfaceFloat.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/things/BindableProp.h"

namespace Doduva {

COMPONENT(OrcaLeapDevour);

void OrcaLeapDevour::OnStart() {
  if (leaper) {
    animal_.Take(Owner());
    if (patrol)
      BeginPatrol();
    else if (hideWhenIdle)
      leaper->SetActive(false);
  }
  for (const auto& prey : preys)
    if (prey) Watch(*prey);
}

void OrcaLeapDevour::OnFrame() {
  // Before the leap, so that it aims at and swallows prey where it stands in this frame.
  StepHops();
  if (!leaper) {
    // With nobody to eat them, waiting prey would keep the gate shut.
    queue_ = {};
    return;
  }
  if (patrol) return StepPatrol(Time::Delta());
  if (!leap_)
    if (auto* prey = TakeNext()) BeginLeap(*prey);
  if (leap_) StepLeap();
}

bool OrcaLeapDevour::IsGateOpen() const {
  // With a sated animal to show, the gate also waits until the whale has sunk and the two have
  // been swapped.
  const bool isComingUp = sated && phase_ == SwimPhase::HideAfterLeap;
  return !leap_ && !isApproaching_ && !isComingUp && !landing_.IsRunning() && queue_.empty();
}

bool OrcaLeapDevour::SplashesFor(const Rigidbody& body) const {
  // The body may be a limb of the prey, so its parents are searched. Only prey from this
  // component's own list counts, and only once it is being swallowed.
  const auto* prey = body.Owner().InParents<BoundEnemyDevour>();
  return prey && prey->IsDevourStarted() && std::ranges::any_of(preys, [&](const auto& one) { return one == prey; });
}

// ---- Who is bound --------------------------------------------------------------------------------------

void OrcaLeapDevour::Watch(BoundEnemyDevour& prey) {
  auto* target = prey.Owner().Get<Bola::IBindable>();
  // Without the bind event it would never be queued.
  if (!target)
    return Log::Error("[OrcaLeapDevour] " + prey.Owner().Name() + ": IBindable が無く縛られたことが分からない", this);
  target->BoundEvent().Add(this, [this, &prey] { OnPreyBound(prey); });
  auto* prop = prey.Owner().Get<Bola::BindableProp>();
  if (prop && detachPreyOnHit) prop->BindStartedEvent.Add(this, [this, &prey] { HoldWhereHit(prey); });
}

void OrcaLeapDevour::HoldWhereHit(BoundEnemyDevour& prey) {
  // Both the start of the bind and its completion lead here; only the first call has an effect.
  if (!held_.insert(&prey).second) return;
  // Under this owner it no longer moves with what it hung on, and as a kinematic body it doesn't
  // fall.
  prey.Owner().SetParent(&Owner());
  if (auto* body = prey.Owner().Get<Rigidbody>()) body->SetKinematic(true);
}

void OrcaLeapDevour::OnPreyBound(BoundEnemyDevour& prey) {
  // Whoever is bound again, or is being eaten already, isn't queued a second time.
  if (prey.IsDevourStarted() || !taken_.insert(&prey).second) return;
  if (detachPreyOnHit && prey.Owner().Get<Bola::BindableProp>()) HoldWhereHit(prey);
  if (floatBoundPrey && !IsBeachPrey(prey)) FloatOnSurface(prey);
  // Only held things hop, since StepHops sets their position outright.
  if (held_.contains(&prey) && preyHopHeight > 0) {
    const Vec3 from = prey.Owner().Position();
    hops_.push_back({&prey, from, from + Up * preyHopHeight, Time::Now()});
  }
  // The same delay for all keeps the queue in order of ready time, so TakeNext need only look at
  // its front.
  queue_.push({&prey, Time::Now() + std::max(leapDelaySeconds, 0.0f)});
}

void OrcaLeapDevour::FloatOnSurface(BoundEnemyDevour& prey) const {
  auto* person = prey.Owner().Get<Bola::RagdollBindable>();
  // He floats only if he could be dropped as a ragdoll; otherwise he stays as he is.
  if (!person || !GimmickRagdoll::Drop(person)) return;
  auto& floating = person->Owner().GetOrAdd<RagdollSurfaceFloat>();
  floating.Configure(waterSurfaceY, shoreNormal, shoreDistance);
  floating.Begin();
}

void OrcaLeapDevour::StepHops() {
  std::erase_if(hops_, [this](const Hop& hop) {
    // Once it is being swallowed, the hop would pull it back out of the mouth.
    if (!hop.prey || hop.prey->IsDevourStarted()) return true;
    const float left = 1 - Clamp01((Time::Now() - hop.startTime) / std::max(preyHopSeconds, 0.01f));
    // The square makes it rise fast and slow down at the top: after half the time a quarter of the
    // way is left, so 0.375 of 0.5 m is done.
    hop.prey->Owner().SetPosition(Lerp(hop.to, hop.from, left * left));
    return left <= 0;
  });
}

BoundEnemyDevour* OrcaLeapDevour::TakeNext() {
  while (!queue_.empty() && Time::Now() >= queue_.front().readyTime) {
    BoundEnemyDevour* prey = queue_.front().prey.get();
    queue_.pop();
    if (prey && !prey->IsDevourStarted()) return prey;  // others of his bundle went with the first
  }
  return nullptr;
}

// ---- Leaps -----------------------------------------------------------------------------------------------

Vec3 OrcaLeapDevour::CatchPoint(const BoundEnemyDevour& prey) const {
  const auto hop = std::ranges::find_if(hops_, [&](const Hop& one) { return one.prey == &prey; });
  // Aims at where the middle will be when the hop is over, by adding what is left of it: 0.125 m
  // if 0.375 of 0.5 m is done.
  return OrcaBeachLanding::MiddleOf(prey) + (hop == hops_.end() ? Zero : hop->to - prey.Owner().Position());
}

Vec3 OrcaLeapDevour::LeapWay() const {
  // A direction that is unset or points straight up gives no way along the ground.
  if (LengthSquared(Flat(leapDirection)) > 1e-6f) return leapDirection;
  const Camera* camera = Camera::Main();
  return camera ? camera->Owner().Right() : Right;
}

LeapArc::Grab OrcaLeapDevour::PlanLeap(const BoundEnemyDevour& prey) const {
  const Vec3 point = CatchPoint(prey);
  if (patrol) {
    // The arc must rise above its prey: with the water at 0 and an apex height of 1.3, prey at 1.5
    // m raises the apex to 1.7.
    const float apex = std::max(waterSurfaceY + apexHeight, point.y + 0.2f);
    return LeapArc::Through(animal_.mouth, point, apex, approachSeconds, leapSpan / 2, leapSeconds / 2,
                            animal_.Heading());
  }
  const LeapArc arc = entryPoint ? LeapArc::FromEntry(point, entryPoint->Position(), BaseY(), waterSurfaceY,
                                                      approachSeconds, leapSpan / 2, leapSeconds / 2)
                                 : LeapArc::Symmetric(point, LeapWay(), BaseY(), leapSpan, leapSeconds);
  return {arc, arc.tIn};
}

void OrcaLeapDevour::BeginLeap(BoundEnemyDevour& prey) {
  const auto [arc, grabTime] = PlanLeap(prey);
  leap_ = {&prey, arc, Time::Now(), grabTime, animal_.Facing()};
  leaper->SetActive(true);
  animal_.Play(leapAnimState);
  // Puts it on the arc at once; in patrol StepLeap first runs in the next frame.
  MoveAlong(*leap_, 0);
}

void OrcaLeapDevour::MoveAlong(const Leap& leap, float s) {
  constexpr float turnSeconds = 0.12f;  // from how it swam
  // Kept for SwimOnAfterLeap, which swims on at this velocity.
  leapVelocity_ = leap.arc.MouthVelocity(s);
  animal_.mouth = leap.arc.MouthPoint(s);
  const Quat along = LengthSquared(leapVelocity_) > 1e-6f ? LookRotation(leapVelocity_) : animal_.Facing();
  // In patrol it was in sight already, so it turns from its swimming pose instead of snapping to
  // the arc.
  animal_.Pose(patrol ? Slerp(leap.startFacing, along, s / turnSeconds) : along);
}

float OrcaLeapDevour::LeapEnd(const LeapArc& arc) const {
  // Without patrol it stays active below for a while before it is hidden. In patrol the leap ends
  // as it dives in, and swimming takes over from there.
  if (!patrol) return arc.Duration() + std::max(sinkSeconds, 0.0f);
  const auto crossing = arc.WaterCrossing(waterSurfaceY);
  return crossing ? crossing->in : arc.Duration();
}

void OrcaLeapDevour::StepLeap() {
  const float s = Time::Now() - leap_->startTime;
  MoveAlong(*leap_, s);
  if (const auto crossing = leap_->arc.WaterCrossing(waterSurfaceY)) {
    // The time is tested first, so the flag is set only when the crossing is due. The splash comes
    // at the crossing itself, as a long frame may have carried the mouth past it.
    if (s >= crossing->out && !std::exchange(leap_->splashedOut, true))
      animal_.Splash(leap_->arc.MouthPoint(crossing->out));
    if (s >= crossing->in && !std::exchange(leap_->splashedIn, true))
      animal_.Splash(leap_->arc.MouthPoint(crossing->in));
  }
  // Before the test for the end, so that a frame that skips the rest of the arc still grabs the
  // prey.
  Grab(*leap_, s);
  if (s < LeapEnd(leap_->arc)) return;
  if (!patrol && hideWhenIdle) leaper->SetActive(false);
  leap_.reset();
}

void OrcaLeapDevour::Grab(const Leap& leap, float s) {
  if (!leap.prey) return;
  if (leap.prey->IsDevourStarted()) return leap.prey->UpdateDevourPoint(animal_.mouth);
  if (s < leap.grabTime) return;
  // Floating has to stop first, or it would go on moving the body that the mouth draws in.
  if (auto* floating = leap.prey->Owner().Get<RagdollSurfaceFloat>()) floating->Stop();
  leap.prey->BeginDevour(animal_.mouth, swallowSeconds);
}

}  // namespace Doduva
