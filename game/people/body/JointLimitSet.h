// How far a joint of the body gives, in degrees from the pose in which the person was built.
#pragma once

#include "engine/core/Fields.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {

struct JointLimitSet {
  float flexLow = 0;  // bending, about the bone's z
  float flexHigh = 0;
  float twist = 0;  // each way, about the bone's own x
  float side = 0;   // each way, about its y
  FIELDS(flexLow, flexHigh, twist, side)

  JointLimitSet() = default;
  JointLimitSet(float flexLow, float flexHigh, float twist, float side)
      : flexLow(flexLow), flexHigh(flexHigh), twist(twist), side(side) {}
};

}  // namespace Doduva::ActiveRagdoll
