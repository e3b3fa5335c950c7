#include "game/levels/clear/ForfeitFaint.h"

#include "game/Hooks.h"
#include "game/people/bound/RagdollBindColor.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/bound/StunRing.h"
#include "game/gimmicks/GimmickRagdoll.h"

namespace Doduva::Bola {

StunRing* ForfeitFaint::Apply(RagdollBindable* person, const BolaConfig* config, SceneObject& starsParent) {
  if (!person) return nullptr;
  GimmickRagdoll::Launch(person, Zero, 0);
  Hooks::Get().showHurtFace(person->Owner());
  if (auto* tint = person->Owner().Get<RagdollBindColor>()) tint->ShowBoundTint();
  return StunRing::Attach(person, config, &starsParent);
}

}  // namespace Doduva::Bola
