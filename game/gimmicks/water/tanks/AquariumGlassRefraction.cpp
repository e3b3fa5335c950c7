/*
 * Enabling it acquires the refraction that ice uses, and disabling it releases that again.
 */
#include "game/gimmicks/water/tanks/AquariumGlassRefraction.h"

#include "game/elements/ice/IceRefraction.h"

namespace Doduva {

COMPONENT(AquariumGlassRefraction);

void AquariumGlassRefraction::OnEnable() { Bola::IceRefraction::Acquire(); }
void AquariumGlassRefraction::OnDisable() { Bola::IceRefraction::Release(); }

}  // namespace Doduva
