#pragma once

#include "engine/base/Maths.h"

namespace Doduva::Bola::Sim {

// Where a moving rope met a target.
struct RopeHitInfo {
  Engine::Vec3 point{};   // the rope's centre line at the contact
  Engine::Vec3 normal{};  // unit, from the target's axis toward the rope; zero when there is no such direction
  float sHit = 0;         // arc coordinate along the rope
  int segmentIndex = 0;   // the segment between nodes segmentIndex and segmentIndex + 1
  float segmentT = 0;     // place on it, 0..1
};

}  // namespace Doduva::Bola::Sim
