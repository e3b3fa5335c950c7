#pragma once

namespace Doduva::Bola::Sim {

// Which way the two sides of the rope wind.
enum class ChiralityMode {
  Physical,        // as each weight moves
  ForcedOpposite,  // as each half lies at the hit, so that they cross behind the target
  ForcedSame,
};

}  // namespace Doduva::Bola::Sim
