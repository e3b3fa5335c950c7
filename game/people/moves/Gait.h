// How a person gets about.
#pragma once

namespace Doduva::ActiveRagdoll {

enum class Gait : int { Walk = 0, Run = 1, Idle = 2 };  // Idle: in place, it walks up to nobody

}  // namespace Doduva::ActiveRagdoll
