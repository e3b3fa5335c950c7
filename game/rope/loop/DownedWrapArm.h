// How a rope treats a person lying down whose body runs too much along the coils to be wrapped plainly.
#pragma once

namespace Doduva::Bola::Sim {

enum class DownedWrapArm {
  None,   // like anybody else
  Align,  // wraps round an axis leaned toward the body's
  Loop,   // wraps lengthwise, in a vertical loop
};

}  // namespace Doduva::Bola::Sim
