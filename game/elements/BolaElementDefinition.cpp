#include "game/elements/BolaElementDefinition.h"

#include "engine/base/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/sound/Sound.h"
#include "game/elements/electric/BolaElectricLookProfile.h"
#include "game/elements/fire/BolaFireLookProfile.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/water/BolaWaterLookProfile.h"
#include "game/elements/wind/BolaWindLookProfile.h"

namespace Doduva::Bola {

ASSET(BolaElementDefinition);

bool BolaElementDefinition::ShouldSuppressBindStartScream() const {
  return convulsionEnabled && convulsionScreamReplacesBindScream && (convulsionScreamSe || !convulsionScreamSeVariants.empty());
}

std::shared_ptr<AudioClip> BolaElementDefinition::ResolveBindSe() const {
  if (bindSeVariants.empty()) return bindSe;
  return bindSeVariants[static_cast<std::size_t>(Random::Range(0, static_cast<int>(bindSeVariants.size())))];
}

}  // namespace Doduva::Bola
