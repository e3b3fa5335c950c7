// Draws a bundle together and joins it.
#include "game/bola/BindCluster.h"

namespace Doduva::Bola {

void BindCluster::OnPhysicsStep() {}
bool BindCluster::IsSettleConverged() { return false; }
void BindCluster::SetBoundShot(Vec3 flightVelocity, bool elementShot) {
  boundFlightVelocity_ = flightVelocity;
  boundElementShot_ = elementShot;
}
void BindCluster::CreateJoints() {}

}  // namespace Doduva::Bola
