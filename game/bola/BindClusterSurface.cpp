// The surface on which the rope winds round a bundle.
#include "game/bola/BindCluster.h"

namespace Doduva::Bola {

Sim::CylinderSurface BindCluster::ComposeSurface() {
  return {wrapFrame_.basePoint, wrapFrame_.axis, 0.35f, wrapFrame_.height};
}
bool BindCluster::ReplaceWrapRows(Sim::SharedRow) { return false; }

}  // namespace Doduva::Bola
