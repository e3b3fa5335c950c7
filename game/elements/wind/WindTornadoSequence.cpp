/*
 * Drives one tornado from start to end. StartTornado, called by a derived class, sets up the
 * field, the sound and the effect; after that OnPhysicsStep advances the clock, moves the field
 * and has the derived class turn those in the middle. Finish throws everything off when the time
 * is up, while End alone lets go without a throw. Both end in Done, where only the field is still
 * ticked.
 */
#include "game/elements/wind/WindTornadoSequence.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/wind/WindTornadoFxFollower.h"
#include "game/elements/wind/WindTornadoFxScaleAnimator.h"
#include "game/elements/wind/WindTornadoLook.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/elements/wind/WindTuning.h"
#include "game/elements/wind/WindWhirlVisual.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

using Math = WindTornadoMath;

const char* WindTornadoSequence::PhaseName() const {
  // Indexed by the number of the phase, so the order must match the enum.
  const std::array names{waitingName_, "SpinUp", "Tornado", "Done"};
  return names[static_cast<std::size_t>(phase_)];
}

float WindTornadoSequence::CurrentLiftHeight() const {
  const auto center = TryGetCenter();
  return center ? center->y - field_.GroundY() : 0;
}

void WindTornadoSequence::StartTornado(RagdollBindable* person, BindCluster* bundle) {
  field_.Configure(element_, person, bundle, true);
  field_.BeginLoopSe();
  SpawnLoopFx();
  phase_ = Phase::SpinUp;
  level_ = Owner().InParents<Level>();
}

// ---- While it turns ------------------------------------------------------------------------------

void WindTornadoSequence::OnPhysicsStep() {
  constexpr float grace = 3;  // s
  const float dt = Time::Delta();
  if (phase_ == Phase::Waiting) return;
  if (phase_ == Phase::Done) return field_.TickAfterBlowaway(dt);

  // A tornado that found no level above it is ended only by the rope or by time.
  if ((level_ && !level_->IsPlaying()) || IsTiedAnew()) {
    field_.LetGo();
    return End();
  }
  elapsed_ += dt;
  const float ramp = Math::Ramp01(elapsed_, element_->wind.windSpinUpSeconds);
  const Vec3 center = TryGetCenter().value_or(Owner().Position());
  field_.Tick(center, dt, ramp);
  Turn(ramp);
  const float spinUp = std::max(element_->wind.windSpinUpSeconds, 0.0f);
  if (phase_ == Phase::SpinUp) {
    if (elapsed_ >= spinUp) phase_ = Phase::Tornado;
    return;
  }
  tornadoElapsed_ += dt;
  // The second test caps the whole run whatever the first says: with 0.4 s of spin-up and 1.8 s at
  // speed it ends by 5.2 s. The step that changes to Tornado returns early, so tornadoElapsed_
  // starts with the next one.
  if (Math::Expired(tornadoElapsed_, element_->wind.windTornadoDuration) ||
      elapsed_ >= spinUp + element_->wind.windTornadoDuration + grace)
    Finish(center);
}

float WindTornadoSequence::LiftAcceleration(float y, float verticalVelocity) const {
  const WindTuning& wind = element_->wind;
  // With no lift height there is no force at all, not even one against gravity.
  if (wind.windLiftHeight <= 0) return 0;
  const float height = loopFxLook_ ? loopFxLook_->LiftHeight(wind.windLiftHeight) : wind.windLiftHeight;
  return Math::ColumnLiftAccel(y, verticalVelocity, field_.GroundY(), height, wind.windLiftKp, wind.windLiftKd,
                               std::abs(Physics::Gravity().y), wind.windLiftMaxAccel);
}

void WindTornadoSequence::Finish(Vec3 center) {
  // The throw must come before End, whose LetGo gives up those in the middle.
  field_.Blowaway(center);
  ThrowOff();
  End();
}

void WindTornadoSequence::End() {
  phase_ = Phase::Done;
  LetGo();
  StopLoopFx();
  field_.StopLoopSe();
}

// ---- What is seen of it --------------------------------------------------------------------------

void WindTornadoSequence::SpawnLoopFx() {
  if (loopFx_) return;
  const SceneObject* effect =
      WindWhirlVisual::ResolveTornadoFxPrefab(element_.get(), WindWhirlVisual::ResolveFeatureOn(this));
  loopFx_ = LevelFx::Spawn(effect, TryGetCenter().value_or(Owner().Position()));
  if (!loopFx_) return;
  BolaElementFx::Fit(*loopFx_, element_->wind.windFxScale);
  loopFxLook_ = loopFx_->Get<WindTornadoLook>();
  // The follower gets its last argument by whether the effect has a look of its own; such a look
  // also does its own appearing, and the scale animator serves the others.
  loopFx_->Add<WindTornadoFxFollower>().Bind(*this, Owner().Position().y, loopFxLook_ ? 0 : 1);
  if (loopFxLook_)
    loopFxLook_->BeginAppear(element_->wind.windFxScaleInSeconds);
  else
    loopFx_->Add<WindTornadoFxScaleAnimator>().BeginScaleIn(element_->wind.windFxScaleInSeconds);
}

void WindTornadoSequence::StopLoopFx() {
  constexpr float lingerSeconds = 1.5f;
  // Emptying loopFx_ first makes a second call harmless and keeps OnDestroy from cutting short an
  // effect that is dying down.
  const Ref<SceneObject> effect = std::exchange(loopFx_, nullptr);
  if (!effect) return;
  effect->Get<WindTornadoFxFollower>()->Release();
  if (loopFxLook_) loopFxLook_->BeginVanish();
  LevelFx::LetDieDown(effect.get(), lingerSeconds);
}

void WindTornadoSequence::OnDestroy() {
  Destroy(loopFx_.get());
  field_.StopLoopSe();
}

}  // namespace Doduva::Bola
