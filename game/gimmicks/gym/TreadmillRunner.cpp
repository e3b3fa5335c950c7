/*
 * Ties a runner to his belt: his pace follows its power, and the belt follows his animation. He is
 * launched some time after being bound, or at once through LaunchNow, and both ways meet in
 * Launch, which works only once. From then on the physics step brakes him until he has lain still
 * for a while or time runs out. A runner bound into a cluster flies with it only if
 * launchInCluster is set.
 */
#include "game/gimmicks/gym/TreadmillRunner.h"

#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva {

COMPONENT(TreadmillRunner);

using ActiveRagdoll::RagdollWalker;
using Bola::RagdollBindable;

void TreadmillRunner::OnStart() {
  auto* person = Owner().Get<RagdollBindable>();
  if (!belt || !person || !person->controller)
    return Log::Error(
        fmt::format("[TreadmillRunner] {}: belt が未配線。ベルトとの同期も吹っ飛びも起きない", Owner().Name()), this);
  person->SuppressBindPopOnce();
  person->BoundEvent().Add(this, &TreadmillRunner::HandleBound);
  belt->PowerScaleChanged.Add(this, &TreadmillRunner::ApplyCadence);
  // The event comes only with a change, so the present factor has to be taken over once here.
  ApplyCadence();
  if (auto* animator = person->controller->TargetRoot()->InChildren<Animator>()) {
    animator->Restart(Random::Range(0.0f, 1.0f));  // or all of them would run in step
    belt->SetRider(animator);
  }
}

void TreadmillRunner::ApplyCadence() {
  if (auto* walker = Owner().Get<RagdollWalker>())
    walker->Hold(*this, {.lock = false, .speed = belt->EffectiveSpeedMultiplier()});
}

// ---- Off ---------------------------------------------------------------------------------------------------

Vec3 TreadmillRunner::LaunchDirection(Vec3 back, Vec3 from, const SceneObject* camera) {
  const Vec3 behind = DirectionOr(Flat(back), Vec3(0, 0, -1));
  const Vec3 toCamera = camera ? DirectionOr(Flat(camera->Position() - from), behind) : behind;
  // The camera is aimed at only if it lies within 90 degrees of the way back; else he would fly
  // forward over the treadmill.
  return Dot(toCamera, behind) > 0 ? toCamera : behind;
}

float TreadmillRunner::ResolveLaunchSpeed(float beltSpeed, float factor, float least, float most, float powerScale) {
  const float power = TreadmillBelt::ClampPowerScale(powerScale);
  // Power moves the limits too, or a faster belt would soon gain nothing: limits of 2 and 4 at a
  // power of 1.5 become 3 and 6.
  return Clamp(beltSpeed * factor, power * least, power * most);
}

Vec3 TreadmillRunner::LaunchVelocity() const {
  const Camera* camera = launchAim == TreadmillLaunchAim::TowardCamera ? Camera::Main() : nullptr;
  const Vec3 way = LaunchDirection(-Owner().Forward(), Owner().Position(), camera ? &camera->Owner() : nullptr);
  return way * ResolveLaunchSpeed(belt->CurrentSpeed(), launchSpeedFactor, minLaunchSpeed, maxLaunchSpeed,
                                  belt->PowerScale()) +
         Up * launchUpSpeed;
}

void TreadmillRunner::HandleBound() {
  if (launchInCluster || !Bola::BindClusterRegistry::TryGetBoundCluster(Owner().Get<RagdollBindable>())) {
    After(launchDelay, [this] { Launch(); });
    return;
  }
  phase_ = Phase::Done;
  Log::Info(fmt::format("[TreadmillRunner] {}: 束拘束のため吹っ飛ばしをスキップ", Owner().Name()), this);
}

bool TreadmillRunner::LaunchNow() {
  const auto* person = Owner().Get<RagdollBindable>();
  if (launched_ || !belt || !person || person->IsBound()) return false;
  Launch();
  // The launch can fail while a rope still winds round him, so the flag gives the answer.
  return launched_;
}

void TreadmillRunner::Launch() {
  if (launched_) return;
  auto* person = Owner().Get<RagdollBindable>();
  Vec3 velocity = LaunchVelocity();
  bundle_ = Bola::BindClusterRegistry::TryGetBoundCluster(person);
  // Only the level part is scaled; the upward speed stays.
  if (bundle_) velocity = Flat(velocity) * clusterLaunchScale + Up * velocity.y;
  const GimmickRagdoll::Outcome outcome = GimmickRagdoll::Launch(person, velocity, 0, {.bound = false});
  if (!outcome) return;  // a rope still winds round him
  launched_ = true;
  phase_ = Phase::Flying;
  // Told before the rider is taken off, as the belt's speed in the log still follows his feet.
  TellLaunch(Flat(velocity));
  belt->SetRider(nullptr);
  const Vec3 spin = KnockDown::RunOverSpinAxis(velocity) * (-launchTumbleDegPerSec * belt->PowerScale() * DegToRad);
  if (outcome == GimmickRagdoll::Alone || outcome == GimmickRagdoll::InRope) KnockDown::SpinAsOneBody(person, spin);
  if (outcome == GimmickRagdoll::InBundle && bundle_) {
    // OnPhysicsStep gives the damping back once the flight is over.
    bundle_->SetAnchorDamping(clusterAnchorDragDuringFlight, clusterAnchorAngularDragDuringFlight);
    bundle_->ApplyBundleRigidStep(Zero, spin * clusterTumbleScale);
  }
  // Comes last, so that listeners find him already flying.
  Launched();
}

void TreadmillRunner::TellLaunch(Vec3 velocity) const {
  const std::string how = Owner().Get<RagdollBindable>()->IsBound()
                              ? fmt::format("拘束 inCluster={}", ToText(static_cast<bool>(bundle_)))
                              : "強制吹っ飛ばし（未拘束）";
  Log::Info(
      fmt::format("[TreadmillRunner] {}: {} ベルト={:.2f}m/s 通電係数={:.2f} → 初速={:.2f}m/s 転倒={:.0f}deg/s 向き={}",
                  Owner().Name(), how, belt->CurrentSpeed(), belt->PowerScale(), Length(velocity),
                  launchTumbleDegPerSec * belt->PowerScale(), ToText(Normalize(velocity))),
      this);
}

void TreadmillRunner::OnPhysicsStep() {
  if (phase_ != Phase::Flying) return;
  const auto* person = Owner().Get<RagdollBindable>();
  const Rigidbody* hips = GimmickRagdoll::HipsOf(person);
  const Vec3 along = hips ? Flat(hips->Velocity()) : Zero;
  const float speed = Length(along), dt = Time::Delta();
  flownSeconds_ += dt;
  // One faster step starts the count again, so a slow moment in a bounce doesn't end the flight;
  // maxSettleSeconds ends it in any case.
  restSeconds_ = speed < restSpeed ? restSeconds_ + dt : 0;
  if (restSeconds_ >= restHold || flownSeconds_ >= maxSettleSeconds) {
    phase_ = Phase::Done;
    if (bundle_) bundle_->RestoreAnchorDamping();
  }
  // This also covers missing hips, whose speed counts as 0, and keeps the next line from dividing
  // by 0.
  if (speed < 0.001f) return;
  // Never more than the speed itself, so braking can't turn him round: at 3 m/s, 5 m/s² and 0.02 s
  // it takes off 0.1. The fall is left alone, and all parts get the same change, so that braking
  // doesn't pull them apart.
  const Vec3 slower = along * (-std::min(settleDecel * dt, speed) / speed);
  for (const auto& part : person->controller->Parts())
    if (part.body) part.body->AddForce(slower, Push::VelocityChange);
}

}  // namespace Doduva
