/*
 * Each frame it first notes who has been bound since, then asks the watchers to glance at
 * something. A shark that leaps goes before somebody bound and needs no reaction time. Glances are
 * requested again and again, so the target follows whatever moves.
 */
#include "game/gimmicks/water/tanks/BystanderGazeDirector.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/animals/hunters/SharkLungeBite.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EnemyEmotionController.h"

namespace Doduva {

COMPONENT(BystanderGazeDirector);

void BystanderGazeDirector::OnFrame() {
  constexpr float refreshSeconds = 0.25f;
  NoticeBound();
  const Person* bound = seenBound_.empty() ? nullptr : seenBound_.back().get();
  const bool hasNoticed = bound && Time::Now() - boundAt_ >= reactionDelay;
  for (const auto& watcher : watchers) {
    auto* feelings = watcher ? watcher->Owner().Get<Emotion::EnemyEmotionController>() : nullptr;
    // Whoever is being bound has no eyes for others, and nobody is sent to look at himself.
    if (!feelings || feelings->IsBindStarted() || watcher.get() == bound) continue;
    if (const auto leaping = NearestShark(watcher->Owner().Position()))
      feelings->RequestGlance(*leaping, refreshSeconds, 0);
    else if (hasNoticed)
      feelings->RequestGlance(seenBound_.back()->GetHitLine().Middle(), refreshSeconds, 0);
  }
}

void BystanderGazeDirector::NoticeBound() {
  for (const auto& person : buddies.empty() ? watchers : buddies) {
    // Whoever was seen once stays in the list, so being bound again draws no new looks. Each new
    // one starts the reaction delay afresh.
    if (!person || !person->IsBound() || std::ranges::count(seenBound_, person) > 0) continue;
    seenBound_.push_back(person);
    boundAt_ = Time::Now();
  }
}

std::optional<Vec3> BystanderGazeDirector::NearestShark(Vec3 from) const {
  std::optional<Vec3> nearest;
  if (!shark) return nearest;
  for (const LeapingShark& one : shark->Sharks()) {
    // Relies on the order of the phases: those before Turning count as still in the water.
    if (one.Phase() < SharkPhase::Turning || !one.Body()) continue;
    const Vec3 at = one.Body()->Position();
    if (!nearest || Distance(at, from) < Distance(*nearest, from)) nearest = at;
  }
  return nearest;
}

}  // namespace Doduva
