#include "game/animals/eater/EatManCelebrateOnClear.h"

#include "game/animals/eater/EatManFace.h"
#include "game/animals/eater/EatManSwallowReaction.h"
#include "game/levels/Level.h"

namespace Doduva {

COMPONENT(EatManCelebrateOnClear);

void EatManCelebrateOnClear::OnCreate() {
  face_ = Owner().Get<EatManFace>();
  reaction_ = Owner().Get<EatManSwallowReaction>();
  level_ = Owner().InParents<Level>(Search::IncludeInactive);
}

void EatManCelebrateOnClear::OnFrame() {
  if (!face_ || !level_ || level_->CurrentState() != Level::State::Completed) return;
  if (face_->HasIncoming() || face_->CurrentMood() == EatManFace::Mood::Chewing) return;
  if (reaction_ && reaction_->IsReacting()) return;
  face_->Celebrate();
  SetEnabled(false);
}

}  // namespace Doduva
