#include "game/elements/magnet/MagnetAttractor.h"

namespace Doduva::Bola {

COMPONENT(MagnetAttractor);

// Pulls nothing yet.
std::optional<Vec3> MagnetAttractor::TryGetMagnetCenter() const { return std::nullopt; }
int MagnetAttractor::TargetCount() const { return 0; }
std::optional<MagnetAttractor::Anchor> MagnetAttractor::TryGetEntryAnchor(int) const { return std::nullopt; }
bool MagnetAttractor::IsPulling() const { return false; }
bool MagnetAttractor::IsPullingEnemy(const RagdollBindable&) const { return false; }

}  // namespace Doduva::Bola
