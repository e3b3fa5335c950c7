/*
 * Asks each frame whether the level is completed and the eater is free, lets the face celebrate
 * once, and then turns itself off.
 */
#include "game/animals/eater/EatManCelebrateOnClear.h"

#include "game/animals/eater/EatManFace.h"
#include "game/animals/eater/EatManSwallowReaction.h"
#include "game/levels/Level.h"

namespace Doduva {

COMPONENT(EatManCelebrateOnClear);

void EatManCelebrateOnClear::OnCreate() {
  if (!eatManBehaviour) eatManBehaviour = Owner().InChildren<EatManFace>(Search::IncludeInactive);
  if (eatManBehaviour) reaction_ = eatManBehaviour->Owner().InParents<EatManSwallowReaction>(Search::IncludeInactive);
  level_ = Owner().InParents<Level>(Search::IncludeInactive);
}

void EatManCelebrateOnClear::OnFrame() {
  if (!eatManBehaviour || !level_ || level_->CurrentState() != Level::State::Completed) return;
  // HasIncoming alone isn't enough: Swallow takes the food off the list while he still chews it.
  if (eatManBehaviour->HasIncoming() || eatManBehaviour->CurrentMood() == EatManFace::Mood::Chewing) return;
  if (reaction_ && reaction_->IsReacting()) return;
  eatManBehaviour->Celebrate();
  SetEnabled(false);
}

}  // namespace Doduva
