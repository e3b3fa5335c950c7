#pragma once

#include <cstdint>

namespace Doduva::Bola::Sim {

// What a person is to the throw, by what its stroke was drawn over.
enum class AimIntentRole : std::uint8_t {
  None,       // no rule
  Aimed,      // the rope is meant for them, and for the free before the bound
  Offscreen,  // never hit
  Other,      // passed through while an aimed one is in reach
};

}  // namespace Doduva::Bola::Sim
