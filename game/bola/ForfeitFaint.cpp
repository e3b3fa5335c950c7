/*
 * Puts a person out of play in one call: a launch with zero push, the hurt face, the bound tint if
 * it carries a RagdollBindColor, and last the stars, which are the result. No person gives null
 * and changes nothing.
 */
#include "game/bola/ForfeitFaint.h"

#include "game/Hooks.h"
#include "game/binding/RagdollBindColor.h"
#include "game/binding/RagdollBindable.h"
#include "game/binding/StunRing.h"
#include "game/flow/GimmickRagdoll.h"

namespace Doduva::Bola {

StunRing* ForfeitFaint::Apply(RagdollBindable* person, const BolaConfig* config, SceneObject& starsParent) {
  if (!person) return nullptr;
  GimmickRagdoll::Launch(person, Zero, 0);
  Hooks::Get().showHurtFace(person->Owner());
  if (auto* tint = person->Owner().Get<RagdollBindColor>()) tint->ShowBoundTint();
  return StunRing::Attach(person, config, &starsParent);
}

}  // namespace Doduva::Bola
