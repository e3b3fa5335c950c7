/*
 * Replaces how one named person reacts to being bound, by handing tuned numbers to his
 * RagdollBindable. It keeps no state and runs no steps of its own.
 */
#include "game/people/kinds/DogParkPoliceLaunchFeature.h"

#include "game/people/bound/RagdollBindable.h"

namespace Doduva::Bola {

ASSET(DogParkPoliceLaunchTuning);

void DogParkPoliceLaunchFeature::ApplyIfOn(RagdollBindable& person) {
  if (!Who.Have(person) || !ResolveOn(&person)) return;
  const auto tuning = Assets::Load<DogParkPoliceLaunchTuning>("DogParkPoliceLaunchTuning");
  // Without the asset his ordinary reaction stays.
  if (!tuning) return;
  // Only one of the two overrides is set, never both.
  if (tuning->armB)
    person.OverrideBlowAway(tuning->blowAwaySpeed, tuning->blowAwayUpSpeed, tuning->blowAwayTumbleSpeed,
                            tuning->blowAwayTumbleRandomDeg, tuning->blowAwayDirRandomDeg);
  else
    person.OverrideBindPop(tuning->popUpSpeed, tuning->popHorizSpeed, tuning->popTumbleDeg,
                           tuning->popSupportHoldSeconds);
}

}  // namespace Doduva::Bola
