// What happens to a bola's rope, told to its targets, to the element it carries and to eyes and ears.
//
// The rope reports while it is stepped, so all of this runs within a physics step.
#include "engine/base/Random.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/LevelElementInsulation.h"
#include "game/elements/electric/RagdollZapLaunchSequence.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/look/BolaElementFx.h"
#include "game/elements/look/ElementBindFxFollower.h"
#include "game/levels/LevelFx.h"
#include "game/levels/floor/FloorFxRotation.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/rope/BolaSimulation.h"
#include "game/sound/SeManager.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/bola/BolaLook.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bola/MissedFall.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/targets/IRopedPerson.h"
#include "game/throw/targets/IWrapCoverageReceiver.h"

namespace Doduva::Bola {

using Sim::BolaState;

namespace {

// Starts far in the past so that the first sound passes: at 0 s the gap is already 999 s.
PerRun<float> lastSharedSpinSeTime{-999};  // real seconds, of all bolas

// A cast across from the interface, as a target need not be a component or a person; it is null
// when it isn't.
Component* ComponentOf(IBindable& target) { return dynamic_cast<Component*>(&target); }
IRopedPerson* PersonOf(IBindable& target) { return dynamic_cast<IRopedPerson*>(&target); }

// After a stroke at the ankles a rope's hit lies below the floor, where no listener's box reaches.
Vec3 AboveFloor(Vec3 point) {
  constexpr float clearance = 0.05f;  // m
  // Only ever raises the point. Over a floor at 0 a hit at -0.02 goes to 0.05, while one at 0.4
  // stays.
  point.y = std::max(point.y, FloorProbe::Below(point).y + clearance);
  return point;
}

}  // namespace

void BolaView::ListenToSimulation() {
  // The handlers hold a bare this, so the simulation must not report any more once this view is
  // gone.
  sim_->OnHit = [this] { HandleHit(); };
  sim_->OnBound = [this] { HandleBound(); };
  sim_->OnMissed = [this] { HandleMissed(); };
  sim_->OnBounced = [this] { HandleBounced(); };
  sim_->OnBindReactionCue = [this] { HandleBindReactionCue(); };
  sim_->OnSpinPulse = [this] { PlaySpinSe(); };
  sim_->OnWrapPulse = [this] { HandleWrapPulse(); };
}

bool BolaView::HasAliveMember(Members members) {
  return std::any_of(members.begin(), members.end(), [](const Ref<IBindable>& member) { return member != nullptr; });
}

IBindable* BolaView::CurrentTarget() const {
  // Null for a negative id, for one beyond the list and for a target that has since gone, so
  // callers must check.
  const int id = sim_->HitTargetId();
  return id >= 0 && id < static_cast<int>(targetsById_.size()) ? targetsById_[static_cast<std::size_t>(id)].get()
                                                               : nullptr;
}

// ---- The hit ---------------------------------------------------------------------------------------

void BolaView::HandleHit() {
  const Members members = BoundMembers();
  // If all members have gone by now, the bola keeps its unbound look, though Hit is still told
  // below.
  hitOccurred_ = HasAliveMember(members);
  if (hitOccurred_) {
    ropePaint_.SetMaterial(ropeBoundMaterial_);
    DressForElement();
    // Inactive renderers are included so that a part switched on later isn't the only dimmed one.
    // The bit is added, and the other layers stay.
    for (Renderer* part : Owner().AllInChildren<Renderer>(Search::IncludeInactive))
      part->renderLayers |= RenderLayer::Undimmed;
  }

  // Under insulation the scream isn't put off. The kind is read only after the first test said
  // yes, so that test must say no when there is no element.
  const bool screamsLater = BolaElementDefinition::ShouldSuppressBindStartScream(element_.get()) &&
                            !LevelElementInsulation::IsInsulated(this, element_->kind);
  for (const Ref<IBindable>& member : members) {
    if (!member) continue;
    IRopedPerson* person = PersonOf(*member);
    // Has to be said before OnBindStarted, or the person would learn of it after the bind began.
    if (screamsLater && person) person->SuppressStartScream();
    member->OnBindStarted(sim_->HitPoint(), sim_->FlightVelocity());
  }
  (*Hit)(*this);
}

bool BolaView::PassSharedCooldown(float& lastTime, float minInterval) {
  if (minInterval <= 0) return true;
  const float now = Time::RealNow();
  // The time is marked only when a call passes. With 0.1 s and a mark at 5.00, a call at 5.06 is
  // refused and one at 5.11 passes and becomes the new mark. A clock that reads less than the mark
  // passes too, rather than blocking until it has caught up.
  if (now >= lastTime && now - lastTime < minInterval) return false;
  lastTime = now;
  return true;
}

// ---- The wrap --------------------------------------------------------------------------------------

void BolaView::DispatchProgress() {
  const BolaState state = sim_->State();
  if (state != BolaState::Wrapping && state != BolaState::Settle) return;
  const float progress = sim_->WrapProgress01();
  if (shotContext_) shotContext_->NotifyProgress(progress);
  for (const Ref<IBindable>& member : BoundMembers()) {
    if (member) member->OnBindProgress(progress);
    // Asked again because OnBindProgress runs the target's own code, which may have ended it.
    if (member) DispatchCoverage(*member);
  }
}

void BolaView::DispatchCoverage(IBindable& target) {
  auto* receiver = dynamic_cast<IWrapCoverageReceiver*>(&target);
  if (!receiver) return;
  // A loop reports itself instead of a coverage, so the receiver gets one or the other, never
  // both.
  if (const Sim::WrapPath* wrap = sim_->Wrap(); wrap && wrap->IsLoop()) return receiver->OnLoopOverHead();
  if (const std::optional<Sim::WrapCoverage> coverage = sim_->TryGetWrapCoverage()) receiver->OnWrapCoverage(*coverage);
}

void BolaView::PlaySpinSe() {
  if (!config_->spinSe) return;
  if (config_->spinSeMinInterval > 0 && Time::Now() - lastSpinSeTime_ < config_->spinSeMinInterval) return;
  // Asked after this bola's own interval, since passing marks the shared time: a pulse that stays
  // silent anyway must not use up the turn of other bolas.
  if (rapidFireFxGuard_ && !PassSharedCooldown(*lastSharedSpinSeTime, config_->rapidFireSpinSeMinInterval)) return;
  lastSpinSeTime_ = Time::Now();

  float pitch = config_->spinSePitchMul;
  // 3 turns a second with 2 pulses each against a reference of 4 multiply the pitch by 6 / 4 =
  // 1.5. A reference near zero would divide the pitch out of all bounds, so then it stays as
  // configured.
  if (config_->spinSeAutoPitch && config_->spinSeReferenceRevPerSec > 0.01f)
    pitch *= sim_->SpinRevPerSec() * static_cast<float>(std::max(config_->spinSePulsesPerRev, 1)) /
             config_->spinSeReferenceRevPerSec;
  // Jitter comes before the clamp, so the range holds for the final pitch.
  pitch = Random::Jittered(pitch, config_->spinSePitchJitter);
  const Vec2 range = config_->spinSePitchClamp;
  SeManager::Instance().PlayOncePerFrame(config_->spinSe, config_->spinSeVolume, Clamp(pitch, range.x, range.y));
}

void BolaView::HandleWrapPulse() {
  if (!config_->wrapSe) return;
  // Rises or falls with the wrap: from 1.0 to 1.5 it is 1.25 at half the progress.
  const float usual =
      LerpUnclamped(config_->wrapSePitchStart, config_->wrapSePitchEnd, Clamp01(sim_->WrapProgress01()));
  const float pitch = Random::Jittered(usual, config_->wrapSePitchJitter);
  SeManager::Instance().PlayOncePerFrame(config_->wrapSe, config_->wrapSeVolume, Clamp(pitch, 0.1f, 3.0f));
}

void BolaView::HandleBindReactionCue() {
  const Members members = BoundMembers();
  for (const Ref<IBindable>& member : members)
    if (member) member->OnBindReactionCue();
  DispatchElementBindReaction(members);
  weights_->StartGlow();
}

// ---- What a special bola does to those it has wrapped up ----------------------------------------------

void BolaView::DispatchElementBindReaction(Members members) {
  if (!element_ || elementDispatched_) return;
  // Marked before anyone is struck, so a cue that comes again, even out of one of the strikes,
  // does nothing more.
  elementDispatched_ = true;
  const Vec3 point = AboveFloor(sim_->HitPoint());
  const std::optional<Vec3> coilCenter = TryGetCoilCenter();

  const ElementReactionApplier::Bind bind{.single = members.size() == 1 && !ClusterPillar(),
                                          .shotId = ShotId(),
                                          .coilCenter = coilCenter,
                                          .cluster = shotContext_ ? shotContext_->PendingCluster() : nullptr};
  const bool launches = bind.single && element_->zap.convulsionEnabled && element_->zap.launchSequenceEnabled;
  bool bringsOwnEffect = false;  // who is launched does, but not everybody can be
  const bool isInsulated = LevelElementInsulation::IsInsulated(this, element_->kind);
  // Insulation only spares the targets: the loop runs over an empty list, while effect, sound and
  // the notice to the field hub still follow.
  for (const Ref<IBindable>& member : isInsulated ? Members() : members) {
    Component* target = member ? ComponentOf(*member) : nullptr;
    if (!target) continue;
    ElementReactionApplier::Strike(*target, element_, point, bind);
    const auto* launch = launches ? target->Owner().Get<RagdollZapLaunchSequence>() : nullptr;
    // Each pass overwrites the last, which does no harm: launches requires a single member, so
    // with several the value is false throughout.
    bringsOwnEffect = launch && !launch->IsGateOpen();
  }

  if (!bringsOwnEffect) SpawnElementBindFx(coilCenter.value_or(point));
  if (std::shared_ptr<AudioClip> sound = BolaElementDefinition::ResolveBindSe(element_.get()))
    SeManager::Instance().PlayOncePerFrame(sound, element_->bindSeVolume);
  ElementFieldHub::NotifyBindReaction(*this, point, element_);
}

void BolaView::SpawnElementBindFx(Vec3 position) {
  const BolaLook::Effect look = look_->BindEffect();
  if (!look.prefab) return;
  SceneObject& effect = *LevelFx::Spawn(look.prefab, position);
  BolaElementFx::FitBind(*element_, effect, look.scale);
  // The effect is a separate object in the level; the follower gets this bola as the source to
  // keep to.
  effect.Add<ElementBindFxFollower>().source = this;
  Destroy(&effect, std::max(element_->bindFxLifetime, 0.1f));
}

// ---- The bind --------------------------------------------------------------------------------------

void BolaView::HandleBound() {
  // Comes ahead of everything else, so the shot knows of the bind before any listener or target
  // reacts to it.
  if (shotContext_) shotContext_->NotifyBoundBeforeFanout(sim_->FlightVelocity(), element_ != nullptr);
  if (look_) look_->OnBound(*this);

  (*Bound)(*this);
  const Members members = BoundMembers();
  for (const Ref<IBindable>& member : members)
    if (member) DispatchCoverage(*member);

  const Sim::WrapPath* wrap = sim_->Wrap();
  for (const Ref<IBindable>& member : members) {
    IRopedPerson* person = member ? PersonOf(*member) : nullptr;
    if (!person) continue;
    if (wrap && wrap->IsLoop()) {
      const bool hangsLimp = config_->verticalLoopBoundRagdoll && !sim_->DownedLoopWrap();
      person->PrepareVerticalLoopBound(hangsLimp, wrap->Loop()->tanglePlan.has_value());
    } else if (member->IsBound()) {
      person->OnHorizontalRewrap();
    }
  }
  // A loop of its own, so that every person is prepared before the first target is told that it is
  // bound.
  for (const Ref<IBindable>& member : members)
    if (member) member->OnBound(sim_->HitPoint(), sim_->FlightVelocity(), sim_->WrapSpinWorld());

  BindTo(CurrentTarget());
  // Last, when targets and view are through with the bind.
  if (onFinished_) onFinished_(*this);
}

// ---- The miss --------------------------------------------------------------------------------------

void BolaView::HandleMissed() {
  (*Missed)(*this);
  if (look_) look_->EndFlight();
  if (onFinished_) onFinished_(*this);

  // Only a bola in the state MissedFall goes on as a falling rope. Any other is done here and
  // vanishes.
  if (sim_->State() != BolaState::MissedFall) return VanishAfterMiss();
  fall_->Begin();
}

// The object lives on for GoneAfterMiss, so its methods may still be called in that time.
void BolaView::VanishAfterMiss() { Destroy(&Owner(), GoneAfterMiss); }

void BolaView::HandleBounced() {
  (*Bounced)(*this);
  SeManager::Instance().PlayOncePerFrame(config_->bounceSe, config_->bounceSeVolume);
  // A random turn about the normal keeps the effect flat on the surface without looking the same
  // each time.
  const Quat rotation = FloorFxRotation::ComposeAroundNormal(sim_->BounceNormal(), FloorFxRotation::RandomYaw());
  Destroy(LevelFx::Spawn(config_->bounceEffectPrefab.get(), sim_->HitPoint(), rotation), config_->bounceEffectLifetime);
}

}  // namespace Doduva::Bola
