// How the weights of a bound bola glow.
#pragma once

namespace Doduva::Bola {

enum class BolaWeightEmissionWave : int { Sine = 0, Square = 1 };  // swelling, or blinking

}  // namespace Doduva::Bola
