/*
 * Spins a person about the vertical and lets the spin run down evenly to nothing. Begin sets the
 * clock back and gives the first push; each physics step then steers the spin toward
 * SpinDownTarget and brakes horizontal drift. The component destroys itself when the time is up,
 * or earlier if the person is bound.
 */
#include "game/elements/water/puddles/PuddleTripSpin.h"

#include "engine/core/Time.h"
#include "game/elements/water/jet/AngularLimitRaise.h"
#include "game/elements/water/jet/BodyMotion.h"
#include "game/elements/water/rampage/WaterRampageArmBProfile.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(PuddleTripSpin);

void PuddleTripSpin::Begin(float omega, std::shared_ptr<const WaterRampageArmBProfile> profile) {
  omega_ = omega;
  profile_ = std::move(profile);
  elapsed_ = 0;
  auto* person = Owner().Get<RagdollBindable>();
  const auto motion = person ? BodyMotion::Of(*person) : std::nullopt;
  if (!motion) return;
  AngularLimitRaise::Hold(*person, profile_->tripMaxAngularVelocity, profile_->tripSpinDownSeconds);
  // Handing over the difference sets the spin to omega_ instead of adding to it: at 2 rad/s with
  // 12 wanted, it adds 10.
  person->ApplyClusterRigidField(Zero, Up * (omega_ - motion->spin.y), motion->center);
}

void PuddleTripSpin::OnPhysicsStep() {
  elapsed_ += Time::Delta();
  auto* person = Owner().Get<RagdollBindable>();
  if (!profile_ || !person || person->IsBound() || elapsed_ >= profile_->tripSpinDownSeconds) return Destroy(this);
  const auto motion = BodyMotion::Of(*person);
  if (!motion) return;
  const float most = std::max(profile_->tripSpinMaxStep, 0.0f);
  const float target = SpinDownTarget(omega_, elapsed_, profile_->tripSpinDownSeconds);
  // The cap on each correction lets a knock disturb the spin for a while; a tripSpinMaxStep of 0
  // or less corrects nothing.
  person->ApplyClusterRigidField(Zero, Up * Clamp(target - motion->spin.y, -most, most), motion->center);
  person->AddClusterAcceleration(Flat(motion->velocity) * -std::max(profile_->tripDriftDamping, 0.0f));
}

}  // namespace Doduva::Bola
