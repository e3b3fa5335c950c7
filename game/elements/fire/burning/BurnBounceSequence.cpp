/*
 * Takes a burning body through a row of hops, from Idle to Airborne to Done, with no way back.
 * Begin checks the element and arms the launch; OnPhysicsStep then measures the body, launches it,
 * watches it climb and fall, and passes it to Land, which hops again or finishes. Derived classes
 * do the measuring and moving.
 */
#include "game/elements/fire/burning/BurnBounceSequence.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/burning/BurnBounceSequenceMath.h"
#include "game/people/bound/BoundHop.h"

namespace Doduva::Bola {

using Math = BurnBounceSequenceMath;

const char* BurnBounceSequence::PhaseName() const {
  // Indexed by the number of the phase, so the order must match the enum.
  constexpr std::array names{"Idle", "Airborne", "Done"};
  return names[static_cast<std::size_t>(phase_)];
}

bool BurnBounceSequence::Begin(const Element& element) {
  if (!element || phase_ != Phase::Idle) return false;
  // A refusal leaves the phase Idle, so a later element can still begin.
  if (element->burn.burnDuration <= 0 || element->burn.burnBounceUpSpeed < element->burn.burnBounceMinSpeed)
    return false;
  element_ = element;
  launchPending_ = true;
  phase_ = Phase::Airborne;
  return true;
}

void BurnBounceSequence::OnPhysicsStep() {
  constexpr float grace = 6, timeout = 4;           // s
  constexpr float fallSpeed = 1, landSpeed = 0.5f;  // m/s
  const float dt = Time::Delta();
  // Ticked before the phase check, so the ground fires go on after the last hop.
  groundFires_.Tick(dt);
  if (phase_ != Phase::Airborne) return;
  const std::optional<Motion> motion = Measure();
  if (!motion) return Finish();
  // The first launch waits for a measured motion, and its step doesn't count as time in the air.
  if (std::exchange(launchPending_, false)) return Hop(*motion);

  bounceElapsed_ += dt;
  totalElapsed_ += dt;
  // Ends a sequence that never settles: with a burn of 5 s, after 11 s.
  if (Math::SequenceExpired(totalElapsed_, element_->burn.burnDuration, grace)) return Finish();
  const float risen = motion->center.y - startY_, upSpeed = motion->velocity.y;
  maxRisen_ = std::max(maxRisen_, risen);
  // Remembered, because the top of a hop is as slow as a landing.
  fell_ = fell_ || upSpeed < -fallSpeed;
  if (Math::ShouldCutAscent(risen, apexLimit_, upSpeed)) StopRising();
  if (Math::HasBounceLanded(fell_, upSpeed, landSpeed, bounceElapsed_, timeout)) Land(*motion);
}

void BurnBounceSequence::Hop(const Motion& motion) {
  Launch(Math::DecayedSpeed(element_->burn.burnBounceUpSpeed, bounceIndex_, element_->burn.burnBounceDecay),
         PushInward(motion));
  startY_ = motion.center.y;
  apexLimit_ =
      Math::DecayedApexHeight(element_->burn.burnBounceApexHeight, bounceIndex_, element_->burn.burnBounceDecay);
  fell_ = false;
  bounceElapsed_ = 0;
}

// Nobody hops out of the picture.
Vec3 BurnBounceSequence::PushInward(const Motion& motion) {
  constexpr float perSecond = 0.3f;
  const Vec3 way = BoundHop::WayToMiddle(motion.center), inward = DirectionOr(way, Zero);
  // Cancels motion away from the middle, then adds some towards it. With a way of 2 m and 1 m/s
  // against it, the push is 0.6 + 1 = 1.6 m/s, which leaves 0.6 m/s inwards.
  return way * perSecond - inward * std::min(Dot(motion.velocity, inward), 0.0f);
}

void BurnBounceSequence::Land(const Motion& motion) {
  SlowDown(0.5f);
  groundFires_.TryPlace(element_, motion.center);
  const float next =
      Math::DecayedSpeed(element_->burn.burnBounceUpSpeed, bounceIndex_ + 1, element_->burn.burnBounceDecay);
  // Judged with the speed of the next hop before the index grows, so BounceCount leaves out a hop
  // that was refused.
  if (!Math::ShouldRelaunch(totalElapsed_, element_->burn.burnDuration, next, element_->burn.burnBounceMinSpeed))
    return Finish();
  ++bounceIndex_;
  Hop(motion);
}

// Also reached when Measure finds nothing, so SlowDown and OnDone must cope with a missing body.
void BurnBounceSequence::Finish() {
  phase_ = Phase::Done;
  SlowDown(0.2f);
  OnDone();
}

}  // namespace Doduva::Bola
