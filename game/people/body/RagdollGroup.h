// Parts that are tuned alike.
#pragma once

namespace Doduva::ActiveRagdoll {

enum class RagdollGroup : int { Hips = 0, Spine = 1, Head = 2, Arm = 3, Leg = 4, Foot = 5 };

inline constexpr int RagdollGroupCount = 6;

}  // namespace Doduva::ActiveRagdoll
