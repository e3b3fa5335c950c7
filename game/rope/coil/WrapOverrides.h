// What a target, above all a bundle of several, changes about the wrap round it.
#pragma once

namespace Doduva::Bola::Sim {

struct WrapOverrides {
  float turnsPerSide = 0;       // in place of what the cord allows; above 0 it is a bundle's wrap
  float coilSpacing = 0;        // m, between those turns
  float settleDuration = -1;    // s; below 0 leaves the tuning's
  float minSettleDuration = 0;  // s before the settle may end early
};

}  // namespace Doduva::Bola::Sim
