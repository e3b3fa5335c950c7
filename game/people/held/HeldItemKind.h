// What people hold in their hands. Flags, so that code can ask for several at once.
#pragma once

namespace Doduva::Bola {

enum class HeldItemKind : int { None = 0, Knife = 1, Barbell = 2, Dumbbell = 4, Cargo = 8, Rifle = 16 };

}  // namespace Doduva::Bola
