/*
 * Judges how a bundle's axis lies and keeps its progress from ever going back.
 */
#include "game/bola/BindCluster.h"

#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/bola/BolaView.h"

namespace Doduva::Bola {

COMPONENT(BindCluster);

BindCluster::~BindCluster() = default;
void BindCluster::OnDestroy() {}

bool BindCluster::UsesBeamAnchor() const { return HasPillar() && !IsVerticalAxis(axis_); }
// Vertical means within 20 degrees of up or down: a y of 0.95 counts, 0.9 doesn't.
bool BindCluster::IsVerticalAxis(Vec3 axis) const { return std::abs(Normalize(axis).y) >= std::cos(20 * DegToRad); }
void BindCluster::SetProgress(float progress01) { progress01_ = std::max(progress01_, Clamp01(progress01)); }

}  // namespace Doduva::Bola
