// An arm as the rope of a vertical loop meets it: two capsules, from the shoulder over the elbow to the hand.
#pragma once

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

using Engine::Vec3;

struct VerticalLoopArm {
  Vec3 shoulder{}, elbow{}, hand{};  // world, or local to a loop's frame
  float radius = 0;                  // metres; 0 stands for a missing arm

  bool Valid() const { return radius > 0.0f; }
};

}  // namespace Doduva::Bola::Sim
