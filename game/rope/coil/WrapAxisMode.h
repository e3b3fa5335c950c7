#pragma once

namespace Doduva::Bola::Sim {

// How the wrap axis follows the axis of the spin.
enum class WrapAxisMode {
  Continuous,    // as drawn
  SnapCardinal,  // upright or level, whichever is nearer
  TargetUp,      // the target's own axis
};

}  // namespace Doduva::Bola::Sim
