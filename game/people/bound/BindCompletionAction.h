// What a person's body does at the moment it is bound.
#pragma once

namespace Doduva::Bola {

enum class BindCompletionAction : int { None = 0, BlowAway = 1, BindPop = 2 };

}  // namespace Doduva::Bola
