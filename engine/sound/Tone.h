// How a voice sounds at one moment. Only the sound's own sources use it.
#pragma once

#include "engine/base/Maths.h"

namespace Engine {

struct Tone {
  float gain = 1;
  float pitch = 1;
  float lowPass = 22000;  // Hz
  bool loop = false;
  Vec3 direction{0, 0, 1};  // unit, from the ear: x right, z ahead

  static constexpr float Open = 20000;  // Hz: from here on nothing is dampened
};

}  // namespace Engine
