/*
 * Gives a bound spectator a wild reaction in one of two ways, chosen by armB. Init puts the
 * flight's numbers in place and waits for the binding, which starts the phases. One way goes
 * straight to Settled, struggling and sliding; the other goes through Airborne and Kicking first.
 * The physics steps drive the phases and hold him near the place where he was bound, until he is
 * released or his body no longer moves freely.
 */
#include "game/people/kinds/BoxingCrowdThrash.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/kinds/TravelLimit.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollPartId;

ASSET(BoxingCrowdThrashTuning);
COMPONENT(BoxingCrowdThrash);

void BoxingCrowdThrash::ApplyIfOn(RagdollBindable& person) {
  if (!Who.Have(person) || !ResolveOn(&person)) return;
  // Without the asset nothing is added, and he keeps his ordinary reaction.
  if (auto tuning = Assets::Load<BoxingCrowdThrashTuning>("BoxingCrowdThrashTuning"))
    person.Owner().GetOrAdd<BoxingCrowdThrash>().Init(person, std::move(tuning));
}

void BoxingCrowdThrash::Init(RagdollBindable& owner, std::shared_ptr<const BoxingCrowdThrashTuning> config) {
  person_ = &owner;
  tuning_ = std::move(config);
  const auto& t = *tuning_;
  // Set now and not in HandleBound, so that the numbers are there before he is bound.
  if (t.armB)
    owner.OverrideBlowAway(t.bHorizSpeed, t.bUpSpeed, t.bTumbleDeg, t.bTumbleRandomDeg, t.dirRandomDeg);
  else
    owner.OverrideBlowAway(t.aHorizSpeed, t.aUpSpeed, t.aTumbleDeg, t.aTumbleRandomDeg, t.dirRandomDeg);
  owner.BoundEvent().Add(this, [this](IBindable&) { HandleBound(); });
}

void BoxingCrowdThrash::HandleBound() {
  // Only the first binding counts; another would restart the phases and move the place he is held
  // to.
  if (phase_ != Phase::Idle) return;
  boundAt_ = GimmickRagdoll::BodyPoint(person_.get());
  if (tuning_->armB) {
    phase_ = Phase::Airborne;
    rollSign_ = Random::Value() < 0.5f ? -1.0f : 1.0f;
    return;
  }
  phase_ = Phase::Settled;
  person_->OverrideStruggle(tuning_->aStruggleHeadDeg, tuning_->aStruggleLegDeg, tuning_->aStruggleHz);
  Slide();
}

// Standing sets the friction of the feet.
void BoxingCrowdThrash::Slide() {
  if (!person_->controller) return;
  auto slippery = std::make_shared<PhysicsMaterial>();
  slippery->friction = slippery->staticFriction = tuning_->aBodyFriction;
  // The lower friction of the two surfaces counts: 0.15 on a floor of 0.6 gives 0.15.
  slippery->frictionCombine = Combine::Minimum;
  for (const auto& part : person_->controller->Parts()) {
    if (!part.body || part.id == RagdollPartId::LeftFoot || part.id == RagdollPartId::RightFoot) continue;
    for (Collider* collider : part.body->Owner().GetAll<Collider>())
      if (!collider->IsTrigger()) collider->SetMaterial(slippery);
  }
}

void BoxingCrowdThrash::OnPhysicsStep() {
  if (phase_ == Phase::Idle || stopped_) return;
  const Rigidbody* hips = GimmickRagdoll::HipsOf(person_.get());
  // Once set this stays, so a body that is freed again later is not thrown about anew.
  stopped_ = !hips || hips->IsKinematic() || !person_->IsActiveAndEnabled() || person_->BindReleased();
  if (stopped_) return;
  // Ahead of the phases, since it must go on in Settled too.
  TravelLimit::Step(*person_, boundAt_, tuning_->maxTravel, tuning_->travelStopRate);

  elapsed_ += Time::Delta();
  if (phase_ == Phase::Airborne) return StepLanding(*hips);
  if (phase_ != Phase::Kicking || elapsed_ < nextKickAt_) return;
  const auto& t = *tuning_;
  Leap(Lerp(t.bKickUpFirst, t.bKickUpLast, KickFraction(kicks_, t.bKickCount)), t.bKickRollDeg, false);
  // Counted after the leap, so that the first leap has fraction 0. The interval below then belongs
  // to the kick still to come.
  if (++kicks_ >= t.bKickCount) phase_ = Phase::Settled;
  // Added to the planned time and not to elapsed_, so a late step doesn't shift the rhythm. With
  // six kicks from 0.4 s to 1 s, the first comes at 0.4 s and the second 0.52 s later, at 0.92 s.
  nextKickAt_ += KickInterval(kicks_, t.bKickCount, t.bKickIntervalFirst, t.bKickIntervalLast);
}

void BoxingCrowdThrash::StepLanding(const Rigidbody& hips) {
  const float upSpeed = hips.Velocity().y;
  // Remembered, because at the moment of landing the speed is near zero again, just as at the top
  // of the flight.
  falling_ = falling_ || upSpeed < -1;
  if (!IsLanded(falling_, upSpeed, elapsed_, tuning_->bLandWaitMax)) return;
  Leap(tuning_->bLandBounceUp, tuning_->bLandBounceRollDeg, true);
  // The kicks are timed from the landing, not from the binding.
  elapsed_ = 0;
  nextKickAt_ = tuning_->bKickIntervalFirst;
  phase_ = tuning_->bKickCount < 1 ? Phase::Settled : Phase::Kicking;
}

// Up, rolling about its own length; the rest of the body is drawn along unless all of it leaps.
void BoxingCrowdThrash::Leap(float upSpeed, float rollDeg, bool wholeBody) {
  const auto leaps = [&](RagdollPartId id) {
    return wholeBody || id == RagdollPartId::Hips || id == RagdollPartId::Torso || id == RagdollPartId::LeftUpperLeg ||
           id == RagdollPartId::RightUpperLeg;
  };
  const float keep = tuning_->bKickHorizKeep;
  // The leap is added to the vertical speed, while the speed along the ground is cut for the whole
  // body, even for parts that don't leap.
  for (const auto& part : person_->controller->Parts())
    if (part.body && !part.body->IsKinematic())
      part.body->SetVelocity(part.body->Velocity() * Vec3(keep, 1, keep) + Up * (leaps(part.id) ? upSpeed : 0));
  // Turned over at each leap, the landing's bounce included, so that he rolls to alternate sides.
  rollSign_ = -rollSign_;
  Rigidbody* hips = GimmickRagdoll::HipsOf(person_.get());
  if (rollDeg > 0) hips->AddTorque(hips->Rotation() * Right * (rollSign_ * rollDeg * DegToRad), Push::VelocityChange);
}

// ---- Rules by themselves -------------------------------------------------------------------------

float BoxingCrowdThrash::KickFraction(int kick, int count) {
  // A single kick counts as the first, which also avoids dividing by zero.
  return count < 2 ? 0 : Clamp01(static_cast<float>(kick) / static_cast<float>(count - 1));
}

bool BoxingCrowdThrash::IsLanded(bool wasFalling, float upSpeed, float elapsed, float waitMax) {
  constexpr float grace = 0.1f, atRest = -0.2f;  // s, m/s
  // After a fall at -3 m/s, a speed of -0.1 counts as landed. The wait's end counts whatever the
  // speed, so somebody caught in the air still goes on.
  return elapsed >= waitMax || (elapsed >= grace && wasFalling && upSpeed > atRest);
}

}  // namespace Doduva::Bola
