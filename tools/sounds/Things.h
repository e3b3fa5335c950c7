// Rope, balls, bodies, floors and menus.
#pragma once

#include "Synth.h"

namespace Sounds {

struct Thing {
  std::string name;  // its path
  Wave wave;
  float loudness;  // dB
  bool loops = false;
};
std::vector<Thing> Things();

}  // namespace Sounds
