// Keeps somebody who flies, slides or rolls near a place. He may turn back or aside; only his way out ends.
#pragma once

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Doduva::Bola {

class RagdollBindable;

class TravelLimit {
 public:
  // In every physics step. Whether he has gone too far; m and 1/s.
  static bool Step(const RagdollBindable& person, Vec3 anchor, float maxTravel, float stopRate);
  // A velocity without that share of its way outwards, at an offset from the place.
  static Vec3 LimitOutward(Vec3 velocity, Vec3 offset, float maxTravel, float stopFraction);
};

}  // namespace Doduva::Bola
