#pragma once

namespace Doduva::Bola::Sim {

// Which way the two sides of the rope wind.
enum class ChiralityMode {
  Physical,  // as each weight moves
  ForcedOpposite,
  ForcedSame,
};

}  // namespace Doduva::Bola::Sim
