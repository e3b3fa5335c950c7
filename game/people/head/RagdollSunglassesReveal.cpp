/*
 * Tells the shared reveal which sunglasses to take off and which objects behind them to switch on
 * once the wearer is bound.
 */
#include "game/people/head/RagdollSunglassesReveal.h"

#include "engine/picture/Renderer.h"

namespace Doduva::Bola {

COMPONENT(RagdollSunglassesReveal);

Renderer* RagdollSunglassesReveal::Worn() const { return sunglasses.get(); }

void RagdollSunglassesReveal::ShowHidden(bool shown) {
  for (const Ref<SceneObject>& hidden : hiddenUntilBound)
    if (hidden) hidden->SetActive(shown);
}

}  // namespace Doduva::Bola
