// Plans the coil when the rope hits a target: which way each side winds and climbs, how steep and how
// long it is, and where on the target the coils sit.
#pragma once

#include <array>
#include <memory>

#include "game/rope/coil/WrapPath.h"
#include "game/rope/coil/WrapRequest.h"

namespace Doduva::Bola::Sim {

class WrapPathGenerator {
 public:
  struct TiltBlend {
    float weight = 0;           // 0..1
    float turnTiltDeg = 0;      // lean of the turns at full weight
    float jitterScale = 1;      // of the wobble at full weight
    float catchMinWeight = 0;   // from this weight on the tangles hook limbs; 2: never
    float maxSwing = 0;         // metres of lean; 0: no limit
    int maxLoops = -1;          // of both tangles together; 0: no tangles, −1: no limit
    bool radiusFollow = false;  // tangles go in and out with the surface
  };

  static WrapPath GenerateCylinderWrap(const CylinderSurface& surface, const WrapRequest& request);
  static WrapPath GenerateVerticalLoop(const CylinderSurface& bodySurface,
                                       std::shared_ptr<const VerticalLoopSection> section, const WrapRequest& request);
  // Leans the turns of a helix and, given the frame of a body, lets its ends run into tangles round it.
  static void ApplyTiltBlend(WrapPath& path, const WrapRequest& request, const TiltBlend& blend,
                             std::shared_ptr<const VerticalLoopSection> frame);

  static float MakeJitterSeed(Engine::Vec3 hitPoint, float sHit);  // the same hit wobbles the same way
  // Shares out at most maxLoops rings and slacks, the primary side first.
  static void CapTangleLoops(std::array<int, 2>& rings, std::array<int, 2>& slacks, int primary, int maxLoops);
};

}  // namespace Doduva::Bola::Sim
