#include "game/bola/ForfeitFaint.h"

#include "game/bola/BolaHooks.h"

namespace Doduva::Bola {

SceneObject* ForfeitFaint::Apply(SceneObject* person, const BolaConfig* config, SceneObject& starsParent) {
  if (!person) return nullptr;
  const BolaHooks& hooks = BolaHooks::Get();
  if (hooks.dropLimp) hooks.dropLimp(*person);
  if (hooks.showHurtFace) hooks.showHurtFace(*person);
  if (hooks.showBoundTint) hooks.showBoundTint(*person);
  return hooks.attachStars && config ? hooks.attachStars(*person, *config, starsParent) : nullptr;
}

}  // namespace Doduva::Bola
