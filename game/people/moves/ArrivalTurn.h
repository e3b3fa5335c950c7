// Where a person turns once it has stopped in front of its target.
#pragma once

namespace Doduva::ActiveRagdoll {

enum class ArrivalTurn : int { None = 0, Left = 1, Right = 2, Around = 3, Custom = 4 };  // None: goes on facing it

}  // namespace Doduva::ActiveRagdoll
