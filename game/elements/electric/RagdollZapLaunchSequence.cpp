/*
 * Shoots one bound person up, hangs the body in the air and drops it again, one Phase after the
 * other. Begin must come first: it stores element_, which the later phases read without a check,
 * and launches at once or when the person is bound. From then on OnPhysicsStep moves the phases
 * along by height, speed and time, while OnLateFrame only turns the drawn bones during Frozen. A
 * launch that is refused goes straight to Done, which opens the level's gate just as a landing
 * does.
 */
#include "game/elements/electric/RagdollZapLaunchSequence.h"

#include "engine/base/Random.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Camera.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/electric/RagdollElectricSkeleton.h"
#include "game/elements/electric/RagdollZapVibration.h"
#include "game/elements/electric/ZapLaunchSequenceMath.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/FaceUp.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapLaunchSequence);

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollPartId;

const char* RagdollZapLaunchSequence::PhaseName() const {
  // The value of the phase is the index, so the names must stand in the order of Phase, 0 to 4.
  constexpr std::array names{"Armed", "Launched", "Frozen", "Falling", "Done"};
  return names[static_cast<std::size_t>(phase_)];
}

// Every phase measures its own time, so the clock starts again from 0 with each change.
void RagdollZapLaunchSequence::Enter(Phase phase) {
  phase_ = phase;
  phaseElapsed_ = 0;
}

SceneObject& RagdollZapLaunchSequence::Bone(RagdollPartId part) const {
  SceneObject* bone = person_.controller->Part(part)->physBone.get();
  return bone ? *bone : Owner();
}

// ---- Up ------------------------------------------------------------------------------------------

bool RagdollZapLaunchSequence::Begin(std::shared_ptr<BolaElementDefinition> definition) {
  // The phase stays Armed while the person is not bound yet, so a set element_ is what tells that
  // a launch is already waiting. A second call then changes nothing.
  if (!definition || phase_ != Phase::Armed || element_) return false;
  const bool isHere = person_.Find(*this);
  const Rigidbody* hips = isHere ? person_.Hips() : nullptr;
  const bool isCarried = hips && hips->IsKinematic() && person_.bindable->IsCaught();  // by a machine, in his seat
  if (!isHere || isCarried || BindClusterRegistry::TryGetBoundCluster(person_.bindable.get())) {  // of an earlier throw
    // Unlike the refusal above, this one is final: Done turns down later calls and keeps the gate
    // from waiting for a launch that won't come.
    phase_ = Phase::Done;
    return false;
  }
  // Stored before the callback is handed over, since Launch may run at once and reads it.
  element_ = std::move(definition);
  person_.BeginOnceBound(*this, [this] { Launch(); });
  return true;
}

// The rope of a later throw ties him to others, and he would leave them behind.
bool RagdollZapLaunchSequence::IsTiedToOthers() const {
  const RagdollBindable* person = person_.bindable.get();
  return BindClusterRegistry::IsClaimed(person) || BindClusterRegistry::TryGetBoundCluster(person);
}

void RagdollZapLaunchSequence::Launch() {
  if (phase_ != Phase::Armed) return;
  Rigidbody* hips = person_.Hips();
  // Looked at again because time may have passed since Begin, and a later rope may have caught the
  // person meanwhile. IsTiedToOthers also counts a mere claim, which Begin does not.
  if (!hips || IsTiedToOthers()) return Enter(Phase::Done);
  constexpr float tumble = Pi / 2;  // rad/s
  person_.bindable->SuppressStandingSupport();
  // A negative launch speed counts as 0, so nobody is pushed down. The spin added below is 90
  // degrees per second about a random axis, on top of what the hips already have.
  person_.controller->Nudge(Up * std::max(element_->zap.launchUpSpeed, 0.0f));
  hips->SetAngularVelocity(hips->AngularVelocity() + Random::OnUnitSphere() * tumble);
  // Both the rise and the landing are measured from this height.
  startHipsY_ = hips->Position().y;
  Enter(Phase::Launched);
}

void RagdollZapLaunchSequence::OnPhysicsStep() {
  if (phase_ == Phase::Armed || phase_ == Phase::Done) return;
  const Rigidbody* hips = person_.Hips();
  if (!hips) return Enter(Phase::Done);
  phaseElapsed_ += Time::Delta();
  if (phase_ == Phase::Falling) return Fall();
  if (phase_ == Phase::Frozen) {
    if (ZapLaunchSequenceMath::ShouldResumeFall(phaseElapsed_, element_->zap.shockDuration)) BeginFall();
    return;
  }
  constexpr float apexGrace = 0.08f, timeout = 1.5f;  // s
  const float risen = hips->Position().y - startHipsY_;
  // Tied on the way up, the person skips Frozen. frozen_ is still empty then, so ComeLoose turns
  // no part back.
  if (IsTiedToOthers()) return BeginFall();
  if (ZapLaunchSequenceMath::ShouldFreeze(risen, hips->Velocity().y, phaseElapsed_, element_->zap.freezeRiseHeight,
                                          apexGrace, timeout) ||
      LeavesPicture(risen))
    FreezeInAir();
}

// A skeleton without its head is no joke.
bool RagdollZapLaunchSequence::LeavesPicture(float risen) const {
  // Below 0.3 m of rise this stays false whatever the camera shows, so nobody freezes on the
  // ground for standing high in the picture. The point tested lies above the middle of the head:
  // at a BindScale of 1.5 it is 0.6 m higher. A viewport y over 1 is beyond the upper edge.
  constexpr float least = 0.3f, hat = 0.4f;  // m
  const Camera* camera = Camera::Main();
  const PersonShape& shape = person_.bindable->shape;
  return risen > least && camera && camera->WorldToViewport(shape.HeadCenter() + Up * (hat * shape.BindScale())).y > 1;
}

// ---- In the air ----------------------------------------------------------------------------------

void RagdollZapLaunchSequence::FreezeInAir() {
  frozen_.clear();
  for (const RagdollPart& part : person_.controller->Parts()) {
    part.body->SetVelocity(Zero);
    part.body->SetAngularVelocity(Zero);
    part.body->SetKinematic(true);
    // One rotation for each part, in the order of Parts(). OnLateFrame and ComeLoose match them by
    // index, so that order must not change while the person hangs there.
    frozen_.push_back(part.body->Owner().Rotation());
  }
  person_.bindable->Hold(*this);
  face_.Show(Owner(), ExpressionType::Shocked, element_->zap.shockDuration, false);
  if (auto* skeleton = Owner().Get<RagdollElectricSkeleton>()) skeleton->Play(element_->zap.shockDuration);
  SpawnShock(Bone(RagdollPartId::Torso));
  trembleTime_ = 0;
  Enter(Phase::Frozen);
}

void RagdollZapLaunchSequence::SpawnShock(SceneObject& chest) {
  shockFx_ = LevelFx::Spawn(element_->bindFxPrefab.get(), chest.Position());
  if (!shockFx_) return;
  BolaElementFx::FitBind(*element_, *shockFx_, element_->bindFxScale);
  shockFx_->SetParent(&chest);
}

// Only what is seen trembles: the bodies hang still.
void RagdollZapLaunchSequence::OnLateFrame() {
  if (phase_ != Phase::Frozen || element_->zap.freezeVibrationDeg <= 0) return;
  constexpr float phaseStep = 0.9f;  // rad from one part to the next
  trembleTime_ += Time::Delta();
  for (std::size_t i = 0; i < frozen_.size(); ++i) {
    // Each turn starts from the frozen rotation, not from the last frame's, so the tremble never
    // adds up to a drift. Part 0 has phase 0, part 2 is 1.8 rad ahead, and so they don't all swing
    // together.
    const Vec3 turn =
        ZapLaunchSequenceMath::FreezeJitterEuler(trembleTime_, element_->zap.freezeVibrationHz,
                                                 element_->zap.freezeVibrationDeg, phaseStep * static_cast<float>(i));
    if (SceneObject* bone = person_.controller->Parts()[i].physBone.get()) bone->SetRotation(frozen_[i] * Euler(turn));
  }
}

// ---- And down ------------------------------------------------------------------------------------

void RagdollZapLaunchSequence::ComeLoose() const {
  // The frozen rotations go back in before the bodies turn dynamic, so the fall starts from the
  // pose of the freeze.
  for (std::size_t i = 0; i < frozen_.size(); ++i) person_.controller->Parts()[i].body->Owner().SetRotation(frozen_[i]);
  for (const RagdollPart& part : person_.controller->Parts()) part.body->SetKinematic(false);
}

void RagdollZapLaunchSequence::BeginFall() {
  // The bodies must be dynamic before the convulsion starts, because torque does nothing to a
  // kinematic body.
  ComeLoose();
  person_.bindable->Hold(*this, {.struggles = true});
  Destroy(shockFx_.get());
  const BolaElementDefinition& element = *element_;
  person_.bindable->TriggerZapConvulsion(element.zap.fallConvulsionDuration, element.zap.convulsionFrequencyHz,
                                         element.zap.convulsionTorque);
  Owner().GetOrAdd<RagdollZapVibration>().Play(element.zap.fallConvulsionDuration, element.zap.convulsionVibrationHz,
                                               element.zap.convulsionVibrationDeg, element.zap.convulsionArmRollDeg,
                                               element.zap.convulsionHipsJitterM);
  FaceUp::Turn(*person_.bindable);
  SpawnSmoke();
  Enter(Phase::Falling);
}

void RagdollZapLaunchSequence::SpawnSmoke() {
  SceneObject& head = Bone(RagdollPartId::Head);
  smokeFx_ = BolaElementFx::SpawnSmoke(*element_, head.Position());
  if (smokeFx_) smokeFx_->SetParent(&head);
}

void RagdollZapLaunchSequence::StopSmoke() {
  // smokeFx_ is emptied in the same step, so Fall and OnDestroy can't both hand over the same
  // smoke.
  LevelFx::LetDieDown(std::exchange(smokeFx_, nullptr).get(), element_->smokeLingerSeconds);
}

void RagdollZapLaunchSequence::Fall() {
  constexpr float landMargin = 0.3f, fallTimeout = 4;  // m, s
  const bool hasCalmed = phaseElapsed_ >= element_->zap.fallConvulsionDuration;
  if (hasCalmed && face_.IsShown()) {
    face_.End();
    StopSmoke();
  }
  // Once set, landed_ stays, even if the body bounces up again. With a convulsion of 2 s and a
  // landing after 0.6 s, the gate opens at 0.6 s, but Done waits until 2 s.
  landed_ = landed_ || ZapLaunchSequenceMath::HasLanded(person_.Hips()->Position().y - startHipsY_, landMargin,
                                                        phaseElapsed_, fallTimeout);
  if (landed_ && hasCalmed) Enter(Phase::Done);
}

void RagdollZapLaunchSequence::OnDestroy() {
  // Only Frozen leaves the bodies kinematic. Without this they would go on hanging in the air
  // after the component is gone.
  if (phase_ == Phase::Frozen && person_.Hips()) ComeLoose();
  Destroy(shockFx_.get());
  if (element_) StopSmoke();
}

}  // namespace Doduva::Bola
