#include "game/levels/clear/DownedForfeitWatcher.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/elements/RagdollSlipReaction.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/StunRing.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/targets/IBindable.h"
#include "game/throw/targets/IPersonTarget.h"

namespace Doduva::Bola {

COMPONENT(DownedForfeitWatcher);

namespace {
SceneObject& ObjectOf(IBindable& target) { return dynamic_cast<Component&>(target).Owner(); }
}  // namespace

DownedForfeitWatcher::DownedForfeitWatcher() = default;
DownedForfeitWatcher::~DownedForfeitWatcher() = default;

DownedForfeitWatcher& DownedForfeitWatcher::EnsureFor(BolaGameController& controller, std::shared_ptr<BolaConfig> config,
                                                      const std::vector<Ref<IBindable>>& targets, SceneObject& host) {
  auto& watcher = host.GetOrAdd<DownedForfeitWatcher>();
  watcher.Release();
  watcher.controller_ = &controller;
  watcher.config_ = std::move(config);
  watcher.forfeitedCount_ = 0;
  for (const auto& target : targets) {
    auto* person = dynamic_cast<IPersonTarget*>(target.get());
    if (!person || !BolaGameController::CountsForClear(*target)) continue;
    const std::size_t place = watcher.watched_.size();
    watcher.watched_.push_back({.target = target, .person = person});
    person->BindStarted().Add(&watcher, [&watcher, place] { watcher.watched_[place].bindStartedAt = Time::Now(); });
  }
  return watcher;
}

void DownedForfeitWatcher::OnDestroy() { Release(); }

void DownedForfeitWatcher::Release() {
  for (const Watched& watched : watched_)
    if (watched.person) watched.person->BindStarted().Remove(this);
  watched_.clear();
  for (const auto& stars : stars_)
    if (stars) stars->Remove();
  stars_.clear();
}

float DownedForfeitWatcher::MaxDownSeconds() const {
  float longest = 0;
  for (const Watched& watched : watched_) longest = std::max(longest, watched.state.downSeconds);
  return longest;
}

void DownedForfeitWatcher::OnFrame() {
  static const BolaConfig usual;
  if (!controller_) return;
  for (Watched& watched : watched_) {
    IBindable* target = watched.target.get();
    if (target && !watched.state.forfeited && !target->IsBound() && !controller_->IsForfeited(target))
      Watch(watched, config_ ? *config_ : usual);
  }
}

// Who falls while being wrapped, or slips and gets up again, isn't lying for good.
void DownedForfeitWatcher::Watch(Watched& watched, const BolaConfig& tuning) {
  SceneObject& person = ObjectOf(*watched.target);
  const Vec3 axis = watched.target->GetHitSurface().axis;
  const auto* slip = person.Get<RagdollSlipReaction>();
  const bool isSlipping = slip && (slip->IsDown() || slip->IsStandingUp());
  const bool hold = isSlipping || Time::Now() - watched.bindStartedAt < tuning.downedForfeitBindGraceSeconds;
  const float limit = DownedForfeitMath::ResolveSeconds(watched.person->StandingSupportSuppressed(), tuning.downedForfeitSeconds,
                                                        tuning.downedForfeitNoRecoverSeconds);
  if (!DownedForfeitMath::Step(watched.state, DownedForfeitMath::IsDown(axis, tuning.downedForfeitTiltDeg), hold, Time::Delta(), limit))
    return;

  ++forfeitedCount_;
  Log::Info(fmt::format("[DownedForfeitWatcher] {} を脱落扱い（寝たまま {:.1f}s・傾き {:.0f}°）", person.Name(), watched.state.downSeconds, Angle(axis, Up)));
  if (StunRing* stars = ForfeitFaint::Apply(person.Get<RagdollBindable>(), config_.get(), Owner())) stars_.push_back(stars);
  controller_->NotifyForfeit(watched.target.get(), ForfeitReasons::Downed);
}

}  // namespace Doduva::Bola
