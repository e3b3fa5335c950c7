/*
 * Scans at intervals for people of its level whose hit line has its base under a given height.
 * Depending on forfeitOnFallOut they are marked as bound and lose their standing support, or they
 * go limp, scream and are reported as forfeited. For the second way it keeps an entry for each
 * person, made at the first scan that finds them, and that entry decides who is spared.
 */
#include "game/levels/clear/FallOutNeutralizer.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/levels/Level.h"
#include "game/levels/clear/ForfeitReasons.h"
#include "game/levels/clear/SlipFallGuardFeature.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/RagdollFallReaction.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(FallOutNeutralizer);

FallOutNeutralizer::FallOutNeutralizer() = default;
FallOutNeutralizer::~FallOutNeutralizer() = default;

void FallOutNeutralizer::OnFrame() {
  if (Time::Now() < nextScanTime_) return;
  // An interval of zero or less still leaves 0.02 s between two scans.
  nextScanTime_ = Time::Now() + std::max(scanInterval, 0.02f);
  Scan();
}

void FallOutNeutralizer::Scan() {
  const bool isGuarded = slipFallGuard && SlipFallGuardFeature::ResolveOn(this);
  const float line = isGuarded ? slipFallGuardFallOutY : fallOutY;
  lastScanFallOutY_ = line;
  const Level* level = Owner().InParents<Level>(Search::IncludeInactive);
  const SceneObject& root = level ? level->Owner() : Owner().Root();
  FindAll(people_, Search::IncludeInactive);
  for (Person* person : people_) {
    if (!person->Owner().IsBelow(root)) continue;
    const bool isBelow = person->GetHitLine().base.y < line;
    // Called for people above the line too, so that their start is recorded and their hits are
    // noted before they fall.
    Watched* watched = forfeitOnFallOut ? &Watch(*person, isBelow) : nullptr;
    if (!isBelow || person->IsBound()) continue;
    if (watched) {
      // With a grace of 3 s, somebody hit at 10 s isn't put out before 13 s; if bound by then, the
      // check above leaves them alone.
      if (watched->startedBelow || watched->forfeited || Time::Now() - watched->bindStartedAt < bindGraceSeconds)
        continue;
      watched->forfeited = true;
      DropOut(*person);
    } else {
      person->MarkBoundExternally();
      person->SuppressStandingSupport();
    }
    ++neutralizedCount_;
  }
}

FallOutNeutralizer::Watched& FallOutNeutralizer::Watch(Person& person, bool isBelow) {
  const auto [entry, isNew] = watched_.try_emplace(&person);
  Watched& watched = entry->second;
  if (isNew) {
    watched.startedBelow = isBelow;
    // Growing an unordered_map doesn't move its elements, so the captured reference stays good
    // while others are added.
    person.BindStartedEvent.Add(this, [&watched] { watched.bindStartedAt = Time::Now(); });
  }
  return watched;
}

void FallOutNeutralizer::DropOut(Person& person) {
  GimmickRagdoll::Drop(&person);
  const bool isHoarse = Bola::RagdollFallReaction::ScreamedRecently(person.Owner());
  KnockDown::Terrify(&person, isHoarse ? nullptr : fallScream, fallScreamVolume);
  GimmickVehicleKit::NotifyForfeitIn(&person, this, Bola::ForfeitReasons::Fall);
}

}  // namespace Doduva
