/*
 * Lets one bound person hop while they burn, by rewriting the velocities of their ragdoll parts.
 * Begin finds the bindable and the controller; from then on the base class decides when to launch,
 * cut a climb, slow down or finish, and calls the overrides here. Measure takes the hips to stand
 * for the whole body.
 */
#include "game/elements/fire/RagdollBurnBounceSequence.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

COMPONENT(RagdollBurnBounceSequence);

bool RagdollBurnBounceSequence::Begin(const Element& definition) {
  // Both are looked up before the base Begin, which leaves the Idle phase when it accepts: a body
  // without them must be turned away while nothing has started.
  bindable_ = Owner().Get<RagdollBindable>();
  controller_ = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  if (!bindable_ || !controller_) {
    Log::Warning(
        fmt::format(
            "[RagdollBurnBounceSequence] {}: RagdollBindable / ActiveRagdollController が無いのでシーケンスを中止する",
            Owner().Name()),
        this);
    return false;
  }
  if (!BurnBounceSequence::Begin(definition)) return false;
  // Asked for after the base has accepted, so a refused sequence leaves the ordinary pop at the
  // bind alone.
  bindable_->SuppressBindPopOnce();
  return true;
}

std::optional<BurnBounceSequence::Motion> RagdollBurnBounceSequence::Measure() const {
  const auto* hips = controller_ ? controller_->Part(ActiveRagdoll::RagdollPartId::Hips) : nullptr;
  if (!hips || !hips->body) return std::nullopt;
  return Motion{hips->body->Position(), hips->body->Velocity()};
}

template <class Change>
void RagdollBurnBounceSequence::ChangeVelocities(Change change) const {
  // Finishing slows the body down even when Measure found nothing, so a missing controller has to
  // be harmless here.
  if (!controller_) return;
  for (const ActiveRagdoll::RagdollPart& part : controller_->Parts())
    if (part.body && !part.body->IsKinematic()) part.body->SetVelocity(change(part.body->Velocity()));
}

void RagdollBurnBounceSequence::Launch(float upSpeed, Vec3 push) {
  constexpr float tumble = Pi / 2;  // rad/s
  bindable_->SuppressStandingSupport();
  ChangeVelocities([&](Vec3 velocity) { return Vec3(velocity.x, upSpeed, velocity.z) + push; });
  // The hips are used unchecked: the base launches in the same step in which Measure found them.
  // Half of Pi is a spin of about 90 degrees a second, around a random axis.
  controller_->Part(ActiveRagdoll::RagdollPartId::Hips)
      ->body->AddTorque(Random::OnUnitSphere() * tumble, Push::VelocityChange);
  face_.Show(Owner(), ExpressionType::Shocked, 0, false);
}

void RagdollBurnBounceSequence::StopRising() {
  // Parts that fall already keep their speed: 3 m/s upwards becomes 0, while -2 stays -2.
  ChangeVelocities([](Vec3 velocity) { return Vec3(velocity.x, std::min(velocity.y, 0.0f), velocity.z); });
}

void RagdollBurnBounceSequence::SlowDown(float keep) {
  ChangeVelocities([&](Vec3 velocity) { return Vec3(velocity.x * keep, velocity.y, velocity.z * keep); });
}

}  // namespace Doduva::Bola
