// Its life: what it is like, how its mood goes up and down, and how that shows.
#include "game/people/feelings/EnemyEmotionController.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/levels/LevelFx.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/choice/FaceUsageContextRelay.h"
#include "game/people/feelings/EmotionLevelReactionMode.h"
#include "game/people/feelings/EmotionMath.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/people/feelings/EmotionReactionSet.h"
#include "game/people/feelings/IEmotionFaceOutput.h"
#include "game/people/feelings/LevelEmotionOverride.h"
#include "game/people/feelings/PersonalityDeck.h"
#include "game/people/feelings/PersonalityProfile.h"
#include "game/people/held/HeldItem.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/SeManager.h"
#include "game/sound/speech/SpeechDirector.h"
#include "game/things/BindableProp.h"
#include "game/things/MascotSuit.h"

namespace Doduva::Emotion {

COMPONENT(EnemyEmotionController);

EnemyEmotionController::EnemyEmotionController() = default;
EnemyEmotionController::~EnemyEmotionController() = default;

// ---- Begin and end -----------------------------------------------------------------------------

void EnemyEmotionController::OnStart() {
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  // Leaves initialized_ false, so that a later OnEnable doesn't begin anything either.
  if (!Feels(level)) return SetEnabled(false);
  // Comes first: Begin needs the profile, and the first tick below needs the index.
  ResolveConfig();
  person_ = Owner().Get<Bola::RagdollBindable>();
  bindable_ = Owner().Get<Bola::IBindable>();
  body_ = Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  walker_ = Owner().Get<ActiveRagdoll::RagdollWalker>();
  face_ = Owner().Get<IEmotionFaceOutput>();
  for (auto* behaviour : Owner().GetAll<IEmotionReactionBehaviour>()) behaviours_.emplace_back(behaviour);
  for (auto* item : Owner().AllInChildren<Bola::HeldItem>(Search::IncludeInactive)) heldItems_.emplace_back(item);
  initialized_ = true;
  // Index 3 waits 3/8 of an interval for its first tick; index 8 ticks together with index 0
  // again.
  tickTimer_ = static_cast<float>(enemyIndex_ % 8) / 8 * TickInterval;  // neighbours don't think at once
  Begin();
}

// It was switched off for a while.
void EnemyEmotionController::OnEnable() {
  if (initialized_) Begin();
}

// Starts afresh from the baseline of its profile, with no trace of an earlier mood. It runs from
// OnStart and after each later enabling; OnDisable takes back the registration and the handlers,
// so that they don't pile up.
void EnemyEmotionController::Begin() {
  bodyCenter_.reset();
  va_ = resolvedProfile_ ? resolvedProfile_->baselineVA : Vec2(0);
  classified_ = {va_};
  kind_ = EmotionMath::Classify(va_, Bravery(), Sensitivity(), false, false);
  EmotionPerceptionHub::Register(this);
  if (person_)
    person_->BindStartedEvent.Add(this, &EnemyEmotionController::HandleBindStarted);
  else if (auto* prop = Owner().Get<Bola::BindableProp>())
    prop->BindStartedEvent.Add(this, &EnemyEmotionController::HandleBindStarted);
  // Comes on top of the event above, so one binding may be reported by either. The first report
  // disables the controller, and OnDisable then removes both handlers.
  if (bindable_) bindable_->BoundEvent().Add(this, &EnemyEmotionController::HandleBindStarted);  // without a rope
}

// Has to mirror Begin: what is subscribed there and not removed here would still call a controller
// that is switched off.
void EnemyEmotionController::OnDisable() {
  Destroy(sign_.get());
  EndBehaviour(IEmotionReactionBehaviour::End::Over);
  if (face_) face_->ClearEmotionGaze();
  EmotionPerceptionHub::Unregister(this);
  if (person_)
    person_->BindStartedEvent.Remove(this);
  else if (auto* prop = Owner().Get<Bola::BindableProp>())
    prop->BindStartedEvent.Remove(this);
  if (bindable_) bindable_->BoundEvent().Remove(this);
}

void EnemyEmotionController::HandleBindStarted() {
  bindStarted_ = true;
  // Must come before SetEnabled. OnDisable ends a behaviour with Over, upon which an EmotionPose
  // lets go of the body; with Bound the walker keeps the pose.
  EndBehaviour(IEmotionReactionBehaviour::End::Bound);
  SetEnabled(false);
}

// Where there is a level, it alone decides, and enableWithoutLevel counts for nothing. With
// FaceGazeOnly people still feel; ResolveConfig then forbids what the body would do.
bool EnemyEmotionController::Feels(const Level* level) const {
  return level ? level->emotionReactionsEnabled && level->emotionReactionsMode != EmotionLevelReactionMode::ForceOff
               : enableWithoutLevel;
}

// ---- What it is like ---------------------------------------------------------------------------

void EnemyEmotionController::ResolveConfig() {
  // Done once, for whoever asks first: OnStart or TryGetSharedPersonality. Both thus speak of the
  // same profile, and later changes to the level or the override aren't picked up.
  if (std::exchange(configResolved_, true)) return;
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  const auto* others = Owner().InParents<LevelEmotionOverride>(Search::IncludeInactive);
  resolvedSet_ = others && others->reactionSet ? others->reactionSet : reactionSet;
  // Bans add up and none lifts another: Flee (1) forbidden here and Taunt (4) by the level make 5.
  forbidden_ = Together(disabledBehaviours);
  if (level) forbidden_ = forbidden_ | Together(level->disabledEmotionBehaviours);
  // All has all bits set, so Contains finds any kind but None in it.
  if (level && level->emotionReactionsMode == EmotionLevelReactionMode::FaceGazeOnly)
    forbidden_ = EmotionBehaviourKind::All;

  auto& deck = InLevel::RootOf(*this).GetOrAdd<PersonalityDeck>();
  // Asked for even when the profile is fixed, since OnStart spreads the ticks by this number.
  enemyIndex_ = deck.IndexOf(*this);
  // Its own profile comes first, then a draw from the override's pool, or from its own pool if
  // that one is empty. With none of them this stays null, and bravery, sensitivity and baseline
  // count as 0.
  resolvedProfile_ = profile;
  const auto& pool = others && !others->profilePool.empty() ? others->profilePool : profilePool;
  if (!profile && !pool.empty()) resolvedProfile_ = deck.Draw(enemyIndex_, pool);
}

std::optional<FacePersonality> EnemyEmotionController::TryGetSharedPersonality() {
  // May be asked before OnStart, so it resolves on demand. Somebody without feelings turns back
  // here and takes no place in the deck.
  if (!configResolved_ && !Feels(Owner().InParents<Level>(Search::IncludeInactive))) return std::nullopt;
  ResolveConfig();
  if (!resolvedProfile_) return std::nullopt;
  return FacePersonality{resolvedProfile_->bravery, resolvedProfile_->sensitivity};
}

float EnemyEmotionController::Bravery() const { return resolvedProfile_ ? resolvedProfile_->bravery : 0; }
float EnemyEmotionController::Sensitivity() const { return resolvedProfile_ ? resolvedProfile_->sensitivity : 0; }

// ---- Eight times a second ----------------------------------------------------------------------

void EnemyEmotionController::OnLateFrame() {
  tickTimer_ -= Time::Delta();
  if (tickTimer_ <= 0) {
    // Added and not set, so that a late frame doesn't slow the rhythm: at −0.01 the next wait is
    // 0.01 s shorter. There is one tick a frame at most, and what is left over carries on to the
    // next.
    tickTimer_ += TickInterval;
    TickEmotion();
  }
  KeepSignOverHead();
  // Sign, gaze and head follow in each frame; at the pace of the ticks they would jerk.
  const std::optional<Vec3> point = AttentionPoint();
  PushEmotionGaze(point);
  ApplyHeadLook(point, Time::Delta());
  // After the head look, which would otherwise overwrite what the behaviour sets in this frame.
  if (activeBehaviour_) activeBehaviour_->LateApply();
}

void EnemyEmotionController::TickEmotion() {
  constexpr float calmingSeconds = 4;
  bodyCenter_.reset();
  // Calms down before the hazards and the others are looked at, so that their pushes reach the
  // classification below undiminished. The step is the fixed interval and not the time of the
  // frame.
  va_ =
      EmotionMath::Decay(va_, resolvedProfile_ ? resolvedProfile_->baselineVA : Vec2(0), TickInterval, calmingSeconds);
  ValidateAttention();
  if (alert_) {
    TickHazards();
    TickContagion();
  } else {
    TickNoticePanicNeighbors();
  }
  // The order matters: the face and the behaviours below both read the kind_ that is settled here.
  RefreshKind();
  TryPresent();
  TickBehaviours();
}

Vec3 EnemyEmotionController::BodyCenter() const {
  // Worked out on first use and kept until the next tick clears it. Between ticks it can be most
  // of an interval old, so don't take it for the place in this frame.
  if (!bodyCenter_) bodyCenter_ = bindable_ ? bindable_->GetHitLine().Middle() : Owner().Position();
  return *bodyCenter_;
}

void EnemyEmotionController::RefreshKind() {
  const Classified now{va_, HasAttention(), Time::Now() < justSurvivedUntil_};
  // Attention and survival can change the feeling while the mood stands still: at (0, 0.3),
  // attention alone turns Neutral into Curious. Without such a change, the mood has to move more
  // than 0.08 from where it was last classified, so slow drift adds up until it counts.
  if (now.hasAttention == classified_.hasAttention && now.justSurvived == classified_.justSurvived &&
      !EmotionMath::ShouldReclassify(va_, classified_.va, EmotionMath::ClassifyDeadband))
    return;
  classified_ = now;
  kind_ = EmotionMath::Classify(va_, Bravery(), Sensitivity(), now.hasAttention, now.justSurvived);
}

// ---- How it shows ------------------------------------------------------------------------------

// A new feeling sounds at once; its face waits until the last one has been seen.
void EnemyEmotionController::TryPresent() {
  constexpr float leastCooldown = 0.5f, leastHold = 0.1f, volume = 0.8f, fxSeconds = 4;
  const float now = Time::Now();
  if (kind_ == presentedKind_) return;
  const bool isDown = body_ && !body_->IsAnimDrivenPreBind();
  // No happy face while the body isn't led by its animation. presentedKind_ stays as it was, so
  // the next ticks try again.
  if (isDown && FaceEmotionTags::FromEmotionKind(kind_) == FaceEmotionTags::Joy) return;
  const auto* look = resolvedSet_ ? resolvedSet_->GetPresentation(kind_) : nullptr;
  // While the face is held back, each tick comes by here again; the cooldown, at least 0.5 s,
  // limits how often the sound plays.
  if (look && look->se && now >= seCooldownUntil_ && !SpeechDirector::SuppressesEmotionSe(Owner())) {
    seCooldownUntil_ = now + std::max(look->seCooldown, leastCooldown);
    SeManager::Instance().PlayVaried(look->se, volume, 0.95f, 1.05f);
  }
  if (now < presentationHoldUntil_) return;
  // Noted even when the feeling has no look, or it would be reported below in each tick.
  presentedKind_ = kind_;
  if (logTransitions) LogEmotion(fmt::format("{} ({:.2f}, {:.2f})", ToText(kind_), va_.x, va_.y));
  FaceUsageContextRelay::Raise({&Owner(), FaceUsageContext::EmotionChanged, kind_, {}, 0, look && look->se});
  if (!look) return;
  // The hold begins when the face has taken the expression; a refused one doesn't keep the next
  // waiting.
  if (face_ && face_->SetEmotionExpression(kind_, look->expression))
    presentationHoldUntil_ = now + std::max(look->minHoldSeconds, leastHold);
  if (look->fxPrefab && now >= fxCooldownUntil_) {
    fxCooldownUntil_ = now + std::max(look->fxCooldown, leastCooldown);
    sign_ = LevelFx::Spawn(look->fxPrefab.get(), BodyCenter() + Up * 0.9f);
    // Spawned at the tick's kept centre, it goes over the head at once and not a frame later.
    KeepSignOverHead();
    Destroy(sign_.get(), fxSeconds);
  }
}

// Leaves mood and kind_ alone: once the seconds are over, TryPresent puts the real feeling back if
// it differs. It looks the face up itself, as face_ isn't set before OnStart.
void EnemyEmotionController::Show(EmotionKind kind, ExpressionType expression, float seconds) {
  if (auto* face = Owner().Get<IEmotionFaceOutput>()) face->SetEmotionExpression(kind, expression);
  presentedKind_ = kind;
  presentationHoldUntil_ = Time::Now() + seconds;
}

// When he ducks it would hang in the air, and seem to belong to whoever stands behind him.
void EnemyEmotionController::KeepSignOverHead() {
  const auto* head = sign_ && body_ ? body_->Part(ActiveRagdoll::RagdollPartId::Head) : nullptr;
  if (!head || !head->physBone) return;
  const auto* suit = Owner().Get<Bola::MascotSuit>();
  const float above = suit && suit->head && !suit->IsHeadOff() ? 0.9f : 0.4f;  // m from the neck
  sign_->SetPosition(head->physBone->Position() + Up * above);
}

void EnemyEmotionController::LogEmotion(std::string_view message) const {
  if (logTransitions) Log::Info(fmt::format("[EnemyEmotion] {}: {}", Owner().Name(), message));
}

// ---- What its body does ------------------------------------------------------------------------

EmotionSnapshot EnemyEmotionController::BuildSnapshot() const {
  return {kind_, va_, Bravery(), Sensitivity(), alert_, HasRecentThreat(), lastThreatPoint_, HeldItems()};
}

Bola::HeldItemKind EnemyEmotionController::HeldItems() const {
  int held = 0;
  // The list was gathered in OnStart, so each item is asked again whether it still exists and is
  // held.
  for (const auto& item : heldItems_)
    if (item && item->IsHeld()) held |= static_cast<int>(item->kind);
  return static_cast<Bola::HeldItemKind>(held);
}

bool EnemyEmotionController::IsBehaviourAllowed(const IEmotionReactionBehaviour& behaviour) const {
  // Whether it is enabled is known to the Component and not to the interface; a behaviour that is
  // no Component is refused.
  const auto* component = dynamic_cast<const Component*>(&behaviour);
  return !gimmickPoseHold_ && !IsForbidden(behaviour.BehaviourKind()) && component && component->IsEnabled();
}

void EnemyEmotionController::TickBehaviours() {
  if (behaviours_.empty()) return;
  const EmotionSnapshot snapshot = BuildSnapshot();
  // Ended before the choice, so that one of lower priority can take over in the same tick.
  if (activeBehaviour_ && (activeBehaviour_->IsDone() || !IsBehaviourAllowed(*activeBehaviour_)))
    EndBehaviour(IEmotionReactionBehaviour::End::Over);
  IEmotionReactionBehaviour* next = activeBehaviour_.get();
  // It takes a higher priority to push out the running behaviour. At equal priority the running
  // one stays, and among newcomers the first in the list wins.
  for (const auto& one : behaviours_)
    if (one && (!next || one->Priority() > next->Priority()) && !IsForbidden(one->BehaviourKind()) &&
        one->CanEnter(snapshot) && IsBehaviourAllowed(*one))
      next = one.get();
  if (next && activeBehaviour_ != next) {
    // The old one leaves before the new one enters. If both used an EmotionPose, a late release
    // would switch off the turn to the camera that the new pose has just switched on.
    EndBehaviour(IEmotionReactionBehaviour::End::Over);
    activeBehaviour_ = next;
    next->Enter(*this);
    // Nobody dances with the last fright in its face.
    if (kind_ != presentedKind_) presentationHoldUntil_ = fxCooldownUntil_ = 0;
  }
  // A newcomer gets its first tick right after Enter, with the snapshot by which it was chosen.
  if (next) next->Tick(snapshot);
}

// Does nothing when none is active, so callers needn't ask, and a second call doesn't exit it
// twice.
void EnemyEmotionController::EndBehaviour(IEmotionReactionBehaviour::End end) {
  if (activeBehaviour_) activeBehaviour_->Exit(end);
  activeBehaviour_ = nullptr;
}

void EnemyEmotionController::SetGimmickPoseHold(bool hold) {
  // While this is set, IsBehaviourAllowed refuses them all. Lifting it starts nothing by itself;
  // the next tick chooses again.
  gimmickPoseHold_ = hold;
  if (hold) EndBehaviour(IEmotionReactionBehaviour::End::Over);
}

}  // namespace Doduva::Emotion
