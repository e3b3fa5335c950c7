/*
 * Keeps the one shared set of hooks and runs the filled ones over a person, in fixed order.
 */
#include "game/binding/BindingHooks.h"

namespace Doduva::Bola {

BindingHooks& BindingHooks::Get() {
  static BindingHooks hooks;
  return hooks;
}

void BindingHooks::ApplyFeatures(RagdollBindable& person) const {
  // Pointers spare a copy of each function.
  for (const Feature* feature : {&bodyBigHead, &enemyCandyPalette, &dogParkPoliceLaunch, &poolSwimmerUprightAxis, &fallReact,
                                 &soccerHeadIdle, &keeperKo, &boxingCrowdThrash, &officeBindJump, &enemyImpactSe, &mouthFit})
    if (*feature) (*feature)(person);
}

}  // namespace Doduva::Bola
