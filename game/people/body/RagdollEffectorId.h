// What of a person can be pulled to a place. The id is also its index in the controller's list.
#pragma once

namespace Doduva::ActiveRagdoll {

enum class RagdollEffectorId : int { LeftHand = 0, RightHand = 1, Head = 2, LeftFoot = 3, RightFoot = 4 };

}  // namespace Doduva::ActiveRagdoll
