// Ropes that keep to a bundle's shape.
#include "game/bola/BindCluster.h"

namespace Doduva::Bola {

bool BindCluster::RegisterFollowCoil(BolaView&) { return false; }
void BindCluster::RegisterRefitCoil(BolaView&) {}

}  // namespace Doduva::Bola
