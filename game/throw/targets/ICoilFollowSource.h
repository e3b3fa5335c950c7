// A body on which a bound coil bends along.
#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class ICoilFollowSource {
 public:
  static constexpr int MaxNodes = 8;

  // A few points along the body from one end to the other, 3 to MaxNodes of them.
  struct BodyCurve {
    int count = 0;       // points written
    int rollAnchor = 0;  // the one whose place turns with the body: the hips of a person
  };

  virtual ~ICoilFollowSource() = default;
  virtual bool CoilFollowEnabled() const = 0;                                // false: the coil stays stiff
  virtual BodyCurve GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) = 0;  // world
  virtual Quat CoilRollReference() const = 0;                                // turns as the body rolls
  virtual float CoilRecenterWeight()
      const = 0;  // 0..1: how far the coil moves from the wrap's axis onto the body curve
  virtual float CoilRecenterBlendTime() const = 0;  // s that this takes; 0: at once
};

}  // namespace Doduva::Bola
