// A coil that keeps to the shape of a bundle.
#include "game/bola/BolaView.h"

namespace Doduva::Bola {

bool BolaView::BeginClusterFollow(BindCluster&, float, std::optional<float>) { return false; }
bool BolaView::BeginClusterRefit(const Sim::CylinderSurface&, float, float, float) { return false; }
void BolaView::UpdateClusterFollow() {}
void BolaView::UpdateClusterRefit() {}

}  // namespace Doduva::Bola
