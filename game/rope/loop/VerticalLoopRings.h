// The tilted rings in which a tangle lies round a person's neck, chest and thighs.
#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;
class VerticalLoopSection;

struct VerticalLoopRing {
  float v0 = 0;   // height of its centre
  float amp = 0;  // how far it rises above that on its high side, and sinks on the other
  float az = 0;   // radians round the body's axis to the high side
  float tiltDeg = 0;
  bool slack = false;  // its low side hangs out and sags
  float strength = 1;  // 1 for a full ring

  float HeightAt(float angle) const;
  // 0..1: how loose the ring hangs at this angle; most opposite the high side.
  float SlackAt(float angle) const;
};

// Heights are v of the section's frame, and bodyHeight is the scale of everything that grows with the person.
class VerticalLoopRings {
 public:
  static constexpr float SlackOutFrac = 0.07f;  // bulge and sag of a slack ring, in body heights
  static constexpr float SlackSagFrac = 0.06f;

  // The rings first, then the slack ones; fewer rings when they'd lie on each other.
  static std::vector<VerticalLoopRing> ChooseRings(const VerticalLoopSection& section, int rings, int slacks,
                                                   float seed, float bodyHeight, bool catchThighs);
  // The narrowest height below the head.
  static float FindNeck(const VerticalLoopSection& section, float bodyHeight);
  // Turns the ring steeper until no ring chosen before it is tilted alike.
  static VerticalLoopRing DistinctTilt(const VerticalLoopSection& section, const std::vector<VerticalLoopRing>& chosen,
                                       VerticalLoopRing ring);

  // Flattens the rings and draws them toward the height where the tangle starts.
  static void Soften(const VerticalLoopSection& section, std::vector<VerticalLoopRing>& rings, float startV,
                     float strength);
  static void CapAmp(const VerticalLoopSection& section, std::vector<VerticalLoopRing>& rings, float maxAmp);
  static void AimSlackLowSide(std::vector<VerticalLoopRing>& rings, Vec3 sagLocal);
  // Always the nearest ring next, slack rings last.
  static void OrderFrom(std::vector<VerticalLoopRing>& rings, float startV);
};

}  // namespace Doduva::Bola::Sim
