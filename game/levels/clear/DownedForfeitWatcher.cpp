/*
 * Each frame it measures how the watched people still in play lie, has DownedForfeitMath run their
 * clocks, and on its verdict makes them faint and reports the forfeit to the controller. EnsureFor
 * has to come first, since OnFrame does nothing without a controller. The callbacks added there
 * write into the same list that Watch reads, so both are set up and released together.
 */
#include "game/levels/clear/DownedForfeitWatcher.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/elements/water/rampage/WaterRampageFaint.h"
#include "game/levels/clear/ForfeitFaint.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/StunRing.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/RagdollSlipReaction.h"
#include "game/throw/targets/IPersonTarget.h"

namespace Doduva::Bola {

COMPONENT(DownedForfeitWatcher);

DownedForfeitWatcher::DownedForfeitWatcher() = default;
DownedForfeitWatcher::~DownedForfeitWatcher() = default;

DownedForfeitWatcher& DownedForfeitWatcher::EnsureFor(BolaGameController& controller,
                                                      std::shared_ptr<const ForfeitTuning> tuning,
                                                      const std::vector<Ref<IBindable>>& targets, SceneObject& host) {
  auto& watcher = host.GetOrAdd<DownedForfeitWatcher>();
  // Has to come before Begin, which clears the list: the old entries are needed to take the
  // callbacks off their people.
  watcher.Release();
  watcher.Begin(controller, std::move(tuning), targets);
  // Done before the callbacks are added, as they hold indices that a later erase would shift.
  std::erase_if(watcher.watched_, [](const Watched& one) { return !dynamic_cast<IPersonTarget*>(one.target.get()); });
  for (std::size_t i = 0; i < watcher.watched_.size(); ++i) {
    auto* person = dynamic_cast<IPersonTarget*>(watcher.watched_[i].target.get());
    watcher.watched_[i].state.person = person;
    person->BindStarted().Add(&watcher, [&watcher, i] { watcher.watched_[i].state.bindStartedAt = Time::Now(); });
  }
  return watcher;
}

void DownedForfeitWatcher::OnDestroy() { Release(); }

void DownedForfeitWatcher::Release() {
  for (const Watched& watched : watched_)
    if (watched.state.person) watched.state.person->BindStarted().Remove(this);
  watched_.clear();
  for (const auto& stars : stars_)
    if (stars) stars->Remove();
  stars_.clear();
}

void DownedForfeitWatcher::OnFrame() {
  if (!controller_) return;
  // The state knows only the forfeits decided here; the controller is asked for those reported
  // from elsewhere, such as by ForfeitFaint::DropOut.
  for (Watched& watched : watched_)
    if (IsInPlay(watched) && !controller_->IsForfeited(watched.target.get())) Watch(watched);
}

// Who falls while being wrapped, or slips and gets up again, isn't lying for good; nor is who lies hidden in something.
void DownedForfeitWatcher::Watch(Watched& watched) {
  const ForfeitTuning& tuning = *tuning_;
  SceneObject& person = ObjectOf(watched);
  const auto* body = person.Get<RagdollBindable>();
  // Leaves before Step, so the clock neither runs nor goes back to zero meanwhile.
  if (body && body->IsWrapHidden()) return;
  const Vec3 axis = watched.target->GetHitLine().axis;
  DownedPerson& state = watched.state;
  const auto* slip = person.Get<RagdollSlipReaction>();
  const bool isSlipping = slip && (slip->IsDown() || slip->IsStandingUp());
  // As bindStartedAt begins at minus infinity, nobody is within the grace time before a first
  // wrap.
  const bool hold = isSlipping || (body && WaterRampageFaint::WillFaint(*body)) ||
                    Time::Now() - watched.state.bindStartedAt < tuning.downedForfeitBindGraceSeconds;
  const bool isThrown = !isSlipping && state.person->StandingSupportSuppressed();
  state.stillSeconds = GimmickRagdoll::LiesForGood(body) ? state.stillSeconds + Time::Delta() : 0;
  // Otherwise Step would keep the clock at rest for him until he had been upright once.
  if (isThrown) state.startedDown = false;  // he has slept there until now
  // With the default tuning a thrown person is out on the first step that counts, the others after
  // 4 s on the ground.
  const float limit =
      DownedForfeitMath::ResolveSeconds(isThrown, tuning.downedForfeitSeconds, tuning.downedForfeitNoRecoverSeconds);
  constexpr float settled = 0.5f;  // s
  // The second test catches a body that has come to rest without leaning far enough, for instance
  // sitting.
  const bool isDown = DownedForfeitMath::IsDown(axis, tuning.downedForfeitTiltDeg) || state.stillSeconds > settled;
  if (!DownedForfeitMath::Step(state, isDown, hold, Time::Delta(), limit)) return;

  Log::Info(fmt::format("[DownedForfeitWatcher] {} を脱落扱い（寝たまま {:.1f}s・傾き {:.0f}°）", person.Name(),
                        watched.state.downSeconds, Angle(axis, Up)));
  // Kept so that Release can remove the stars when the watcher begins anew or is destroyed.
  if (StunRing* stars = ForfeitFaint::Apply(person.Get<RagdollBindable>(), tuning_.get(), Owner()))
    stars_.push_back(stars);
  DropOut(watched, ForfeitReasons::Downed);
}

}  // namespace Doduva::Bola
