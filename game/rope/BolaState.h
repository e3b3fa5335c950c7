// What a thrown bola is doing.
#pragma once

namespace Doduva::Bola::Sim {

enum class BolaState {
  Flight,      // flies and spins, looking for something to wrap
  Wrapping,    // the rope lays itself onto the target
  Settle,      // wrapped; the coils tighten and the tails come to rest
  Bound,       // done; only the tails may still sway
  Missed,      // done; nothing was caught, or the fallen rope lies still
  MissedFall,  // the rope that missed falls like any loose rope
};

}  // namespace Doduva::Bola::Sim
