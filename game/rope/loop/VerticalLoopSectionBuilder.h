// Turns a person's measures into the outline of a vertical loop, or into the bare frame for the tangle of a
// coil that was drawn aslant.
#pragma once

#include <memory>
#include <optional>

#include "game/rope/loop/VerticalLoopBones.h"
#include "game/rope/loop/VerticalLoopSection.h"

namespace Doduva::Bola::Sim {

struct CylinderSurface;

class VerticalLoopSectionBuilder {
 public:
  // wrapAxis: about which the rope spun when it hit. pivot: the hit point, which lets the loop lean with the
  // throw. samples: rows of the outline. Nothing when the rope spun about the body's own axis, or when there
  // is too little body above the crotch.
  static std::shared_ptr<const VerticalLoopSection> Build(const CylinderSurface& body, Vec3 wrapAxis,
                                                          const VerticalLoopBones& bones, float ropeRadius, int samples,
                                                          std::optional<Vec3> pivot = std::nullopt);

  // drawnAxis: the coil's axis as the player drew it. fallbackLateral: the side to use when that is the body's
  // own axis.
  static std::shared_ptr<const VerticalLoopSection> BuildBodyFrame(const CylinderSurface& body, Vec3 drawnAxis,
                                                                   Vec3 fallbackLateral, const VerticalLoopBones& bones,
                                                                   float ropeRadius);
};

}  // namespace Doduva::Bola::Sim
