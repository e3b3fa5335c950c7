/*
 * Turns a bound bundle as one piece by pushes that change the velocity of the whole. An effect may
 * show while the bundle is still being bound; Begin then takes the bundle over, holds its people
 * and starts the tornado of the base class. A physics step first does what the phase asks for
 * here, then hands on to the base class. Spin is kept in rad/s: with a gain it is measured and
 * corrected, without one the pushed steps are merely summed. Once the phase is Done, the spin is
 * braked and the damping given back.
 */
#include "game/elements/wind/ClusterWindTornadoSequence.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/wind/BundleSpinMeter.h"
#include "game/elements/wind/WindTornadoLook.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/elements/wind/WindTuning.h"
#include "game/people/bound/FaceUp.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

COMPONENT(ClusterWindTornadoSequence);

using LookMath = WindTornadoLookMath;

namespace {
constexpr float TornadoAnchorDamping = 0.05f;  // 1/s
// With a physics step of 0.02 s this comes to 1.8 rad/s a step.
constexpr float MaxOmegaStepPerSec = 90;       // rad/s²
}  // namespace

std::optional<Vec3> ClusterWindTornadoSequence::TryGetCenter() const {
  return cluster_ ? cluster_->TryGetBundleCenterOfMass() : std::nullopt;
}

// ---- The start -----------------------------------------------------------------------------------

bool ClusterWindTornadoSequence::MayBegin(const BindCluster& cluster, const Element& definition) const {
  return CurrentPhase() == Phase::Waiting && definition &&
         EarlyFxAllowed(cluster.HasPillar(), definition->wind.windTornadoDuration);
}

// Sets cluster_ already, so that TryGetCenter can answer for a bundle that isn't bound yet. While
// a loop effect exists further calls are refused, so several members asking give one effect.
bool ClusterWindTornadoSequence::BeginEarlyFx(BindCluster& pendingCluster, const Element& definition) {
  if (HasLoopFx() || !MayBegin(pendingCluster, definition)) return false;
  cluster_ = &pendingCluster;
  element_ = definition;
  SpawnLoopFx();
  earlyElapsed_ = 0;
  // Stays false if no effect came up, and StepEarlyFx then has nothing to time.
  return earlyFx_ = HasLoopFx();
}

void ClusterWindTornadoSequence::StepEarlyFx(float dt) {
  constexpr float timeout = 3;  // s
  if (!earlyFx_) return;
  earlyElapsed_ += dt;
  if (HasLoopFx() && earlyElapsed_ < timeout) return;
  earlyFx_ = false;
  StopLoopFx();
}

bool ClusterWindTornadoSequence::Begin(BindCluster& boundCluster, const Element& definition) {
  if (!MayBegin(boundCluster, definition)) return false;
  cluster_ = &boundCluster;
  element_ = definition;
  cluster_->BeginFreeMotion();
  for (RagdollBindable* person : cluster_->People()) {
    person->SuppressStandingSupport();
    person->Hold(*this);
    held_.emplace_back(person);
  }
  // From now on OnPhysicsStep overrides the anchor damping, so SlowDown or OnDestroy owes the
  // cluster its old one.
  dampingRestored_ = false;
  earlyFx_ = false;
  StartTornado(nullptr, cluster_.get());
  ChooseSpin();
  return true;
}

// Leaving early keeps spinGain_ at 0, which means open loop, and the spin scale at 1.
void ClusterWindTornadoSequence::ChooseSpin() {
  if (!Look() || Look()->clusterSpinGain <= 0 || cluster_->SustainHoldAccel() <= 0) return;
  spinGain_ = Look()->clusterSpinGain;
  spinScale_ = Look()->clusterSpinScale;
}

// ---- While it turns ------------------------------------------------------------------------------

void ClusterWindTornadoSequence::OnPhysicsStep() {
  const float dt = Time::Delta();
  if (CurrentPhase() == Phase::Waiting) return StepEarlyFx(dt);
  // The cluster can vanish while the tornado runs; the sequence then ends instead of reaching for
  // it.
  if (CurrentPhase() == Phase::Done)
    SlowDown(dt);
  else if (cluster_)
    cluster_->SetAnchorDamping(TornadoAnchorDamping, TornadoAnchorDamping);
  else
    End();
  WindTornadoSequence::OnPhysicsStep();
}

// Of those who are in it now, without the hats and bags that they have lost: with anything that stays behind counted
// in, it would seem to stand still, and be driven until it bursts.
void ClusterWindTornadoSequence::MeasureSpin() {
  constexpr float safety = 0.8f;
  const Vec3 center = TryGetCenter().value_or(Zero);
  // Angular momentum over moment of inertia: two bodies of 1 kg, each 1 m from the axis and moving
  // round it at 2 m/s, give 4 / 2 = 2 rad/s. People count with each body of their ragdoll, other
  // members with their anchor alone.
  BundleSpinMeter meter;
  const auto add = [&](const Rigidbody& body) {
    if (!body.IsKinematic()) meter.Add(body.Mass(), body.WorldCenterOfMass() - center, body.Velocity(), Up);
  };
  for (const Ref<IClusterBindMember>& member : cluster_->Members()) {
    if (const auto* person = dynamic_cast<const RagdollBindable*>(member.get()))
      person->shape.EachBody(add);
    else if (const Rigidbody* body = BindCluster::TryGetAnchor(member))
      add(*body);
  }
  measuredOmega_ = meter.Rate();
  spinCapOmega_ = LookMath::ClusterSpinCap(cluster_->SustainHoldAccel(), meter.RmsRadius(), safety);
}

void ClusterWindTornadoSequence::Push(float deltaOmega) {
  if (std::abs(deltaOmega) > 1e-6f) cluster_->ApplyBundleRigidStep(Zero, Up * deltaOmega);
}

// The ramp scales both spin and lift: 360 degrees per second at ramp 0.5 and scale 1 make a target
// of about 3.14 rad/s.
void ClusterWindTornadoSequence::Turn(float ramp01) {
  constexpr float integralGain = 45;  // 1/s²
  const float dt = Time::Delta();
  const float target = element_->wind.windSpinDegPerSec * DegToRad * spinScale_ * ramp01;
  if (ClosedLoopSpin()) {
    MeasureSpin();
    cluster_->SetSustainSpin(Up, measuredOmega_);
    commandedOmega_ = target;
    // The bias builds up only at full ramp, so the lag behind a target that is still rising
    // doesn't collect in it.
    if (ramp01 >= 1)
      spinBias_ =
          LookMath::ClusterSpinBias(spinBias_, measuredOmega_, commandedOmega_, integralGain, MaxOmegaStepPerSec, dt);
    Push(LookMath::ClusterSpinStep(measuredOmega_, commandedOmega_, spinGain_, MaxOmegaStepPerSec, dt, spinBias_));
  } else {
    // Nothing is measured here: commandedOmega_ is the sum of the steps pushed so far, so it must
    // grow by just what is pushed.
    const float step = WindTornadoMath::OpenLoopOmegaStep(commandedOmega_, target, MaxOmegaStepPerSec, dt);
    commandedOmega_ += step;
    Push(step);
  }
  // ApplyBundleRigidStep takes a change of velocity, hence the acceleration times dt.
  if (const auto center = TryGetCenter())
    cluster_->ApplyBundleRigidStep(
        Up * (LiftAcceleration(center->y, cluster_->BundleAverageVelocity().y) * ramp01 * dt), Zero);
}

// ---- The end -------------------------------------------------------------------------------------

void ClusterWindTornadoSequence::ThrowOff() {
  constexpr float lateralSpeed = 1.5f;  // m/s
  constexpr float tumbleShare = 0.25f;
  // SlowDown ramps down from this value, so it has to be kept before the push below alters the
  // motion.
  releaseOmega_ = measuredOmega_;
  const Vec2 aside = Random::InUnitCircle() * lateralSpeed;
  cluster_->ApplyBundleRigidStep({aside.x, element_->wind.windBlowUpSpeed, aside.y},
                                 Random::OnUnitSphere() * (element_->wind.windBlowTumbleDeg * DegToRad * tumbleShare));
}

void ClusterWindTornadoSequence::LetGo() {
  // The list is emptied before the loop, so a second call lets nobody go twice; people who are
  // gone have left a null.
  for (const Ref<RagdollBindable>& person : std::exchange(held_, {}))
    if (person) person->LetGo(*this);
}

bool ClusterWindTornadoSequence::IsTiedAnew() const {
  const auto isTied = [](const RagdollBindable* person) { return person->IsBound() && person->IsBeingWound(); };
  return cluster_ && std::ranges::any_of(cluster_->People(), isTied);
}

void ClusterWindTornadoSequence::SlowDown(float dt) {
  constexpr float restoreDampingSeconds = 1, spinDownSeconds = 0.5f, spinDownTimeout = 1.5f;
  if (!cluster_) return;
  doneElapsed_ += dt;
  // Stands before the return for open loop below, since the damping must come back in either mode.
  if (!dampingRestored_ && doneElapsed_ >= restoreDampingSeconds) {
    dampingRestored_ = true;
    cluster_->RestoreAnchorDamping();
  }
  if (!ClosedLoopSpin() || cluster_->SustainSpinOmega() == 0) return;
  MeasureSpin();
  // Falls in a straight line to zero: from 6 rad/s it is 3 after 0.25 s and 0 from 0.5 s on.
  const float target = releaseOmega_ * (1 - Clamp01(doneElapsed_ / spinDownSeconds));
  Push(LookMath::ClusterSpinStep(measuredOmega_, target, spinGain_, MaxOmegaStepPerSec, dt, 0));
  const bool calm = doneElapsed_ >= spinDownSeconds && std::abs(measuredOmega_) <= spinCapOmega_;
  // Until the spin is calm, or 1.5 s have passed, the cluster is told the measured spin. After
  // that it is set to 0, which ends this branch for good at the check above, so FaceUp::Turn runs
  // once.
  if (!calm && doneElapsed_ < spinDownTimeout) return cluster_->SetSustainSpin(Up, measuredOmega_);
  cluster_->SetSustainSpin(Up, 0);
  FaceUp::Turn(*cluster_);
}

void ClusterWindTornadoSequence::OnDestroy() {
  WindTornadoSequence::OnDestroy();
  if (!cluster_) return;
  // The flag starts out true, so a sequence that never began leaves the damping alone.
  if (!dampingRestored_) cluster_->RestoreAnchorDamping();
  cluster_->SetSustainSpin(Up, 0);
}

}  // namespace Doduva::Bola
