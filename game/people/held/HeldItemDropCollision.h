// What of its holder a dropped thing can hit.
#pragma once

namespace Doduva::Bola {

enum class HeldItemDropCollision : int { IgnoreRagdoll = 0, HitRagdoll = 1, HitRagdollExceptArms = 2 };

}  // namespace Doduva::Bola
