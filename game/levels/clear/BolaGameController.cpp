/*
 * Follows a level from its start to its completion. OnStart gathers the targets, subscribes to
 * their binding and sets up the watchers for drop-outs. HandleTargetBound and NotifyForfeit then
 * keep the two counts, and each ends in TryComplete, which compares them with the needed targets.
 * Once enough are done, a routine waits out a delay and the level's gates before it changes the
 * level's state. The needed set is filled only at the start, so the number to reach stays fixed
 * during play.
 */
#include "game/levels/clear/BolaGameController.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/elements/BolaElementGrant.h"
#include "game/elements/ammo/BolaProgress.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/InLevel.h"
#include "game/levels/Level.h"
#include "game/levels/clear/DownedForfeitWatcher.h"
#include "game/levels/clear/IClearCountExempt.h"
#include "game/levels/clear/ILevelCompleteGate.h"
#include "game/levels/clear/OffscreenForfeitWatcher.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaLauncher.h"
#include "game/throw/bundle/IStaticBindAnchor.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva::Bola {

COMPONENT(BolaGameController);

namespace {
bool AllGatesOpen(const std::vector<Ref<ILevelCompleteGate>>& gates) {
  // A reference that has become null counts as open, so a gate that vanishes during the wait can't
  // hold the level.
  return std::all_of(gates.begin(), gates.end(), [](const auto& gate) { return !gate || gate->IsGateOpen(); });
}
}  // namespace

BolaGameController::BolaGameController() = default;
BolaGameController::~BolaGameController() = default;

bool BolaGameController::CountsForClear(const IBindable& target) {
  const auto* anchor = dynamic_cast<const IStaticBindAnchor*>(&target);
  if (anchor && anchor->IsStaticAnchor()) return false;
  const auto* exempt = dynamic_cast<const IClearCountExempt*>(&target);
  return !exempt || !exempt->IsClearCountExempt();
}

// ---- At the level's start --------------------------------------------------------------------------

void BolaGameController::OnStart() {
  level_ = Owner().InParents<Level>(Search::IncludeInactive);
  if (!launcher) launcher = Owner().Get<BolaLauncher>();
  PlayTelemetry::BeginPlay(this, level_.get());
  GatherTargets();
  // Needs the list that GatherTargets has just filled.
  if (launcher) launcher->SetTargets(targets_);
  // Without a level, targets are still gathered and counted, but nothing watches for drop-outs and
  // Started isn't raised.
  if (!level_) return;
  WatchForDropOuts();
  (*Level::Started)(*level_);
}

void BolaGameController::GatherTargets() {
  targets_ = InLevel::All<IBindable>(*this, Search::Active);
  for (const auto& target : targets_) {
    // Subscribes to targets that don't count, too, because HandleTargetBound passes every binding
    // on to the perception hub before it filters.
    target->BoundEvent().Add(this, &BolaGameController::HandleTargetBound);
    // What is switched off may be bound later, but the level doesn't wait for it.
    if (CountsForClear(*target) && dynamic_cast<Component&>(*target).IsActiveAndEnabled()) needed_.insert(target);
  }
  if (RequiredCount() == 0 && !targets_.empty())
    Log::Warning("[BolaGameController] クリア対象が0件（全ターゲットが柱/クリア除外）。このレベルはクリア不能", this);
}

void BolaGameController::WatchForDropOuts() {
  SceneObject& host = level_->Owner();
  // Read once, at the start: the table's settings must be on the level by then, and switching this
  // on later adds no watcher.
  if (level_->offscreenForfeitEnabled) OffscreenForfeitWatcher::EnsureFor(*this, config, targets_, host);
  if (FeatureKeys::IsOn(LevelFeatureKeys::DownedForfeit, level_.get()))
    DownedForfeitWatcher::EnsureFor(*this, config, targets_, host);
}

// ---- Counting --------------------------------------------------------------------------------------

void BolaGameController::HandleTargetBound(IBindable& target) {
  Emotion::EmotionPerceptionHub::NotifyAllyBound(target);
  if (!CountsForClear(target) || !needed_.contains(&target)) return;
  BolaElementGrant::NotifyBind();
  BolaProgress::NotifyBind(level_.get());

  ++boundCount_;
  // Moves the target from one count to the other. With 3 bound and 1 out, binding the one that is
  // out gives 4 and 0, so the sum stays 4.
  if (forfeited_.erase(&target) > 0) {  // bound after all: counted once
    --forfeitCount_;
    forfeitReasons_.Remove(target);
  }
  TryComplete();
}

void BolaGameController::NotifyForfeit(IBindable* target, std::string_view reason) {
  // The insertion stands last in the chain, so only a target that passed the other tests enters
  // the set, and a second report of the same one fails here.
  if (!target || target->IsBound() || !CountsForClear(*target) || !needed_.contains(target) ||
      !forfeited_.insert(target).second)
    return;
  forfeitReasons_.Add(*target, reason);
  ++forfeitCount_;
  Log::Info(
      fmt::format("[BolaGameController] 脱落 {} + 拘束 {} / 分母 {}", forfeitCount_, boundCount_, RequiredCount()));
  // Raised after the counts are updated, so listeners see this drop-out included, and before
  // TryComplete may declare the win.
  target->DroppedOutEvent(*target);
  TryComplete();
}

bool BolaGameController::IsForfeited(const IBindable* target) const {
  // The set's keys refer to non-const targets; the cast serves the lookup alone and changes
  // nothing.
  return target && forfeited_.contains(const_cast<IBindable*>(target));
}

// ---- The end ---------------------------------------------------------------------------------------

void BolaGameController::TryComplete() {
  if (completing_ || !OffscreenForfeitMath::ShouldComplete(boundCount_, forfeitCount_, RequiredCount())) return;
  // Set before Won is raised, so that a listener who binds or forfeits another target can't start
  // the ending twice.
  completing_ = true;
  if (level_) (*Level::Won)(*level_);
  Start(CompleteAfterDelay());
}

Routine BolaGameController::CompleteAfterDelay() {
  co_await Seconds(config ? config->boundToCompleteDelay : 1.0f);
  co_await WaitForCompleteGates(*this);
  // Asked again after the waits, since the level may have left play meanwhile; its state is then
  // left alone.
  if (level_ && level_->IsPlaying()) level_->SetCurrentState(Level::State::Completed);
}

Routine BolaGameController::WaitForCompleteGates(const Component& asking) {
  // Collected once, when the wait begins: gates created by then are included, later ones aren't
  // waited for.
  const auto gates = InLevel::All<ILevelCompleteGate>(asking);
  float limit = 0;
  // The limit is the longest timeout among gates still shut. With shut gates of 2 and 5 seconds
  // and an open one of 9, it is 5. If all are open it stays 0, and the loop below doesn't cost a
  // frame.
  for (const auto& gate : gates)
    if (!gate->IsGateOpen()) limit = std::max(limit, gate->GateTimeoutSeconds());

  for (float waited = 0; waited < limit && !AllGatesOpen(gates); waited += Time::Delta()) co_await NextFrame();
  // The loop also ends when the gates open in time, so they are asked once more before the
  // warning.
  if (limit > 0 && !AllGatesOpen(gates))
    Log::Warning(
        fmt::format(
            "[BolaGameController] レベル完了の関門が {:.1f}秒 開かなかったので諦めてクリアへ進む（演出が不発の可能性）",
            limit),
        &asking);
}

}  // namespace Doduva::Bola
