#include "game/elements/electric/RagdollZapCollapse.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapCollapse);

// Nobody collapses yet.
bool RagdollZapCollapse::Begin(float, float, int, bool, float, bool, Vec3) { return false; }

}  // namespace Doduva::Bola
