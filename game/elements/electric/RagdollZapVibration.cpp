#include "game/elements/electric/RagdollZapVibration.h"

namespace Doduva::Bola {

COMPONENT(RagdollZapVibration);

// Nobody trembles yet.
void RagdollZapVibration::Play(float, float, float, float, float) {}
void RagdollZapVibration::Stop() {}
void RagdollZapVibration::Restore() {}

}  // namespace Doduva::Bola
