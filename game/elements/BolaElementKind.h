// What a special bola carries.
#pragma once

namespace Doduva::Bola {

enum class BolaElementKind : int { None = 0, Electric = 1, Fire = 2, Magnet = 3, Water = 4, Wind = 5, Ice = 6 };

}  // namespace Doduva::Bola
