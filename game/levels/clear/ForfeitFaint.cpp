/*
 * Makes a person go limp, let go of things, look hurt and get stars. Apply does just that, for
 * callers such as DownedForfeitWatcher that report the forfeit themselves; DropOut first checks
 * whether the person is still in play and afterwards tells the controller.
 */
#include "game/levels/clear/ForfeitFaint.h"

#include "game/levels/InLevel.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindColor.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/StunRing.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/held/HeldItem.h"
#include "game/throw/BolaConfig.h"

namespace Doduva::Bola {

bool ForfeitFaint::DropOut(RagdollBindable& person, std::string_view reason) {
  SceneObject& level = InLevel::RootOf(person);
  auto* controller = level.InChildren<BolaGameController>(Search::IncludeInactive);
  if (person.IsBound() || (controller && controller->IsForfeited(&person))) return false;
  // Without a controller the person still faints and the result is true, but there is no tuning to
  // pass on and nobody to notify.
  Apply(&person, controller ? controller->config.get() : nullptr, level);
  if (controller) controller->NotifyForfeit(&person, reason);
  return true;
}

StunRing* ForfeitFaint::Apply(RagdollBindable* person, const ForfeitTuning* tuning, SceneObject& starsParent) {
  if (!person) return nullptr;
  GimmickRagdoll::Drop(person);
  // Items without releaseOnBind aren't let go here.
  for (HeldItem* item : person->Owner().AllInChildren<HeldItem>())
    if (item->releaseOnBind) item->ReleaseNow();
  if (auto* face = person->Owner().InChildren<RagdollFaceExpression>(Search::IncludeInactive))
    face->SetBindEffectExpression(ExpressionType::Dameged);
  if (auto* tint = person->Owner().Get<RagdollBindColor>()) tint->ShowBoundTint();
  return StunRing::Attach(person, tuning, &starsParent);
}

}  // namespace Doduva::Bola
