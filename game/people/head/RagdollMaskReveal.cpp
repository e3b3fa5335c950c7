/*
 * Tells the shared reveal which mask to take off, which renderers lie hidden behind it and how its
 * debris meets later bolas.
 */
#include "game/people/head/RagdollMaskReveal.h"

#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

COMPONENT(RagdollMaskReveal);

Renderer* RagdollMaskReveal::Worn() const { return mask.get(); }

void RagdollMaskReveal::ShowHidden(bool shown) {
  for (const Ref<Renderer>& face : faceRenderers)
    if (face) face->SetEnabled(shown);
}

RagdollDebrisLauncher::Params RagdollMaskReveal::Debris() const {
  // The base fills in speeds, mass and lifetime; the mask adds its own two settings.
  RagdollDebrisLauncher::Params debris = WornReveal::Debris();
  debris.debrisLayerName = debrisLayerName;
  debris.bolaHittable = bolaHittable;
  return debris;
}

}  // namespace Doduva::Bola
