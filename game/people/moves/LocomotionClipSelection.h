// How one of several clips or poses is chosen.
#pragma once

namespace Doduva::ActiveRagdoll {

enum class LocomotionClipSelection : int { Random = 0, Index = 1 };

}  // namespace Doduva::ActiveRagdoll
