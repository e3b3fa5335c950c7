/*
 * Runs a worn bomb from the first touch of fire to the blast. TryIgniteExternally lights a fuse
 * that OnFrame counts down, while TryDetonateNow goes off at once or, in the middle of a bind,
 * waits for the bind to end. Both ways lead to Explode, which hasExploded_ lets through only once.
 * The rope events of the wearer supply the time of the hit and the end of the wait.
 */
#include "game/people/head/HeadBombExplosive.h"

#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/sound/Sound.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/fire/BurnTuning.h"
#include "game/elements/fire/ignition/FireDetonateFeature.h"
#include "game/elements/look/SmokeSystems.h"
#include "game/flow/AdPauseGate.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EmotionHazardSource.h"
#include "game/sound/SeManager.h"
#include "game/things/explosive/Blast.h"

namespace Doduva::ActiveRagdoll {

COMPONENT(HeadBombExplosive);

namespace {
void Play(const std::shared_ptr<AudioClip>& clip, float volume) {
  if (clip) SeManager::Instance().Play(clip, volume, 1);
}

// Curves are scaled through their multiplier, plain counts directly. Plain counts stay at 1 or
// more, so that a small burst does not vanish: with a share of 0.6, 10 becomes 6 but 1 stays 1.
void ScaleBurst(Spread& count, float share) {
  if (count.kind == Spread::Kind::Curve || count.kind == Spread::Kind::TwoCurves)
    return void(count.multiplier *= share);
  count.low = std::max(count.low * share, 1.0f);
  count.high = std::max(count.high * share, 1.0f);
}
}  // namespace

void HeadBombExplosive::OnCreate() {
  headFood_ = Owner().Get<RagdollHeadFood>();
  wearer_ = Owner().InChildren<Bola::RagdollBindable>(Search::IncludeInactive);
}

void HeadBombExplosive::OnEnable() {
  if (!wearer_) return;
  // TryDetonateNow compares this time with the present one to tell whether a bind is under way.
  wearer_->BindStartedEvent.Add(this, [this] { ropeHitAt_ = Time::Now(); });
  wearer_->BoundEvent().Add(this, &HeadBombExplosive::OnWearerBound);
}

void HeadBombExplosive::OnDisable() {
  if (wearer_) {
    wearer_->BindStartedEvent.Remove(this);
    wearer_->BoundEvent().Remove(this);
  }
  FoldFuse();
}

Vec3 HeadBombExplosive::IgnitePoint() const {
  const SceneObject* bomb = headFood_ ? headFood_->SpawnedFood() : nullptr;
  return bomb ? bomb->Position() : Owner().Position() + Up * fallbackHeadHeight;
}

void HeadBombExplosive::EditorSetup(SceneObject* explosionEffect, std::shared_ptr<AudioClip> explosionClip,
                                    std::shared_ptr<AudioClip> fuseClip, std::shared_ptr<Element> element, float fuse) {
  explosionEffectPrefab = explosionEffect;
  explosionSe = std::move(explosionClip);
  fuseSe = std::move(fuseClip);
  burnElement = std::move(element);
  fuseSeconds = fuse;
}

// ---- The fuse ----------------------------------------------------------------------------------

bool HeadBombExplosive::TryIgniteExternally(const std::shared_ptr<Element>& element) {
  if (!CanIgnite()) return false;
  armed_ = true;
  fuseTimer_ = fuseSeconds;
  // Kept for BurnWearer, so whatever lights the bomb first also burns its wearer, unless an
  // element was set beforehand.
  if (!burnElement) burnElement = element;
  LightFuse(element.get());
  Play(fuseSe, fuseSeVolume);
  if (auto* hazard = Owner().Get<Emotion::EmotionHazardSource>()) hazard->fused = true;
  // A fuse of zero length goes off within this call and does not wait for the next frame.
  if (fuseTimer_ <= 0) Explode();
  return true;
}

bool HeadBombExplosive::TryDetonateNow(const std::shared_ptr<Element>& element) {
  // A bomb whose fuse already burns refuses here and keeps to its countdown. One that waits for a
  // bind is not armed, so its fuse can still be lit meanwhile; whichever ends first sets it off.
  if (!CanIgnite()) return false;
  if (!burnElement) burnElement = element;
  if (!wearer_ || !Bola::FireDetonateFeature::IsMidBind(ropeHitAt_, wearer_->IsBound(), Time::Now()))
    return Explode(), true;
  // Only the first request sets the time, so repeated ones cannot prolong the wait.
  if (waitsSince_ < 0) waitsSince_ = Time::Now();
  return true;
}

void HeadBombExplosive::OnWearerBound() {
  if (waitsSince_ >= 0) Explode();
}

void HeadBombExplosive::OnFrame() {
  if (hasExploded_) return;
  // Stands before the check for an ad, which holds up the fuse alone. It sets the bomb off even if
  // the bind never completes.
  if (Bola::FireDetonateFeature::BoundWaitExpired(waitsSince_, Time::Now())) return Explode();
  if (!armed_ || AdPauseGate::Active()) return;
  fuseTimer_ -= Time::Delta();
  if (fuseTimer_ <= 0) Explode();
}

void HeadBombExplosive::LightFuse(const Element* element) {
  const SceneObject* effect = fuseEffectPrefab ? fuseEffectPrefab.get()
                              : element        ? element->burn.burnFxPrefab.get()
                                               : nullptr;
  SceneObject* fuse = LevelFx::Spawn(effect, IgnitePoint());
  if (!fuse) return;
  SceneObject* bomb = headFood_ ? headFood_->SpawnedFood() : nullptr;
  // Hangs from the bomb so that the flame follows the head; without one it follows the person.
  fuse->SetParent(bomb ? bomb : &Owner());
  LevelFx::Resize(*fuse, fuseEffectScale);
  fuseFx_ = fuse;
}

void HeadBombExplosive::FoldFuse() {
  constexpr float lingerSeconds = 1.5f;  // of its last sparks
  // The exchange empties fuseFx_, so the flame is handed over once although both Explode and
  // OnDisable come here.
  LevelFx::LetDieDown(std::exchange(fuseFx_, nullptr).get(), lingerSeconds);
}

// ---- The explosion -----------------------------------------------------------------------------

void HeadBombExplosive::Explode() {
  if (hasExploded_) return;
  armed_ = false;
  hasExploded_ = true;
  // Taken before LeaveRemains, which hides or replaces the item that this position comes from.
  const Vec3 center = IgnitePoint();
  ShowExplosion(center);
  FoldFuse();
  LeaveRemains();
  BurnWearer(center);
  Bola::Blast{center, &Owner(), blastRadius, blastSpeed, blastUpSpeed}.GoOff();
}

void HeadBombExplosive::LeaveRemains() {
  if (!headFood_) return;
  if (!remains) return headFood_->SetHeadItemVisible(false);
  headFood_->foodSet = remains;
  headFood_->SelectFood(0);
}

void HeadBombExplosive::ShowExplosion(Vec3 center) {
  if (SceneObject* effect = LevelFx::Spawn(explosionEffectPrefab.get(), center)) {
    LevelFx::Resize(*effect, explosionEffectScale);
    AttenuateSmoke(effect, smokeOpacity, smokeAmount);
  }
  Play(explosionSe, explosionSeVolume);
}

void HeadBombExplosive::BurnWearer(Vec3 center) {
  // A wearer who is already bound is not set on fire.
  if (!burnElement || !wearer_ || wearer_->IsBound()) return;
  using Applier = Bola::ElementReactionApplier;
  Applier::EnsureBurn(wearer_.get(), burnElement, center, false, Applier::ClaimFieldEventId(), true);
}

// Thins the smoke by its alpha and lessens it by its particle counts, each only if its factor
// differs from 1. With both at 1 the result is 0, whatever smoke the effect has.
int HeadBombExplosive::AttenuateSmoke(SceneObject* effect, float opacity, float amount) {
  const bool thins = !Approximately(opacity, 1), lessens = !Approximately(amount, 1);
  if (!thins && !lessens) return 0;
  const auto systems = SmokeSystems::Of(effect);
  for (ParticleSystem* smoke : systems) {
    ColorSpread& color = smoke->main.startColor;
    // Start colours of other kinds, such as gradients, keep their alpha.
    if (thins && (color.kind == ColorSpread::Kind::Color || color.kind == ColorSpread::Kind::TwoColors)) {
      color.low.a *= Clamp01(opacity);
      color.high.a *= Clamp01(opacity);
    }
    if (!lessens) continue;
    const float share = Clamp01(amount);
    // At an amount of 0.6, a limit of 50 becomes 30; it never falls below one particle.
    smoke->main.maxParticles = std::max(RoundToInt(share * static_cast<float>(smoke->main.maxParticles)), 1);
    smoke->emission.rateMultiplier *= share;
    for (ParticleSystem::Burst& burst : smoke->emission.bursts) ScaleBurst(burst.count, share);
  }
  return static_cast<int>(systems.size());
}

}  // namespace Doduva::ActiveRagdoll
