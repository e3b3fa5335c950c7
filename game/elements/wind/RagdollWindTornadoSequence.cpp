#include "game/elements/wind/RagdollWindTornadoSequence.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFxLighting.h"
#include "game/elements/wind/WindTornadoFxFollower.h"
#include "game/elements/wind/WindTornadoFxScaleAnimator.h"
#include "game/elements/wind/WindTornadoLook.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/elements/wind/WindWhirlVisual.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RagdollWindTornadoSequence);

using ActiveRagdoll::RagdollPart;
using ActiveRagdoll::RagdollPartId;
using Math = WindTornadoMath;

const char* RagdollWindTornadoSequence::PhaseName() const {
  constexpr std::array names{"Armed", "SpinUp", "Tornado", "Done"};
  return names[static_cast<std::size_t>(phase_)];
}

Rigidbody* RagdollWindTornadoSequence::Hips() const {
  const RagdollPart* hips = controller_ ? controller_->Part(RagdollPartId::Hips) : nullptr;
  return hips ? hips->body.get() : nullptr;
}

std::optional<Vec3> RagdollWindTornadoSequence::TryGetCenter() const {
  const Rigidbody* hips = Hips();
  return hips ? std::optional(hips->Position()) : std::nullopt;
}

float RagdollWindTornadoSequence::SpinDegPerSec() const {
  const Rigidbody* hips = Hips();
  return hips ? hips->AngularVelocity().y * RadToDeg : 0;
}

float RagdollWindTornadoSequence::CurrentLiftHeight() const {
  const auto center = TryGetCenter();
  return center ? center->y - field_.GroundY() : 0;
}

// ---- The start -----------------------------------------------------------------------------------

bool RagdollWindTornadoSequence::Begin(std::shared_ptr<BolaElementDefinition> definition) {
  if (!definition || phase_ != Phase::Armed || element_) return false;
  bindable_ = Owner().Get<RagdollBindable>();
  controller_ = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  if (!bindable_ || !controller_) {
    Log::Warning(
        fmt::format(
            "[RagdollWindTornadoSequence] {}: RagdollBindable / ActiveRagdollController が無いのでシーケンスを中止する",
            Owner().Name()),
        this);
    phase_ = Phase::Done;
    return false;
  }
  if (definition->windTornadoDuration <= 0) {
    phase_ = Phase::Done;
    return false;
  }
  element_ = std::move(definition);
  bindable_->SuppressBindPopOnce();
  if (bindable_->IsBound()) StartTornado();
  else bindable_->BoundEvent().Add(this, [this](IBindable&) { StartTornado(); });
  return true;
}

void RagdollWindTornadoSequence::StartTornado() {
  if (phase_ != Phase::Armed) return;
  const BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(bindable_.get());
  if (bundle && bundle->HasPillar()) {  // the rope holds whoever is tied to it
    phase_ = Phase::Done;
    return;
  }
  bindable_->SuppressStandingSupport();
  bindable_->SuppressBoundBodyMotion(true, false);
  field_.Configure(element_, bindable_.get(), nullptr, true);
  field_.BeginLoopSe();
  SpawnLoopFx();
  phase_ = Phase::SpinUp;
}

// ---- While it turns ------------------------------------------------------------------------------

void RagdollWindTornadoSequence::OnPhysicsStep() {
  constexpr float grace = 3;  // s
  const float dt = Time::Delta();
  if (phase_ == Phase::Armed) return;
  if (phase_ == Phase::Done) return field_.TickAfterBlowaway(dt);

  elapsed_ += dt;
  const float ramp = Math::Ramp01(elapsed_, element_->windSpinUpSeconds);
  const Vec3 center = TryGetCenter().value_or(Owner().Position());
  field_.Tick(center, dt, ramp);
  Turn(ramp);
  const float spinUp = std::max(element_->windSpinUpSeconds, 0.0f);
  if (phase_ == Phase::SpinUp) {
    if (elapsed_ >= spinUp) phase_ = Phase::Tornado;
    return;
  }
  tornadoElapsed_ += dt;
  if (Math::Expired(tornadoElapsed_, element_->windTornadoDuration) ||
      elapsed_ >= spinUp + element_->windTornadoDuration + grace)
    Finish(center);
}

void RagdollWindTornadoSequence::Turn(float ramp01) {
  const BolaElementDefinition& wind = *element_;
  for (const RagdollPart& part : controller_->Parts())
    WindTornadoField::SpinBody(part.body.get(), wind.windSpinDegPerSec, wind.windSpinGain, ramp01);
  const Rigidbody* hips = Hips();
  if (!hips || wind.windLiftHeight <= 0) return;
  const float height = loopFxLook_ ? loopFxLook_->LiftHeight(wind.windLiftHeight) : wind.windLiftHeight;
  const float lift =
      Math::ColumnLiftAccel(hips->Position().y, hips->Velocity().y, field_.GroundY(), height, wind.windLiftKp,
                            wind.windLiftKd, std::abs(Physics::Gravity().y), wind.windLiftMaxAccel);
  bindable_->AddClusterAcceleration(Up * (lift * ramp01));
}

void RagdollWindTornadoSequence::Finish(Vec3 center) {
  phase_ = Phase::Done;
  field_.Blowaway(center);
  controller_->LaunchBody(Up * (element_->windBlowUpSpeed * element_->windOwnerBlowUpScale));
  StopLoopFx();
  field_.StopLoopSe();
}

// ---- What is seen of it --------------------------------------------------------------------------

void RagdollWindTornadoSequence::SpawnLoopFx() {
  const SceneObject* effect =
      WindWhirlVisual::ResolveTornadoFxPrefab(element_.get(), WindWhirlVisual::ResolveFeatureOn(this));
  loopFx_ = LevelFx::Spawn(effect, TryGetCenter().value_or(Owner().Position()));
  if (!loopFx_) return;
  const float scale = std::max(element_->windFxScale, 0.01f);
  loopFx_->SetLocalScale(loopFx_->LocalScale() * scale);
  LevelFx::ScaleLights(loopFx_.get(), scale);
  ElementFxLighting::Apply(loopFx_.get());
  loopFxLook_ = loopFx_->Get<WindTornadoLook>();
  loopFx_->Add<WindTornadoFxFollower>().Bind(*this, Owner().Position().y, loopFxLook_ ? 0 : 1);
  if (loopFxLook_) loopFxLook_->BeginAppear(element_->windFxScaleInSeconds);
  else loopFx_->Add<WindTornadoFxScaleAnimator>().BeginScaleIn(element_->windFxScaleInSeconds);
}

void RagdollWindTornadoSequence::StopLoopFx() {
  constexpr float lingerSeconds = 1.5f;
  const Ref<SceneObject> effect = std::exchange(loopFx_, nullptr);
  if (!effect) return;
  effect->Get<WindTornadoFxFollower>()->Release();
  if (loopFxLook_) loopFxLook_->BeginVanish();
  LevelFx::LetDieDown(effect.get(), lingerSeconds);
}

void RagdollWindTornadoSequence::OnDestroy() {
  if (bindable_) bindable_->BoundEvent().Remove(this);
  Destroy(loopFx_.get());
  field_.StopLoopSe();
}

}  // namespace Doduva::Bola
