/*
 * Carries a person's fire from lighting to its end. A fire element starts the clock, the scorch
 * and the flame, and either panic, for a fire lit from outside, or hops once they are tied.
 * OnFrame advances the clock and ends the fire by time or water. Every end goes through
 * Extinguish, which tells the listeners, undoes what was started and decides whether the person is
 * out of play. The burning flag guards each step, and the element is kept afterwards.
 */
#include "game/elements/fire/burning/RagdollBurnReaction.h"

#include "engine/core/Time.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/electric/RagdollZapHandsUp.h"
#include "game/elements/electric/RagdollZapReaction.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/FireBolaLook.h"
#include "game/elements/fire/burning/ClusterBurnBounceSequence.h"
#include "game/elements/fire/burning/IBurnStateListener.h"
#include "game/elements/fire/burning/RagdollBurnBounceSequence.h"
#include "game/elements/fire/burning/RagdollBurnPanic.h"
#include "game/elements/fire/burning/RagdollBurnScorch.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/water/jet/RagdollWaterJetReaction.h"
#include "game/gimmicks/water/WaterBody.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

COMPONENT(RagdollBurnReaction);

void RagdollBurnReaction::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
}

SceneObject& RagdollBurnReaction::FlameAnchor() const {
  const auto* controller = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  const auto* chest = controller ? controller->Part(ActiveRagdoll::RagdollPartId::Torso) : nullptr;
  // Without a chest the flame and smoke sit on the person's own object, so callers always get an
  // anchor.
  return chest && chest->physBone ? *chest->physBone : Owner();
}

// ---- Lit -----------------------------------------------------------------------------------------

void RagdollBurnReaction::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3) {
  // TakeEvent is asked last, so an element of another kind doesn't reach it.
  if (!element || element->kind != BolaElementKind::Fire || !TakeEvent()) return;
  // Before element_ changes, because the old fire dies down by its own element's time. Listeners
  // hear the old end before the new start.
  Extinguish(false, false);  // it begins anew
  element_ = element;
  StartBurning();
  // Somebody who breathes fire burns on for as long as the breath lasts and doesn't hop; a fire
  // lit from outside never gives breath.
  breath_ = externalIgnition_ || !RagdollWaterJetReaction::WillBreathe(element_.get(), this)
                ? nullptr
                : Owner().Get<RagdollWaterJetReaction>();
  if (element_->burn.burnBounceEnabled && !breath_ && bindable_) OnceTied(*bindable_, [this] { Hop(); });
}

void RagdollBurnReaction::StartBurning() {
  burning_ = true;
  burnElapsed_ = 0;
  burnSeconds_ = element_->burn.burnDuration;
  scorch_ = &Owner().GetOrAdd<RagdollBurnScorch>();
  scorch_->Begin(element_);
  if (externalIgnition_) {
    RunFaster();
    Stomp();
  }
  for (IBurnStateListener* listener : Owner().GetAll<IBurnStateListener>()) listener->OnBurnStarted(element_);
  SpawnFlame();
}

void RagdollBurnReaction::RunFaster() {
  const float multiplier = std::max(element_->burn.burnPanicSpeedMultiplier, 0.01f);
  // At a factor of 1 the walker isn't touched and the flag stays false, so Extinguish has nothing
  // to reset. A factor of 0 or less counts as 0.01.
  if (!walker_ || Approximately(multiplier, 1)) return;
  walker_->SetBurnSpeedMultiplier(multiplier);
  panicSpeedActive_ = true;
}

void RagdollBurnReaction::Stomp() {
  if (!FeatureKeys::IsOnFor(LevelFeatureKeys::BurnPanicStomp, this)) return;
  panic_ = &Owner().GetOrAdd<RagdollBurnPanic>();
  panic_->Play(element_, element_->burn.burnDuration, CurrentEvent());
}

bool RagdollBurnReaction::PanicStompActive() const { return panic_ && panic_->IsPlaying(); }

void RagdollBurnReaction::SpawnFlame() {
  const BolaLook::Effect look = FireBolaLook::BurnEffect(*element_, *this, externalIgnition_);
  SceneObject& chest = FlameAnchor();
  burnFx_ = LevelFx::Spawn(look.prefab, chest.Position());
  // The fire burns on without a flame to see; its clock doesn't depend on the effect.
  if (!burnFx_) return;
  BolaElementFx::Fit(*burnFx_, look.scale);
  if (FeatureKeys::IsOnFor(LevelFeatureKeys::FireBreath, this))
    LevelFx::ScaleSmoke(burnFx_.get(), element_->burn.fireBreathBurnSmokeScale);
  burnFx_->SetParent(&chest);
}

// ---- Bound, they hop -----------------------------------------------------------------------------

void RagdollBurnReaction::Hop() {
  // Called once they are tied, by when the fire may be out.
  if (!burning_) return;
  if (BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(bindable_.get()))
    bundle->Owner().GetOrAdd<ClusterBurnBounceSequence>().Begin(*bundle, element_);
  else if (IsSingleTarget())
    Owner().GetOrAdd<RagdollBurnBounceSequence>().Begin(element_);
}

// ---- Until it is out -----------------------------------------------------------------------------

void RagdollBurnReaction::OnFrame() {
  if (!burning_) return;
  constexpr float halfBody = 0.5f;  // m
  burnElapsed_ += Time::Delta();
  scorch_->SetBurnElapsed(burnElapsed_);
  // Dropped just before the time is checked, so a fire that has outlived its seconds goes out in
  // the frame in which the breath ends: 5 s of fire with 7 s of breath last 7 s.
  if (breath_ && !breath_->IsBreathingFire()) breath_ = nullptr;
  // Time comes before water: whoever burns out in the frame in which they reach it counts as burnt
  // out, which can be deadly.
  if (burnElapsed_ >= burnSeconds_ && !breath_) return Extinguish(true, true);
  const Vec3 chest = FlameAnchor().Position();
  if (WaterBody* water = WaterBody::TryGetBodyInWater(chest, halfBody)) ExtinguishByWater(water, chest);
}

void RagdollBurnReaction::KeepBurning() {
  constexpr float almostOut = 0.3f, longer = 1;  // s
  // Can be called every frame, since it acts only near the end. At 4.8 of 5 s, 0.2 s are left and
  // the end moves to 5.8; at 4 s nothing happens.
  if (!burning_ || burnSeconds_ - burnElapsed_ > almostOut) return;
  burnSeconds_ = burnElapsed_ + longer;
  if (PanicStompActive()) panic_->Play(element_, longer, CurrentEvent());
}

void RagdollBurnReaction::ExtinguishByWater(WaterBody* water, Vec3 point) {
  if (!burning_) return;
  // Water saves them, so this end is never deadly.
  Extinguish(true, false);
  const auto* shock = Owner().Get<RagdollZapReaction>();
  // The panic leaves the hands up when it is cleared, so they are lowered here, unless an electric
  // shock is holding them there.
  if (auto* hands = Owner().Get<RagdollZapHandsUp>(); hands && !(shock && shock->IsShocked())) hands->Clear();
  if (water) water->SpawnSplash(point);
}

void RagdollBurnReaction::Extinguish(bool spawnSmoke, bool allowLethal) {
  // Cleared before anything else, so each fire ends once, even if a listener calls back in here.
  if (!std::exchange(burning_, false)) return;
  if (std::exchange(panicSpeedActive_, false) && walker_) walker_->SetBurnSpeedMultiplier(1);
  if (panic_) panic_->Clear();
  for (IBurnStateListener* listener : Owner().GetAll<IBurnStateListener>()) listener->OnBurnEnded();
  // The reference is emptied at the same time, so the next fire can't take hold of a flame that is
  // dying down.
  LevelFx::LetDieDown(std::exchange(burnFx_, nullptr).get(), element_->smokeLingerSeconds);
  if (spawnSmoke) SpawnSmoke();
  // Takes them out of play only when a deadly fire has burnt out on somebody not bound yet; a
  // restart, water and destruction all pass false.
  if (!allowLethal || !lethalOnExtinguish_ || !bindable_ || bindable_->IsBound()) return;
  bindable_->MarkBoundExternally();
  bindable_->SuppressStandingSupport();
}

void RagdollBurnReaction::SpawnSmoke() const {
  SceneObject& chest = FlameAnchor();
  SceneObject* smoke = BolaElementFx::SpawnSmoke(*element_, chest.Position());
  if (!smoke) return;
  smoke->SetParent(&chest);
  // Removed after at least 0.1 s, even if the element sets no time.
  Destroy(smoke, std::max(element_->smokeLingerSeconds, 0.1f));
}

}  // namespace Doduva::Bola
