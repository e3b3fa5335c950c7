// How far people of one role may differ.
#pragma once

#include "engine/core/Assets.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

class MotionJitterProfile : public Asset {
 public:
  struct Widths {
    float speedRange = 0.08f;   // ± share of the speed, 0..0.3
    float phaseRange = 1;       // 1: the clip starts anywhere
    float mirrorChance = 0.5f;  // of motions that can be mirrored
    float spineLeanDeg = 3;     // ±, 0..15
    float spineSideDeg = 2;     // ±, 0..15
    float headYawDeg = 6;       // ±, 0..30
    FIELDS(speedRange, phaseRange, mirrorChance, spineLeanDeg, spineSideDeg, headYawDeg)
  };
  static const Widths Subtle, Medium, Strong;

  const Widths& ToWidths() const { return widths_; }
  static const Widths& Resolve(const MotionJitterProfile* profile) { return profile ? profile->widths_ : Subtle; }

  template <class Visitor>
  void VisitFields(Visitor& visitor) {
    widths_.VisitFields(visitor);
  }

 private:
  Widths widths_;
};

}  // namespace Doduva::ActiveRagdoll
