#include "game/levels/clear/ForfeitFaint.h"

#include "game/gimmicks/GimmickRagdoll.h"
#include "game/people/bound/RagdollBindColor.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/StunRing.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/held/HeldItem.h"

namespace Doduva::Bola {

StunRing* ForfeitFaint::Apply(RagdollBindable* person, const ForfeitTuning* tuning, SceneObject& starsParent) {
  if (!person) return nullptr;
  GimmickRagdoll::Drop(person);
  for (HeldItem* item : person->Owner().AllInChildren<HeldItem>())
    if (item->releaseOnBind) item->ReleaseNow();
  if (auto* face = person->Owner().InChildren<RagdollFaceExpression>(Search::IncludeInactive))
    face->SetBindEffectExpression(ExpressionType::Dameged);
  if (auto* tint = person->Owner().Get<RagdollBindColor>()) tint->ShowBoundTint();
  return StunRing::Attach(person, tuning, &starsParent);
}

}  // namespace Doduva::Bola
